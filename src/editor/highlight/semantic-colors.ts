/**
 * What the language server knows more about a text than its words show. It answers a moment after the
 * last change, so its colours stay on the lines that are still what they were; all others have only the
 * highlighter's own until the next answer.
 */
import { useEffect, useState } from "react";
import { useStore } from "../../platform/store.ts";
import { diffRange } from "../../workspace/model/changed-range.ts";
import { isKawungPath } from "../../workspace/model/language-packs.ts";
import { getText, lspSemanticTokens } from "../../workspace/store.ts";
import type { EditorCore } from "../editor-core.ts";
import { editorText } from "../text/line-ends.ts";
import { followLines } from "../text/line-following.ts";
import type { LineState } from "./highlighter.ts";
import { linesForText } from "./line-list.ts";
import { statesForLines } from "./line-states.ts";
import {
  decodeSemantic,
  reuseSemanticSpans,
  type SemanticSpan,
  type SpansByLine,
} from "./semantic-tokens.ts";

/** Gives a line's spans; lines count from 0. */
export type SpanLookup = Pick<SpansByLine, "get">;

/** An answer and the text that it was given for. */
export interface SemanticAnswer {
  readonly lines: readonly string[];
  readonly states: readonly LineState[];
  readonly spans: SpansByLine;
}

const REQUEST_DELAY_MS = 600;

export function useSemanticAnswer(editor: EditorCore, textVersion: number): SemanticAnswer | null {
  const [last, setLast] = useState<{ editor: EditorCore; answer: SemanticAnswer } | null>(null);
  const isLarge = useStore(editor.state, (state) => state.isLarge);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of a text asks for new colours
  useEffect(() => {
    const { path, language } = editor.file;
    if (!isKawungPath(path) || isLarge) return;
    let isWanted = true;
    const request = async () => {
      try {
        const tokens = await lspSemanticTokens(path);
        if (!isWanted || !tokens) return;
        // Mostly the text that is shown, whose lines are known.
        const lines = linesForText(editorText(getText(path)));
        const states = statesForLines(lines, language);
        const spans = decodeSemantic(tokens.data, tokens.legend);
        setLast((old) => {
          const answer = { lines, states, spans: reuseSemanticSpans(old?.answer.spans, spans) };
          return { editor, answer };
        });
      } catch (error) {
        console.warn("Semantic token request failed:", error);
      }
    };
    const timer = setTimeout(request, REQUEST_DELAY_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [editor, textVersion, isLarge]);
  return last?.editor === editor ? last.answer : null;
}

/** The answer's spans for a later text: they go with their lines and, in a changed line, their words. */
export function spansForLines(
  { lines: oldLines, states: oldStates, spans }: SemanticAnswer,
  lines: readonly string[],
  states: readonly LineState[],
): SpanLookup {
  const { isSame, oldLine } = followLines(oldLines, lines);
  /** Whoever draws a line must get the same list again. */
  const changed = new Map<number, readonly SemanticSpan[]>();
  return {
    get(line) {
      const old = oldLine(line);
      const known = old === null ? undefined : spans.get(old);
      if (old === null || !known || oldStates[old] !== states[line]) return undefined;
      if (isSame(line)) return known;
      const moved = changed.get(line) ?? spansAfterEdit(known, oldLines[old], lines[line]);
      changed.set(line, moved);
      return moved;
    },
  };
}

function spansAfterEdit(
  spans: readonly SemanticSpan[],
  before: string,
  after: string,
): readonly SemanticSpan[] {
  const { a, b, ins } = diffRange(before, after);
  return spans.flatMap((span) => {
    if (span.start + span.length < a) return span;
    return span.start > b ? { ...span, start: span.start + ins - (b - a) } : [];
  });
}
