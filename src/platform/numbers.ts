/**
 * Written by hand: the browser's own formats take a phone 100 ms to make, at a moment when its user waits
 * for the first picture.
 */
const UNITS = ["KB", "MB", "GB", "TB"];

/** A whole number as Indonesians write it: 1.234. */
export function formatCount(count: number): string {
  return String(count).replace(/\B(?=(\d{3})+$)/g, ".");
}

/** A size for people: 1,5 KB. */
export function formatBytes(bytes: number): string {
  if (bytes < 1024) return `${bytes} byte`;
  let value = bytes / 1024;
  let unit = 0;
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024;
    unit++;
  }
  const rounded =
    value < 100
      ? String(Math.round(value * 10) / 10).replace(".", ",")
      : formatCount(Math.round(value));
  return `${rounded} ${UNITS[unit]}`;
}
