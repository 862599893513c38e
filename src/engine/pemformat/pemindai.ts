/**
 * Cuts a source into pieces that give it back character for character when they are joined, so that
 * the formatter can rewrite the white space between two tokens and nothing else.
 */

import { apakahErrorCompiler } from "../eksekusi/jalankan.ts";
import { lindungiTumpukan } from "../inti/batas.ts";
import { akhirKomentar } from "../inti/leksikal.ts";
import { parse } from "../inti/parser.ts";
import type { Program } from "../inti/simpul.ts";
import type { Token } from "../inti/token.ts";
import { tokenisasi } from "../inti/tokenizer.ts";
import { type BlokJsAsli, prosesJsAsli } from "../komponen/js-asli.ts";
import { prosesKlien } from "../komponen/klien.ts";
import { type ImporKomponen, prosesPakai } from "../komponen/pemanggil.ts";
import { type ImporPustaka, prosesPakaiPustaka } from "../komponen/pustaka.ts";
import { type BlokKlienMentah, cariZonaMentah } from "../komponen/zona-mentah.ts";

/**
 * "TIDAK-VALID": the source does not compile; "V0": it cannot be cut into pieces; "V1" to "V5": the
 * result could not be proven equal; "INTERNAL": a fault of the formatter.
 */
export type KodePemformat = "INTERNAL" | "TIDAK-VALID" | "V0" | "V1" | "V2" | "V3" | "V4" | "V5";

export class KesalahanPemformat extends Error {
  override readonly name = "KesalahanPemformat";
  readonly kode: KodePemformat;
  declare readonly sebab?: unknown;
  constructor(pesan: string, kode: KodePemformat, sebab?: unknown) {
    super(pesan);
    this.kode = kode;
    if (sebab !== undefined) this.sebab = sebab;
  }
}

/** What a source holds beside Kawung statements; it takes whole lines. */
export type NamaZona = "js_asli" | "klien" | "pakai";

/** "penutup-mentah" is a closing line that holds more than its brace. */
export type PeranZona = "pembuka" | "isi" | "penutup" | "penutup-mentah" | "pakai";

/** What a token is by its place in the syntax tree, where its own kind does not tell. */
export type PeranToken =
  | "biasa"
  /** A "{" around statements, clauses or class members. */
  | "pembuka-blok"
  /** A word that is a keyword here and a name elsewhere. */
  | "kata-kunci"
  /** The word `kasus` or `bawaan` that begins a clause. */
  | "awal-klausa"
  | "titik-dua-klausa"
  | "titik-dua-label"
  /** The first token of a method's key, which may be spelled like a keyword. */
  | "kunci-metode";

/** A token of the program; template literals and html blocks are one each. */
export interface PotonganToken {
  jenis: "token";
  teks: string;
  token: Token;
  /** "biasa" until the tree is known. */
  peran: PeranToken;
}

export interface PotonganZona {
  /** The trimmed text of an opener, closer or import, or the whole content of a raw line. */
  jenis: "zona-teks" | "zona-isi";
  teks: string;
  zona: NamaZona;
  peran: PeranZona;
}

export interface PotonganSela {
  jenis: "spasi" | "akhir-baris" | "komentar-baris" | "komentar-blok";
  teks: string;
}

/** `teks` is the exact slice of the source. */
export type Potongan = PotonganToken | PotonganZona | PotonganSela;

export interface HasilPindai {
  potongan: Potongan[];
  tokens: readonly Token[];
  /** Lines (from 0) that are written as they are. */
  barisMentah: Set<number>;
}

/** A line of pieces; it runs over several lines of the source where one of its pieces does. */
export interface Baris {
  potongan: Potongan[];
  /** Empty for the last line. */
  akhir: string;
  /** The line of the source on which it starts, from 0. */
  baris: number;
}

export interface SumberSiap {
  /** Line (from 0) on which a block comment closes → the column behind it. */
  penutupKomentar: ReadonlyMap<number, number>;
  blokKlien: readonly BlokKlienMentah[];
  daftarImport: readonly ImporKomponen[];
  daftarPustaka: readonly ImporPustaka[];
  daftarBlokJs: readonly BlokJsAsli[];
  tokens: readonly Token[];
}

interface BarisZona {
  baris: number;
  zona: NamaZona;
  peran: PeranZona;
}

/** Most of what lies between tokens; one record serves them all. */
const SATU_SPASI: PotonganSela = { jenis: "spasi", teks: " " };
const AKHIR_LF: PotonganSela = { jenis: "akhir-baris", teks: "\n" };
const AKHIR_CRLF: PotonganSela = { jenis: "akhir-baris", teks: "\r\n" };

const TAB = 9;
const LF = 10;
const CR = 13;
const SPASI = 32;
const GARIS_MIRING = 47;

/** Runs the compiler's own stages up to the tokens. */
export function siapkan(teks: string): SumberSiap {
  return denganKompilator(() => {
    const zona = cariZonaMentah(teks);
    const komponen = prosesPakai(teks, zona);
    const pustaka = prosesPakaiPustaka(komponen.sourceBersih, zona);
    const jsAsli = prosesJsAsli(pustaka.sourceBersih, zona);
    const klien = prosesKlien(jsAsli.sourceBersih, zona.blokKlien);
    return {
      penutupKomentar: zona.penutupKomentar,
      blokKlien: zona.blokKlien,
      daftarImport: komponen.daftarImport,
      daftarPustaka: pustaka.daftarPustaka,
      daftarBlokJs: jsAsli.daftarBlokJs,
      tokens: tokenisasi(klien.sourceBersih),
    };
  });
}

export function uraikan(tokens: readonly Token[]): Program {
  return denganKompilator(() => parse(tokens));
}

/** Cuts a source into its pieces; whether its tokens make a program is not asked. */
export function pindai(teks: string): HasilPindai {
  const siap = siapkan(teks);
  const pemindai = new Pemindai(teks);
  pemindai.pindai(siap.tokens, barisZona(siap));
  const { potongan, barisMentah } = pemindai;
  if (!apakahSambungannya(potongan, teks)) {
    throw new KesalahanPemformat(
      "Pemindaian tidak lossless (V0): potongan disambung tidak sama dengan masukan",
      "V0",
    );
  }
  return { potongan, tokens: siap.tokens, barisMentah };
}

export function bagiBaris(potongan: readonly Potongan[]): Baris[] {
  const hasil: Baris[] = [];
  let awal = 0;
  let baris = 0;
  let barisBerikut = 1;
  for (let i = 0; i < potongan.length; i++) {
    const satu = potongan[i];
    if (satu.jenis === "akhir-baris") {
      hasil.push({ potongan: potongan.slice(awal, i), akhir: satu.teks, baris });
      awal = i + 1;
      baris = barisBerikut++;
    } else if (satu.jenis === "token") {
      barisBerikut += satu.token.akhirBaris - satu.token.baris;
    } else if (satu.jenis === "komentar-blok") {
      barisBerikut += satu.teks.split("\n").length - 1;
    }
  }
  hasil.push({ potongan: potongan.slice(awal), akhir: "", baris });
  return hasil;
}

function denganKompilator<T>(kerja: () => T): T {
  try {
    return lindungiTumpukan("parser", kerja);
  } catch (galat) {
    const pesan = galat instanceof Error ? galat.message : String(galat);
    if (apakahErrorCompiler(galat)) {
      throw new KesalahanPemformat(
        `Dokumen tidak valid, tidak diformat: ${pesan}`,
        "TIDAK-VALID",
        galat,
      );
    }
    throw new KesalahanPemformat(`Galat internal pemformat: ${pesan}`, "INTERNAL", galat);
  }
}

function apakahSambungannya(potongan: readonly Potongan[], teks: string): boolean {
  let posisi = 0;
  for (const satu of potongan) {
    if (!teks.startsWith(satu.teks, posisi)) return false;
    posisi += satu.teks.length;
  }
  return posisi === teks.length;
}

/** The lines that belong to a zone, from the top of the source. */
function barisZona(siap: SumberSiap): BarisZona[] {
  const hasil: BarisZona[] = [];
  const tambahBlok = (zona: NamaZona, pembuka: number, penutup: number) => {
    hasil.push({ baris: pembuka, zona, peran: "pembuka" });
    for (let baris = pembuka + 1; baris < penutup; baris++) {
      hasil.push({ baris, zona, peran: "isi" });
    }
    hasil.push({ baris: penutup, zona, peran: "penutup" });
  };
  for (const { baris, akhir } of siap.daftarBlokJs) tambahBlok("js_asli", baris - 1, akhir);
  for (const { baris, akhir } of siap.blokKlien) tambahBlok("klien", baris, akhir);
  const pustaka = siap.daftarPustaka.filter((impor) => !impor.klien);
  for (const impor of [...siap.daftarImport, ...pustaka]) {
    const pertama = impor.baris - 1;
    if (siap.penutupKomentar.has(pertama)) {
      throw new KesalahanPemformat(
        `Baris ${impor.baris}: "pakai" sesudah penutup komentar blok tidak didukung pemformat`,
        "V0",
      );
    }
    hasil.push({ baris: pertama, zona: "pakai", peran: "pakai" });
    const terakhir = "barisAkhir" in impor ? impor.barisAkhir - 1 : pertama;
    for (let baris = pertama + 1; baris <= terakhir; baris++) {
      hasil.push({ baris, zona: "pakai", peran: "isi" });
    }
  }
  return hasil.sort((a, b) => a.baris - b.baris);
}

class Pemindai {
  readonly potongan: Potongan[] = [];
  readonly barisMentah = new Set<number>();
  private readonly teks: string;
  /** Offset at which each line starts. */
  private readonly awalBaris: number[] = [0];
  /** Offset of the first character that has no piece yet. */
  private posisi = 0;

  constructor(teks: string) {
    this.teks = teks;
    for (let lf = teks.indexOf("\n"); lf >= 0; lf = teks.indexOf("\n", lf + 1)) {
      this.awalBaris.push(lf + 1);
    }
  }

  /** Both lists stand in the order of the text. A token on a zone's line only stands in for the zone. */
  pindai(tokens: readonly Token[], zona: readonly BarisZona[]): void {
    let z = 0;
    for (const token of tokens) {
      if (token.tipe === "EOF") break;
      while (z < zona.length && zona[z].baris < token.baris - 1) this.bacaZona(zona[z++]);
      if (z < zona.length && zona[z].baris === token.baris - 1) continue;
      this.bacaToken(token);
    }
    while (z < zona.length) this.bacaZona(zona[z++]);
    this.bacaSela(this.teks.length);
  }

  private bacaToken(token: Token): void {
    const { awalBaris, teks } = this;
    const awal = awalBaris[token.baris - 1] + token.kolom - 1;
    const akhir = awalBaris[token.akhirBaris - 1] + token.akhirKolom - 1;
    // Written so that it also refuses a position that is no number.
    if (!(awal >= 0 && akhir > awal && akhir <= teks.length)) {
      const keterangan = `${token.tipe}(${JSON.stringify(token.nilai)}) @${token.baris}:${token.kolom}`;
      throw new KesalahanPemformat(`Posisi token tidak valid: ${keterangan}`, "V0");
    }
    if (awal !== this.posisi) this.bacaSela(awal);
    this.potongan.push({
      jenis: "token",
      teks: teksToken(token) ?? teks.slice(awal, akhir),
      token,
      peran: "biasa",
    });
    this.posisi = akhir;
  }

  private bacaZona({ baris, zona, peran }: BarisZona): void {
    const { awalBaris, teks } = this;
    if (baris < 0 || baris >= awalBaris.length) {
      throw new KesalahanPemformat(`Indeks baris zona di luar dokumen (${baris})`, "V0");
    }
    const awal = awalBaris[baris];
    let akhir = baris + 1 < awalBaris.length ? awalBaris[baris + 1] - 1 : teks.length;
    if (akhir < teks.length && akhir > awal && teks.charCodeAt(akhir - 1) === CR) akhir--;
    this.bacaSela(awal);
    const isi = teks.slice(awal, akhir);
    const rapi = isi.replace(/^[ \t]+|[ \t]+$/g, "");
    const penutupMentah = peran === "penutup" && rapi !== "}";
    if (peran === "isi" || penutupMentah) {
      this.barisMentah.add(baris);
      this.tambahZona("zona-isi", isi, zona, penutupMentah ? "penutup-mentah" : peran);
    } else {
      this.bacaSela(awal + isi.indexOf(rapi));
      this.tambahZona("zona-teks", rapi, zona, peran);
      this.bacaSela(akhir);
    }
  }

  private tambahZona(
    jenis: PotonganZona["jenis"],
    teks: string,
    zona: NamaZona,
    peran: PeranZona,
  ): void {
    if (teks !== "") this.potongan.push({ jenis, teks, zona, peran });
    this.posisi += teks.length;
  }

  /** Reads white space and comments up to where the next token or zone starts, or the text ends. */
  private bacaSela(sampai: number): void {
    const { potongan, teks } = this;
    let i = this.posisi;
    if (sampai < i) {
      throw new KesalahanPemformat(
        "Atom saling tumpang tindih (zona dan token tidak konsisten)",
        "V0",
      );
    }
    while (i < sampai) {
      const awal = i;
      const kode = teks.charCodeAt(i++);
      if (kode === SPASI || kode === TAB) {
        while (i < sampai && apakahBlank(teks.charCodeAt(i))) i++;
        const tunggal = kode === SPASI && i === awal + 1;
        potongan.push(tunggal ? SATU_SPASI : { jenis: "spasi", teks: teks.slice(awal, i) });
      } else if (kode === LF) {
        potongan.push(AKHIR_LF);
      } else if (kode === CR && i < sampai && teks.charCodeAt(i) === LF) {
        i++;
        potongan.push(AKHIR_CRLF);
      } else if (kode === GARIS_MIRING) {
        i = this.bacaKomentar(awal, sampai);
      } else {
        throw galatKarakter(teks, awal);
      }
    }
    this.posisi = sampai;
  }

  /** Gives the offset after the comment. */
  private bacaKomentar(awal: number, sampai: number): number {
    const { teks } = this;
    const akhir = akhirKomentar(teks, awal, sampai);
    if (akhir === awal) throw galatKarakter(teks, awal);
    if (akhir < 0) {
      throw new KesalahanPemformat(
        `Komentar blok tidak ditutup di dalam celah (offset ${awal})`,
        "V0",
      );
    }
    const jenis = teks.startsWith("//", awal) ? "komentar-baris" : "komentar-blok";
    if (jenis === "komentar-baris" && akhir === sampai && sampai < teks.length) {
      throw new KesalahanPemformat(
        `Komentar baris menabrak atom berikutnya (offset ${awal})`,
        "V0",
      );
    }
    this.potongan.push({ jenis, teks: teks.slice(awal, akhir) });
    return akhir;
  }
}

/** The token's value where that is its text as written, which spares a copy. */
function teksToken(token: Token): string | null {
  switch (token.tipe) {
    case "ANGKA":
    case "STRING":
    case "TEMPLATE":
    case "HTML_BLOK":
      return null;
    default:
      return token.nilai;
  }
}

function apakahBlank(kode: number): boolean {
  return kode === SPASI || kode === TAB;
}

/** The compiler takes more characters for white space than can be moved safely. */
function galatKarakter(teks: string, offset: number): KesalahanPemformat {
  const karakter = teks.charAt(offset);
  let keterangan = JSON.stringify(karakter);
  if (karakter === "\r") keterangan = "CR tunggal";
  if (karakter === "\u2028" || karakter === "\u2029") {
    keterangan = `pemisah baris U+${karakter.charCodeAt(0).toString(16).toUpperCase()}`;
  }
  return new KesalahanPemformat(
    `Karakter tak dikenali di luar token dan komentar: ${keterangan} (offset ${offset}); dokumen tidak diformat`,
    "V0",
  );
}
