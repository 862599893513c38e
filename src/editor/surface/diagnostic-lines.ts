import { type Diagnostic, type Severity, severityOf } from "../../workspace/model/problems.ts";
import { linesForText } from "../highlight/line-list.ts";
import { followLines } from "../text/line-following.ts";

/** Gives the worst severity on a line, counted from 0. */
export type DiagnosticLines = Pick<ReadonlyMap<number, Severity>, "get">;

/** The lines of the text that was checked, and what was found on them. */
export interface CheckedLines {
  readonly lines: readonly string[];
  readonly marks: DiagnosticLines;
}

const NO_MARKS: DiagnosticLines = new Map();

/** Null when there is nothing to mark. */
export function checkedLines(
  diagnostics: readonly Diagnostic[],
  text: string,
): CheckedLines | null {
  if (diagnostics.length === 0) return null;
  const lines = linesForText(text);
  return { lines, marks: diagnosticLineMap(diagnostics, lines.length) };
}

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
 * The marks for a later text. The checks run a moment after the last change, and until then each mark
 * goes with its line.
 */
export function marksForLines(
  checked: CheckedLines | null,
  lines: readonly string[],
): DiagnosticLines {
  if (!checked) return NO_MARKS;
  if (lines.length === checked.lines.length) return checked.marks;
  const { oldLine } = followLines(checked.lines, lines);
  return {
    get(line) {
      const old = oldLine(line);
      return old === null ? undefined : checked.marks.get(old);
    },
  };
}
