/**
 * Finds in a source all that is not white space, and its lines, so that the formatter can rewrite the
 * white space and nothing else.
 */

import { lindungiLangkah } from "../inti/batas.ts";
import { akhirKomentar } from "../inti/leksikal.ts";
import { type PencatatPeran, parseBertahap } from "../inti/parser.ts";
import type { Program } from "../inti/simpul.ts";
import { tolakKonflik } from "../inti/tanda-konflik.ts";
import type { RentangToken, Token } from "../inti/token.ts";
import { tokenisasiBertahap } from "../inti/tokenizer.ts";
import { KesalahanKawung, KesalahanProgram, pesanGalat } from "../kesalahan.ts";
import {
  perluPraProses,
  praProsesBertahap,
  type SumberPraProses,
} from "../kompilasi/pra-proses.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { DaftarPotongan, type NamaZona, type PeranZona, type Potongan } from "./potongan.ts";

/**
 * "TIDAK-VALID": the source does not compile; "V0": it cannot be cut into pieces; "V1" to "V5": the
 * result could not be proven equal; "INTERNAL": a fault of the formatter.
 */
export type KodePemformat = "INTERNAL" | "TIDAK-VALID" | "V0" | "V1" | "V2" | "V3" | "V4" | "V5";

export class KesalahanPemformat extends KesalahanKawung {
  override readonly name = "KesalahanPemformat";
  declare readonly kode: KodePemformat;
  declare readonly sebab?: unknown;
  constructor(pesan: string, kode: KodePemformat, sebab?: unknown) {
    super(pesan, { kode });
    if (sebab !== undefined) this.sebab = sebab;
  }
}

/** A line runs over several lines of the source where one of its pieces does. */
export interface Baris {
  /** Offsets of its content, white space included. */
  awal: number;
  akhir: number;
  /** Its pieces: from this index up to, and not including, the other. */
  dari: number;
  sampai: number;
  /** The line end behind it, empty for the last line. */
  akhirBaris: "\n" | "\r\n" | "";
  /** It lies inside a zone and is written as it is. */
  mentah: boolean;
}

export interface HasilPindai {
  teks: string;
  /** Between them there are only blanks and line ends. */
  potongan: DaftarPotongan;
  baris: Baris[];
  /** All tokens, also those that stand in for a zone. */
  tokens: readonly Token[];
  /** Offset at which each line of the source starts. */
  awalBaris: readonly number[];
  /** For each line of the source (from 1), the index of its first token or of a later piece. */
  tokenBaris: readonly number[];
}

interface SumberSiap {
  /** Null when the source holds no import and no block of another language. */
  pra: SumberPraProses | null;
  tokens: readonly Token[];
}

interface BarisZona {
  /** From 0. */
  baris: number;
  zona: NamaZona;
  peran: PeranZona;
}

/** What the formatter does with so many lines at once takes less than a millisecond. */
export const BARIS_PER_LANGKAH = 500;
const TOKEN_PER_LANGKAH = 5000;

const TAB = 9;
const LF = 10;
const CR = 13;
const SPASI = 32;
const GARIS_MIRING = 47;

/** Runs the compiler's own stages up to the tokens. */
function* siapkan(teks: string): Bertahap<SumberSiap> {
  try {
    tolakKonflik(teks);
    // The passes take half as long as it takes to read the tokens, and many sources need none.
    const pra = perluPraProses(teks) ? yield* praProsesBertahap(teks) : null;
    const tokens = yield* lindungiLangkah("parser", tokenisasiBertahap(pra?.bersih ?? teks));
    return { pra, tokens };
  } catch (galat) {
    throw galatKompilator(galat);
  }
}

export function* uraikan(tokens: readonly Token[], catatPeran?: PencatatPeran): Bertahap<Program> {
  try {
    return yield* lindungiLangkah("parser", parseBertahap(tokens, { catatPeran }));
  } catch (galat) {
    throw galatKompilator(galat);
  }
}

/** Cuts a source into its pieces and lines; whether its tokens make a program is not asked. */
export function* pindai(teks: string): Bertahap<HasilPindai> {
  const siap = yield* siapkan(teks);
  yield;
  const pemindai = new Pemindai(teks, siap.tokens);
  yield* pemindai.pindai(siap.pra ? barisZona(siap.pra) : []);
  const { potongan, baris, awalBaris, tokenBaris } = pemindai;
  return { teks, potongan, baris, tokens: siap.tokens, awalBaris, tokenBaris };
}

/** The offset of a piece's first character. */
export function awalDari({ awalBaris }: HasilPindai, { baris, kolom }: Potongan): number {
  return awalBaris[baris - 1] + kolom - 1;
}

/** The offset behind a piece's last character. */
export function akhirDari({ awalBaris }: HasilPindai, satu: Potongan): number {
  return awalBaris[satu.akhirBaris - 1] + satu.akhirKolom - 1;
}

export function apakahKomentar({ tipe }: Potongan): boolean {
  return tipe === "komentar-baris" || tipe === "komentar-blok";
}

/** The offsets of a stretch without the blanks at both its ends. */
export function tanpaBlankTepi(teks: string, awal: number, akhir: number): [number, number] {
  let [kiri, kanan] = [awal, akhir];
  while (kiri < kanan && apakahBlank(teks.charCodeAt(kiri))) kiri++;
  while (kanan > kiri && apakahBlank(teks.charCodeAt(kanan - 1))) kanan--;
  return [kiri, kanan];
}

function galatKompilator(galat: unknown): KesalahanPemformat {
  if (!(galat instanceof KesalahanProgram)) return galatInternal(galat);
  return new KesalahanPemformat(
    `Dokumen tidak valid, tidak diformat: ${galat.message}`,
    "TIDAK-VALID",
    galat,
  );
}

export function galatInternal(sebab: unknown): KesalahanPemformat {
  return new KesalahanPemformat(
    `Galat internal pemformat: ${pesanGalat(sebab)}`,
    "INTERNAL",
    sebab,
  );
}

/** The lines that belong to a zone, from the top of the source. */
function barisZona(pra: SumberPraProses): BarisZona[] {
  const hasil: BarisZona[] = [];
  const tambahBlok = (zona: NamaZona, pembuka: number, penutup: number) => {
    hasil.push({ baris: pembuka, zona, peran: "pembuka" });
    for (let baris = pembuka + 1; baris < penutup; baris++) {
      hasil.push({ baris, zona, peran: "isi" });
    }
    hasil.push({ baris: penutup, zona, peran: "penutup" });
  };
  for (const { baris, akhir } of pra.daftarBlokJs) tambahBlok("js_asli", baris - 1, akhir);
  for (const { baris, akhir } of pra.zona.blokKlien) tambahBlok("klien", baris, akhir);
  for (const impor of [...pra.daftarImport, ...pra.daftarPustaka]) {
    const pertama = impor.baris - 1;
    if (pra.zona.penutupKomentar.has(pertama)) {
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
  readonly potongan: DaftarPotongan;
  readonly baris: Baris[] = [];
  readonly awalBaris: number[] = [0];
  readonly tokenBaris: number[] = [0];
  private readonly teks: string;
  private readonly tokens: readonly Token[];
  /** Everything before this offset has been read; it lies on the line with this index. */
  private posisi = 0;
  private indeksBaris = 0;
  private barisKini: Baris;

  constructor(teks: string, tokens: readonly Token[]) {
    this.teks = teks;
    this.tokens = tokens;
    this.potongan = new DaftarPotongan(tokens);
    for (let lf = teks.indexOf("\n"); lf >= 0; lf = teks.indexOf("\n", lf + 1)) {
      this.awalBaris.push(lf + 1);
    }
    this.barisKini = this.barisBaru(0);
  }

  /** The zones stand in the order of the text. A token on a zone's line only stands in for the zone. */
  *pindai(zona: readonly BarisZona[]): Bertahap<void> {
    let z = 0;
    for (let i = 0; i < this.tokens.length; i++) {
      if (i % TOKEN_PER_LANGKAH === 0) yield;
      const token = this.tokens[i];
      if (token.tipe === "EOF") break;
      while (z < zona.length && zona[z].baris < token.baris - 1) this.bacaZona(zona[z++]);
      if (z < zona.length && zona[z].baris === token.baris - 1) continue;
      this.bacaToken(token, i);
    }
    while (z < zona.length) this.bacaZona(zona[z++]);
    this.bacaSela(this.teks.length);
    this.tutupBaris(this.teks.length, "");
  }

  private bacaToken(token: Token, indeks: number): void {
    const { awalBaris, tokenBaris } = this;
    const awal = awalBaris[token.baris - 1] + token.kolom - 1;
    const akhir = awalBaris[token.akhirBaris - 1] + token.akhirKolom - 1;
    // Written so that it also refuses a position that is no number.
    if (!(awal >= 0 && akhir > awal && akhir <= this.teks.length)) {
      const keterangan = `${token.tipe}(${JSON.stringify(token.nilai)}) @${token.baris}:${token.kolom}`;
      throw new KesalahanPemformat(`Posisi token tidak valid: ${keterangan}`, "V0");
    }
    if (awal !== this.posisi) this.bacaSela(awal);
    while (tokenBaris.length <= token.baris) tokenBaris.push(this.potongan.jumlah);
    this.potongan.tambahToken(indeks);
    this.posisi = akhir;
    this.indeksBaris = token.akhirBaris - 1;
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
    const [awalIsi, akhirIsi] = tanpaBlankTepi(teks, awal, akhir);
    const penutupMentah = peran === "penutup" && teks.slice(awalIsi, akhirIsi) !== "}";
    if (peran === "isi" || penutupMentah) {
      this.barisKini.mentah = true;
      if (awal < akhir) {
        const peranIsi = penutupMentah ? "penutup-mentah" : peran;
        this.potongan.tambah({
          tipe: "zona-isi",
          zona,
          peran: peranIsi,
          ...this.rentang(awal, akhir),
        });
      }
    } else {
      this.potongan.tambah({ tipe: "zona-teks", zona, peran, ...this.rentang(awalIsi, akhirIsi) });
    }
    this.posisi = akhir;
  }

  /** Reads white space and comments up to where the next token or zone starts, or the text ends. */
  private bacaSela(sampai: number): void {
    const { teks } = this;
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
      if (kode === SPASI || kode === TAB) continue;
      if (kode === LF) {
        this.tutupBaris(awal, "\n");
      } else if (kode === CR && i < sampai && teks.charCodeAt(i) === LF) {
        i++;
        this.tutupBaris(awal, "\r\n");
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
    const tipe = teks.startsWith("//", awal) ? "komentar-baris" : "komentar-blok";
    if (tipe === "komentar-baris" && akhir === sampai && sampai < teks.length) {
      throw new KesalahanPemformat(
        `Komentar baris menabrak atom berikutnya (offset ${awal})`,
        "V0",
      );
    }
    this.potongan.tambah({ tipe, ...this.rentang(awal, akhir) });
    return akhir;
  }

  private tutupBaris(akhir: number, akhirBaris: Baris["akhirBaris"]): void {
    const { barisKini } = this;
    barisKini.akhir = akhir;
    barisKini.sampai = this.potongan.jumlah;
    barisKini.akhirBaris = akhirBaris;
    this.baris.push(barisKini);
    this.barisKini = this.barisBaru(akhir + akhirBaris.length);
    this.indeksBaris++;
  }

  private barisBaru(awal: number): Baris {
    const dari = this.potongan.jumlah;
    return { awal, akhir: awal, dari, sampai: dari, akhirBaris: "", mentah: false };
  }

  /** The place of a stretch that starts on the current line; the current line is then that of its end. */
  private rentang(awal: number, akhir: number): RentangToken {
    const { awalBaris } = this;
    const baris = this.indeksBaris + 1;
    const kolom = awal - awalBaris[baris - 1] + 1;
    while (awalBaris[this.indeksBaris + 1] <= akhir) this.indeksBaris++;
    const akhirKolom = akhir - awalBaris[this.indeksBaris] + 1;
    return { baris, kolom, akhirBaris: this.indeksBaris + 1, akhirKolom };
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
