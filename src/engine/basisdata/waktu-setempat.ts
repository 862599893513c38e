/**
 * The time that databases write by themselves. SQLite's own is that of Greenwich, with nothing to say so: an order from
 * early in the morning would stand there under the day before.
 */

type Fungsi = readonly [nama: string, kerja: () => string];

/** In place of SQLite's functions with these names, which also stand behind the words in capitals. */
export const FUNGSI_WAKTU: readonly Fungsi[] = [
  ["current_date", () => sekarang().slice(0, 10)],
  ["current_time", () => sekarang().slice(11)],
  ["current_timestamp", sekarang],
];

function sekarang(): string {
  const kini = new Date();
  const diSini = new Date(kini.getTime() - kini.getTimezoneOffset() * 60_000);
  return diSini.toISOString().slice(0, 19).replace("T", " ");
}
