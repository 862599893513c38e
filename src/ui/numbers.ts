const COUNT = new Intl.NumberFormat("id-ID");
const FINE = new Intl.NumberFormat("id-ID", { maximumFractionDigits: 1 });
const COARSE = new Intl.NumberFormat("id-ID", { maximumFractionDigits: 0 });
const UNITS = ["KB", "MB", "GB", "TB"];

/** As Indonesians write it: 1.234. */
export function formatCount(count: number): string {
  return COUNT.format(count);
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
  return `${(value < 100 ? FINE : COARSE).format(value)} ${UNITS[unit]}`;
}
