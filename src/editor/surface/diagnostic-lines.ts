import { type Diagnostic, type Severity, severityOf } from "../../workspace/model/problems.ts";

/** By line, from 0. Lines without problems are missing. */
export type DiagnosticLines = ReadonlyMap<number, Severity>;

/** Marks every line that a problem reaches over; of several problems the worst one counts. */
export function diagnosticLineMap(
  diagnostics: readonly Diagnostic[],
  lineCount: number,
): DiagnosticLines {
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
