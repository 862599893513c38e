/** Checks a text without running it: as the compiler would, or for all its faults at once. */
import { analisisBertahap, jadikanError, type Temuan } from "../analisis/index.ts";
import { lindungiLangkah, lindungiTumpukan } from "../inti/batas.ts";
import { generateBertahap } from "../inti/generator.ts";
import { KesalahanParser } from "../inti/parser.ts";
import { type TabelSimbol, tabelSimbolBertahap } from "../inti/simbol.ts";
import { daftarKonflik } from "../inti/tanda-konflik.ts";
import { KesalahanProgram } from "../kesalahan.ts";
import { type ImporKomponen, periksaJalurKomponen } from "../komponen/pemanggil.ts";
import { KesalahanPemanggilKomponen } from "../komponen/perender.ts";
import { mengimporProyek } from "../komponen/pustaka-bawaan.ts";
import { pencariPustaka } from "../komponen/pustaka-proyek.ts";
import { tolakSisaBaris } from "../komponen/sisa-baris.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { type BlokKlienTerkompilasi, galatSintaksKlien, kompilasiBlokKlien } from "./klien.ts";
import {
  bacaEkspor,
  galatNamaKomponen,
  globalProgram,
  kompilasiTeks,
  komponenTampak,
} from "./kompilator.ts";
import { namaSetengahJadi } from "./nama-setengah.ts";
import { periksaJsAsli } from "./periksa-js-asli.ts";
import { praProsesBertahap, type SumberPraProses } from "./pra-proses.ts";
import { temuanKlien, temuanServer } from "./temuan-halaman.ts";
import { type Uraian, uraikanBertahap } from "./urai.ts";

export interface OpsiPeriksa {
  ketat?: boolean;
  terurai?: SumberTerurai;
  /** The project's folder, whose libraries may have what the text lacks. */
  root?: string;
}

export interface HasilPeriksa {
  galat: KesalahanProgram[];
  peringatan: Temuan[];
}

/** What the editor has already made of a text, so that a check need not do it again. */
export interface SumberTerurai {
  pra: SumberPraProses;
  uraian: Omit<Uraian, "tokens">;
  /** Built for the editor; absent when it declares components whose names the program takes. */
  tabel?: TabelSimbol;
}

/** The full compile of a program or library, without running it and without reading other files. */
export function periksaSumber(teks: string): {
  galat: KesalahanProgram | null;
  peringatan: Temuan[];
} {
  try {
    const hasil = kompilasiTeks(teks, { peran: "berkas" });
    const [galat = null] = [...galatNamaKomponen(hasil), ...galatJalurKomponen(hasil.daftarImport)];
    return { galat, peringatan: hasil.peringatan };
  } catch (galat) {
    if (!(galat instanceof KesalahanProgram)) throw galat;
    return { galat, peringatan: [] };
  }
}

/** What a run says before it reads the components. */
function galatJalurKomponen(daftar: readonly ImporKomponen[]): KesalahanProgram[] {
  return daftar.flatMap(({ nama, path, baris }) => {
    const salah = periksaJalurKomponen(nama, path);
    return salah ? [new KesalahanPemanggilKomponen(salah, baris)] : [];
  });
}

/** All errors and warnings of a text at once, as far as its faults let the compiler see. */
export function periksaSumberToleran(teks: string, opsi?: OpsiPeriksa): HasilPeriksa {
  return sekaligus(periksaBertahap(teks, opsi));
}

/** The same in steps, for long texts. */
export function* periksaBertahap(
  teks: string,
  { ketat = false, terurai, root }: OpsiPeriksa = {},
): Bertahap<HasilPeriksa> {
  const hasil: HasilPeriksa = { galat: daftarKonflik(teks), peringatan: [] };
  if (hasil.galat.length > 0) return hasil;
  const catat = (galat: unknown): void => {
    if (!(galat instanceof KesalahanProgram)) throw galat;
    hasil.galat.push(galat);
  };
  const tahap = (kerja: () => void): void => {
    try {
      kerja();
    } catch (galat) {
      catat(galat);
    }
  };
  try {
    yield* periksa(teks, terurai ?? (yield* baca(teks)), hasil, tahap, root);
  } catch (galat) {
    catat(galat);
  }
  if (ketat) tahap(() => jadikanError(hasil.peringatan));
  hasil.galat.sort(menurutLetak);
  hasil.peringatan.sort(menurutLetak);
  return hasil;
}

function* baca(teks: string): Bertahap<SumberTerurai> {
  const pra = yield* praProsesBertahap(teks);
  return { pra, uraian: yield* lindungiLangkah("parser", uraikanBertahap(pra.bersih)) };
}

function* periksa(
  teks: string,
  { pra, uraian, tabel: tabelSiap }: SumberTerurai,
  hasil: HasilPeriksa,
  tahap: (kerja: () => void) => void,
  root: string | undefined,
): Bertahap<void> {
  const { program } = uraian;
  yield;
  const galatSintaks = galatSintaksDari(uraian);
  tahap(() => tolakSisaBaris(pra.bersih, pra.zona.barisMentah));
  // Of the same line the parser would only say that a ";" is missing.
  const barisSisa = hasil.galat[0]?.baris;
  tambahSemua(
    hasil.galat,
    galatSintaks.filter(({ baris }) => barisSisa === undefined || baris !== barisSisa),
  );
  tambahSemua(hasil.galat, galatNamaKomponen(pra));

  if (uraian.terlaluDalam) return;

  const tabel =
    tabelSiap ??
    (yield* lindungiLangkah(
      "tabel simbol",
      tabelSimbolBertahap(program, { editor: true, komponen: komponenTampak(pra, program) }),
    ));
  tambahSemua(hasil.galat, tabel.galat ?? []);
  yield;
  const temuan = yield* lindungiLangkah(
    "analyzer",
    analisisBertahap(tabel, {
      globalTambahan: [...globalProgram(pra), ...kataTerpotong(pra, uraian)],
      sumberJsAsli: pra.daftarBlokJs,
      sumberMentah: teks,
      barisMentah: pra.zona.barisMentah,
      mengimpor: mengimporProyek(pra.daftarPustaka),
      pustakaProyek: root === undefined ? undefined : pencariPustaka(root),
      terpotong: uraian.sumber.length < pra.bersih.length,
    }),
  );
  const setengahJadi = namaSetengahJadi(program, pra.bersih);
  // Of a line in which a sign was replaced, only that sign is known to be wrong.
  const diganti = new Set(uraian.galatToken.map(({ baris }) => baris));
  const klien: BlokKlienTerkompilasi[] = [];
  for (const blok of pra.daftarBlokKlien) {
    tahap(() => {
      try {
        klien.push(kompilasiBlokKlien(blok));
      } catch (galat) {
        if (!(galat instanceof KesalahanParser)) throw galat;
        tambahSemua(hasil.galat, galatSintaksKlien(blok));
      }
    });
  }
  tambahSemua(
    hasil.peringatan,
    temuanServer(temuan, klien).filter(({ jenis, nama, baris }) => {
      if (baris !== undefined && diganti.has(baris)) return false;
      if (jenis === "identifier-tak-dikenal") return !setengahJadi(nama);
      return galatSintaks.length === 0 || jenis !== "analyzer-internal";
    }),
  );
  tambahSemua(hasil.peringatan, temuanKlien(klien, tabel));
  if (hasil.galat.length > 0) return;
  yield;
  tahap(() => void bacaEkspor(teks, pra, program, "berkas"));
  const js = yield* lindungiLangkah("generator", generateBertahap(program, tabel));
  tahap(() => lindungiTumpukan("generator", () => periksaJsAsli(js, pra.daftarBlokJs)));
}

/**
 * One error of each line that could not be read, and those of the parser that do not come from it: on
 * such a line, and at the end of a text that was cut, it only misses what is not there.
 */
function galatSintaksDari({
  galatToken,
  galatParser,
}: SumberTerurai["uraian"]): KesalahanProgram[] {
  if (galatToken.length === 0) return [...galatParser];
  const perBaris = new Map<number, KesalahanProgram>();
  for (const galat of galatToken) {
    if (!perBaris.has(galat.baris)) perBaris.set(galat.baris, galat);
  }
  const lain = galatParser.filter(({ baris, diAkhir }) => !diAkhir && !perBaris.has(baris));
  return [...perBaris.values(), ...lain];
}

/** The words of the lines that were cut off or mended: they may declare any of them. */
function kataTerpotong(
  { bersih }: SumberPraProses,
  { sumber, galatToken }: SumberTerurai["uraian"],
): string[] {
  if (galatToken.length === 0) return [];
  const baris = bersih.split("\n");
  const rusak = galatToken.map((galat) => baris[galat.baris - 1] ?? "");
  return [...rusak, bersih.slice(sumber.length)].flatMap((isi) => isi.match(/[\w$]+/g) ?? []);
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
