/** What the searching worker is asked: which lines of a text match. */
export interface PermintaanPola {
  pola: RegExp;
  teks: string;
  /** No further matches are looked for. */
  batas: number;
}

/** The matching lines, counted from 0. */
export function cocokkanBaris({ pola, teks, batas }: PermintaanPola): number[] {
  const hasil: number[] = [];
  let awal = 0;
  for (let baris = 0; awal <= teks.length && hasil.length < batas; baris++) {
    const akhir = teks.indexOf("\n", awal);
    const isi = teks.slice(awal, akhir < 0 ? undefined : akhir);
    if (pola.test(isi)) hasil.push(baris);
    if (akhir < 0) break;
    awal = akhir + 1;
  }
  return hasil;
}
