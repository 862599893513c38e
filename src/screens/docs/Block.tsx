/** One block of a document, by its kind. */
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { CodeBlock } from "./CodeBlock.tsx";
import { type DocBlock, type DocSpan, spansText } from "./document.ts";
import { Inline } from "./Inline.tsx";

/**
 * Reader counts up just before it draws a code block, so a block of another kind gets the number
 * of the last code block above it, or 0. Only the `kode` case reads `codeNumber` and `docId`.
 */
interface BlockProps {
  block: DocBlock;
  docId: string;
  /** Of a code block: its place among the document's code blocks, from 1. */
  codeNumber: number;
}

/**
 * Each kind must end up as exactly one element: Reader takes the child at a block's index for that
 * block when it scrolls, so a wrapper-less pair or an empty result would shift all blocks after
 * it.
 */
export function Block({ block, docId, codeNumber }: BlockProps) {
  const { styles } = useIdeStyles(createStyles);
  switch (block.k) {
    // The spans are joined to one string, so a link or code in a heading gets no look of its own.
    case "h": {
      const text = spansText(block.s);
      // Level 2 is what Reader also offers as a chip; every other level becomes an h3.
      if (block.l === 2) return <h2 style={styles.section}>{text}</h2>;
      return <h3 style={styles.subsection}>{text}</h3>;
    }
    case "p":
      return (
        <p style={styles.text}>
          <Inline spans={block.s} />
        </p>
      );
    case "cat":
      return (
        <p role="note" style={{ ...styles.text, ...styles.note }}>
          <Inline spans={block.s} />
        </p>
      );
    case "ul":
      return (
        <ul style={{ ...styles.text, ...styles.list }}>
          <Items items={block.i} />
        </ul>
      );
    case "ol":
      return (
        <ol style={{ ...styles.text, ...styles.list }}>
          <Items items={block.i} />
        </ol>
      );
    case "tbl":
      return <Table header={block.h} rows={block.r} />;
    case "kode":
      return <CodeBlock block={block} docId={docId} number={codeNumber} />;
  }
}

/**
 * Gives bare list items without a parent, so that the ordered and the unordered list can share it.
 */
function Items({ items }: { items: readonly DocSpan[][] }) {
  const { styles } = useIdeStyles(createStyles);
  return items.map((item, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a document never changes
    <li key={index} style={styles.item}>
      <Inline spans={item} />
    </li>
  ));
}

/** CSS pixels. */
const COLUMN_WIDTH = 170;
/** It names what the second one explains. */
const FIRST_OF_TWO = "40%";

/** Two columns share the screen; more keep a width in which sentences can be read, and are swiped. */
function Table({ header, rows }: { header: readonly DocSpan[][]; rows: readonly DocSpan[][][] }) {
  const { styles } = useIdeStyles(createStyles);
  // The header alone decides for the whole table; the lengths of the rows are not looked at.
  const fits = header.length <= 2;
  // The width includes the padding, as cells are sized by their border box. Three columns ask for
  // 3 × 170 = 510 pixels, and the frame scrolls sideways where it is narrower.
  const cellStyle = fits ? styles.cell : { ...styles.cell, width: COLUMN_WIDTH };
  // `headerCell` comes last so that its `borderTop` of 0 replaces the line each cell draws above
  // itself; the frame has a border there already.
  const headerStyle = { ...cellStyle, ...styles.headerCell };
  // In a fixed table layout the first row settles the column widths, so it is enough to set this
  // on one header cell: 40% for the first column, the remaining 60% for the second.
  const firstStyle = fits ? { ...headerStyle, width: FIRST_OF_TWO } : headerStyle;
  return (
    <div style={styles.tableFrame}>
      <table style={{ ...styles.table, width: fits ? "100%" : "max-content" }}>
        <thead>
          <tr>
            {header.map((cell, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a document never changes
              <th key={index} scope="col" style={index === 0 ? firstStyle : headerStyle}>
                <Inline spans={cell} />
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, rowIndex) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a document never changes
            <tr key={rowIndex}>
              {row.map((cell, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a document never changes
                <td key={index} style={cellStyle}>
                  <Inline spans={cell} />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

/**
 * A fixed layout does not widen a column for a long word, hence `overflowWrap` in `cell`.
 * `minWidth` in `table` stretches columns that would end before the frame does, such as 510 pixels
 * in a frame of 600.
 */
const createStyles = styleFactory((colors) => ({
  section: {
    paddingTop: 20,
    fontSize: 22,
    lineHeight: 1.25,
    fontWeight: 800,
    color: colors.text,
  },
  subsection: {
    paddingTop: 10,
    fontSize: 18,
    lineHeight: 1.3,
    fontWeight: 700,
    color: colors.text,
  },
  text: { fontSize: 16, lineHeight: 1.6, overflowWrap: "anywhere", color: colors.text },
  note: {
    padding: "10px 14px",
    borderLeft: `4px solid ${colors.amber}`,
    borderRadius: "4px 10px 10px 4px",
    backgroundColor: colors.amberSoft,
  },
  list: { margin: 0, paddingLeft: "1.6em" },
  item: { paddingLeft: 2, marginBottom: 6 },
  tableFrame: {
    overflowX: "auto",
    border: `1px solid ${colors.line}`,
    borderRadius: RADIUS.control,
    backgroundColor: colors.panel,
  },
  table: {
    borderCollapse: "collapse",
    tableLayout: "fixed",
    minWidth: "100%",
  },
  cell: {
    boxSizing: "border-box",
    padding: "8px 12px",
    borderTop: `1px solid ${colors.line}`,
    textAlign: "left",
    verticalAlign: "top",
    fontSize: 14,
    lineHeight: 1.5,
    overflowWrap: "anywhere",
    color: colors.text,
  },
  headerCell: { borderTop: 0, fontWeight: 700, backgroundColor: colors.panelRaised },
}));
