/** The row right above the keyboard: keys that it lacks, and while the user types, completions. */
import { memo, useEffect } from "react";
import { useStore } from "../../platform/store.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { COMPLETION_KIND_LABEL } from "../completion/completion.ts";
import { acceptCompletion } from "../completion/completion-actions.ts";
import { offerCompletions } from "../completion/completion-requests.ts";
import type { CompletionList, EditorCore, EditorState } from "../editor-core.ts";
import { EditorKey } from "./EditorKey.tsx";
import { KeyCaption } from "./KeyCaption.tsx";
import { keysFor } from "./row-keys.ts";

interface EditorProps {
  editor: EditorCore;
}

/** A longer detail would push the next item out of view. */
const MAX_SHOWN_DETAIL = 28;

export function KeyRow({ editor }: EditorProps) {
  const { styles } = useIdeStyles(createStyles);
  useEffect(() => offerCompletions(editor), [editor]);
  const list = useStore(editor.state, pickShownList);
  return (
    <div style={styles.bar}>
      {list ? <Completions editor={editor} list={list} /> : null}
      <Keys
        editor={editor}
        language={editor.file.language}
        readOnly={editor.file.readOnly}
        hidden={list !== null}
      />
    </div>
  );
}

interface KeysProps extends EditorProps {
  language: string;
  readOnly: boolean;
  /** The keys keep their place: whoever has pushed the row to one of them finds it there again. */
  hidden: boolean;
}

const Keys = memo(function Keys({ editor, language, readOnly, hidden }: KeysProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <div
      role="toolbar"
      aria-label="Tombol editor"
      style={hidden ? { ...styles.row, display: "none" } : styles.row}
    >
      {keysFor(language).map(({ caption, label, hint, press }) => (
        <EditorKey
          key={caption}
          label={label}
          hint={hint}
          disabled={readOnly}
          onPress={() => press(editor)}
        >
          <KeyCaption caption={caption} />
        </EditorKey>
      ))}
    </div>
  );
});

const Completions = memo(function Completions({
  editor,
  list: { items, total },
}: EditorProps & { list: CompletionList }) {
  const { styles } = useIdeStyles(createStyles);
  const rest = total - items.length;
  return (
    <div role="toolbar" aria-label="Saran kode" style={styles.row}>
      {items.map((item, i) => {
        const kind = item.kind === undefined ? undefined : COMPLETION_KIND_LABEL[item.kind];
        const isShort = item.detail && item.detail.length <= MAX_SHOWN_DETAIL;
        return (
          <EditorKey
            // biome-ignore lint/suspicious/noArrayIndexKey: an item is told by its place
            key={i}
            label={[`Sisipkan ${item.label}`, kind, item.detail].filter(Boolean).join(", ")}
            onPress={() => acceptCompletion(editor, item)}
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
    flex: "none",
    boxSizing: "border-box",
    minHeight: 44,
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  row: {
    display: "flex",
    alignItems: "center",
    gap: 4,
    minHeight: 43,
    padding: "0 6px",
    overflowX: "auto",
    scrollbarWidth: "none",
  },
  label: { color: colors.accent },
  detail: { marginLeft: 4, color: colors.muted, fontFamily: "system-ui, sans-serif", fontSize: 11 },
  rest: { flex: "none", padding: "0 8px", color: colors.muted, fontSize: 12 },
}));
