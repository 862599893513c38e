/** The text that the user sees; the field that he types into lies under it. */
import { memo, useMemo } from "react";
import { useStore } from "../../platform/store.ts";
import type { ThemeName } from "../../ui/theme/palettes.ts";
import { offsetForLineColumn } from "../../workspace/model/text-position.ts";
import type { EditorCore } from "../editor-core.ts";
import { linesForText } from "../highlight/line-list.ts";
import { statesForLines } from "../highlight/line-states.ts";
import { type SemanticAnswer, spansForLines } from "../highlight/semantic-colors.ts";
import type { DiagnosticLines } from "./diagnostic-lines.ts";
import { blockStyle, HighlightBlock } from "./HighlightBlock.tsx";
import { type BlockRange, HIGHLIGHT_BLOCK_LINES, type Viewport } from "./viewport.ts";

interface TextLayerProps {
  editor: EditorCore;
  viewport: Viewport;
  diagnosticLines: DiagnosticLines;
  semantic: SemanticAnswer | null;
  theme: ThemeName;
}

/**
 * Large texts take the plain way, which ignores the rest of the look: no tokens, spans or
 * severities are worked out for them.
 */
export function TextLayer({ editor, viewport, ...look }: TextLayerProps) {
  const { text, isLarge } = useStore(editor.state, pickText);
  const range = useStore(viewport.blocks);
  return isLarge ? (
    <PlainText text={text} range={range} />
  ) : (
    <HighlightedText text={text} range={range} language={editor.file.language} {...look} />
  );
}

interface HighlightedTextProps extends Omit<TextLayerProps, "editor" | "viewport"> {
  text: string;
  range: BlockRange;
  language: string;
}

/**
 * Lines, states and spans are for the whole text, since a line's state depends on what stands
 * above it; only the blocks in range are then drawn from them.
 */
function HighlightedText({ text, range, language, semantic, ...look }: HighlightedTextProps) {
  const lines = linesForText(text);
  const states = statesForLines(lines, language);
  const spans = useMemo(
    () => semantic && spansForLines(semantic, lines, states),
    [semantic, lines, states],
  );
  return blocksOf(range, lines.length).map(({ start, count }) => (
    <HighlightBlock
      key={start}
      start={start}
      count={count}
      lines={lines}
      states={states}
      language={language}
      spans={spans}
      {...look}
    />
  ));
}

/** Too long to be looked into line by line. */
function PlainText({ text, range }: { text: string; range: BlockRange }) {
  const blocks = useMemo(() => plainBlocks(text, range), [text, range]);
  return blocks.map(({ start, content }) => (
    <PlainBlock key={start} start={start} content={content} />
  ));
}

/**
 * The content is a string and compares by value, so an edit draws only the blocks whose text has
 * become different.
 */
const PlainBlock = memo(function PlainBlock({
  start,
  content,
}: {
  start: number;
  content: string;
}) {
  return <div style={blockStyle(start)}>{content}</div>;
});

function plainBlocks(text: string, range: BlockRange): { start: number; content: string }[] {
  const blocks = [];
  const firstLine = range.first * HIGHLIGHT_BLOCK_LINES + 1;
  const place = offsetForLineColumn(text, firstLine, 1);
  // A text that has become shorter may end above what was in view.
  if (place.line < firstLine) return [];
  let { offset } = place;
  // An offset equal to the length still counts: after a final line feed there is an empty last
  // line, which may have a block to itself.
  for (let block = range.first; block <= range.last && offset <= text.length; block++) {
    // One before the offset, so that the first search starts exactly at it. Were a block two
    // lines, "a\nb\nc" would take end from -1 to 1 to 3 and give "a\nb"; the next block starts at
    // 4, finds no line feed and ends at the length, 5.
    let end = offset - 1;
    for (let line = 0; line < HIGHLIGHT_BLOCK_LINES && end < text.length; line++) {
      const lineFeed = text.indexOf("\n", end + 1);
      end = lineFeed < 0 ? text.length : lineFeed;
    }
    blocks.push({ start: block * HIGHLIGHT_BLOCK_LINES, content: text.slice(offset, end) });
    // Steps over the line feed between two blocks, which belongs to neither. After the last line
    // this is beyond the length and ends the loop.
    offset = end + 1;
  }
  return blocks;
}

/** The blocks of the range that have lines. */
export function blocksOf(
  { first, last }: BlockRange,
  lineCount: number,
): { start: number; count: number }[] {
  const blocks = [];
  for (let block = first; block <= last; block++) {
    const start = block * HIGHLIGHT_BLOCK_LINES;
    // Starts only grow, so no later block can have lines either.
    if (start >= lineCount) break;
    // The last block may be short: with 120 lines and blocks of 50, the one from 100 has 20.
    blocks.push({ start, count: Math.min(HIGHLIGHT_BLOCK_LINES, lineCount - start) });
  }
  return blocks;
}

function pickText({ text, isLarge }: { text: string; isLarge: boolean }) {
  return { text, isLarge };
}
