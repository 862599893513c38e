/** Checks a text without running it: as the compiler would, or for all its faults at once. */
import { analisis, jadikanError, type Temuan } from "../analisis/index.ts";
import { lindungiTumpukan } from "../inti/batas.ts";
import { generate } from "../inti/generator.ts";
import { parseToleran } from "../inti/parser.ts";
import { bangunTabelSimbol, type TabelSimbol } from "../inti/simbol.ts";
import type { Program } from "../inti/simpul.ts";
import type { Token } from "../inti/token.ts";
import { KesalahanTokenizer, tokenisasi } from "../inti/tokenizer.ts";
import { KesalahanProgram } from "../kesalahan.ts";
import { tolakSisaBaris } from "../komponen/sisa-baris.ts";
import { kompilasiBlokKlien, temuanBlokKlien } from "./klien.ts";
import {
  bacaEkspor,
  galatNamaKomponen,
  globalProgram,
  kompilasiTeks,
  komponenTampak,
} from "./kompilator.ts";
import { periksaJsAsli } from "./periksa-js-asli.ts";
import { praProses, type SumberPraProses } from "./pra-proses.ts";

export interface HasilPeriksa {
  galat: KesalahanProgram[];
  peringatan: Temuan[];
}

/**
 * What the editor has already made of a text, so that a check need not do it again. It must be what
 * the check would make itself: nothing of the text cut off or mended.
 */
export interface SumberTerurai {
  pra: SumberPraProses;
  program: Program;
  galatSintaks: readonly KesalahanProgram[];
  /** Built for the editor; absent when it declares components whose names the program takes. */
  tabel?: TabelSimbol;
  /** The words of the text that was cut off, which may declare any of them. */
  takTerbaca?: Iterable<string>;
}

/** The full compile of a program or library, without running it and without reading other files. */
export function periksaSumber(teks: string): {
  galat: KesalahanProgram | null;
  peringatan: Temuan[];
} {
  try {
    const hasil = kompilasiTeks(teks, { peran: "berkas" });
    const [galat = null] = galatNamaKomponen(hasil);
    return { galat, peringatan: hasil.peringatan };
  } catch (galat) {
    if (!(galat instanceof KesalahanProgram)) throw galat;
    return { galat, peringatan: [] };
  }
}

/** All errors and warnings of a text at once, as far as its faults let the compiler see. */
export function periksaSumberToleran(
  teks: string,
  { ketat = false, terurai }: { ketat?: boolean; terurai?: SumberTerurai } = {},
): HasilPeriksa {
  const hasil: HasilPeriksa = { galat: [], peringatan: [] };
  const tahap = (kerja: () => void): void => {
    try {
      kerja();
    } catch (galat) {
      if (!(galat instanceof KesalahanProgram)) throw galat;
      hasil.galat.push(galat);
    }
  };
  tahap(() => periksa(teks, terurai ?? uraikan(praProses(teks)), hasil, tahap));
  if (ketat) tahap(() => jadikanError(hasil.peringatan));
  hasil.galat.sort(menurutLetak);
  hasil.peringatan.sort(menurutLetak);
  return hasil;
}

function uraikan(pra: SumberPraProses): SumberTerurai {
  const { token, galat: galatToken, sisa } = tokenisasiSebisanya(pra.bersih);
  const { program, galat: galatParser } = lindungiTumpukan("parser", () => parseToleran(token));
  // Where the text was cut, the parser only misses what the tokenizer could not read.
  const galatSintaks = galatToken
    ? [galatToken, ...galatParser.filter((g) => !g.diAkhir)]
    : galatParser;
  return { pra, program, galatSintaks, takTerbaca: sisa.match(/[\w$]+/g) ?? [] };
}

function periksa(
  teks: string,
  { pra, program, galatSintaks, tabel: tabelSiap, takTerbaca = [] }: SumberTerurai,
  hasil: HasilPeriksa,
  tahap: (kerja: () => void) => void,
): void {
  tahap(() => tolakSisaBaris(pra.bersih, pra.zona.barisMentah));
  // Of the same line the parser would only say that a ";" is missing.
  const barisSisa = hasil.galat[0]?.baris;
  tambahSemua(
    hasil.galat,
    galatSintaks.filter(({ baris }) => barisSisa === undefined || baris !== barisSisa),
  );
  tambahSemua(hasil.galat, galatNamaKomponen(pra));

  const tabel =
    tabelSiap ??
    lindungiTumpukan("tabel simbol", () =>
      bangunTabelSimbol(program, { editor: true, komponen: komponenTampak(pra, program) }),
    );
  tambahSemua(hasil.galat, tabel.galat ?? []);
  const temuan = lindungiTumpukan("analyzer", () =>
    analisis(tabel, {
      globalTambahan: [...globalProgram(pra), ...takTerbaca],
      sumberJsAsli: pra.daftarBlokJs,
      sumberMentah: teks,
      barisMentah: pra.zona.barisMentah,
    }),
  );
  tambahSemua(
    hasil.peringatan,
    galatSintaks.length > 0 ? temuan.filter(({ jenis }) => jenis !== "analyzer-internal") : temuan,
  );
  for (const blok of pra.daftarBlokKlien) {
    tahap(() => tambahSemua(hasil.peringatan, temuanBlokKlien(kompilasiBlokKlien(blok), tabel)));
  }
  if (hasil.galat.length > 0) return;
  tahap(() => void bacaEkspor(teks, pra, program, "berkas"));
  tahap(() =>
    lindungiTumpukan("generator", () => periksaJsAsli(generate(program, tabel), pra.daftarBlokJs)),
  );
}

/** Cuts the text before the line of each error until the rest can be read; `sisa` was cut off. */
function tokenisasiSebisanya(sumber: string): {
  token: Token[];
  galat: KesalahanProgram | null;
  sisa: string;
} {
  let terbaca = sumber;
  let pertama: KesalahanTokenizer | null = null;
  for (;;) {
    try {
      const token = lindungiTumpukan("parser", () => tokenisasi(terbaca));
      return { token, galat: pertama, sisa: sumber.slice(terbaca.length) };
    } catch (galat) {
      if (!(galat instanceof KesalahanTokenizer)) throw galat;
      pertama ??= galat;
      const baris = terbaca.split("\n");
      terbaca = baris.slice(0, Math.min(galat.baris, baris.length) - 1).join("\n");
    }
  }
}

/** One by one: as arguments of a call, a hundred thousand findings would exhaust the stack. */
function tambahSemua<T>(daftar: T[], isi: readonly T[]): void {
  for (const satu of isi) daftar.push(satu);
}

function menurutLetak(
  a: { baris?: number; kolom?: number },
  b: { baris?: number; kolom?: number },
): number {
  return (a.baris ?? 0) - (b.baris ?? 0) || (a.kolom ?? 0) - (b.kolom ?? 0);
}
