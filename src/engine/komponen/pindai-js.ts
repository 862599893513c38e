/** Steps over plain JavaScript to find the brace that closes a block of it. */
import { type JejakRegex, pindaiRegex } from "../inti/regex.ts";

const LF = 10;
const KUTIP_GANDA = 34;
const DOLAR = 36;
const KUTIP_TUNGGAL = 39;
const BINTANG = 42;
const GARIS_MIRING = 47;
const GARIS_MIRING_BALIK = 92;
const BACKTICK = 96;
const KURAWAL_BUKA = 123;
const KURAWAL_TUTUP = 125;

/** Words after which a slash opens a regular expression. */
const KATA_SEBELUM_REGEX = new Set(
  "return typeof instanceof in of new delete void throw case do else yield await".split(" "),
);

/** The index of the brace that balances one opened before `mulai`, or -1. */
export function akhirBlokJs(teks: string, mulai: number): number {
  const jejak: JejakRegex = { mulai: -1, sampai: -1, bertutup: false, galat: "" };
  /** For each open "${" the number of braces open inside it. */
  const templat: number[] = [];
  let kurawal = 0;
  let i = mulai;
  while (i < teks.length) {
    const kode = teks.charCodeAt(i);
    switch (kode) {
      case KUTIP_GANDA:
      case KUTIP_TUNGGAL:
        i = akhirString(teks, i);
        continue;
      case BACKTICK:
        i = akhirTeksTemplat(teks, i + 1);
        if (teks.charCodeAt(i - 1) === KURAWAL_BUKA) {
          templat.push(kurawal);
          kurawal = 0;
        }
        continue;
      case GARIS_MIRING:
        i = akhirGarisMiring(teks, i, jejak);
        continue;
      case KURAWAL_BUKA:
        kurawal++;
        break;
      case KURAWAL_TUTUP:
        if (kurawal > 0) {
          kurawal--;
        } else if (templat.length === 0) {
          return i;
        } else {
          i = akhirTeksTemplat(teks, i + 1);
          if (teks.charCodeAt(i - 1) !== KURAWAL_BUKA) kurawal = templat.pop() ?? 0;
          continue;
        }
        break;
    }
    i++;
  }
  return -1;
}

/** The index after the closing quote, or of the line end at which an unclosed string stops. */
export function akhirString(teks: string, pembuka: number): number {
  const kutip = teks.charCodeAt(pembuka);
  let i = pembuka + 1;
  while (i < teks.length) {
    const kode = teks.charCodeAt(i);
    if (kode === kutip) return i + 1;
    if (kode === LF) return i;
    i += kode === GARIS_MIRING_BALIK ? 2 : 1;
  }
  return teks.length;
}

/** The index after the closing backtick, or after the "${" that opens an insertion. */
function akhirTeksTemplat(teks: string, mulai: number): number {
  let i = mulai;
  while (i < teks.length) {
    const kode = teks.charCodeAt(i);
    if (kode === BACKTICK) return i + 1;
    if (kode === DOLAR && teks.charCodeAt(i + 1) === KURAWAL_BUKA) return i + 2;
    i += kode === GARIS_MIRING_BALIK ? 2 : 1;
  }
  return teks.length;
}

function akhirGarisMiring(teks: string, i: number, jejak: JejakRegex): number {
  const sesudah = teks.charCodeAt(i + 1);
  if (sesudah === GARIS_MIRING || sesudah === BINTANG) {
    const penutup = sesudah === BINTANG ? "*/" : "\n";
    const akhir = teks.indexOf(penutup, i + 2);
    return akhir < 0 ? teks.length : akhir + penutup.length;
  }
  if (!bolehRegex(teks, i)) return i + 1;
  const regex = pindaiRegex(teks, i, jejak);
  return "galat" in regex ? i + 1 : regex.akhir;
}

/** After a value a slash divides; "}" is taken for the end of a block, ")" for that of a value. */
function bolehRegex(teks: string, garisMiring: number): boolean {
  let akhir = garisMiring;
  while (akhir > 0 && teks.charCodeAt(akhir - 1) <= 32) akhir--;
  let awal = akhir;
  while (awal > 0 && /[\w$]/.test(teks[awal - 1])) awal--;
  if (awal < akhir) return KATA_SEBELUM_REGEX.has(teks.slice(awal, akhir));
  return akhir === 0 || !")]\"'`".includes(teks[akhir - 1]);
}
