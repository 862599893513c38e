import { useMemo } from "react";
import { useStore } from "../../platform/store.ts";
import { type Diagnostic, type Severity, severityOf } from "../../workspace/model/problems.ts";
import { getText } from "../../workspace/store.ts";
import type { EditorCore } from "../editor-core.ts";
import { linesForText } from "../highlight/line-list.ts";
import { editorText } from "../text/line-ends.ts";
import { followLines } from "../text/line-following.ts";

/** Gives the worst severity on a line, counted from 0. */
export type DiagnosticLines = Pick<ReadonlyMap<number, Severity>, "get">;

const NO_MARKS: DiagnosticLines = new Map();

/** Marks every line that a problem reaches over; of several problems the worst one counts. */
export function diagnosticLineMap(
  diagnostics: readonly Diagnostic[],
  lineCount: number,
): ReadonlyMap<number, Severity> {
  const worst = new Map<number, Severity>();
  for (const diagnostic of diagnostics) {
    const severity = severityOf(diagnostic);
    const last = Math.min(lineCount - 1, diagnostic.range.end.line);
    for (let line = Math.max(0, diagnostic.range.start.line); line <= last; line++) {
      if (severity < (worst.get(line) ?? Number.POSITIVE_INFINITY)) worst.set(line, severity);
    }
  }
  return worst;
}

/**
 * The marks for the text on screen. The checks run a moment after the last change, and until then each
 * mark goes with its line.
 */
export function useDiagnosticLines(
  editor: EditorCore,
  diagnostics: readonly Diagnostic[],
): DiagnosticLines {
  const hasMarks = diagnostics.length > 0;
  const text = useStore(editor.state, (state) => (hasMarks && !state.isLarge ? state.text : null));
  const checked = useMemo(() => {
    if (!hasMarks) return null;
    const lines = editorText(getText(editor.file.path)).split("\n");
    return { lines, marks: diagnosticLineMap(diagnostics, lines.length) };
  }, [editor, diagnostics, hasMarks]);
  return useMemo(() => {
    if (!checked) return NO_MARKS;
    const lines = text === null ? checked.lines : linesForText(text);
    if (lines.length === checked.lines.length) return checked.marks;
    const { oldLine } = followLines(checked.lines, lines);
    return {
      get(line) {
        const old = oldLine(line);
        return old === null ? undefined : checked.marks.get(old);
      },
    };
  }, [checked, text]);
}
