/**
 * The marks with which git shows two versions of the same lines. A text with such marks is none of the two:
 * what else is wrong with it is not worth a word, and inside html they would simply show on the page.
 */
import { KesalahanProgram } from "../kesalahan.ts";

export class KesalahanKonflik extends KesalahanProgram {
  override name = "KesalahanKonflik";
}

export const PESAN_KONFLIK = "Tanda konflik Git: pilih satu versi, hapus tandanya";
/** Between the versions. */
export const PEMISAH_KONFLIK = "=======";

const PEMBUKA = "<<<<<<<";
/**
 * The line between the versions may as well underline a title, so alone it counts only where the parser fails at
 * it (`inti/kekeliruan/token-asing.ts`). Where both sides have renamed the file, the marks have eight signs.
 */
const POLA_TANDA = /^(?:<{7,8}|>{7,8})(?=\s|$)/;

/** One error for each conflict, at its first mark that is left. */
export function daftarKonflik(teks: string): KesalahanKonflik[] {
  if (!teks.includes(PEMBUKA) && !teks.includes(">>>>>>>")) return [];
  const hasil: KesalahanKonflik[] = [];
  let terbuka = false;
  for (const [i, isi] of teks.split("\n").entries()) {
    if (!POLA_TANDA.test(isi)) continue;
    const membuka = isi.startsWith(PEMBUKA);
    if (membuka || !terbuka) {
      hasil.push(new KesalahanKonflik(PESAN_KONFLIK, { baris: i + 1 }));
    }
    terbuka = membuka;
  }
  return hasil;
}

export function tolakKonflik(teks: string): void {
  const [pertama] = daftarKonflik(teks);
  if (pertama) throw pertama;
}
