/** The text that the user sees; the field that he types into lies under it. */
import type { ThemeName } from "../../ui/theme/palettes.ts";
import { offsetForLineColumn } from "../../workspace/model/text-position.ts";
import type { EditorCore } from "../editor-core.ts";
import { linesForText } from "../highlight/line-list.ts";
import { statesForLines } from "../highlight/line-states.ts";
import { type SemanticAnswer, spansForLines } from "../highlight/semantic-colors.ts";
import { type CheckedLines, marksForLines } from "./diagnostic-lines.ts";
import { createBlock, HighlightBlock, placeBlock } from "./highlight-block.ts";
import { type BlockRange, HIGHLIGHT_BLOCK_LINES, type Viewport } from "./viewport.ts";

/** What the text looks like beside the text itself. */
export interface TextLook {
  readonly theme: ThemeName;
  readonly checked: CheckedLines | null;
  readonly semantic: SemanticAnswer | null;
}

/** The blocks that have been drawn, by their first line. */
type Drawn<Block> = Map<number, Block>;

/** Draws what is in view, within the very change of the text: no frame shows one without the other. */
export class TextLayer {
  readonly #viewport: Viewport;
  #place: HTMLElement | null = null;
  #editor: EditorCore | null = null;
  /** None while a file is on its way in: what is known of the one before doesn't fit its text. */
  #look: TextLook | null = null;
  #drawnText = "";
  #highlighted: Drawn<HighlightBlock> = new Map();
  #plain: Drawn<HTMLElement> = new Map();

  constructor(viewport: Viewport) {
    this.#viewport = viewport;
  }

  /** Returns the function that ends it. */
  attach(place: HTMLElement): () => void {
    this.#place = place;
    return this.#viewport.blocks.subscribe(() => this.#draw());
  }

  /** The editor's text is drawn from its first look on. Returns the function that ends it. */
  open(editor: EditorCore): () => void {
    this.#editor = editor;
    this.#look = null;
    return editor.state.subscribe(() => {
      if (editor.text !== this.#drawnText) this.#draw();
    });
  }

  setLook(look: TextLook): void {
    this.#look = look;
    this.#draw();
  }

  #draw(): void {
    if (!this.#place || !this.#editor || !this.#look) return;
    const { text, isLarge } = this.#editor.state.get();
    const { language } = this.#editor.file;
    const range = this.#viewport.blocks.get();
    this.#drawnText = text;
    if (isLarge) this.#drawPlain(text, range);
    else this.#drawHighlighted(text, language, range, this.#look);
  }

  #drawHighlighted(
    text: string,
    language: string,
    range: BlockRange,
    { theme, checked, semantic }: TextLook,
  ): void {
    const lines = linesForText(text);
    const states = statesForLines(lines, language);
    const diagnosticLines = marksForLines(checked, lines);
    const spans = semantic && spansForLines(semantic, lines, states);
    const drawn: Drawn<HighlightBlock> = new Map();
    for (const { start, count } of blocksOf(range, lines.length)) {
      const block = this.#highlighted.get(start) ?? new HighlightBlock();
      drawn.set(start, block);
      block.draw({ start, count, lines, states, language, diagnosticLines, spans, theme });
    }
    this.#highlighted = drawn;
    this.#plain = new Map();
    this.#show([...drawn.values()].map((block) => block.element));
  }

  #drawPlain(text: string, range: BlockRange): void {
    const drawn: Drawn<HTMLElement> = new Map();
    for (const { start, count, content } of plainBlocks(text, range)) {
      const block = this.#plain.get(start) ?? createBlock();
      drawn.set(start, block);
      if (block.textContent === content) continue;
      placeBlock(block, start, count);
      block.textContent = content;
    }
    this.#plain = drawn;
    this.#highlighted = new Map();
    this.#show([...drawn.values()]);
  }

  #show(blocks: readonly HTMLElement[]): void {
    if (!this.#place) return;
    const { children } = this.#place;
    const isShown = blocks.length === children.length && blocks.every((b, i) => b === children[i]);
    if (!isShown) this.#place.replaceChildren(...blocks);
  }
}

/** The blocks of the range that have lines. Lines count from 0. */
export function blocksOf(
  { first, last }: BlockRange,
  lineCount: number,
): { start: number; count: number }[] {
  const blocks = [];
  for (let block = first; block <= last; block++) {
    const start = block * HIGHLIGHT_BLOCK_LINES;
    if (start >= lineCount) break;
    blocks.push({ start, count: Math.min(HIGHLIGHT_BLOCK_LINES, lineCount - start) });
  }
  return blocks;
}

function plainBlocks(
  text: string,
  { first, last }: BlockRange,
): { start: number; count: number; content: string }[] {
  const blocks = [];
  const firstLine = first * HIGHLIGHT_BLOCK_LINES + 1;
  const place = offsetForLineColumn(text, firstLine, 1);
  // A text that has become shorter may end above what was in view.
  if (place.line < firstLine) return [];
  let { offset } = place;
  for (let block = first; block <= last && offset <= text.length; block++) {
    let end = offset - 1;
    let count = 0;
    while (count < HIGHLIGHT_BLOCK_LINES && end < text.length) {
      const lineFeed = text.indexOf("\n", end + 1);
      end = lineFeed < 0 ? text.length : lineFeed;
      count++;
    }
    const start = block * HIGHLIGHT_BLOCK_LINES;
    blocks.push({ start, count, content: text.slice(offset, end) });
    offset = end + 1;
  }
  return blocks;
}
