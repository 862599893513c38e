/** One field that finds files, commands and lines. What is chosen is for the host to do. */
import { type KeyboardEvent, useId, useMemo, useRef, useState } from "react";
import { Modal } from "../../platform/modal.tsx";
import { Button } from "../../ui/controls/Button.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { TextField } from "../../ui/controls/TextField.tsx";
import { WideCard } from "../../ui/dialog/WideCard.tsx";
import { useDrawnRange } from "../../ui/layout/use-drawn-range.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { CommandId } from "../../workspace/model/command-palette.ts";
import { moveHighlight } from "../../workspace/model/quick-open.ts";
import {
  emptyText,
  headerText,
  listRows,
  type PaletteSource,
  type QuickOpenRow,
  type RowTexts,
  rowTexts,
} from "./palette-rows.ts";

interface QuickOpenProps extends PaletteSource {
  visible: boolean;
  /** What the field starts with. */
  initialQuery?: string;
  onClose: () => void;
  onOpenFile: (path: string) => void;
  /** Line and column count from 1. */
  onOpenFileAtLine?: (path: string, line: number, column: number | null) => void;
  onCommand: (id: CommandId) => void;
  onGoToLine: (line: number, column: number | null) => void;
}

/**
 * Pixels, shared by the row style and the scrolling in moveByKey, which counts on equal rows. A
 * row with both lines needs 19 + 16 for text and 12 for padding, 47 in all, so minHeight decides
 * the height.
 */
const ROW_HEIGHT = 52;
/** In the highest window of a phone. */
const ROWS_IN_SIGHT = { start: 0, end: 15 };
const ROWS_AT_ONCE = 20;

/**
 * The key remounts the form when the host passes another initial query. Without it, useState would
 * keep the old text and mark, since it reads its initial value only once.
 */
export function QuickOpen(props: QuickOpenProps) {
  const { visible, initialQuery = "", onClose } = props;
  return (
    <Modal visible={visible} fade onBack={onClose}>
      <QuickOpenForm key={initialQuery} {...props} />
    </Modal>
  );
}

/**
 * choice collects the props not taken out by name, among them the host's callbacks that choose
 * uses.
 */
function QuickOpenForm({
  initialQuery = "",
  files,
  recentPaths,
  activePath,
  commands,
  onClose,
  ...choice
}: QuickOpenProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const [text, setText] = useState(initialQuery);
  const [marked, setMarked] = useState(0);
  const scroller = useRef<HTMLDivElement>(null);
  const listId = useId();
  const rowId = (index: number) => `${listId}-${index}`;
  // Memoised so that the object stays the same while its four parts do. A new one on each render
  // would make listRows search again every time, even when only the mark moves.
  const source = useMemo(
    () => ({ files, recentPaths, activePath, commands }),
    [files, recentPaths, activePath, commands],
  );
  const list = useMemo(() => listRows(text, source), [text, source]);
  // Only the end of the range is used. Rows are drawn from the first one on, so an index in the
  // drawn slice is also the index in list.rows, which rowId and the highlight rely on.
  const drawn = useDrawnRange(list.rows.length, ROWS_IN_SIGHT, ROWS_AT_ONCE);
  // The list can shrink under the mark when the files change. A mark of 7 with 3 rows becomes 2;
  // with no rows the inner minimum is -1 and the result 0, which submit finds empty.
  const highlighted = Math.max(0, Math.min(marked, list.rows.length - 1));

  // Calls exactly one callback and does not close the dialog, which is left to the host. A file
  // row with a line falls back to opening the plain file when the host has no onOpenFileAtLine,
  // and a missing column is passed on as null.
  const choose = (row: QuickOpenRow) => {
    if (row.kind === "command") choice.onCommand(row.command.id);
    else if (row.kind === "line") choice.onGoToLine(row.line, row.column);
    else if (row.line === undefined || !choice.onOpenFileAtLine) choice.onOpenFile(row.path);
    else choice.onOpenFileAtLine(row.path, row.line, row.column ?? null);
  };
  // A new text gives a new list, so an old mark or scroll position would point at unrelated rows.
  const change = (next: string) => {
    setText(next);
    setMarked(0);
    scroller.current?.scrollTo(0, 0);
  };
  const moveByKey = (event: KeyboardEvent) => {
    const step = event.key === "ArrowDown" ? 1 : event.key === "ArrowUp" ? -1 : 0;
    // Other keys go on to the field. During composition the arrow keys belong to the input method,
    // which uses them to pick among its suggestions.
    if (step === 0 || event.nativeEvent.isComposing) return;
    // Otherwise the arrows would also move the text cursor in the field.
    event.preventDefault();
    // Starts from the clamped highlight rather than from marked, so the step begins at the row the
    // user sees marked.
    const next = moveHighlight(highlighted, step, list.rows.length);
    // For row 10 the list scrolls to (10 - 2) * 52 = 416 pixels. Rows 0 and 1 give a negative
    // target, which the browser treats as 0.
    setMarked(next);
    // Two rows stay in view above the marked one.
    scroller.current?.scrollTo(0, (next - 2) * ROW_HEIGHT);
  };
  const submit = () => {
    // Undefined for an empty list, so submitting then does nothing.
    const row = list.rows[highlighted];
    if (row) choose(row);
  };

  // The keyboard focus remains in the field, and aria-activedescendant tells assistive technology
  // which option is marked. That works only while the ids given to the rows come from the same
  // rowId. Without rows the attribute is left out, as there is nothing to point to.
  return (
    <WideCard label="Pencarian cepat" atTop>
      <div style={styles.search}>
        <Icon name="search" size={20} color={colors.muted} />
        <TextField
          autoFocus
          inBar
          role="combobox"
          aria-autocomplete="list"
          aria-expanded={list.rows.length > 0}
          aria-controls={listId}
          aria-activedescendant={list.rows.length > 0 ? rowId(highlighted) : undefined}
          label="Pencarian cepat: berkas, perintah dengan awalan >, atau baris dengan awalan titik dua"
          placeholder="Cari berkas…  > perintah  : baris"
          enterKeyHint="go"
          value={text}
          onChange={change}
          onSubmit={submit}
          onKeyDown={moveByKey}
          style={styles.field}
        />
        <Button icon="close" label="Tutup pencarian cepat" onPress={onClose} />
      </div>
      <p role="status" style={styles.header}>
        {headerText(list, source)}
      </p>
      {list.rows.length === 0 ? (
        <p style={styles.empty}>{emptyText(list, activePath)}</p>
      ) : (
        <div
          ref={scroller}
          id={listId}
          role="listbox"
          aria-label="Hasil pencarian cepat"
          style={styles.list}
        >
          {list.rows.slice(0, drawn.end).map((row, index) => (
            <Row
              key={row.key}
              id={rowId(index)}
              texts={rowTexts(row, source)}
              isCommand={row.kind === "command"}
              highlighted={index === highlighted}
              onPress={() => choose(row)}
            />
          ))}
        </div>
      )}
    </WideCard>
  );
}

interface RowProps {
  id: string;
  texts: RowTexts;
  isCommand: boolean;
  highlighted: boolean;
  onPress: () => void;
}

/** The focus stays in the field, whose arrow keys lead here. */
function Row({ id, texts, isCommand, highlighted, onPress }: RowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  // label becomes the row's accessible name in place of the visible title and detail. An empty
  // detail draws no second line.
  const { icon, title, detail, label } = texts;
  return (
    <Pressable
      id={id}
      role="option"
      tabIndex={-1}
      aria-label={label}
      aria-selected={highlighted}
      onPress={onPress}
      once
      pressedBackground={colors.panelRaised}
      style={highlighted ? { ...styles.row, ...styles.highlighted } : styles.row}
    >
      <Icon name={icon} size={20} color={highlighted ? colors.accent : colors.muted} />
      <span style={styles.texts}>
        <span style={{ ...styles.title, color: highlighted ? colors.accent : colors.text }}>
          {title}
        </span>
        {detail === "" ? null : <span style={styles.detail}>{detail}</span>}
      </span>
      {isCommand ? <Icon name="chevron-right" size={18} color={colors.muted} /> : null}
    </Pressable>
  );
}

/**
 * Each row has a 3 pixel left border, transparent until highlighted, so marking it changes colours
 * without shifting the content. With the left padding of 11 it adds up to the 14 on the right.
 */
const createStyles = styleFactory((colors) => {
  // Cuts long text with an ellipsis instead of wrapping, which would make a row higher than
  // ROW_HEIGHT and upset the scrolling. The const assertion keeps the literal types that style
  // properties require.
  const oneLine = { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" } as const;
  return {
    search: {
      display: "flex",
      alignItems: "center",
      flex: "none",
      gap: 10,
      padding: "4px 4px 4px 14px",
      borderBottom: `1px solid ${colors.line}`,
    },
    field: { padding: 0, border: 0, background: "none", fontSize: 15 },
    header: {
      ...oneLine,
      flex: "none",
      padding: "8px 14px",
      fontSize: 11,
      lineHeight: "15px",
      color: colors.muted,
    },
    empty: { padding: "8px 14px 18px", fontSize: 13, lineHeight: "19px", color: colors.muted },
    list: { flex: 1, minHeight: 0, overflowY: "auto", scrollbarWidth: "none" },
    row: {
      display: "flex",
      alignItems: "center",
      gap: 12,
      boxSizing: "border-box",
      width: "100%",
      minHeight: ROW_HEIGHT,
      padding: "6px 14px 6px 11px",
      borderWidth: "0 0 0 3px",
      borderStyle: "solid",
      borderColor: "transparent",
    },
    highlighted: { borderColor: colors.accent, backgroundColor: colors.panelRaised },
    texts: { display: "flex", flexDirection: "column", flex: 1, minWidth: 0 },
    title: { ...oneLine, fontSize: 14, lineHeight: "19px", fontWeight: 700 },
    detail: { ...oneLine, fontSize: 12, lineHeight: "16px", color: colors.muted },
  };
});
