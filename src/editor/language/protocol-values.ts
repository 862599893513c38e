/**
 * Reads what a language server sends. The engine can be exchanged, so nothing is taken on trust: what
 * makes no sense is missing. Its lines and characters count from 0, the editor's from 1.
 */

/** Columns of one line; `endColumn` is behind the last character. */
export interface LineSpan {
  readonly line: number;
  readonly column: number;
  readonly endColumn: number;
}

export function fieldOf(value: unknown, name: string): unknown {
  return typeof value === "object" && value !== null ? Reflect.get(value, name) : undefined;
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

export function textOf(value: unknown): string | null {
  return typeof value === "string" ? value : null;
}

/** A whole number that is at least 0. */
export function countOf(value: unknown): number | null {
  return typeof value === "number" && Number.isInteger(value) && value >= 0 ? value : null;
}

/** The line and character of one end of a range. */
export function positionOf(range: unknown, end: "start" | "end"): (number | null)[] {
  const position = fieldOf(range, end);
  return [countOf(fieldOf(position, "line")), countOf(fieldOf(position, "character"))];
}

/** Null for a range that is empty or reaches over several lines. */
export function lineSpanOf(range: unknown): LineSpan | null {
  const [line, character] = positionOf(range, "start");
  const [endLine, endCharacter] = positionOf(range, "end");
  if (line === null || character === null || endLine !== line || endCharacter === null) return null;
  if (endCharacter <= character) return null;
  return { line: line + 1, column: character + 1, endColumn: endCharacter + 1 };
}
