/** What could be written at the caret, in one row that is pushed sideways. */
import { memo, useLayoutEffect } from "react";
import { useStore } from "../../platform/store.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { COMPLETION_KIND_LABEL } from "../completion/completion.ts";
import { acceptCompletion } from "../completion/completion-actions.ts";
import { shownCompletions } from "../completion/completion-requests.ts";
import type { CompletionList, EditorCore } from "../editor-core.ts";
import { EditorKey } from "./EditorKey.tsx";

interface CompletionsProps {
  editor: EditorCore;
  list: CompletionList;
}

/** A longer detail would push the next item out of view. */
const MAX_SHOWN_DETAIL = 28;

export const Completions = memo(function Completions({ editor, list }: CompletionsProps) {
  const { styles } = useIdeStyles(createStyles);
  const { items, total } = list;
  const rest = total - items.length;
  return (
    <div role="toolbar" aria-label="Saran kode" className="unasked" style={styles.row}>
      {items.map((item, i) => {
        const kind = item.kind === undefined ? undefined : COMPLETION_KIND_LABEL[item.kind];
        const isShort = item.detail && item.detail.length <= MAX_SHOWN_DETAIL;
        return (
          <EditorKey
            // biome-ignore lint/suspicious/noArrayIndexKey: an item is told by its place
            key={i}
            label={[`Sisipkan ${item.label}`, kind, item.detail].filter(Boolean).join(", ")}
            onPress={() => {
              // While a finger held it still, the text may have gone on, and have completions of its own.
              if (shownCompletions(editor.state.get()) === list) acceptCompletion(editor, item);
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

/** Lines that the row covers where it lies over the text. */
const COVERED_LINES = 2;

/**
 * Where there is no row of keys, the completions come and go over the lower edge of the text: nothing else
 * moves, and the caret's line goes up when it would lie below them.
 */
export function FloatingCompletions({ editor }: { editor: EditorCore }) {
  const { styles } = useIdeStyles(createStyles);
  const list = useStore(editor.state, shownCompletions);
  useLayoutEffect(() => {
    const { caret } = editor;
    if (list) editor.scrollCaretIntoView({ ...caret, line: caret.line + COVERED_LINES });
  }, [editor, list]);
  return (
    <div style={styles.edge}>
      {list ? (
        <div style={styles.floating}>
          <Completions editor={editor} list={list} />
        </div>
      ) : null}
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  row: {
    position: "absolute",
    inset: 0,
    display: "flex",
    alignItems: "center",
    padding: "0 4px",
    overflowX: "auto",
    scrollbarWidth: "none",
  },
  label: { color: colors.accent },
  detail: { marginLeft: 4, color: colors.muted, fontFamily: "system-ui, sans-serif", fontSize: 11 },
  rest: { flex: "none", padding: "0 8px", color: colors.muted, fontSize: 12 },
  edge: { position: "relative", flex: "none" },
  floating: {
    position: "absolute",
    inset: "auto 0 0",
    height: 44,
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
}));
