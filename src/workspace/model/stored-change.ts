/** Texts that differ by little are kept as what turns one into the other. */
import { diffRange } from "./changed-range.ts";

/** The units from `a` to `b` of the text before become the third. */
export type StoredChange = readonly [a: number, b: number, inserted: string];

export function changeBetween(before: string, after: string): StoredChange {
  const { a, b, ins } = diffRange(before, after);
  return [a, b, after.slice(a, a + ins)];
}

/** Null when the stored value is no change of the text. */
export function applyStoredChange(before: string, change: unknown): string | null {
  if (!Array.isArray(change)) return null;
  const [a, b, inserted] = change;
  const isRange =
    Number.isInteger(a) && Number.isInteger(b) && 0 <= a && a <= b && b <= before.length;
  if (!isRange || typeof inserted !== "string") return null;
  return before.slice(0, a) + inserted + before.slice(b);
}
