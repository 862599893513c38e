import { BATAS_HTML_BERSARANG, BATAS_TEMPLATE_BERSARANG } from "./batas.ts";
import { type BagianHtmlMentah, cariKurungBukaHtml } from "./blok-html.ts";
import {
  akhirKomentar,
  apakahKodeSpasi,
  bacaEscapeJs,
  escapeTakPerlu,
  panjangAkhirBaris,
} from "./leksikal.ts";
import { bolehRegexSetelahTeks, type JejakRegex, pindaiRegex } from "./regex.ts";
import type { EscapeMentah } from "./string-literal.ts";

/*
 * Finds the end of a template literal or html block in raw text and cuts it into text and expressions,
 * without making tokens. The two hold each other through their expressions, hence one module.
 */

export interface HasilBlokHtml {
  /** The index of the closing brace. */
  akhir: number;
  bagian: BagianHtmlMentah[];
  /** The whole body as written. */
  isiMentah: string;
}

/** Cooked text of a template. */
export interface TeksTemplateMentah {
  tipe: "teks";
  nilai: string;
  /** Absent when there is none. */
  escapeSia?: EscapeMentah[];
}

/** The text between "${" and its "}", which stands at `akhir`. */
export interface SisipanMentah {
  tipe: "ekspresi";
  sumber: string;
  awal: number;
  akhir: number;
}

export interface HasilTemplate {
  /** The index of the closing backtick. */
  akhir: number;
  /** Text and insertions alternate; the first and the last part are text, possibly empty. */
  bagian: (TeksTemplateMentah | SisipanMentah)[];
}

/** `offset` is the index in the scanned text that the message is about. */
export class KesalahanBlokHtml extends Error {
  override name = "KesalahanBlokHtml";
  readonly offset: number;

  constructor(pesan: string, offset: number) {
    super(pesan);
    this.offset = offset;
  }
}

/** `offset` is the index in the scanned text that the message is about. */
export class KesalahanTemplate extends Error {
  override name = "KesalahanTemplate";
  readonly offset: number;

  constructor(pesan: string, offset: number) {
    super(pesan);
    this.offset = offset;
  }
}

const LF = 10;
const CR = 13;
const KUTIP_GANDA = 34;
const DOLAR = 36;
const KUTIP_TUNGGAL = 39;
const BINTANG = 42;
const GARIS_MIRING = 47;
const GARIS_MIRING_BALIK = 92;
const BACKTICK = 96;
const HURUF_H = 104;
const KURAWAL_BUKA = 123;
const KURAWAL_TUTUP = 125;

/** Scans an html block from the index after its "{"; null when it is not closed. */
export function pindaiBlokHtml(teks: string, mulai: number, kedalaman = 0): HasilBlokHtml | null {
  return new PemindaiBlok(teks).blokHtml(mulai, kedalaman);
}

/** Scans a template literal from the index after its opening backtick. */
export function pindaiTemplate(teks: string, mulai: number, kedalaman = 0): HasilTemplate {
  return new PemindaiBlok(teks).template(mulai, kedalaman);
}

/**
 * The scans of one text. A block inside another is scanned to find where the outer one ends, and asked
 * for again when the outer one's expressions become tokens: it is kept, so every text is read once.
 */
export class PemindaiBlok {
  private readonly teks: string;
  /** By the index at which the scan of the nested block began. */
  private readonly blokDalam = new Map<number, HasilBlokHtml>();
  private readonly templateDalam = new Map<number, HasilTemplate>();
  readonly jejakRegex: JejakRegex = { mulai: -1, sampai: -1, bertutup: false, galat: "" };

  constructor(teks: string) {
    this.teks = teks;
  }

  blokHtml(mulai: number, kedalaman: number): HasilBlokHtml | null {
    const dikenal = this.blokDalam.get(mulai);
    if (dikenal) return dikenal;
    if (kedalaman > BATAS_HTML_BERSARANG) {
      throw new KesalahanBlokHtml(
        `Blok html bersarang terlalu dalam (batas ${BATAS_HTML_BERSARANG} tingkat). Pindahkan bagian dalam ke komponen atau variabel perantara`,
        mulai,
      );
    }
    const { teks } = this;
    const bagian: BagianHtmlMentah[] = [];
    let awalTeks = mulai;
    let kurawal = 0;
    let i = mulai;
    while (i < teks.length) {
      const kode = teks.charCodeAt(i);
      if (kode === KURAWAL_BUKA) {
        if (i + 1 < teks.length && teks.charCodeAt(i + 1) === KURAWAL_BUKA) {
          tambahTeks(bagian, teks, awalTeks, i);
          const akhir = this.akhirInterpolasi(i + 2, kedalaman);
          bagian.push({ tipe: "ekspresi", sumber: teks.slice(i + 2, akhir), offset: i + 2 });
          i = akhir + 2;
          awalTeks = i;
          continue;
        }
        kurawal++;
      } else if (kode === KURAWAL_TUTUP) {
        if (kurawal === 0) {
          tambahTeks(bagian, teks, awalTeks, i);
          const hasil = { akhir: i, bagian, isiMentah: teks.slice(mulai, i) };
          if (kedalaman > 0) this.blokDalam.set(mulai, hasil);
          return hasil;
        }
        kurawal--;
      }
      i++;
    }
    return null;
  }

  template(mulai: number, kedalaman: number): HasilTemplate {
    const dikenal = this.templateDalam.get(mulai);
    if (dikenal) return dikenal;
    if (kedalaman >= BATAS_TEMPLATE_BERSARANG) {
      throw new KesalahanTemplate(
        `Template literal/blok html bersarang terlalu dalam (batas ${BATAS_TEMPLATE_BERSARANG} tingkat). Pindahkan bagian dalam ke variabel perantara`,
        mulai - 1,
      );
    }
    const { teks } = this;
    const bagian: HasilTemplate["bagian"] = [];
    let nilai = "";
    let escapeSia: EscapeMentah[] = [];
    /** Everything before this index is in `nilai` already. */
    let tersalin = mulai;
    let i = mulai;
    while (i < teks.length) {
      const kode = teks.charCodeAt(i);
      if (kode === BACKTICK) {
        bagian.push(teksTemplate(nilai + teks.slice(tersalin, i), escapeSia));
        const hasil = { akhir: i, bagian };
        if (kedalaman > 0) this.templateDalam.set(mulai, hasil);
        return hasil;
      }
      if (kode === DOLAR && teks.charCodeAt(i + 1) === KURAWAL_BUKA) {
        bagian.push(teksTemplate(nilai + teks.slice(tersalin, i), escapeSia));
        const awal = i + 2;
        const akhir = this.akhirSisipan(awal, kedalaman);
        bagian.push({ tipe: "ekspresi", sumber: teks.slice(awal, akhir), awal, akhir });
        nilai = "";
        escapeSia = [];
        i = akhir + 1;
        tersalin = i;
      } else if (kode === GARIS_MIRING_BALIK) {
        const terbaca = bacaEscapeJs(teks, i);
        if (!terbaca) throw new KesalahanTemplate("Template literal tidak ditutup", i);
        if ("galat" in terbaca) {
          throw new KesalahanTemplate(`${terbaca.galat} di template literal`, i);
        }
        const latar = {
          templat: true,
          sebelum: teks.charAt(i - 1),
          sesudah: teks.charAt(i + 2),
        } as const;
        if (escapeTakPerlu(terbaca, latar)) {
          escapeSia.push({ offset: i, karakter: terbaca.karakter });
        }
        nilai += teks.slice(tersalin, i) + terbaca.nilai;
        i += terbaca.maju;
        tersalin = i;
      } else if (kode === CR) {
        nilai += `${teks.slice(tersalin, i)}\n`;
        i += panjangAkhirBaris(teks, i);
        tersalin = i;
      } else {
        i++;
      }
    }
    throw new KesalahanTemplate(
      "Template literal tidak ditutup (backtick penutup tidak ditemukan)",
      mulai - 1,
    );
  }

  /**
   * The index of the "}}" that closes an interpolation of an html block. Comments are not recognised:
   * the quotes and braces in them count.
   */
  private akhirInterpolasi(awal: number, kedalaman: number): number {
    const { teks } = this;
    let kurawal = 0;
    let i = awal;
    while (i < teks.length) {
      const kode = teks.charCodeAt(i);
      switch (kode) {
        case HURUF_H: {
          const isi = cariKurungBukaHtml(teks, i);
          if (isi < 0) break;
          const blok = this.blokHtml(isi, kedalaman + 1);
          i = blok ? blok.akhir : teks.length;
          break;
        }
        case BACKTICK:
          i = this.akhirTemplateDalamHtml(i, kedalaman);
          break;
        case KUTIP_GANDA:
        case KUTIP_TUNGGAL:
          i++;
          while (i < teks.length && teks.charCodeAt(i) !== kode) {
            i += teks.charCodeAt(i) === GARIS_MIRING_BALIK ? 2 : 1;
          }
          break;
        case GARIS_MIRING: {
          const sesudah = teks.charCodeAt(i + 1);
          if (sesudah !== GARIS_MIRING && sesudah !== BINTANG) i = this.akhirRegex(i);
          break;
        }
        case KURAWAL_BUKA:
          kurawal++;
          break;
        case KURAWAL_TUTUP:
          if (kurawal > 0) {
            kurawal--;
            break;
          }
          if (teks.charCodeAt(i + 1) !== KURAWAL_TUTUP) {
            throw new KesalahanBlokHtml(
              'Interpolasi harus ditutup dengan "}}" (ditemukan "}" tunggal)',
              i,
            );
          }
          if (apakahKosong(teks, awal, i)) {
            throw new KesalahanBlokHtml('Ekspresi kosong di dalam "{{ }}"', awal - 2);
          }
          return i;
      }
      i++;
    }
    throw new KesalahanBlokHtml('Interpolasi "{{" tidak ditutup dengan "}}"', awal - 2);
  }

  private akhirTemplateDalamHtml(backtick: number, kedalaman: number): number {
    try {
      return this.template(backtick + 1, kedalaman + 1).akhir;
    } catch (galat) {
      if (!(galat instanceof KesalahanTemplate)) throw galat;
      throw new KesalahanBlokHtml(galat.message, galat.offset);
    }
  }

  /** The index of the "}" that closes an insertion of a template literal. */
  private akhirSisipan(awal: number, kedalaman: number): number {
    const { teks } = this;
    let kurawal = 0;
    let i = awal;
    while (i < teks.length) {
      const kode = teks.charCodeAt(i);
      switch (kode) {
        case HURUF_H: {
          const isi = cariKurungBukaHtml(teks, i);
          if (isi < 0) break;
          const blok = this.blokHtml(isi, kedalaman + 1);
          if (!blok) {
            throw new KesalahanTemplate(`Blok html di dalam "\${ }" tidak ditutup`, i);
          }
          i = blok.akhir;
          break;
        }
        case KUTIP_GANDA:
        case KUTIP_TUNGGAL:
          i = this.akhirString(i);
          break;
        case BACKTICK:
          i = this.template(i + 1, kedalaman + 1).akhir;
          break;
        case GARIS_MIRING:
          i = this.akhirGarisMiring(i);
          break;
        case KURAWAL_BUKA:
          kurawal++;
          break;
        case KURAWAL_TUTUP:
          if (kurawal === 0) return i;
          kurawal--;
          break;
      }
      i++;
    }
    throw new KesalahanTemplate(`"\${" tidak ditutup dengan "}"`, awal - 2);
  }

  /** The index of the closing quote of a string in an insertion. */
  private akhirString(pembuka: number): number {
    const { teks } = this;
    const kutip = teks.charCodeAt(pembuka);
    let i = pembuka + 1;
    while (i < teks.length) {
      const kode = teks.charCodeAt(i);
      if (kode === kutip) return i;
      if (kode === LF || kode === CR) {
        throw new KesalahanTemplate(
          `String di dalam "\${ }" tidak ditutup sebelum akhir baris`,
          pembuka,
        );
      }
      i += kode === GARIS_MIRING_BALIK ? 1 + (panjangAkhirBaris(teks, i + 1) || 1) : 1;
    }
    throw new KesalahanTemplate(`String di dalam "\${ }" tidak ditutup`, pembuka);
  }

  /** The index of the last character of the comment, regular expression or division at a slash. */
  private akhirGarisMiring(garis: number): number {
    const komentar = akhirKomentar(this.teks, garis, this.teks.length);
    if (komentar < 0) {
      throw new KesalahanTemplate(`Komentar blok di dalam "\${ }" tidak ditutup`, garis);
    }
    return komentar > garis ? komentar - 1 : this.akhirRegex(garis);
  }

  /** The index of the last character of a regular expression, or of the slash when it opens none. */
  private akhirRegex(garis: number): number {
    if (!bolehRegexSetelahTeks(this.teks, garis)) return garis;
    const hasil = pindaiRegex(this.teks, garis, this.jejakRegex);
    return "galat" in hasil ? garis : hasil.akhir - 1;
  }
}

function tambahTeks(bagian: BagianHtmlMentah[], teks: string, awal: number, akhir: number): void {
  if (akhir > awal) bagian.push({ tipe: "teks", nilai: teks.slice(awal, akhir), offset: awal });
}

function teksTemplate(nilai: string, escapeSia: EscapeMentah[]): TeksTemplateMentah {
  return escapeSia.length > 0 ? { tipe: "teks", nilai, escapeSia } : { tipe: "teks", nilai };
}

function apakahKosong(teks: string, awal: number, akhir: number): boolean {
  let i = awal;
  while (i < akhir && apakahKodeSpasi(teks.charCodeAt(i))) i++;
  return i === akhir;
}
