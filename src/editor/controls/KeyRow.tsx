/** The row right above the keyboard: keys that it lacks, and while the user types, completions. */
import { memo, type PointerEvent, useEffect, useRef, useState } from "react";
import { useStore } from "../../platform/store.ts";
import { PushOn } from "../../ui/controls/PushOn.tsx";
import { useDrawnRange } from "../../ui/layout/use-drawn-range.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { shownCompletions } from "../completion/completion-requests.ts";
import type { EditorCore } from "../editor-core.ts";
import { Completions } from "./Completions.tsx";
import { EditorKey } from "./EditorKey.tsx";
import { KeyCaption } from "./KeyCaption.tsx";
import { keysFor, type RowKey } from "./row-keys.ts";
import { useLatest } from "./use-latest.ts";

/** The longest that a browser takes from the lifting of a finger to the click. */
const CLICK_MS = 300;
/** On the widest phones. */
const KEYS_IN_SIGHT = { start: 0, end: 12 };

export function KeyRow({ editor, isShown }: { editor: EditorCore; isShown: boolean }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const latest = useLatest(editor);
  const row = useRef<HTMLDivElement>(null);
  const { shown: list, ...finger } = useStill(useStore(editor.state, shownCompletions));
  return (
    <div hidden={!isShown} style={styles.bar} {...finger}>
      {/*
        The keys keep their place below the completions, which come and go while the user types: whoever
        has pushed the row to one of them finds it there again, and no letter has to lay them out.
      */}
      <div
        ref={row}
        role="toolbar"
        aria-label="Tombol editor"
        style={list ? { ...styles.row, visibility: "hidden" } : styles.row}
      >
        <Keys
          keysOf={keysFor}
          latest={latest}
          language={editor.file.language}
          readOnly={editor.file.readOnly}
        />
      </div>
      {list ? (
        <Completions editor={editor} list={list} />
      ) : (
        <PushOn forMouse row={row} background={colors.bar} />
      )}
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
    // A mouse may be let go anywhere. Fingers leave too, but before their click.
    onPointerLeave: ({ pointerType }: PointerEvent) => {
      if (pointerType === "mouse") release();
    },
    onClick: release,
  };
}

interface KeysProps {
  keysOf: (language: string) => readonly RowKey[];
  latest: () => EditorCore;
  language: string;
  readOnly: boolean;
}

export const Keys = memo(function Keys({ keysOf, latest, language, readOnly }: KeysProps) {
  const keys = keysOf(language);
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
}));
