const POLA_ATRIBUT = /\son([a-z]+)\s*=\s*["']\s*([A-Za-z_]\w*)\s*\(/g;

export interface PanggilanAtribut {
  /** As `dengarkan` takes it: "click". */
  peristiwa: string;
  nama: string;
}

/** The functions that markup calls in attributes such as `onclick="tambah()"`. */
export function panggilanAtribut(markup: string): PanggilanAtribut[] {
  return Array.from(markup.matchAll(POLA_ATRIBUT), ([, peristiwa, nama]) => ({ peristiwa, nama }));
}
