/**
 * What is known of a text's lines stays right for a while after the text has changed: marks and colours
 * go with their lines. Lines count from 0.
 */
export interface FollowedLines {
  /** The older text's line that became this one, or null for a new line. */
  oldLine(line: number): number | null;
  /** Whether the line is still what it was. */
  isSame(line: number): boolean;
}

/** Takes all that lies between the first and the last difference for one change. */
export function followLines(oldLines: readonly string[], lines: readonly string[]): FollowedLines {
  const shorter = Math.min(oldLines.length, lines.length);
  const shift = oldLines.length - lines.length;
  let head = 0;
  while (head < shorter && oldLines[head] === lines[head]) head++;
  let tail = lines.length;
  while (tail > head && tail + shift > head && oldLines[tail - 1 + shift] === lines[tail - 1]) {
    tail--;
  }
  return {
    oldLine(line) {
      if (line >= tail) return line + shift;
      return line < head || line < tail + shift ? line : null;
    },
    isSame: (line) => line < head || line >= tail,
  };
}
