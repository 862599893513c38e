/** The row right above the keyboard: keys that it lacks, and while the user types, completions. */
import { memo, useEffect, useRef, useState } from "react";
import { useStore } from "../../platform/store.ts";
import { useDrawnRange } from "../../ui/layout/use-drawn-range.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { COMPLETION_KIND_LABEL } from "../completion/completion.ts";
import { acceptCompletion } from "../completion/completion-actions.ts";
import { offerCompletions } from "../completion/completion-requests.ts";
import type { CompletionList, EditorCore, EditorState } from "../editor-core.ts";
import { EditorKey } from "./EditorKey.tsx";
import { KeyCaption } from "./KeyCaption.tsx";
import { keysFor } from "./row-keys.ts";
import { useLatest } from "./use-latest.ts";

interface EditorProps {
  editor: EditorCore;
}

/** The longest that a browser takes from the lifting of a finger to the click. */
const CLICK_MS = 300;
/** A longer detail would push the next item out of view. */
const MAX_SHOWN_DETAIL = 28;
/** On the widest phones. */
const KEYS_IN_SIGHT = { start: 0, end: 12 };

export function KeyRow({ editor, isShown }: EditorProps & { isShown: boolean }) {
  const { styles } = useIdeStyles(createStyles);
  const latest = useLatest(editor);
  useEffect(() => offerCompletions(editor), [editor]);
  const { shown: list, ...finger } = useStill(useStore(editor.state, pickShownList));
  return (
    <div hidden={!isShown} style={styles.bar} {...finger}>
      {/*
        The keys keep their place below the completions, which come and go while the user types: whoever
        has pushed the row to one of them finds it there again, and no letter has to lay them out.
      */}
      <div
        role="toolbar"
        aria-label="Tombol editor"
        style={list ? { ...styles.row, visibility: "hidden" } : styles.row}
      >
        <Keys latest={latest} language={editor.file.language} readOnly={editor.file.readOnly} />
      </div>
      {list ? <Completions editor={editor} list={list} /> : null}
    </div>
  );
}

/** The value as it was when the finger came down, until its press has been carried out. */
function useStill<Value>(value: Value) {
  const [held, setHeld] = useState<{ value: Value } | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const release = () => setHeld(null);
  return {
    shown: held ? held.value : value,
    onPointerDown: () => {
      clearTimeout(timer.current);
      setHeld({ value });
    },
    // The click comes a moment later, and never after a long press.
    onPointerUp: () => {
      timer.current = setTimeout(release, CLICK_MS);
    },
    onPointerCancel: release,
    onClick: release,
  };
}

interface KeysProps {
  latest: () => EditorCore;
  language: string;
  readOnly: boolean;
}

const Keys = memo(function Keys({ latest, language, readOnly }: KeysProps) {
  const keys = keysFor(language);
  const drawn = useDrawnRange(keys.length, KEYS_IN_SIGHT, keys.length);
  return keys.slice(0, drawn.end).map(({ caption, label, hint, press }) => (
    <EditorKey
      key={caption}
      label={label}
      hint={hint}
      disabled={readOnly}
      onPress={() => press(latest())}
    >
      <KeyCaption caption={caption} />
    </EditorKey>
  ));
});

const Completions = memo(function Completions({
  editor,
  list: { items, total },
}: EditorProps & { list: CompletionList }) {
  const { styles } = useIdeStyles(createStyles);
  const rest = total - items.length;
  return (
    <div
      role="toolbar"
      aria-label="Saran kode"
      className="unasked"
      style={{ ...styles.row, ...styles.over }}
    >
      {items.map((item, i) => {
        const kind = item.kind === undefined ? undefined : COMPLETION_KIND_LABEL[item.kind];
        const isShort = item.detail && item.detail.length <= MAX_SHOWN_DETAIL;
        return (
          <EditorKey
            // biome-ignore lint/suspicious/noArrayIndexKey: an item is told by its place
            key={i}
            label={[`Sisipkan ${item.label}`, kind, item.detail].filter(Boolean).join(", ")}
            onPress={() => {
              // While a finger held it still, the text may have gone on.
              if (pickShownList(editor.state.get())) acceptCompletion(editor, item);
            }}
          >
            <span style={styles.label}>{item.label}</span>
            <span style={styles.detail}>{isShort ? item.detail : kind}</span>
          </EditorKey>
        );
      })}
      {rest > 0 ? (
        <span
          role="note"
          aria-label={`${rest} saran lain tidak ditampilkan, ketik untuk menyaring`}
          style={styles.rest}
        >
          +{rest} lagi · ketik untuk menyaring
        </span>
      ) : null}
    </div>
  );
});

/** A list is for one text and one caret; as soon as either is another, it is gone. */
function pickShownList({ completions, text, caret }: EditorState): CompletionList | null {
  if (!completions || completions.items.length === 0) return null;
  return completions.text === text && completions.offset === caret.offset ? completions : null;
}

const createStyles = styleFactory((colors) => ({
  // Isolated, it is not painted again with every letter of the text.
  bar: {
    isolation: "isolate",
    position: "relative",
    flex: "none",
    boxSizing: "border-box",
    minHeight: 45,
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  row: {
    display: "flex",
    alignItems: "center",
    // Eight keys fit into the narrowest phones.
    padding: "0 4px",
    minHeight: 44,
    overflowX: "auto",
    scrollbarWidth: "none",
  },
  over: { position: "absolute", inset: 0 },
  label: { color: colors.accent },
  detail: { marginLeft: 4, color: colors.muted, fontFamily: "system-ui, sans-serif", fontSize: 11 },
  rest: { flex: "none", padding: "0 8px", color: colors.muted, fontSize: 12 },
}));
