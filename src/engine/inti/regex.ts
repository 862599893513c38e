import {
  apakahKodeAkhirBaris,
  apakahKodeNama,
  apakahKodeSpasi,
  apakahLanjutanKata,
} from "./leksikal.ts";
import { apakahTitikAkses, TipeToken, type Token } from "./token.ts";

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

/** Whether a slash opens a regular expression; "spekulatif": only if what follows is convincingly one. */
export type KeputusanRegex = "boleh" | "tidak" | "spekulatif";

/** A brace opens a statement block, or an object literal or other expression. */
export type JenisKurawal = "blok" | "ekspr";

type TokenSebelum = Token | null | undefined;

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

const KATA_KENDALI: ReadonlySet<string> = new Set(["jika", "atau_jika", "selama", "untuk"]);

/** Keywords that an operand follows. */
const KATA_PEMBUKA_OPERAND: ReadonlySet<string> = new Set([
  "kembalikan",
  "lempar",
  "tunggu",
  "jenis_dari",
  "baru",
]);

const KATA_HASILKAN: ReadonlySet<string> = new Set(["hasilkan", "hasilkan_dari"]);

/** Every word that an operand follows, for a reader that has no tokens. */
const KATA_SEBELUM_REGEX: ReadonlySet<string> = new Set([
  ...KATA_PEMBUKA_OPERAND,
  "dan",
  "atau",
  "sama_dengan",
  "beda_dengan",
  "instans_dari",
  "bit_dan",
  "bit_atau",
  "bit_xor",
  "bit_bukan",
  "geser_kiri",
  "geser_kanan",
  "geser_kanan_tanpa_tanda",
  "bila_kosong",
  ...KATA_HASILKAN,
]);

const GARIS_MIRING = 47;
const GARIS_MIRING_BALIK = 92;
const KURUNG_SIKU_BUKA = 91;
const KURUNG_SIKU_TUTUP = 93;
const DOLAR = 36;

const TANDA_SEBELUM_REGEX = "([{,;:?=!+-*%<>&|^~";

/**
 * Reads the literal whose opening slash stands at an index. With a trace of earlier scans of the same
 * text, all scans together cost no more than the text is long.
 */
export function pindaiRegex(teks: string, garisMiring: number, jejak?: JejakRegex): HasilRegex {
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
  const terlaluPanjang = penutup - mulai > BATAS_PANJANG_BADAN_REGEX;
  if (penutup >= 0 && !terlaluPanjang) {
    const akhir = akhirBendera(teks, penutup + 1);
    return { akhir, badan: teks.slice(mulai, penutup), bendera: teks.slice(penutup + 1, akhir) };
  }
  if (terlaluPanjang) {
    galat = `Literal regex terlalu panjang (maksimum ${BATAS_PANJANG_BADAN_REGEX} karakter)`;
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

/*
 * The slash decision of a reader that has tokens. Each function takes the token before the place in
 * question and the one before that: after a member dot, a keyword is only a name.
 */

/** Whether the "(" after these tokens holds the head of a control statement. */
export function apakahKurungKendali(sebelumnya: TokenSebelum, sebelumItu: TokenSebelum): boolean {
  if (sebelumnya?.tipe !== TipeToken.KATA_KUNCI || apakahSesudahTitik(sebelumItu)) return false;
  if (sebelumnya.nilai === "tunggu") {
    return sebelumItu?.tipe === TipeToken.KATA_KUNCI && sebelumItu.nilai === "untuk";
  }
  return KATA_KENDALI.has(sebelumnya.nilai);
}

/** What the "{" after these tokens opens. */
export function jenisKurawal(sebelumnya: TokenSebelum, sebelumItu?: TokenSebelum): JenisKurawal {
  switch (sebelumnya?.tipe) {
    case TipeToken.KATA_KUNCI:
      return KATA_PEMBUKA_OPERAND.has(sebelumnya.nilai) && !apakahSesudahTitik(sebelumItu)
        ? "ekspr"
        : "blok";
    case TipeToken.IDENTIFIER:
      return KATA_HASILKAN.has(sebelumnya.nilai) && !apakahSesudahTitik(sebelumItu)
        ? "ekspr"
        : "blok";
    case TipeToken.OPERATOR:
      return sebelumnya.nilai === "=>" ? "blok" : "ekspr";
    case TipeToken.OPERATOR_KATA:
      return apakahSesudahTitik(sebelumItu) ? "blok" : "ekspr";
    case TipeToken.LPAREN:
    case TipeToken.LBRACKET:
    case TipeToken.KOMA:
    case TipeToken.TITIK_DUA:
    case TipeToken.TANYA:
    case TipeToken.SPREAD:
      return "ekspr";
    default:
      return "blok";
  }
}

/**
 * Whether a slash after these tokens opens a regular expression. `pembukaPernyataan` counts only after
 * ")" and "}": whether the bracket opened the head of a control statement, or a statement block.
 */
export function bolehRegexSesudah(
  terakhir: TokenSebelum,
  sebelumItu: TokenSebelum,
  pembukaPernyataan: boolean,
): KeputusanRegex {
  if (!terakhir) return "boleh";
  switch (terakhir.tipe) {
    case TipeToken.KATA_KUNCI:
    case TipeToken.OPERATOR_KATA:
      return apakahSesudahTitik(sebelumItu) ? "tidak" : "boleh";
    case TipeToken.OPERATOR:
    case TipeToken.LPAREN:
    case TipeToken.LBRACKET:
    case TipeToken.LBRACE:
    case TipeToken.KOMA:
    case TipeToken.TITIK_KOMA:
    case TipeToken.TITIK_DUA:
    case TipeToken.TANYA:
    case TipeToken.SPREAD:
      return "boleh";
    case TipeToken.RPAREN:
    case TipeToken.RBRACE:
      return pembukaPernyataan ? "boleh" : "tidak";
    case TipeToken.IDENTIFIER:
      if (terakhir.nilai === "kasus") return apakahAwalKlausa(sebelumItu) ? "spekulatif" : "tidak";
      return KATA_HASILKAN.has(terakhir.nilai) && !apakahSesudahTitik(sebelumItu)
        ? "spekulatif"
        : "tidak";
    default:
      return "tidak";
  }
}

/** Whether what follows a slash that may be a division is convincingly a regular expression. */
export function terimaRegexSpekulatif(
  teks: string,
  garisMiring: number,
  hasil: HasilRegex,
): boolean {
  if ("galat" in hasil) return false;
  const pertama = teks.charAt(garisMiring + 1);
  return (
    pertama !== " " &&
    pertama !== "\t" &&
    !apakahLanjutanKata(teks, hasil.akhir) &&
    validasiRegex(hasil.badan, hasil.bendera) === null
  );
}

/**
 * The slash decision of a reader that has only the text before the slash. It serves to step over a
 * literal whose quotes and braces must not count, and takes a slash after ")" or "}" for a division.
 */
export function bolehRegexSetelahTeks(teks: string, garisMiring: number): boolean {
  const akhir = mundurLewatiSpasi(teks, garisMiring);
  if (akhir === 0 || TANDA_SEBELUM_REGEX.includes(teks.charAt(akhir - 1))) return true;
  let awal = akhir;
  while (awal > 0 && apakahKodeKata(teks.charCodeAt(awal - 1))) awal--;
  const kata = teks.slice(awal, akhir);
  if (kata === "kasus") return /[{};]/.test(teks.charAt(mundurLewatiSpasi(teks, awal) - 1));
  return teks.charAt(awal - 1) !== "." && KATA_SEBELUM_REGEX.has(kata);
}

/** The index after the last character before `i` that is no whitespace. */
function mundurLewatiSpasi(teks: string, i: number): number {
  let j = i;
  while (j > 0 && apakahKodeSpasi(teks.charCodeAt(j - 1))) j--;
  return j;
}

function apakahKodeKata(kode: number): boolean {
  return apakahKodeNama(kode) || kode === DOLAR;
}

/** Whether a clause of `pilih` can begin after this token, where a division would have no use. */
function apakahAwalKlausa(sebelumnya: TokenSebelum): boolean {
  switch (sebelumnya?.tipe) {
    case TipeToken.LBRACE:
    case TipeToken.RBRACE:
    case TipeToken.TITIK_KOMA:
      return true;
    default:
      return false;
  }
}

function apakahSesudahTitik(token: TokenSebelum): boolean {
  return !!token && apakahTitikAkses(token.tipe);
}

/** Everything that could continue an identifier counts as a flag; the validation refuses the wrong ones. */
function akhirBendera(teks: string, awal: number): number {
  let i = awal;
  while (i < teks.length) {
    const kode = teks.codePointAt(i) ?? 0;
    const lanjut =
      kode < 128
        ? apakahKodeKata(kode)
        : /[\p{ID_Continue}\u200c\u200d]/u.test(String.fromCodePoint(kode));
    if (!lanjut) break;
    i += kode > 0xffff ? 2 : 1;
  }
  return i;
}
