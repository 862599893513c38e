/** Lists of the quick-open box. */

/** The highlighted row after a step; both ends lead to the other. */
export function moveHighlight(index: number, step: number, count: number): number {
  if (count <= 0) return 0;
  return (((index + step) % count) + count) % count;
}

/** The active file goes last: nobody opens what is open already. */
export function orderRecentForQuickOpen(
  recent: readonly string[],
  active: string | null,
): string[] {
  if (active === null || !recent.includes(active)) return [...recent];
  return [...recent.filter((path) => path !== active), active];
}

/** Without the files that are gone; the very same list when none is. */
export function pruneRecent(
  recent: readonly string[],
  existing: Iterable<string>,
): readonly string[] {
  const exists = new Set(existing);
  return recent.every((path) => exists.has(path))
    ? recent
    : recent.filter((path) => exists.has(path));
}
