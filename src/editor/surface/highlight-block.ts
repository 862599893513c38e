/**
 * Coloured lines. They are drawn straight into the page, since this happens between a key and the next
 * frame: a letter more costs the drawing of one line.
 */
import {
  IDE_DARK,
  IDE_LIGHT,
  IDE_TOKEN_COLORS,
  type IdeColors,
  type ThemeName,
} from "../../ui/theme/palettes.ts";
import type { Severity } from "../../workspace/model/problems.ts";
import type { HighlightToken, LineState } from "../highlight/highlighter.ts";
import type { SpanLookup } from "../highlight/semantic-colors.ts";
import { mergeSemanticTokens } from "../highlight/semantic-tokens.ts";
import type { DiagnosticLines } from "./diagnostic-lines.ts";

/** What a block shows of the text. Lines count from 0. */
export interface BlockContent {
  readonly start: number;
  readonly count: number;
  readonly lines: readonly string[];
  readonly states: readonly LineState[];
  readonly language: string;
  readonly diagnosticLines: DiagnosticLines;
  readonly spans: SpanLookup | null;
  readonly theme: ThemeName;
}

/** Styles of lines. */
const TINTS: Readonly<Record<ThemeName, Partial<Record<Severity, string>>>> = {
  gelap: tints(IDE_DARK),
  terang: tints(IDE_LIGHT),
};

export class HighlightBlock {
  readonly element = createBlock();
  #content: BlockContent | null = null;
  /** What each line shows now. */
  #tokens: (readonly HighlightToken[])[] = [];

  draw(next: BlockContent): void {
    const old = this.#content;
    this.#content = next;
    const { start, count, theme, language } = next;
    const { children } = this.element;
    if (old?.count !== count) {
      placeBlock(this.element, start, count);
      while (children.length > count) children[count].remove();
      this.#tokens.length = Math.min(this.#tokens.length, count);
    }
    const isSame = old?.theme === theme && old.language === language ? sameLines(old, next) : null;
    if (!isSame) {
      this.element.style.color = IDE_TOKEN_COLORS[theme].plain;
      this.#tokens = [];
    }
    for (let i = 0; i < count; i++) if (!isSame?.(start + i)) this.#drawLine(i, next);
  }

  #drawLine(i: number, { start, lines, states, language, theme, ...marks }: BlockContent): void {
    const line = start + i;
    const element = this.element.children[i] ?? this.element.appendChild(createLine());
    const spans = marks.spans?.get(line);
    const tokens = mergeSemanticTokens(lines[line], language, spans, states[line]);
    drawTokens(element, this.#tokens[i], tokens, theme);
    this.#tokens[i] = tokens;
    const severity = marks.diagnosticLines.get(line);
    const tint = severity ? (TINTS[theme][severity] ?? "") : "";
    if (tint || element.hasAttribute("style")) element.setAttribute("style", tint);
  }
}

export function createBlock(): HTMLElement {
  const element = document.createElement("div");
  element.className = "code-block";
  return element;
}

/** For `count` lines from `start` on. */
export function placeBlock({ style }: HTMLElement, start: number, count: number): void {
  style.top = `calc(var(--line-height) * ${start})`;
  style.height = `calc(var(--line-height) * ${count})`;
}

/** Tells the lines that need no drawing. Looks only into what is not the very same as before. */
function sameLines(old: BlockContent, next: BlockContent): (line: number) => boolean {
  const hasSameMarks = old.diagnosticLines === next.diagnosticLines;
  const hasSameSpans = old.spans === next.spans;
  return (line) =>
    line < old.start + old.count &&
    old.lines[line] === next.lines[line] &&
    old.states[line] === next.states[line] &&
    (hasSameMarks || old.diagnosticLines.get(line) === next.diagnosticLines.get(line)) &&
    (hasSameSpans || old.spans?.get(line) === next.spans?.get(line));
}

/** A letter that is typed mostly makes one token longer; the others then stay untouched. */
function drawTokens(
  line: Element,
  old: readonly HighlightToken[] | undefined,
  tokens: readonly HighlightToken[],
  theme: ThemeName,
): void {
  const hasSamePlan =
    old?.length === tokens.length && tokens.every(({ type }, i) => type === old[i].type);
  if (!hasSamePlan) {
    line.replaceChildren(...tokens.map((token) => createToken(token, theme)));
    return;
  }
  for (const [i, { text }] of tokens.entries()) {
    if (text === old[i].text) continue;
    const node = line.childNodes[i];
    // A text node that is changed costs less than a new one.
    (node.firstChild ?? node).nodeValue = text;
  }
}

function createLine(): HTMLElement {
  return document.createElement("div");
}

function createToken({ text, type }: HighlightToken, theme: ThemeName): Node {
  if (type === "plain") return document.createTextNode(text);
  const element = document.createElement("span");
  element.style.color = IDE_TOKEN_COLORS[theme][type];
  element.textContent = text;
  return element;
}

function tints({ coralSoft, amberSoft }: IdeColors): Partial<Record<Severity, string>> {
  return { 1: `background:${coralSoft}`, 2: `background:${amberSoft}` };
}
