/**
 * Which signs may be missing between two tokens. Each of them is tried out afterwards, so here it only counts that the
 * right one is among them, and that none is which nobody would leave out there.
 */
import { ALIAS_ANGGOTA, ALIAS_ANGGOTA_KLIEN } from "../../bahasa/metode.ts";
import {
  akhirIsi,
  awalBaris,
  indentasi,
  KATA_KEPALA,
  membukaObjek,
  mengawaliBaris,
  mungkinAwalPernyataan,
} from "../tata-letak.ts";
import { apakahTitikAkses, apakahTokenKata, type TipeToken, type Token } from "../token.ts";
import {
  akhirKurung,
  apakahPenutupKurung,
  apakahTeks,
  dideklarasikan,
  kurungTerdalam,
  menempel,
  mengakhiriNilai,
  mengawaliNilai,
  milikBahasa,
  sebaris,
  tertulis,
} from "./dasar.ts";

export const PEMBUKA: readonly string[] = ["(", "[", "{"];
export const PENUTUP: ReadonlyMap<TipeToken | undefined, string> = new Map<TipeToken, string>([
  ["LPAREN", ")"],
  ["LBRACKET", "]"],
  ["LBRACE", "}"],
]);
export const PEMBANDING: readonly string[] = [">", "sama_dengan"];
/** "+" and "-" stand for all signs that calculate. */
const ANTARA_NILAI: readonly string[] = [",", "+", "-", "=", "+=", ":"];
/** Behind them only the end of the statement can be missing. */
const AKHIR_PERNYATAAN: readonly unknown[] = ["berhenti", "lanjut", "++", "--"];
const KASUS: readonly unknown[] = ["kasus", "bawaan"];
/** In tokens, from the parameter of a short function to its use. */
export const JARAK_PANAH = 8;

/** What may be missing between the token at an index and the one before it. */
export function tandaHilang(tokens: readonly Token[], k: number): readonly string[] {
  const [kiri, kanan] = [tokens[k - 1], tokens[k]];
  if (AKHIR_PERNYATAAN.includes(kiri.nilai)) return [";"];
  // Where nobody else writes "budi", `konsol.catat(ini budi);` lacks its quotes.
  const anggota = kiri.nilai === "ini" && tertulis(tokens, String(kanan.nilai), 2);
  if (anggota && tertulis(tokens, "kelas")) return ["."];
  if (kanan.tipe === "LBRACE" && menutupParameter(tokens, k - 1)) return ["=>"];
  // A "}" close behind the last line of a page is one too many.
  if (kanan.tipe === "RBRACE" && kiri.baris < kiri.akhirBaris && menempel(kiri, kanan)) return [];
  const penutup = penutupHilang(tokens, k);
  const akhir = [...(penutup ? [penutup] : []), ";", "{"];
  if (kiri.tipe === "PRIVAT") return akhir;
  if (!mengakhiriNilai(kiri) && kiri.tipe !== "RBRACE") return sesudahTanda(tokens, k, penutup);
  return mengawaliBaris(tokens, k) || kanan.tipe === "EOF"
    ? [...akhir, ...diAkhirBaris(tokens, k, penutup)]
    : [...akhir, ...antaraNilai(tokens, k)];
}

/** The end of the innermost bracket that is open there. */
function penutupHilang(tokens: readonly Token[], k: number): string | undefined {
  const kiri = tokens[k - 1];
  const pembuka = kurungTerdalam(tokens, k);
  if (pembuka === -1) return undefined;
  const { tipe } = tokens[pembuka];
  // `puji();)` in a block: what closes none of the brackets around stays wrong behind its end.
  const luar = PENUTUP.get(tokens[kurungTerdalam(tokens, pembuka)]?.tipe);
  if (apakahPenutupKurung(tokens[k]) && tokens[k].nilai !== luar) return undefined;
  if (tokens[k].tipe === "TITIK_KOMA" && berlanjut(tokens, pembuka, k)) return undefined;
  // `jika (stok > 2) { jual();`: what begins on the line of its "{" ends there, or behind the indented lines below.
  const blok = tipe === "LBRACE" && !membukaObjek(tokens, pembuka);
  // A statement that is indented further belongs to the block.
  const diDalam = mengawaliBaris(tokens, k) && tokens[k].kolom > indentasi(tokens, pembuka);
  const awal = mungkinAwalPernyataan(tokens, k) || KASUS.includes(tokens[k].nilai);
  if (blok && diDalam && awal) return undefined;
  const diBarisnya = blok && sebaris(tokens[pembuka], tokens[pembuka + 1]);
  const tertutup = k === akhirKurung(tokens, pembuka);
  if (diBarisnya && (tertutup || k - 1 > akhirIsi(tokens, pembuka))) return undefined;
  // `});`: by the lines, the "}" is its end, and a block within lacks its own.
  const sejajar = kiri.tipe === "RBRACE" && sebaris(kiri, tokens[k]) && tipe === "LBRACE";
  return sejajar && kiri.kolom === indentasi(tokens, pembuka) ? undefined : PENUTUP.get(tipe);
}

/** `};` behind a block, or a ";" behind one item of a list over several lines: what stands around it goes on below. */
function berlanjut(tokens: readonly Token[], pembuka: number, titikKoma: number): boolean {
  const { tipe } = tokens[pembuka];
  const blok = tipe === "LBRACE" && !membukaObjek(tokens, pembuka);
  if (blok) return tokens[titikKoma - 1].tipe === "RBRACE";
  if (!mengawaliBaris(tokens, pembuka + 1) || !mengawaliBaris(tokens, titikKoma + 1)) return false;
  const { nilai, kolom } = tokens[titikKoma + 1];
  return nilai === PENUTUP.get(tipe) || kolom > indentasi(tokens, pembuka);
}

/** Behind a sign, where no value has ended */
function sesudahTanda(tokens: readonly Token[], k: number, penutup?: string): readonly string[] {
  const [kiri, kanan] = [tokens[k - 1], tokens[k]];
  if (kiri.tipe === "TITIK_KOMA") {
    if (penutup === "}" && kanan.tipe !== "TITIK_KOMA") return ["}"];
    return mengawaliNilai(kanan) || apakahTokenKata(kanan) ? ["[", "{"] : [];
  }
  const bernilai = mengawaliNilai(kanan) || apakahTokenKata(kanan);
  // A list may end in a comma.
  const sesudahKoma = kiri.tipe === "KOMA" && mengawaliBaris(tokens, k) && penutup !== ")";
  // Nobody writes a block to leave it empty.
  const kosong = kiri.tipe === "LBRACE" ? undefined : PENUTUP.get(kiri.tipe);
  return [
    ...(sesudahKoma && penutup ? [penutup, `${penutup};`] : []),
    ...(kosong ? [kosong] : []),
    ...(bernilai ? PEMBUKA : []),
  ];
}

function diAkhirBaris(tokens: readonly Token[], k: number, penutup?: string): readonly string[] {
  const nilai = String(tokens[k].nilai);
  const kasus = KASUS.includes(tokens[awalBaris(tokens, k - 1)].nilai);
  const metode = ALIAS_ANGGOTA.has(nilai) && !dideklarasikan(tokens, nilai);
  const diKurung = penutup === ")" || penutup === "]";
  return [
    ...(kasus ? [":"] : []),
    ...(diKurung ? [`${penutup};`] : []),
    ",",
    ...(diKurung ? ["+"] : []),
    ...(metode ? ["."] : []),
  ];
}

function antaraNilai(tokens: readonly Token[], k: number): readonly string[] {
  const [kiri, kanan] = [tokens[k - 1], tokens[k]];
  const pembuka = kurungTerdalam(tokens, k);
  const nama = satuNama(tokens, k) ? ["_"] : [];
  // `konsol.catat(halo dunia)` is a text without its quotes, but `saring(x x > 2)` isn't.
  const ganda = kiri.nilai === kanan.nilai;
  if (!ganda && kataLepas(tokens, k - 1) && kataLepas(tokens, k)) return nama;
  const sesudahNama = kiri.tipe === "IDENTIFIER";
  if (sesudahNama && kanan.tipe === "HTML_BLOK") return ["=>"];
  // `untuk (tetap satu barang)`
  const setiap = tokens[pembuka - 1]?.nilai === "untuk" && k === pembuka + 3;
  if (setiap && kanan.tipe === "IDENTIFIER") return ["dari"];
  // `2..5` is one number.
  if (kanan.tipe === "ANGKA" && menempel(kiri, kanan)) return [];
  // The body of a short function uses its parameter: `x x * 2`.
  const dipakai = tokens.slice(k, k + JARAK_PANAH).some(({ nilai }) => nilai === kiri.nilai);
  return [
    ...(kanan.tipe === "IDENTIFIER" && !apakahTeks(kiri) ? ["."] : []),
    ...(sesudahNama ? ["("] : []),
    "[",
    ...(diSyarat(tokens, pembuka, k) ? PEMBANDING : []),
    ...ANTARA_NILAI,
    // `soal[nomor]:jawab` chooses nothing.
    ...(menempel(kiri, kanan) ? [] : ["?"]),
    ...(sesudahNama && dipakai ? ["=>"] : []),
    ...nama,
  ];
}

/** `dengarkan(tombol, "click", () { … })`: brackets that belong to no name and no word are those of a short function. */
export function menutupParameter(tokens: readonly Token[], k: number): boolean {
  const pemilik = tokens[kurungTerdalam(tokens, k) - 1];
  return tokens[k]?.tipe === "RPAREN" && ["LPAREN", "KOMA", "OPERATOR"].includes(pemilik?.tipe);
}

/** Whether a token stands in a condition, as the second part of an `untuk` is one. */
function diSyarat(tokens: readonly Token[], pembuka: number, k: number): boolean {
  const kepala = tokens[pembuka - 1]?.nilai;
  if (kepala !== "untuk") return KATA_KEPALA.has(kepala);
  return tokens.slice(pembuka, k).some(({ tipe }) => tipe === "TITIK_KOMA");
}

/** A plain word that neither the program nor the language has. */
function kataLepas(tokens: readonly Token[], k: number): boolean {
  const { tipe, nilai } = tokens[k];
  const anggota = apakahTitikAkses(tokens[k - 1]?.tipe) || apakahTitikAkses(tokens[k + 1]?.tipe);
  if (tipe !== "IDENTIFIER" || anggota || dideklarasikan(tokens, nilai)) return false;
  return !milikBahasa(nilai) && !ALIAS_ANGGOTA.has(nilai);
}

/** `nama saya`, `{ warna mata: … }`: whether a token and the one before it are one name that somebody has taken apart. */
function satuNama(tokens: readonly Token[], k: number): boolean {
  const menyatu = `${tokens[k - 1].nilai}_${tokens[k].nilai}`;
  const kunci =
    tokens[k + 1]?.tipe === "TITIK_DUA" && ["LBRACE", "KOMA"].includes(tokens[k - 2]?.tipe);
  return (
    (kunci && apakahTokenKata(tokens[k])) ||
    dideklarasikan(tokens, menyatu) ||
    ALIAS_ANGGOTA.has(menyatu) ||
    ALIAS_ANGGOTA_KLIEN.has(menyatu)
  );
}
