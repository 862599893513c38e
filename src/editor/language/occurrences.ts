/** Where one name occurs in the open file. Lines and columns count from 1. */
import { fieldOf, type LineSpan, lineSpanOf, listOf } from "./protocol-values.ts";

export interface Occurrence extends LineSpan {
  /** 1 text, 2 read, 3 write. */
  readonly kind: 1 | 2 | 3;
}

export interface OccurrenceList {
  /** In the order of the text. */
  readonly items: readonly Occurrence[];
  readonly truncated: boolean;
}

export const MAX_OCCURRENCES = 500;

export function highlightsFrom(result: unknown): OccurrenceList {
  const found = new Map<string, Occurrence>();
  let truncated = false;
  for (const highlight of listOf(result)) {
    const span = lineSpanOf(fieldOf(highlight, "range"));
    if (!span) continue;
    const kind = fieldOf(highlight, "kind");
    const item: Occurrence = { ...span, kind: kind === 2 || kind === 3 ? kind : 1 };
    const key = JSON.stringify(item);
    if (found.has(key)) continue;
    if (found.size === MAX_OCCURRENCES) {
      truncated = true;
      break;
    }
    found.set(key, item);
  }
  const items = [...found.values()].sort((a, b) => a.line - b.line || a.column - b.column);
  return { items, truncated };
}

export function highlightKindLabel(kind: Occurrence["kind"]): string {
  if (kind === 3) return "tulis/deklarasi";
  return kind === 2 ? "baca" : "kemunculan";
}

/** The occurrence that holds the caret, or -1. */
export function currentOccurrenceIndex(
  items: readonly Occurrence[],
  line: number,
  column: number,
): number {
  return items.findIndex(
    (item) => item.line === line && item.column <= column && column < item.endColumn,
  );
}

/** The one after or before the caret, over both ends; -1 when there are none. */
export function stepOccurrenceIndex(
  items: readonly Occurrence[],
  line: number,
  column: number,
  direction: 1 | -1,
): number {
  if (items.length === 0) return -1;
  const current = currentOccurrenceIndex(items, line, column);
  if (current >= 0) return (current + direction + items.length) % items.length;
  const isBefore = (item: Occurrence) =>
    item.line < line || (item.line === line && item.column < column);
  const behind = items.findIndex((item) => !isBefore(item));
  if (direction > 0) return Math.max(0, behind);
  return behind < 0 ? items.length - 1 : (behind - 1 + items.length) % items.length;
}
