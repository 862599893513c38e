/*
 * Draws the line numbers and problem dots for the blocks of lines that the viewport names, not for
 * the whole text. The line count comes from the editor's store and the block range from the
 * viewport's, and blocksOf cuts that range down to lines that exist. A block's numbers are a
 * single text with line feeds, while each dot is an element of its own. Both are placed by the
 * --line-height property, which an element around the gutter has to set.
 */
import { memo } from "react";
import { useStore } from "../../platform/store.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { EditorCore, EditorState } from "../editor-core.ts";
import { linesForText } from "../highlight/line-list.ts";
import { type CheckedLines, marksForLines } from "./diagnostic-lines.ts";
import { blocksOf } from "./text-layer.ts";
import { TOP_PADDING, type Viewport } from "./viewport.ts";

interface GutterProps {
  editor: EditorCore;
  viewport: Viewport;
  width: number;
  checked: CheckedLines | null;
}

/** Line numbers, with a dot at every line that has a problem. */
export const Gutter = memo(function Gutter({ editor, viewport, width, checked }: GutterProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { lineCount, isLarge } = useStore(editor.state, pickLines);
  const blocks = blocksOf(useStore(viewport.blocks), lineCount);
  // A large text is not split into lines here: its marks stay at the line numbers they had when it
  // was checked. Otherwise the marks are matched to the present lines.
  const marks = isLarge ? checked?.marks : marksForLines(checked, linesForText(editor.text));
  // The keys are severities, 1 being the worst; 3 and 4 share a colour.
  const markColors = { 1: colors.coral, 2: colors.amber, 3: colors.blue, 4: colors.blue };
  return (
    <div aria-hidden="true" style={{ ...styles.gutter, width }}>
      <div style={styles.lines}>
        {blocks.map(({ start, count }) => (
          <div
            key={start}
            style={{ ...styles.numbers, top: `calc(var(--line-height) * ${start})` }}
          >
            {Array.from({ length: count }, (_, i) => start + i + 1).join("\n")}
          </div>
        ))}
        {blocks.flatMap(({ start, count }) => {
          // Lines count from 0 here, as the marks do; only the printed numbers have 1 added.
          const lines = Array.from({ length: count }, (_, i) => start + i);
          return lines.map((line) => {
            const severity = marks?.get(line);
            if (!severity) return null;
            const top = `calc(var(--line-height) * ${line + 0.5} - 3px)`;
            const backgroundColor = markColors[severity];
            return <div key={line} style={{ ...styles.mark, top, backgroundColor }} />;
          });
        })}
      </div>
    </div>
  );
});

function pickLines({ extent, isLarge }: EditorState) {
  return { lineCount: extent.lineCount, isLarge };
}

const createStyles = styleFactory((colors) => ({
  gutter: {
    isolation: "isolate",
    position: "relative",
    flex: "none",
    boxSizing: "border-box",
    borderRight: `1px solid ${colors.line}`,
    backgroundColor: colors.sunken,
    color: colors.gutter,
  },
  lines: { position: "absolute", inset: `${TOP_PADDING}px 0 0` },
  numbers: { position: "absolute", right: 8, textAlign: "right", whiteSpace: "pre" },
  mark: {
    position: "absolute",
    left: 3,
    width: 6,
    height: 6,
    borderRadius: 3,
    pointerEvents: "none",
  },
}));
