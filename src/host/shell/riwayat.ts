/** Which command lines the console remembers, in the shell and on the device. */

export const MAKS_RIWAYAT = 200;
/** In UTF-16 units. Longer lines run, but are not remembered. */
const MAKS_BARIS_RIWAYAT = 1000;

/** `terakhir` is the line that was remembered before. */
export function layakDiingat(baris: unknown, terakhir: string | undefined): baris is string {
  if (typeof baris !== "string" || baris.trim() === "") return false;
  return baris.length <= MAKS_BARIS_RIWAYAT && baris !== terakhir;
}
