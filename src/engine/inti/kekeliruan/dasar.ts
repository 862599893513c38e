/** What all searches for a beginner's mistake share: they look at the tokens around a failure. */
import { OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { GLOBAL_KLIEN_RUNTIME, GLOBAL_SERVER_SAJA } from "../../bahasa/global-klien.ts";
import type { Suntingan } from "../../kesalahan.ts";
import type { Posisi } from "../simpul.ts";
import { KATA_KEPALA } from "../tata-letak.ts";
import { apakahPenutupNilai, type TipeToken, type Token } from "../token.ts";

export interface Kekeliruan {
  letak: Posisi;
  pesan: string;
  /** The message only adds what to write to the one that names the missing sign, which may say it all. */
  tambahan?: true;
  /** Only where the right text is certain. */
  perbaikan?: readonly Suntingan[];
}

/**
 * Looks for one kind of mistake at the token that cannot stand there. `kurang` is the kind of token that
 * is missing, if only one would do. Of several cures the first one counts with which the text can be read.
 */
export type Pencari<Hasil = Kekeliruan | readonly Kekeliruan[]> = (
  tokens: readonly Token[],
  i: number,
  kurang?: TipeToken,
) => Hasil | null;

/** How many tokens are looked at in either direction: a text may be one long line. */
const JANGKAUAN = 500;
/** In UTF-16 units. */
const KUTIPAN_TERPANJANG = 60;

const AWAL_NILAI: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "IDENTIFIER",
  "ANGKA",
  "STRING",
  "TEMPLATE",
  "HTML_BLOK",
  "REGEX",
  "BOOLEAN",
  "LITERAL_KOSONG",
  "LPAREN",
  "LBRACKET",
  "LBRACE",
]);
const AWAL_DATA: ReadonlySet<TipeToken | undefined> = new Set<TipeToken>([
  "LBRACKET",
  "LBRACE",
  "STRING",
  "ANGKA",
]);
const PENUTUP: ReadonlyMap<TipeToken, TipeToken> = new Map<TipeToken, TipeToken>([
  ["LPAREN", "RPAREN"],
  ["LBRACKET", "RBRACKET"],
  ["LBRACE", "RBRACE"],
]);
const PENUTUP_APA_PUN: ReadonlySet<TipeToken> = new Set(PENUTUP.values());

export function mengawaliNilai(token: Token | undefined): boolean {
  if (!token) return false;
  if (AWAL_NILAI.has(token.tipe)) return true;
  if (token.tipe === "KATA_KUNCI") return ["baru", "fungsi", "tunggu"].includes(token.nilai);
  return token.tipe === "OPERATOR" && (token.nilai === "-" || token.nilai === "!");
}

export function mengakhiriNilai(token: Token | undefined): boolean {
  return token !== undefined && apakahPenutupNilai(token.tipe);
}

export function apakahTeks({ tipe }: Token): boolean {
  return tipe === "STRING" || tipe === "TEMPLATE";
}

export function apakahPembukaKurung({ tipe }: Token): boolean {
  return PENUTUP.has(tipe);
}

export function apakahPenutupKurung(token: Token): boolean {
  return PENUTUP_APA_PUN.has(token.tipe);
}

/** Whether nothing stands between two tokens. */
export function menempel(satu: Token | undefined, dua: Token | undefined): boolean {
  if (!satu || !dua) return false;
  return satu.akhirBaris === dua.baris && satu.akhirKolom === dua.kolom;
}

export function sebaris(satu: Token | undefined, dua: Token | undefined): boolean {
  return satu !== undefined && dua !== undefined && satu.akhirBaris === dua.baris;
}

/** The index of the first token of the statement on the line of a token, as far as the signs tell. */
export function awalPernyataan(tokens: readonly Token[], i: number): number {
  const batas = Math.max(0, i - JANGKAUAN);
  let awal = i;
  while (awal > batas && sebaris(tokens[awal - 1], tokens[awal])) {
    if (["TITIK_KOMA", "LBRACE", "RBRACE"].includes(tokens[awal - 1].tipe)) break;
    awal--;
  }
  return awal;
}

/** The index of the last token before the ";" or the end of the line. */
export function akhirPernyataan(tokens: readonly Token[], i: number): number {
  let akhir = i;
  while (
    akhir < i + JANGKAUAN &&
    sebaris(tokens[akhir], tokens[akhir + 1]) &&
    !["TITIK_KOMA", "RBRACE", "EOF"].includes(tokens[akhir + 1].tipe)
  ) {
    akhir++;
  }
  return akhir;
}

/** By index: the innermost bracket that is open before a token, and what closes an opening one; else -1. */
interface Kurung {
  terdalam: Int32Array;
  penutup: Int32Array;
}

/** Looked for once in a text, which may hold one list of hundreds of lines, and thousands of errors in it. */
const kurungDari = new WeakMap<readonly Token[], Kurung>();

/** A closing bracket ends the innermost open one even if it is of another kind: that is what went wrong. */
function semuaKurung(tokens: readonly Token[]): Kurung {
  const ada = kurungDari.get(tokens);
  if (ada) return ada;
  const terdalam = new Int32Array(tokens.length);
  const penutup = new Int32Array(tokens.length).fill(-1);
  const terbuka: number[] = [];
  for (const [k, { tipe }] of tokens.entries()) {
    terdalam[k] = terbuka.at(-1) ?? -1;
    if (PENUTUP.has(tipe)) terbuka.push(k);
    if (!PENUTUP_APA_PUN.has(tipe)) continue;
    const pembuka = terbuka.pop();
    if (pembuka !== undefined) penutup[pembuka] = k;
  }
  const hasil = { terdalam, penutup };
  kurungDari.set(tokens, hasil);
  return hasil;
}

/** The index of the innermost bracket that is open before a token, or -1. */
export function kurungTerdalam(tokens: readonly Token[], i: number): number {
  return semuaKurung(tokens).terdalam[i] ?? -1;
}

/** The index of the closing bracket that ends the one at an index, of whatever kind it is, or -1. */
export function akhirKurung(tokens: readonly Token[], pembuka: number): number {
  return semuaKurung(tokens).penutup[pembuka] ?? -1;
}

/** The index of the bracket of its kind that closes the one at an index, or -1. */
export function penutupKurung(tokens: readonly Token[], pembuka: number): number {
  const penutup = akhirKurung(tokens, pembuka);
  return tokens[penutup]?.tipe === PENUTUP.get(tokens[pembuka]?.tipe) ? penutup : -1;
}

/** Whether programs or pages have something of this name without declaring it. */
export function milikBahasa(nama: string): boolean {
  return (
    OBJEK_BAWAAN.has(nama) ||
    GLOBAL_SERVER_SAJA.includes(nama) ||
    GLOBAL_KLIEN_RUNTIME.includes(nama)
  );
}

interface NamaBaru {
  semua: ReadonlySet<string>;
  /** With the number of their parameters, or -1 if it varies. */
  fungsi: ReadonlyMap<string, number>;
  /** Keys of objects, and what is given to `ini`. */
  anggota: ReadonlySet<string>;
  /** Names that a "(" follows, and what comes from libraries: that is there to be called. */
  dipanggil: ReadonlySet<string>;
  /** Names of lists, objects, texts and numbers: they cannot be called. */
  data: ReadonlySet<string>;
  /** How often each name is written. */
  tulisan: ReadonlyMap<string, number>;
}

/** What the tokens of a text declare. A text may hold thousands of errors that ask for it. */
const deklarasiDari = new WeakMap<readonly Token[], NamaBaru>();

/** Whether the text declares a name anywhere, as a variable, function or parameter. */
export function dideklarasikan(tokens: readonly Token[], nama: string): boolean {
  return namaBaru(tokens).semua.has(nama);
}

export function adalahFungsi(tokens: readonly Token[], nama: string): boolean {
  return namaBaru(tokens).fungsi.has(nama);
}

/** How many parameters a function of the text has; -1 if their number varies, or is unknown. */
export function parameterFungsi(tokens: readonly Token[], nama: string): number {
  return namaBaru(tokens).fungsi.get(nama) ?? -1;
}

/** Whether some object of the text has a part of this name. */
export function adalahAnggota(tokens: readonly Token[], nama: string): boolean {
  return namaBaru(tokens).anggota.has(nama);
}

/** Whether something of this name is called or declared as a method somewhere in the text. */
export function pernahDipanggil(tokens: readonly Token[], nama: string): boolean {
  return namaBaru(tokens).dipanggil.has(nama);
}

/** Whether the text declares a name for something that cannot be called. */
export function adalahData(tokens: readonly Token[], nama: string): boolean {
  return namaBaru(tokens).data.has(nama);
}

/** Whether a name is written in the text so many times. */
export function tertulis(tokens: readonly Token[], nama: string, kali = 1): boolean {
  return (namaBaru(tokens).tulisan.get(nama) ?? 0) >= kali;
}

function namaBaru(tokens: readonly Token[]): NamaBaru {
  const ada = deklarasiDari.get(tokens);
  if (ada) return ada;
  const semua = new Set<string>();
  const fungsi = new Map<string, number>();
  const anggota = new Set<string>();
  const dipanggil = new Set<string>();
  const data = new Set<string>();
  const tulisan = new Map<string, number>();
  for (const [k, { tipe, nilai }] of tokens.entries()) {
    if (tipe !== "IDENTIFIER") continue;
    tulisan.set(nilai, (tulisan.get(nilai) ?? 0) + 1);
    const aksesor = ["ambil", "atur"].includes(String(tokens[k - 1]?.nilai));
    if (tokens[k + 1].tipe === "LPAREN" && !aksesor) dipanggil.add(nilai);
    if (diTempatAnggota(tokens, k)) anggota.add(nilai);
    if (!diTempatNamaBaru(tokens, k)) continue;
    semua.add(nilai);
    if (dariPustaka(tokens, k)) dipanggil.add(nilai);
    if (tokens[k + 1].nilai === "=" && AWAL_DATA.has(tokens[k + 2]?.tipe)) data.add(nilai);
    if (tokens[k - 1].nilai === "fungsi") fungsi.set(nilai, jumlahParameter(tokens, k + 1));
    // `tetap kali_dua = (x) => …;`
    const panah = tokens[penutupKurung(tokens, k + 2) + 1]?.nilai === "=>";
    if (tokens[k + 1].nilai === "=" && panah) fungsi.set(nilai, jumlahParameter(tokens, k + 2));
  }
  const hasil = { semua, fungsi, anggota, dipanggil, data, tulisan };
  deklarasiDari.set(tokens, hasil);
  return hasil;
}

/** `pakai { rupiah } dari "angka";`, which was made into `tetap { rupiah } = __kwg.pakai("angka");` */
function dariPustaka(tokens: readonly Token[], k: number): boolean {
  const penutup = akhirKurung(tokens, kurungTerdalam(tokens, k));
  return tokens[penutup + 4]?.nilai === "pakai";
}

function jumlahParameter(tokens: readonly Token[], pembuka: number): number {
  const penutup = penutupKurung(tokens, pembuka);
  const isi = tokens.slice(pembuka + 1, penutup);
  if (penutup === -1 || isi.some(({ tipe }) => tipe !== "IDENTIFIER" && tipe !== "KOMA")) return -1;
  return isi.filter(({ tipe }) => tipe === "IDENTIFIER").length;
}

/** The tokens of a kind from an index to a closing bracket, without those in brackets of their own. */
export function pemisahDi(
  tokens: readonly Token[],
  awal: number,
  penutup: number,
  tipe: TipeToken,
): Token[] {
  const hasil: Token[] = [];
  let terbuka = 0;
  for (let k = awal; k < penutup; k++) {
    if (PENUTUP.has(tokens[k].tipe)) terbuka++;
    else if (PENUTUP_APA_PUN.has(tokens[k].tipe)) terbuka--;
    else if (terbuka === 0 && tokens[k].tipe === tipe) hasil.push(tokens[k]);
  }
  return hasil;
}

function diTempatAnggota(tokens: readonly Token[], k: number): boolean {
  const sebelum = tokens[k - 1]?.tipe;
  if (sebelum === "TITIK") return tokens[k - 2]?.nilai === "ini";
  return tokens[k + 1].tipe === "TITIK_DUA" && (sebelum === "LBRACE" || sebelum === "KOMA");
}

/** Whether the name at an index is declared there. */
export function diTempatNamaBaru(tokens: readonly Token[], k: number): boolean {
  const sebelum = tokens[k - 1];
  if (!sebelum) return false;
  if (sebelum.tipe === "KATA_KUNCI") return ["tetap", "ubah", "fungsi"].includes(sebelum.nilai);
  if (tokens[k + 1]?.nilai === "=>" || sebelum.nilai === "kelas") return true;
  return diPola(tokens, k) || parameter(tokens, k);
}

/** `tetap { nama, harga } = kopi;`, `fungsi f({ nama, harga })` */
function diPola(tokens: readonly Token[], i: number): boolean {
  if (!["LBRACE", "LBRACKET", "KOMA", "SPREAD"].includes(tokens[i - 1].tipe)) return false;
  const pembuka = kurungTerdalam(tokens, i);
  const fungsi = tokens[pembuka - 1]?.tipe === "LPAREN" && tokens[pembuka - 3]?.nilai === "fungsi";
  return fungsi || ["tetap", "ubah"].includes(String(tokens[pembuka - 1]?.nilai));
}

function parameter(tokens: readonly Token[], i: number): boolean {
  if (!["LPAREN", "KOMA"].includes(tokens[i - 1].tipe)) return false;
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[pembuka]?.tipe !== "LPAREN") return false;
  if ([tokens[pembuka - 1], tokens[pembuka - 2]].some((token) => token?.nilai === "fungsi")) {
    return true;
  }
  // What a condition or a loop holds is used there, and not declared.
  const kepala = tokens[pembuka - 1]?.nilai;
  if (KATA_KEPALA.has(kepala) || kepala === "untuk") return false;
  const penutup = penutupKurung(tokens, pembuka);
  return penutup !== -1 && ["=>", "{"].includes(String(tokens[penutup + 1]?.nilai));
}

/** What stands from one token to another one, as far as its tokens tell. */
export function kutipan(tokens: readonly Token[], awal: number, akhir: number): string {
  let teks = "";
  for (let k = awal; k <= akhir; k++) {
    const renggang = k > awal && !menempel(tokens[k - 1], tokens[k]);
    teks += (renggang ? " " : "") + tulisan(tokens[k]);
    if (teks.length > KUTIPAN_TERPANJANG) return "…";
  }
  return teks;
}

export function tulisan(token: Token): string {
  switch (token.tipe) {
    case "STRING":
      return JSON.stringify(token.nilai);
    case "TEMPLATE":
      return "`…`";
    case "HTML_BLOK":
      return "html { … }";
    case "EOF":
      return "";
    default:
      return token.nilai;
  }
}
