/** Coloured lines, drawn anew only where something about them has changed. */
import { type CSSProperties, memo } from "react";
import { IDE_DARK, IDE_LIGHT, IDE_TOKEN_COLORS, type ThemeName } from "../../ui/theme/palettes.ts";
import type { Severity } from "../../workspace/model/problems.ts";
import type { LineState, TokenKind } from "../highlight/highlighter.ts";
import type { SpanLookup } from "../highlight/semantic-colors.ts";
import { mergeSemanticTokens, type SemanticSpan } from "../highlight/semantic-tokens.ts";
import type { DiagnosticLines } from "./diagnostic-lines.ts";

interface HighlightBlockProps {
  /** From 0. */
  start: number;
  count: number;
  /**
   * The lines of the whole text, as are the states; start and count say which of them belong to
   * this block.
   */
  lines: readonly string[];
  /**
   * The state in which each line begins, at the same index as the line.
   */
  states: readonly LineState[];
  language: string;
  diagnosticLines: DiagnosticLines;
  spans: SpanLookup | null;
  theme: ThemeName;
}

interface HighlightLineProps {
  line: string;
  state: LineState;
  language: string;
  severity: Severity | null;
  spans: readonly SemanticSpan[] | null;
  theme: ThemeName;
}

type Look = {
  readonly tokens: Readonly<Record<TokenKind, CSSProperties>>;
  /**
   * Only severities 1 and 2 have a tint. Lines with 3 or 4 find undefined here and keep their
   * background.
   */
  readonly bySeverity: Readonly<Partial<Record<Severity, CSSProperties>>>;
};

/** Made once: a line's style is the same object at every drawing. */
const LOOKS: Readonly<Record<ThemeName, Look>> = {
  gelap: createLook("gelap", IDE_DARK),
  terang: createLook("terang", IDE_LIGHT),
};

/**
 * Lines and states may come as new arrays after an edit, so the usual comparison of props would
 * draw every block again; highlightBlockPropsEqual looks at this block's entries instead. The
 * plain colour is set on the block itself, which lets plain tokens be bare text without a span.
 */
export const HighlightBlock = memo(function HighlightBlock({
  start,
  count,
  lines,
  states,
  language,
  diagnosticLines,
  spans,
  theme,
}: HighlightBlockProps) {
  return (
    <div
      className="code-lines"
      style={{ ...blockStyle(start), color: LOOKS[theme].tokens.plain.color }}
    >
      {lines.slice(start, start + count).map((line, i) => (
        <HighlightLine
          // biome-ignore lint/suspicious/noArrayIndexKey: a line is told by its place
          key={i}
          line={line}
          state={states[start + i]}
          language={language}
          severity={diagnosticLines.get(start + i) ?? null}
          spans={spans?.get(start + i) ?? null}
          theme={theme}
        />
      ))}
    </div>
  );
}, highlightBlockPropsEqual);

/** Whether the block may stay as it was drawn last. */
export function highlightBlockPropsEqual(
  previous: HighlightBlockProps,
  next: HighlightBlockProps,
): boolean {
  const { start, count } = next;
  // A block that has moved, or a last block that has gained or lost lines, is always drawn again.
  if (previous.start !== start || previous.count !== count) return false;
  if (previous.language !== next.language || previous.theme !== next.theme) return false;
  // Strings, states and severities compare by value, but spans by identity: a lookup that builds a
  // new array for an unchanged line has it drawn again. Any prop added to the block must be
  // compared in this function as well, or a change of it would not show.
  const isSame = (at: number) =>
    previous.lines[at] === next.lines[at] &&
    previous.states[at] === next.states[at] &&
    previous.diagnosticLines.get(at) === next.diagnosticLines.get(at) &&
    previous.spans?.get(at) === next.spans?.get(at);
  for (let at = start; at < start + count; at++) if (!isSame(at)) return false;
  return true;
}

/**
 * The second sieve: when a block is drawn again, lines whose props are all the same are not split
 * into tokens anew. That works because the props are single values, except spans, which must be
 * the same array.
 */
const HighlightLine = memo(function HighlightLine({
  line,
  state,
  language,
  severity,
  spans,
  theme,
}: HighlightLineProps) {
  const look = LOOKS[theme];
  return (
    <div style={severity ? look.bySeverity[severity] : undefined}>
      {mergeSemanticTokens(line, language, spans, state).map(({ text, type }, i) =>
        type === "plain" ? (
          text
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: a token is told by its place
          <span key={i} style={look.tokens[type]}>
            {text}
          </span>
        ),
      )}
    </div>
  );
});

/** Where the lines from `start` on stand, in whatever holds the text. */
export function blockStyle(start: number): CSSProperties {
  // Each block is placed by its line number alone, so blocks out of view need nothing in their
  // stead: start 40 stands 40 line heights down. The containment keeps layout work inside a block
  // from reaching its neighbours.
  return {
    position: "absolute",
    top: `calc(var(--line-height) * ${start})`,
    left: 0,
    right: 0,
    contain: "layout style",
  };
}

function createLook(theme: ThemeName, { coralSoft, amberSoft }: typeof IDE_DARK): Look {
  const colors = IDE_TOKEN_COLORS[theme];
  const tokens = Object.fromEntries(
    Object.entries(colors).map(([type, color]) => [type, Object.freeze({ color })]),
  ) as Record<TokenKind, CSSProperties>;
  // Frozen because all lines share these objects.
  const tinted = (backgroundColor: string) => Object.freeze({ backgroundColor });
  return { tokens, bySeverity: { 1: tinted(coralSoft), 2: tinted(amberSoft) } };
}
