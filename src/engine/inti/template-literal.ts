import { KesalahanKawung } from "../kesalahan.ts";
import { BATAS_TEMPLATE_BERSARANG } from "./batas.ts";
import type { Gantian } from "./karakter-ditolak.ts";
import { akhirString, bacaEscapeJs, escapeTakPerlu, panjangAkhirBaris } from "./leksikal.ts";
import type { EscapeMentah } from "./string-literal.ts";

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

/**
 * Finds the end of what hides quotes and braces in an expression. Template literals and html blocks
 * hold each other, so the scan of one gets at the other through this.
 */
export interface PemindaiIsi {
  /** The index of the brace that closes the html block at an "h": -1 when none starts there, null when it never closes. */
  akhirBlokHtml(h: number, kedalaman: number): number | null;
  /** The index of the backtick that closes the template literal at a backtick. */
  akhirTemplate(backtick: number, kedalaman: number): number;
  /** The index after the comment at a slash: the slash itself when none starts there, -1 when it is not closed. */
  akhirKomentar(garis: number): number;
  /** The index of the last character of a regular expression, or of the slash when it opens none. */
  akhirRegex(garis: number): number;
}

/** Of a template literal or html block. `offset` is the index in the scanned text that it is about. */
export class KesalahanTemplate extends KesalahanKawung {
  override name = "KesalahanTemplate";
  readonly offset: number;
  readonly gantian?: Gantian;

  constructor(pesan: string, offset: number, gantian?: Gantian) {
    super(pesan);
    this.offset = offset;
    this.gantian = gantian;
  }
}

const CR = 13;
const KUTIP_GANDA = 34;
const DOLAR = 36;
const KUTIP_TUNGGAL = 39;
const GARIS_MIRING = 47;
const GARIS_MIRING_BALIK = 92;
const BACKTICK = 96;
const HURUF_H = 104;
const KURAWAL_BUKA = 123;
const KURAWAL_TUTUP = 125;

/**
 * Cuts a template literal into text and insertions, from the index after its opening backtick, without
 * making tokens. `kedalaman` counts the blocks and templates around it.
 */
export function pindaiTemplate(
  teks: string,
  mulai: number,
  kedalaman: number,
  isi: PemindaiIsi,
): HasilTemplate {
  if (kedalaman >= BATAS_TEMPLATE_BERSARANG) {
    throw new KesalahanTemplate(
      `Template literal/blok html bersarang terlalu dalam (batas ${BATAS_TEMPLATE_BERSARANG} tingkat). Pindahkan bagian dalam ke variabel perantara`,
      mulai - 1,
    );
  }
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
      return { akhir: i, bagian };
    }
    if (kode === DOLAR && teks.charCodeAt(i + 1) === KURAWAL_BUKA) {
      bagian.push(teksTemplate(nilai + teks.slice(tersalin, i), escapeSia));
      const awal = i + 2;
      const akhir = akhirSisipan(teks, awal, kedalaman, isi);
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

/** The index of the "}" that closes an insertion of a template literal. */
function akhirSisipan(teks: string, awal: number, kedalaman: number, isi: PemindaiIsi): number {
  let kurawal = 0;
  let i = awal;
  while (i < teks.length) {
    const kode = teks.charCodeAt(i);
    switch (kode) {
      case HURUF_H: {
        const akhir = isi.akhirBlokHtml(i, kedalaman + 1);
        if (akhir === null) {
          throw new KesalahanTemplate(`Blok html di dalam "\${ }" tidak ditutup`, i);
        }
        if (akhir >= 0) i = akhir;
        break;
      }
      case KUTIP_GANDA:
      case KUTIP_TUNGGAL:
        i = akhirStringSisipan(teks, i);
        break;
      case BACKTICK:
        i = isi.akhirTemplate(i, kedalaman + 1);
        break;
      case GARIS_MIRING:
        i = akhirGarisMiring(i, isi);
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
function akhirStringSisipan(teks: string, pembuka: number): number {
  const akhir = akhirString(teks, pembuka);
  if (teks.charCodeAt(akhir) === teks.charCodeAt(pembuka)) return akhir;
  const sebab = akhir < teks.length ? " sebelum akhir baris" : "";
  throw new KesalahanTemplate(`String di dalam "\${ }" tidak ditutup${sebab}`, pembuka);
}

/** The index of the last character of the comment, regular expression or division at a slash. */
function akhirGarisMiring(garis: number, isi: PemindaiIsi): number {
  const komentar = isi.akhirKomentar(garis);
  if (komentar < 0) {
    throw new KesalahanTemplate(`Komentar blok di dalam "\${ }" tidak ditutup`, garis);
  }
  return komentar > garis ? komentar - 1 : isi.akhirRegex(garis);
}

function teksTemplate(nilai: string, escapeSia: EscapeMentah[]): TeksTemplateMentah {
  return escapeSia.length > 0 ? { tipe: "teks", nilai, escapeSia } : { tipe: "teks", nilai };
}
