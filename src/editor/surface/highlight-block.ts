/**
 * Coloured lines. They are drawn straight into the page, since this happens between a key and the next
 * frame: a letter more costs the drawing of one line.
 */
import { IDE_DARK, IDE_LIGHT, IDE_TOKEN_COLORS, type ThemeName } from "../../ui/theme/palettes.ts";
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

const TINTS: Readonly<Record<ThemeName, Partial<Record<Severity, string>>>> = {
  gelap: { 1: IDE_DARK.coralSoft, 2: IDE_DARK.amberSoft },
  terang: { 1: IDE_LIGHT.coralSoft, 2: IDE_LIGHT.amberSoft },
};

export class HighlightBlock {
  readonly element = createBlock();
  #content: BlockContent | null = null;
  /** What each line shows now. */
  #tokens: (readonly HighlightToken[])[] = [];

  draw(next: BlockContent): void {
    const old = this.#content;
    this.#content = next;
    if (old && isSameBlock(old, next)) return;
    const { start, count, theme } = next;
    if (old?.theme !== theme) {
      this.element.style.color = IDE_TOKEN_COLORS[theme].plain;
      this.#tokens = [];
    }
    if (old?.count !== count) placeBlock(this.element, start, count);
    const { children } = this.element;
    while (children.length > count) children[count].remove();
    this.#tokens.length = Math.min(this.#tokens.length, count);
    for (let i = 0; i < count; i++) {
      const line = start + i;
      if (old && i < old.count && old.theme === theme && isSameLine(old, next, line)) continue;
      const element = children[i] ?? this.element.appendChild(document.createElement("div"));
      const { lines, states, language, spans, diagnosticLines } = next;
      const tokens = mergeSemanticTokens(lines[line], language, spans?.get(line), states[line]);
      drawTokens(element, this.#tokens[i], tokens, theme);
      this.#tokens[i] = tokens;
      const severity = diagnosticLines.get(line);
      tint(element, severity && TINTS[theme][severity]);
    }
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

/** Looks into the lists only where they are not the same ones. */
function isSameBlock(old: BlockContent, next: BlockContent): boolean {
  if (old.count !== next.count || old.theme !== next.theme || old.language !== next.language) {
    return false;
  }
  const isUnchanged =
    old.lines === next.lines &&
    old.states === next.states &&
    old.diagnosticLines === next.diagnosticLines &&
    old.spans === next.spans;
  if (isUnchanged) return true;
  for (let i = 0; i < next.count; i++) if (!isSameLine(old, next, next.start + i)) return false;
  return true;
}

function isSameLine(old: BlockContent, next: BlockContent, line: number): boolean {
  return (
    old.lines[line] === next.lines[line] &&
    old.states[line] === next.states[line] &&
    old.diagnosticLines.get(line) === next.diagnosticLines.get(line) &&
    old.spans?.get(line) === next.spans?.get(line)
  );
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
    if (text !== old[i].text) line.childNodes[i].textContent = text;
  }
}

function createToken({ text, type }: HighlightToken, theme: ThemeName): Node {
  if (type === "plain") return document.createTextNode(text);
  const element = document.createElement("span");
  element.style.color = IDE_TOKEN_COLORS[theme][type];
  element.textContent = text;
  return element;
}

function tint(line: Element, color = ""): void {
  if (line instanceof HTMLElement) line.style.backgroundColor = color;
}
