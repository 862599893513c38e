/** The language server's diagnostics as the problems panel shows them. */
import { holdsWords, searchWords } from "./text-fold.ts";
import { compareTexts } from "./text-order.ts";

/** What the panel reads of a diagnostic. Lines and characters count from 0. */
export interface Diagnostic {
  message: string;
  /** 1 error, 2 warning, 3 information, 4 hint. */
  severity?: number;
  code?: string | number;
  source?: string;
  range: { start: DiagnosticPosition; end: DiagnosticPosition };
}

interface DiagnosticPosition {
  line: number;
  character: number;
}

export type Severity = 1 | 2 | 3 | 4;

/** By workspace path. */
export type DiagnosticsByFile = ReadonlyMap<string, readonly Diagnostic[]>;

export interface ProblemRow {
  path: string;
  diagnostic: Diagnostic;
}

/** The problems of one file, the worst first. */
export interface ProblemGroup {
  path: string;
  rows: ProblemRow[];
  worst: Severity;
}

export interface CappedProblemGroup extends ProblemGroup {
  /** Before the cap. */
  totalRows: number;
}

export interface CappedProblems {
  groups: CappedProblemGroup[];
  rendered: number;
  total: number;
}

export interface ProblemFilter {
  query: string;
  /** Null: all files. */
  activePath: string | null;
  /** Null: all severities. */
  severity: Severity | null;
}

export type ProblemCounts = Record<Severity | "total", number>;

export const MAX_RENDERED_PROBLEMS = 200;

/** What has no known severity counts as an error. */
export function severityOf({ severity }: Pick<Diagnostic, "severity">): Severity {
  return severity === 2 || severity === 3 || severity === 4 ? severity : 1;
}

/** A publication that repeats what is held changes nothing. */
export function diagnosticsEqual(
  previous: readonly Diagnostic[],
  next: readonly Diagnostic[],
): boolean {
  return (
    previous.length === next.length &&
    previous.every((diagnostic, i) => {
      const other = next[i];
      return other !== undefined && (diagnostic === other || areEqual(diagnostic, other));
    })
  );
}

export function problemCounts(diagnostics: DiagnosticsByFile): ProblemCounts {
  const counts: ProblemCounts = { 1: 0, 2: 0, 3: 0, 4: 0, total: 0 };
  for (const diagnostic of [...diagnostics.values()].flat()) {
    counts[severityOf(diagnostic)]++;
    counts.total++;
  }
  return counts;
}

/** Files with errors come first. Each word of the query must occur somewhere in a row. */
export function groupProblems(
  diagnostics: DiagnosticsByFile,
  { query, activePath, severity }: ProblemFilter,
): ProblemGroup[] {
  const words = searchWords(query);
  const groups: ProblemGroup[] = [];
  for (const [path, list] of diagnostics) {
    if (activePath !== null && activePath !== path) continue;
    const rows = list
      .filter((diagnostic) => severity === null || severityOf(diagnostic) === severity)
      .map((diagnostic) => ({ path, diagnostic }))
      .filter(({ diagnostic }) => holdsWords(textOf(path, diagnostic), words))
      .sort(compareRows);
    const [first] = rows;
    if (first) groups.push({ path, rows, worst: severityOf(first.diagnostic) });
  }
  return groups.sort((a, b) => a.worst - b.worst || compareTexts(a.path, b.path));
}

export function capProblemGroups(
  groups: readonly ProblemGroup[],
  max = MAX_RENDERED_PROBLEMS,
): CappedProblems {
  const capped: CappedProblemGroup[] = [];
  let rendered = 0;
  let total = 0;
  for (const group of groups) {
    const totalRows = group.rows.length;
    total += totalRows;
    if (rendered >= max) continue;
    const rows = group.rows.slice(0, max - rendered);
    capped.push({ ...group, rows, totalRows });
    rendered += rows.length;
  }
  return { groups: capped, rendered, total };
}

/** Tells the selected row over redraws. */
export function problemKey({ path, diagnostic }: ProblemRow): string {
  const { line, character } = diagnostic.range.start;
  return `${path}:${line}:${character}:${diagnostic.message}`;
}

/**
 * The row after or before the current one, over both ends. Equal problems at one place have one key,
 * so they are one step; else a walk would never get past them.
 */
export function stepProblem(
  rows: readonly ProblemRow[],
  current: string | null,
  direction: 1 | -1,
): ProblemRow | null {
  const steps = new Map<string, ProblemRow>();
  for (const row of rows) {
    const key = problemKey(row);
    if (!steps.has(key)) steps.set(key, row);
  }
  const position = current === null ? -1 : [...steps.keys()].indexOf(current);
  const next = position < 0 && direction < 0 ? -1 : position + direction;
  return [...steps.values()].at(next % Math.max(1, steps.size)) ?? null;
}

function areEqual(a: Diagnostic, b: Diagnostic): boolean {
  return (
    a.message === b.message &&
    a.severity === b.severity &&
    a.code === b.code &&
    a.source === b.source &&
    isSamePlace(a.range.start, b.range.start) &&
    isSamePlace(a.range.end, b.range.end)
  );
}

function isSamePlace(a: DiagnosticPosition, b: DiagnosticPosition): boolean {
  return a.line === b.line && a.character === b.character;
}

/** What the text filter searches. */
function textOf(path: string, { message, code = "", source = "" }: Diagnostic): string {
  return `${path} ${message} ${code} ${source}`;
}

function compareRows(a: ProblemRow, b: ProblemRow): number {
  const [left, right] = [a.diagnostic, b.diagnostic];
  return (
    severityOf(left) - severityOf(right) ||
    left.range.start.line - right.range.start.line ||
    left.range.start.character - right.range.start.character ||
    compareTexts(left.message, right.message)
  );
}
