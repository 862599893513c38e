/**
 * Finds, before anything is tokenized, the lines that hold no statements of their own: the insides
 * of block comments, templates, html blocks and client blocks. Import lines and block headers are
 * only read outside them.
 */

import { cariKurungBukaHtml } from "../inti/blok-html.ts";
import { akhirString } from "../inti/leksikal.ts";
import { PemindaiBlok } from "../inti/pemindai-blok.ts";
import { akhirBlokJs } from "../inti/pindai-js.ts";
import { KesalahanTemplate } from "../inti/template-literal.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";

/** Lines are split at line feeds and count from 0. */
export interface ZonaMentah {
  /** Lines that begin inside a construct, and those of client blocks from the second to the last. */
  barisMentah: Set<number>;
  /** Line on which a comment ends that began its line → the column just after the comment. */
  penutupKomentar: Map<number, number>;
  blokKlien: BlokKlienMentah[];
  /** The line of an html block that never ends. Nothing behind it is looked at. */
  htmlTerbuka?: number;
}

export interface BlokKlienMentah {
  baris: number;
  /** The line of the closing brace, or -1 when there is none. */
  akhir: number;
  /** How many braces were open at the header. */
  kedalaman: number;
  badan: string;
  /** What stands behind the closing brace on its line. */
  sisa: string;
}

interface BlokTerbuka {
  blok: BlokKlienMentah;
  awalBadan: number;
}

/** What a step reads takes about a millisecond. */
const HURUF_PER_LANGKAH = 20_000;

const LF = 10;
const KUTIP_GANDA = 34;
const KUTIP_TUNGGAL = 39;
const GARIS_MIRING = 47;
const BACKTICK = 96;
const HURUF_H = 104;
const KURAWAL_BUKA = 123;
const KURAWAL_TUTUP = 125;

const KEPALA_JS_ASLI = /^[ \t]*js_asli[ \t]*\{[ \t]*\r?$/;
const KEPALA_KLIEN = /^[ \t]*klien[ \t]*\{[ \t]*\r?$/;

export function adalahKepalaJsAsli(baris: string): boolean {
  return KEPALA_JS_ASLI.test(baris);
}

export function cariZonaMentah(teks: string): ZonaMentah {
  return sekaligus(zonaMentahBertahap(teks));
}

/** The same in steps, for long texts. */
export function zonaMentahBertahap(teks: string): Bertahap<ZonaMentah> {
  return new PencariZona(teks).cari();
}

class PencariZona {
  private readonly teks: string;
  private readonly blok: PemindaiBlok;
  private readonly hasil: ZonaMentah = {
    barisMentah: new Set(),
    penutupKomentar: new Map(),
    blokKlien: [],
  };
  private readonly klienTerbuka: BlokTerbuka[] = [];
  private kedalaman = 0;
  /** The line that is being read, the index at which it begins and that of its line feed. */
  private baris = 0;
  private awalBaris = 0;
  private akhirBaris: number;

  constructor(teks: string) {
    this.teks = teks;
    this.blok = new PemindaiBlok(teks);
    this.akhirBaris = lfDari(teks, 0);
  }

  *cari(): Bertahap<ZonaMentah> {
    let i = this.awalBarisBaru(0);
    while (i < this.teks.length) {
      i = this.bacaSampai(i, Math.min(i + HURUF_PER_LANGKAH, this.teks.length));
      yield;
    }
    return this.selesai();
  }

  /** Gives the index from which to read on. */
  private bacaSampai(awal: number, sampai: number): number {
    const { teks } = this;
    let i = awal;
    while (i < sampai) {
      const kode = teks.charCodeAt(i);
      switch (kode) {
        case LF:
          i = this.awalBarisBaru(this.lewati(i + 1, false));
          continue;
        case KUTIP_GANDA:
        case KUTIP_TUNGGAL:
          i = this.lewatiString(i);
          continue;
        case GARIS_MIRING:
          i = this.lewatiGarisMiring(i);
          continue;
        case BACKTICK:
        case HURUF_H: {
          const akhir = this.akhirBlok(i);
          if (akhir < 0) return teks.length;
          i = this.lewati(akhir, true);
          continue;
        }
        case KURAWAL_BUKA:
          this.kedalaman++;
          break;
        case KURAWAL_TUTUP:
          this.tutupKurawal(i);
          break;
      }
      i++;
    }
    return i;
  }

  /** Reads a block header at the start of a line; gives the index from which to read on. */
  private awalBarisBaru(i: number): number {
    const { teks } = this;
    let awal = i;
    while (teks[awal] === " " || teks[awal] === "\t") awal++;
    if (teks.startsWith("js_asli", awal)) {
      const lf = this.akhirBaris;
      if (!adalahKepalaJsAsli(teks.slice(i, lf))) return i;
      const tutup = akhirBlokJs(teks, lf);
      return this.lewati(tutup < 0 ? teks.length : tutup + 1, false);
    }
    if (teks.startsWith("klien", awal)) {
      const lf = this.akhirBaris;
      if (!KEPALA_KLIEN.test(teks.slice(i, lf))) return i;
      const { baris, kedalaman } = this;
      const blok = { baris, akhir: -1, kedalaman, badan: teks.slice(lf + 1), sisa: "" };
      this.hasil.blokKlien.push(blok);
      this.klienTerbuka.push({ blok, awalBadan: lf + 1 });
      this.kedalaman++;
      return lf;
    }
    return i;
  }

  private tutupKurawal(i: number): void {
    if (this.kedalaman > 0) this.kedalaman--;
    const terbuka = this.klienTerbuka.at(-1);
    if (!terbuka || terbuka.blok.kedalaman !== this.kedalaman) return;
    const { blok, awalBadan } = terbuka;
    const sisa = this.teks.slice(i + 1, this.akhirBaris).trimEnd();
    if (sisa.trim() !== "" && /^[ \t]/.test(this.teks.slice(this.awalBaris, i))) {
      // An indented "});" closes a call in the block whose own "{" is missing.
      this.kedalaman++;
      return;
    }
    this.klienTerbuka.pop();
    blok.akhir = this.baris;
    blok.badan = this.teks.slice(awalBadan, i);
    blok.sisa = sisa;
    if (this.klienTerbuka.length === 0) this.tandaiBaris(blok.baris + 1, blok.akhir);
  }

  /** The index after the template or html block that starts here; -1 when it never ends. */
  private akhirBlok(i: number): number {
    const { teks } = this;
    try {
      if (teks.charCodeAt(i) === BACKTICK) return this.blok.template(i + 1, 0).akhir + 1;
      const isi = cariKurungBukaHtml(teks, i);
      if (isi < 0) return i + 1;
      const hasil = this.blok.blokHtml(isi, 0);
      if (hasil) return hasil.akhir + 1;
      this.hasil.htmlTerbuka = this.baris;
      return -1;
    } catch (galat) {
      if (galat instanceof KesalahanTemplate) return -1;
      throw galat;
    }
  }

  /** An unclosed string stops at its line end. */
  private lewatiString(i: number): number {
    const { teks } = this;
    const akhir = akhirString(teks, i);
    return this.lewati(teks.charCodeAt(akhir) === teks.charCodeAt(i) ? akhir + 1 : akhir, false);
  }

  private lewatiGarisMiring(i: number): number {
    const { blok, teks } = this;
    const komentar = blok.akhirKomentar(i);
    if (komentar === i) return blok.akhirRegex(i) + 1;
    return teks.charCodeAt(i + 1) === GARIS_MIRING ? komentar : this.lewatiKomentar(i, komentar);
  }

  /** `tutup` is the index after the comment, -1 when it is not closed. */
  private lewatiKomentar(i: number, tutup: number): number {
    const { teks, baris } = this;
    const { barisMentah, penutupKomentar } = this.hasil;
    const akhir = tutup < 0 ? teks.length : tutup;
    const komentarLalu = penutupKomentar.get(baris);
    const sebelum = teks.slice(this.awalBaris + (komentarLalu ?? 0), i);
    const mengawaliBaris =
      sebelum.trim() === "" && (komentarLalu !== undefined || !barisMentah.has(baris));
    this.lewati(akhir, true);
    if (tutup >= 0 && (mengawaliBaris || this.baris > baris)) {
      penutupKomentar.set(this.baris, akhir - this.awalBaris);
    }
    return akhir;
  }

  /** Moves on to an index, counts the lines and marks those that begin inside a construct. */
  private lewati(ke: number, mentah: boolean): number {
    while (this.akhirBaris < ke) {
      this.baris++;
      this.awalBaris = this.akhirBaris + 1;
      this.akhirBaris = lfDari(this.teks, this.awalBaris);
      if (mentah) this.hasil.barisMentah.add(this.baris);
    }
    return ke;
  }

  private selesai(): ZonaMentah {
    const terluar = this.klienTerbuka[0];
    if (terluar) {
      this.lewati(this.teks.length, false);
      this.tandaiBaris(terluar.blok.baris + 1, this.baris);
    }
    return this.hasil;
  }

  private tandaiBaris(dari: number, sampai: number): void {
    for (let baris = dari; baris <= sampai; baris++) this.hasil.barisMentah.add(baris);
  }
}

/** The index of the next line feed, or the text's length. */
function lfDari(teks: string, i: number): number {
  const lf = teks.indexOf("\n", i);
  return lf < 0 ? teks.length : lf;
}
