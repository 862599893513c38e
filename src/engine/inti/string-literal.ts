import { bacaEscapeJs, escapeTakPerlu } from "./leksikal.ts";

/** A needless escape; `offset` is the index of its backslash. */
export interface EscapeMentah {
  offset: number;
  karakter: string;
}

/**
 * A string that was read, or why there is none. `akhir` is the index after its closing quote;
 * `escapeSia` is undefined when there is none.
 */
export type HasilString =
  | { akhir: number; nilai: string; escapeSia: EscapeMentah[] | undefined }
  | { galat: string; offset: number };

const LF = 10;
const CR = 13;
const GARIS_MIRING_BALIK = 92;

/** Reads the string whose opening quote stands at an index; it must close before `batas`. */
export function bacaString(teks: string, pembuka: number, batas: number): HasilString {
  const kutip = teks.charCodeAt(pembuka);
  let escapeSia: EscapeMentah[] | undefined;
  let nilai = "";
  /** Everything before this index is in `nilai` already. */
  let tersalin = pembuka + 1;
  let i = pembuka + 1;
  while (i < batas) {
    const kode = teks.charCodeAt(i);
    if (kode === kutip) {
      return { akhir: i + 1, nilai: nilai + teks.slice(tersalin, i), escapeSia };
    }
    if (kode === LF || kode === CR) {
      return { galat: "String tidak ditutup sebelum akhir baris", offset: pembuka };
    }
    if (kode !== GARIS_MIRING_BALIK) {
      i++;
      continue;
    }
    const terbaca = bacaEscapeJs(teks, i);
    if (!terbaca) break;
    if ("galat" in terbaca) return { galat: terbaca.galat, offset: i };
    if (escapeTakPerlu(terbaca, { kutip: teks.charAt(pembuka) })) {
      escapeSia ??= [];
      escapeSia.push({ offset: i, karakter: terbaca.karakter });
    }
    nilai += teks.slice(tersalin, i) + terbaca.nilai;
    i += terbaca.maju;
    tersalin = i;
  }
  return { galat: "String tidak ditutup", offset: pembuka };
}
