/**
 * The place of the entry that a key leads to, as in every menu; null for a key that means nothing there.
 * `current` is -1 while no entry has the focus.
 */
export function entryForKey(
  key: string,
  current: number,
  labels: readonly string[],
): number | null {
  const count = labels.length;
  switch (key) {
    case "ArrowDown":
      return (current + 1) % count;
    case "ArrowUp":
      return current > 0 ? current - 1 : count - 1;
    case "Home":
      return 0;
    case "End":
      return count - 1;
  }
  if (key.length > 1) return null;
  // A letter leads to the next entry that begins with it.
  const places = labels.map((_, step) => (current + 1 + step) % count);
  const isMeant = (place: number) => labels[place]?.toLowerCase().startsWith(key.toLowerCase());
  return places.find(isMeant) ?? null;
}
