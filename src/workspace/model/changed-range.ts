/**
 * The one replacement that turned a text into another: units `a` to `b` of the old text became
 * `ins` units from `a` on of the new one.
 */
export type ChangedRange = { readonly a: number; readonly b: number; readonly ins: number };

/**
 * Longest piece that is compared at once. Equality of slices runs in native code, so texts of
 * a few hundred kilobytes cost microseconds; the pieces halve around the first difference.
 */
const PIECE = 1 << 14;

/** Of equally good explanations the one that starts furthest right: a typed repeat is at the end. */
export function diffRange(before: string, after: string): ChangedRange {
  const shorter = Math.min(before.length, after.length);
  const a = commonPrefix(before, after, shorter);
  const suffix = commonSuffix(before, after, shorter - a);
  return { a, b: before.length - suffix, ins: after.length - suffix - a };
}

/** How many units two texts share at their start, at most `limit`. */
function commonPrefix(one: string, other: string, limit: number): number {
  let length = 0;
  for (let piece = PIECE; piece >= 1; piece >>= 1) {
    while (
      length + piece <= limit &&
      one.slice(length, length + piece) === other.slice(length, length + piece)
    ) {
      length += piece;
    }
  }
  return length;
}

/** How many units two texts share at their end, at most `limit`. */
function commonSuffix(one: string, other: string, limit: number): number {
  let length = 0;
  for (let piece = PIECE; piece >= 1; piece >>= 1) {
    while (
      length + piece <= limit &&
      one.slice(one.length - length - piece, one.length - length) ===
        other.slice(other.length - length - piece, other.length - length)
    ) {
      length += piece;
    }
  }
  return length;
}
