import type { KeputusanRegex } from "./garis-miring.ts";
import { apakahKodeAkhirBaris, apakahKodeNama, apakahLanjutanKata } from "./leksikal.ts";

/** A literal that was read, or why there is none. `akhir` is the index after its last flag. */
export type HasilRegex = { akhir: number; badan: string; bendera: string } | { galat: string };

/**
 * What the last failed scan learned about its line, so that a text full of slashes that open nothing
 * is still read in linear time. Whoever scans one text many times keeps one of these.
 */
export interface JejakRegex {
  /** The failed scan read a body from `mulai` up to `sampai`. */
  mulai: number;
  sampai: number;
  /** A closing slash stands at `sampai`: the body was only too long. */
  bertutup: boolean;
  galat: string;
}

export function jejakRegexBaru(): JejakRegex {
  return { mulai: -1, sampai: -1, bertutup: false, galat: "" };
}

export const BENDERA_SAH = "dgimsuvy";

/** The longest pattern text between the slashes, in UTF-16 units. */
export const BATAS_PANJANG_BADAN_REGEX = 10000;

/** The longest pattern that a message quotes whole, in UTF-16 units. */
const BATAS_KUTIPAN_POLA = 40;

/** The JavaScript engine's reasons for refusing a pattern, in Indonesian. */
const ALASAN_REGEX: ReadonlyMap<string, string> = new Map([
  ["Unterminated group", 'kurung "(" tidak ditutup'],
  ["Unmatched ')'", 'kurung ")" tanpa pasangan "("'],
  ["Nothing to repeat", "tidak ada yang diulang (pengulang * + ? {n} tanpa operand)"],
  ["Unterminated character class", 'kelas karakter "[" tidak ditutup dengan "]"'],
  ["numbers out of order in {} quantifier", "angka pada pengulang {m,n} terbalik (m harus <= n)"],
  ["\\ at end of pattern", '"\\" di akhir pola (butuh karakter sesudahnya)'],
  ["Duplicate capture group name", "nama grup tangkapan (?<nama>) ganda"],
  ["Invalid property name", "nama properti \\p{...} tidak dikenal"],
  ["Invalid quantifier", "pengulang tidak sah di posisi ini"],
  ["Range out of order in character class", "rentang kelas karakter terbalik (mis. [b-a])"],
  ["Invalid named capture referenced", "rujukan grup bernama tidak ada"],
  ["Invalid capture group name", "nama grup tangkapan tidak sah"],
  ["Invalid escape", 'escape tidak sah (mode unicode "u"/"v" menolak escape yang tak dikenal)'],
  ["Invalid group", 'grup tidak sah sesudah "(?"'],
  ["Lone quantifier brackets", 'kurung kurawal pengulang berdiri sendiri (mode "u"/"v")'],
]);

const GARIS_MIRING = 47;
const GARIS_MIRING_BALIK = 92;
const KURUNG_SIKU_BUKA = 91;
const KURUNG_SIKU_TUTUP = 93;
const DOLAR = 36;

/**
 * Reads the literal whose opening slash stands at an index. With a trace of earlier scans of the same
 * text, all scans together cost no more than the text is long.
 */
export function pindaiRegex(
  teks: string,
  garisMiring: number,
  jejak?: JejakRegex,
  batasBadan = BATAS_PANJANG_BADAN_REGEX,
): HasilRegex {
  const mulai = garisMiring + 1;
  const dikenal = jejak && mulai > jejak.mulai && mulai < jejak.sampai ? jejak : null;
  let galat = 'Literal regex tidak ditutup dengan "/" (sampai akhir masukan)';
  let penutup = -1;
  let diKelas = false;
  let i = mulai;
  for (; i < teks.length; i++) {
    const kode = teks.charCodeAt(i);
    if (kode === GARIS_MIRING && !diKelas) {
      penutup = i;
      break;
    }
    if (kode === GARIS_MIRING_BALIK) i++;
    if (i >= teks.length || apakahKodeAkhirBaris(teks.charCodeAt(i))) {
      galat = 'Literal regex tidak ditutup dengan "/" sebelum akhir baris';
      break;
    }
    if (kode === KURUNG_SIKU_BUKA || kode === KURUNG_SIKU_TUTUP) {
      diKelas = kode === KURUNG_SIKU_BUKA;
      // This scan and the failed one are now both inside a class or both outside: they end alike.
      if (dikenal) {
        galat = dikenal.galat;
        penutup = dikenal.bertutup ? dikenal.sampai : -1;
        break;
      }
    }
  }
  const terlaluPanjang = penutup - mulai > batasBadan;
  if (penutup >= 0 && !terlaluPanjang) {
    const akhir = akhirBendera(teks, penutup + 1);
    return { akhir, badan: teks.slice(mulai, penutup), bendera: teks.slice(penutup + 1, akhir) };
  }
  if (terlaluPanjang) {
    galat = `Literal regex terlalu panjang (maksimum ${batasBadan} karakter)`;
  }
  if (jejak && !dikenal) {
    jejak.mulai = mulai;
    jejak.sampai = i;
    jejak.bertutup = terlaluPanjang;
    jejak.galat = galat;
  }
  return { galat };
}

/** Why the JavaScript engine would refuse a pattern with its flags, or null when it accepts them. */
export function validasiRegex(pola: string, bendera: string): string | null {
  for (let i = 0; i < bendera.length; i++) {
    const satu = String.fromCodePoint(bendera.codePointAt(i) ?? 0);
    if (!BENDERA_SAH.includes(satu)) {
      return `Bendera regex "${satu}" tidak dikenal (bendera sah: ${[...BENDERA_SAH].join(" ")})`;
    }
    if (bendera.indexOf(satu) < i) return `Bendera regex "${satu}" ditulis lebih dari sekali`;
  }
  if (bendera.includes("u") && bendera.includes("v")) {
    return 'Bendera regex "u" dan "v" tidak boleh dipakai bersamaan';
  }
  try {
    new RegExp(pola, bendera);
    return null;
  } catch (galat) {
    const pesan = galat instanceof Error ? galat.message : String(galat);
    const alasan = pesan.slice(pesan.lastIndexOf(": ") + 1).trim();
    const kutipan =
      pola.length > BATAS_KUTIPAN_POLA ? `${pola.slice(0, BATAS_KUTIPAN_POLA - 1)}…` : pola;
    return `Regex tidak valid: ${ALASAN_REGEX.get(alasan) ?? alasan} (/${kutipan}/${bendera})`;
  }
}

/** Reads the literal at a slash of which it is known what it can be; null when the slash divides. */
export function bacaRegexBila(
  keputusan: KeputusanRegex,
  teks: string,
  garisMiring: number,
  jejak: JejakRegex,
  batasBadan?: number,
): HasilRegex | null {
  if (keputusan === "tidak") return null;
  const hasil = pindaiRegex(teks, garisMiring, jejak, batasBadan);
  const meyakinkan = keputusan === "boleh" || terimaRegexSpekulatif(teks, garisMiring, hasil);
  return meyakinkan ? hasil : null;
}

/** Whether what follows a slash that may be a division is convincingly a regular expression. */
function terimaRegexSpekulatif(teks: string, garisMiring: number, hasil: HasilRegex): boolean {
  if ("galat" in hasil) return false;
  const pertama = teks.charAt(garisMiring + 1);
  return (
    pertama !== " " &&
    pertama !== "\t" &&
    !apakahLanjutanKata(teks, hasil.akhir) &&
    validasiRegex(hasil.badan, hasil.bendera) === null
  );
}

/** Everything that could continue an identifier counts as a flag; the validation refuses the wrong ones. */
function akhirBendera(teks: string, awal: number): number {
  let i = awal;
  while (i < teks.length) {
    const kode = teks.codePointAt(i) ?? 0;
    const lanjut =
      kode < 128
        ? apakahKodeNama(kode) || kode === DOLAR
        : /[\p{ID_Continue}\u200c\u200d]/u.test(String.fromCodePoint(kode));
    if (!lanjut) break;
    i += kode > 0xffff ? 2 : 1;
  }
  return i;
}
