/**
 * One decoded escape sequence. `maju` counts its UTF-16 units, backslash included; `karakter` is the
 * unit after the backslash.
 */
export interface EscapeTerbaca {
  nilai: string;
  maju: number;
  karakter: string;
  /** One of the nine single-character escapes, a character that stands for itself, or any other. */
  jenis: "tunggal" | "identitas" | "lain";
}

/** Null when the backslash is the last character of the text. */
export type HasilEscape = EscapeTerbaca | { galat: string } | null;

/** Where an escape stands, as far as that decides whether it was needed. */
export type LatarEscape =
  | { kutip: string }
  /** In a template: the characters before the backslash and after the escaped character. */
  | { templat: true; sebelum: string; sesudah: string };

const TITIK_KODE_TERBESAR = 0x10ffff;

/** Whether a UTF-16 unit ends a line for the lexer: LF, CR, U+2028 or U+2029. */
export function apakahKodeAkhirBaris(kode: number): boolean {
  return kode === 10 || kode === 13 || kode === 0x2028 || kode === 0x2029;
}

/** The length of the line end at an index, 0 when there is none; CR LF is one line end. */
export function panjangAkhirBaris(teks: string, i: number): number {
  if (i >= teks.length || !apakahKodeAkhirBaris(teks.charCodeAt(i))) return 0;
  return teks.startsWith("\r\n", i) ? 2 : 1;
}

/** Whether a UTF-16 unit is whitespace in JavaScript's sense, line ends included. */
export function apakahKodeSpasi(kode: number): boolean {
  if (kode <= 32) return kode === 32 || (kode >= 9 && kode <= 13);
  if (kode < 160) return false;
  return /\s/.test(String.fromCharCode(kode));
}

/** Whether a UTF-16 unit is an ASCII letter, a digit or "_": what the names of Kawung are made of. */
export function apakahKodeNama(kode: number): boolean {
  return (
    (kode >= 97 && kode <= 122) ||
    (kode >= 65 && kode <= 90) ||
    (kode >= 48 && kode <= 57) ||
    kode === 95
  );
}

export function apakahKodeDigit(kode: number): boolean {
  return kode >= 48 && kode <= 57;
}

/** Whether the character at an index would prolong a word there: a letter or number of any script, "_" or "$". */
export function apakahLanjutanKata(teks: string, i: number): boolean {
  if (i >= teks.length) return false;
  const kode = teks.charCodeAt(i);
  if (kode < 128) return apakahKodeNama(kode) || kode === 36;
  return /[\p{L}\p{N}]/u.test(String.fromCodePoint(teks.codePointAt(i) ?? 0));
}

/**
 * The index after the comment that begins at a slash: the slash itself when none does, -1 when a block
 * comment is not closed before `batas`. A line comment ends before its line end.
 */
export function akhirKomentar(teks: string, garisMiring: number, batas: number): number {
  if (teks.startsWith("//", garisMiring)) {
    let i = garisMiring + 2;
    while (i < batas && !apakahKodeAkhirBaris(teks.charCodeAt(i))) i++;
    return i;
  }
  if (!teks.startsWith("/*", garisMiring)) return garisMiring;
  const penutup = teks.indexOf("*/", garisMiring + 2);
  return penutup < 0 || penutup + 2 > batas ? -1 : penutup + 2;
}

/** The index of a string's closing quote, or of the line end or text end at which an unclosed one stops. */
export function akhirString(teks: string, pembuka: number): number {
  const kutip = teks.charCodeAt(pembuka);
  let i = pembuka + 1;
  while (i < teks.length) {
    const kode = teks.charCodeAt(i);
    if (kode === kutip || kode === 10 || kode === 13) return i;
    i += kode === 92 ? 1 + (panjangAkhirBaris(teks, i + 1) || 1) : 1;
  }
  return teks.length;
}

/**
 * The index of the next character outside whitespace and comments, `batas` when there is none, -1 when a
 * block comment never closes.
 */
export function cariKarakterBermakna(teks: string, mulai: number, batas: number): number {
  let i = mulai;
  while (i < batas) {
    const kode = teks.charCodeAt(i);
    if (kode === 32 || kode === 9 || apakahKodeAkhirBaris(kode)) {
      i++;
      continue;
    }
    const sesudah = kode === 47 ? akhirKomentar(teks, i, batas) : i;
    if (sesudah === i || sesudah < 0) return sesudah;
    i = sesudah;
  }
  return batas;
}

/** Decodes the escape sequence whose backslash stands at an index. */
export function bacaEscapeJs(teks: string, i: number): HasilEscape {
  const karakter = teks.charAt(i + 1);
  const lain = (nilai: string, maju: number): EscapeTerbaca => ({
    nilai,
    maju,
    karakter,
    jenis: "lain",
  });
  switch (karakter) {
    case "":
      return null;
    case "b":
      return { nilai: "\b", maju: 2, karakter, jenis: "tunggal" };
    case "f":
      return { nilai: "\f", maju: 2, karakter, jenis: "tunggal" };
    case "n":
      return { nilai: "\n", maju: 2, karakter, jenis: "tunggal" };
    case "r":
      return { nilai: "\r", maju: 2, karakter, jenis: "tunggal" };
    case "t":
      return { nilai: "\t", maju: 2, karakter, jenis: "tunggal" };
    case "v":
      return { nilai: "\v", maju: 2, karakter, jenis: "tunggal" };
    case "\\":
    case "'":
    case '"':
      return { nilai: karakter, maju: 2, karakter, jenis: "tunggal" };
    case "\n":
    case "\r":
    case "\u2028":
    case "\u2029":
      return lain("", 1 + panjangAkhirBaris(teks, i + 1));
    case "0":
      if (apakahKodeDigit(teks.charCodeAt(i + 2))) {
        return { galat: 'Escape oktal ("\\0" diikuti angka) tidak diizinkan' };
      }
      return lain("\0", 2);
    case "1":
    case "2":
    case "3":
    case "4":
    case "5":
    case "6":
    case "7":
    case "8":
    case "9":
      return { galat: `Escape oktal/desimal "\\${karakter}" tidak diizinkan` };
    case "x": {
      const kode = bacaHeksa(teks, i + 2, 2);
      if (kode < 0) return { galat: 'Escape "\\x" harus diikuti tepat 2 digit heksadesimal' };
      return lain(String.fromCharCode(kode), 4);
    }
    case "u": {
      if (teks.charAt(i + 2) === "{") {
        const akhir = akhirDigitHeksa(teks, i + 3);
        const kode = akhir > i + 3 ? nilaiHeksa(teks, i + 3, akhir) : -1;
        if (kode < 0 || teks.charAt(akhir) !== "}") {
          return { galat: 'Escape "\\u{...}" harus berisi heksadesimal 0..10FFFF' };
        }
        return lain(String.fromCodePoint(kode), akhir + 1 - i);
      }
      const kode = bacaHeksa(teks, i + 2, 4);
      if (kode < 0) {
        return { galat: 'Escape "\\u" harus diikuti tepat 4 digit heksadesimal atau {kode}' };
      }
      return lain(String.fromCharCode(kode), 6);
    }
    default:
      return { nilai: karakter, maju: 2, karakter, jenis: "identitas" };
  }
}

/** Whether the text would mean the same without the backslash. */
export function escapeTakPerlu(terbaca: EscapeTerbaca, latar: LatarEscape): boolean {
  const { karakter } = terbaca;
  if (terbaca.jenis !== "identitas" && karakter !== "'" && karakter !== '"') return false;
  if ("kutip" in latar) return karakter !== latar.kutip;
  if (karakter === "`") return false;
  if (karakter === "$") return latar.sesudah !== "{";
  if (karakter === "{") return latar.sebelum !== "$";
  return true;
}

/** The value of a hexadecimal digit, or -1. */
export function nilaiDigitHeksa(kode: number): number {
  if (kode >= 48 && kode <= 57) return kode - 48;
  if (kode >= 97 && kode <= 102) return kode - 87;
  if (kode >= 65 && kode <= 70) return kode - 55;
  return -1;
}

/** The value of exactly `jumlah` hexadecimal digits, or -1. */
function bacaHeksa(teks: string, awal: number, jumlah: number): number {
  let nilai = 0;
  for (let i = awal; i < awal + jumlah; i++) {
    const digit = nilaiDigitHeksa(teks.charCodeAt(i));
    if (digit < 0) return -1;
    nilai = nilai * 16 + digit;
  }
  return nilai;
}

function akhirDigitHeksa(teks: string, awal: number): number {
  let i = awal;
  while (nilaiDigitHeksa(teks.charCodeAt(i)) >= 0) i++;
  return i;
}

/** The value of a run of hexadecimal digits, or -1 when it is no code point. Leading zeros are free. */
function nilaiHeksa(teks: string, awal: number, akhir: number): number {
  let nilai = 0;
  for (let i = awal; i < akhir; i++) {
    nilai = nilai * 16 + nilaiDigitHeksa(teks.charCodeAt(i));
    if (nilai > TITIK_KODE_TERBESAR) return -1;
  }
  return nilai;
}
