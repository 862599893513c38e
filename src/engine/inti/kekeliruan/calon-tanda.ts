// Every change of a line by one sign: one that is written where there was none, one that is taken away, and one in
// place of another.

import { OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { ALIAS_ANGGOTA } from "../../bahasa/metode.ts";
import type { Suntingan } from "../../kesalahan.ts";
import { kataBahasa } from "../kata.ts";
import { ganti, hapusSampai, isiAntara, sisipSebelum, sisipSesudah } from "../sunting.ts";
import { indentasi, membukaObjek, mengawaliBaris, mungkinAwalPernyataan } from "../tata-letak.ts";
import { apakahTokenKata, type TipeToken, type Token } from "../token.ts";
import {
  adalahAnggota,
  apakahPenutupKurung,
  apakahTeks,
  dideklarasikan,
  kurungTerdalam,
  menempel,
  mengakhiriNilai,
  mengawaliNilai,
  penutupKurung,
  pernahDipanggil,
  sebaris,
  tertulis,
} from "./dasar.ts";
import { JARAK_PANAH, PEMBUKA, PENUTUP, tandaHilang } from "./tanda-hilang.ts";

export interface CalonTanda {
  /** The index of the token that the sign stands in front of, or in place of. */
  di: number;
  suntingan: Suntingan;
  tanda: string;
  /** The sign is taken away. */
  lebih?: true;
  /** The sign in whose place it stands. */
  asli?: string;
}

/** Close to what follows. */
const MELEKAT: readonly string[] = [".", "(", "[", "_"];
/** Close to what stands before, and to nothing else. */
const PEMISAH: readonly string[] = [",", ";", ":"];
const TANDA_LEPAS: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "LPAREN",
  "RPAREN",
  "LBRACKET",
  "RBRACKET",
  "LBRACE",
  "RBRACE",
  "TITIK_DUA",
  "TANYA",
]);
/** They are names as well, and mean something only by their place. */
const KATA_TEMPAT: readonly string[] = ["konstruktor", "induk", "dalam", "dari"];
/** Two words can have become one where they stood. */
const DI_DALAM_KATA: readonly string[] = ["(", "[", ".", " "];
const TERTUKAR: readonly (readonly string[])[] = [
  PEMBUKA,
  [...PENUTUP.values()],
  [",", ";", ".", ":"],
  [".", "+"],
  ["?", "?."],
  [":", "/"],
  [":", "="],
  ["=", "=>"],
  ["+", "++"],
  ["-", "--"],
];

/** One sign more or less at each of these tokens. */
export function* tandaHilangAtauLebih(
  tokens: readonly Token[],
  tempat: readonly number[],
): Generator<CalonTanda> {
  for (const k of tempat) {
    const token = tokens[k];
    // Of two that read alike the first one counts. `{ kembalikan x };` lacks a ";", and its "}" closes a block.
    for (const tanda of k === 0 ? [] : tandaHilang(tokens, k)) {
      yield { di: k, suntingan: denganTanda(tokens, k, tanda), tanda };
    }
    if (mungkinLebih(tokens, k)) {
      yield { di: k, suntingan: tanpaTanda(tokens, k), tanda: String(token.nilai), lebih: true };
    }
    if (k === 0) continue;
    const baru = tokens[k - 1].nilai === "fungsi";
    if (token.tipe === "IDENTIFIER" && (baru || !dideklarasikan(tokens, token.nilai))) {
      yield* tandaDiKata(tokens, k, token.nilai);
    }
  }
}

/** Another sign of its kind in place of each one. */
export function* tandaTertukar(
  tokens: readonly Token[],
  tempat: readonly number[],
): Generator<CalonTanda> {
  for (const k of tempat) {
    const asli = String(tokens[k].nilai);
    if (k === 0 || apakahTokenKata(tokens[k]) || !sebaris(tokens[k - 1], tokens[k])) continue;
    const pilihan = new Set(TERTUKAR.flatMap((satu) => (satu.includes(asli) ? satu : [])));
    for (const tanda of pilihan) {
      if (tanda === asli || !dapatMenggantikan(tokens, k, tanda)) continue;
      yield { di: k, suntingan: tandaDiganti(tokens, k, tanda), tanda, asli };
    }
  }
}

function tandaDiganti(tokens: readonly Token[], k: number, tanda: string): Suntingan {
  const berikut = tokens[k + 1];
  const pemisah = PEMISAH.includes(tanda) && sebaris(tokens[k], berikut) && berikut.tipe !== "EOF";
  return pemisah ? isiAntara(tokens[k - 1], berikut, `${tanda} `) : ganti(tokens[k], tanda);
}

/**
 * The same change wherever it can be made in the same brackets, and in those beside them in a list: who has forgotten
 * the comma behind one item has most likely forgotten the others, and the ";" behind the list. Empty where it can only
 * be made once.
 */
export function diSemuaTempat(
  tokens: readonly Token[],
  { di, tanda, asli, lebih }: CalonTanda,
): Suntingan[] {
  const pembuka = kurungTerdalam(tokens, di);
  const luar = kurungTerdalam(tokens, pembuka);
  const daftar = tokens[luar]?.tipe === "LBRACKET" ? luar : pembuka;
  const sejenis = (kurung: number) =>
    kurung === pembuka ||
    (kurung > luar &&
      kurungTerdalam(tokens, kurung) === daftar &&
      tokens[kurung].tipe === tokens[pembuka].tipe);
  const penutup = penutupKurung(tokens, daftar);
  if (penutup === -1 || lebih || !PEMISAH.includes(tanda)) return [];
  if (!asli && !tanpaPemisah(tokens, di)) return [];
  // `"Halo " nama "!"` in a call lacks two signs that join.
  if (!asli && tokens[pembuka].tipe === "LPAREN") return [];
  const hasil: Suntingan[] = [];
  for (let k = daftar + 2; k < penutup; k++) {
    if (!sejenis(kurungTerdalam(tokens, k))) continue;
    if (asli && tokens[k].nilai === asli) hasil.push(tandaDiganti(tokens, k, tanda));
    if (!asli && tanpaPemisah(tokens, k)) hasil.push(denganTanda(tokens, k, tanda));
  }
  const bawah = tokens[penutup + 1];
  const titikKoma =
    mengawaliBaris(tokens, penutup + 1) && mungkinAwalPernyataan(tokens, penutup + 1);
  if (titikKoma || bawah.tipe === "EOF") hasil.push(sisipSesudah(tokens[penutup], ";"));
  return hasil.length > 1 ? hasil : [];
}

/**
 * The same change with the sign put where it belongs, or taken away where it stands: the editor writes the end of a
 * bracket at once, and `f("Halo";)` or `jika (a { … })` is typed in front of it. Null where there is no such sign.
 */
export function dipindah(
  tokens: readonly Token[],
  { di, suntingan, tanda, lebih }: CalonTanda,
): Suntingan[] | null {
  if (lebih) {
    let akhir = di;
    while (tanda === ";" && ["RPAREN", "RBRACKET"].includes(tokens[akhir + 1].tipe)) akhir++;
    return akhir > di ? [suntingan, sisipSesudah(tokens[akhir], tanda)] : null;
  }
  const penutup = penutupKurung(tokens, kurungTerdalam(tokens, di));
  const sesudahBlok = tokens[penutup - 1]?.tipe === "RBRACE" && tokens[penutup].nilai === tanda;
  return sesudahBlok ? [suntingan, ganti(tokens[penutup], "")] : null;
}

/** Whether one value ends and another one begins with nothing between them. */
function tanpaPemisah(tokens: readonly Token[], k: number): boolean {
  const [kiri, kanan] = [tokens[k - 1], tokens[k]];
  if (!mengakhiriNilai(kiri) && kiri.tipe !== "RBRACE") return false;
  if (kanan.tipe === "LPAREN" || kanan.tipe === "LBRACKET") return mengawaliBaris(tokens, k);
  return mengawaliNilai(kanan);
}

function dapatMenggantikan(tokens: readonly Token[], k: number, tanda: string): boolean {
  const [kiri, kanan] = [tokens[k - 1], tokens[k + 1]];
  // `kopi.[nama]`, `kembalikan .alihkan("/")`: the "." is right, and a name is missing, or it is one too many.
  const tanpaNama = PENUTUP.has(kanan.tipe) && menempel(tokens[k], kanan);
  if (tokens[k].tipe === "TITIK" && (tanpaNama || !mengakhiriNilai(kiri))) return false;
  // `data:jalankan()`, `isian,sandi`, but `total:jumlah` may be a division.
  const anggota = sepertiTitik(tokens, k) && [":", ","].includes(String(tokens[k].nilai));
  if (anggota)
    return tanda === "." || (tanda === "/" && dideklarasikan(tokens, String(kanan.nilai)));
  switch (tanda) {
    case "/":
      return sebaris(tokens[k], kanan);
    case "+":
      return mengakhiriNilai(kiri) && (apakahTeks(kiri) || apakahTeks(kanan));
    case ",":
      // `[1. 5]` may be one number.
      if (tokens[k].tipe === "TITIK" && kiri.tipe === "ANGKA" && kanan.tipe === "ANGKA")
        return false;
      return mengawaliNilai(kanan) || kanan.tipe === "SPREAD";
    case ".":
      return (
        kanan.tipe === "IDENTIFIER" &&
        (kiri.nilai === "ini" || !dideklarasikan(tokens, kanan.nilai))
      );
    case "++":
    case "--":
      return kanan.tipe === "RPAREN" || kanan.tipe === "TITIK_KOMA";
    case "=>":
      return tokens[kurungTerdalam(tokens, k)]?.tipe === "LPAREN" && dipakai(tokens, k);
    case "=":
      // `tetap { nama: n } = o;` has its ":" where it belongs.
      return !["tetap", "ubah"].includes(String(tokens[kurungTerdalam(tokens, k) - 1]?.nilai));
    default:
      return true;
  }
}

/** The body of a short function uses its parameter; `Kartu(judul = "Toko")` is none. */
function dipakai(tokens: readonly Token[], panah: number): boolean {
  const { tipe, nilai } = tokens[panah - 1];
  const badan = tokens.slice(panah + 1, panah + 1 + JARAK_PANAH);
  return tipe === "RPAREN" || badan.some((token) => token.nilai === nilai);
}

/** Where a "." or a "," has nothing on one side, a word may be missing just as well. */
function mungkinLebih(tokens: readonly Token[], k: number): boolean {
  const [kiri, { tipe, nilai }, kanan] = [tokens[k - 1], tokens[k], tokens[k + 1]];
  const ganda = kiri?.nilai === nilai && menempel(kiri, tokens[k]);
  switch (tipe) {
    case "TITIK":
      // `harga. = 5`: phones make a full stop of two blanks.
      return (
        ganda ||
        (kiri !== undefined &&
          menempel(kiri, tokens[k]) &&
          !menempel(tokens[k], kanan) &&
          sebaris(tokens[k], kanan))
      );
    case "OPERATOR": {
      // `>==`, and `kembalikan = harga;`
      const berlebih = /=$|^kembalikan$/.test(String(kiri?.nilai)) && nilai === "=";
      return ganda || berlebih;
    }
    case "KOMA":
      return (
        ganda ||
        (mengakhiriNilai(kiri) &&
          kanan?.tipe === "RPAREN" &&
          (menempel(tokens[k], kanan) || !sebaris(tokens[k], kanan)))
      );
    case "TITIK_DUA":
      // `{ harga: }` lacks its value.
      return kanan?.tipe !== "KOMA" && kanan?.tipe !== "RBRACE" && !sepertiTitik(tokens, k);
    case "TITIK_KOMA":
      return (
        kanan?.tipe === "RPAREN" ||
        kanan?.tipe === "RBRACKET" ||
        membukaObjek(tokens, kurungTerdalam(tokens, k)) ||
        (sebaris(kiri, tokens[k]) && ["TITIK_KOMA", "RBRACE"].includes(kiri.tipe))
      );
    case "LPAREN":
    case "LBRACKET":
      // Whoever opens a bracket means it, unless it came twice or holds nothing.
      return (
        ganda ||
        (kanan?.tipe === "TITIK_KOMA" && kiri?.tipe !== "IDENTIFIER") ||
        (kanan !== undefined && apakahPenutupKurung(kanan))
      );
    default:
      return TANDA_LEPAS.has(tipe) && !sepertiTitik(tokens, k);
  }
}

/** `permintaan:metode`, `pilih("#bel"),play()`: whether a sign stands close behind a value and before a word, as a dot. */
function sepertiTitik(tokens: readonly Token[], k: number): boolean {
  const [kiri, tanda, kanan] = tokens.slice(Math.max(0, k - 1), k + 2);
  const rapat = menempel(kiri, tanda) && menempel(tanda, kanan);
  return rapat && kiri.tipe !== "ANGKA" && mengakhiriNilai(kiri) && apakahTokenKata(kanan);
}

function tanpaTanda(tokens: readonly Token[], k: number): Suntingan {
  const [kiri, tanda, kanan] = [tokens[k - 1], tokens[k], tokens[k + 1]];
  const renggang = !menempel(kiri, tanda) && !menempel(tanda, kanan) && sebaris(tanda, kanan);
  return renggang ? hapusSampai(tanda, kanan) : ganti(tanda, "");
}

function denganTanda(tokens: readonly Token[], k: number, tanda: string): Suntingan {
  const [kiri, kanan] = [tokens[k - 1], tokens[k]];
  if (kiri.nilai === "=>" && tanda === "{") return sisipSesudah(kiri, " {");
  if (PEMBUKA.includes(tanda) && !mengakhiriNilai(kiri) && kiri.tipe !== "RBRACE") {
    return sisipSebelum(kanan, tanda === "{" ? "{ " : tanda);
  }
  if ([...PENUTUP.values()].includes(tanda.charAt(0))) {
    const jarak = jarakPenutup(tokens, kurungTerdalam(tokens, k));
    // `);` on a line of its own only lacks its "}".
    const akhir = apakahPenutupKurung(kanan) || kanan.tipe === "TITIK_KOMA";
    const disini = akhir && jarak.startsWith("\n") && mengawaliBaris(tokens, k);
    return disini ? sisipSebelum(kanan, tanda) : sisipSesudah(kiri, jarak + tanda);
  }
  const pilihan = tanda === ":" && kurungTerdalam(tokens, k) < indeksTanya(tokens, k);
  const depan = MELEKAT.includes(tanda) || (PEMISAH.includes(tanda) && !pilihan) ? "" : " ";
  if (!sebaris(kiri, kanan) || kanan.tipe === "EOF") return sisipSesudah(kiri, depan + tanda);
  return isiAntara(kiri, kanan, depan + tanda + (MELEKAT.includes(tanda) ? "" : " "));
}

/** What stands between the items of a bracket and its end, as far as its beginning shows. */
function jarakPenutup(tokens: readonly Token[], pembuka: number): string {
  if (pembuka === -1 || tokens[pembuka].tipe === "LPAREN") return "";
  if (mengawaliBaris(tokens, pembuka + 1)) return `\n${" ".repeat(indentasi(tokens, pembuka) - 1)}`;
  return tokens[pembuka].tipe === "LBRACE" && !menempel(tokens[pembuka], tokens[pembuka + 1])
    ? " "
    : "";
}

/** The index of the last "?" on the line before a token, or -2. */
function indeksTanya(tokens: readonly Token[], k: number): number {
  let i = k - 1;
  while (i >= 0 && sebaris(tokens[i], tokens[k]) && tokens[i].tipe !== "TANYA") i--;
  return tokens[i]?.tipe === "TANYA" ? i : -2;
}

/** `catatnama)`, `siswa0]`, `tetapharga`: without a sign, two words have become one. */
function* tandaDiKata(tokens: readonly Token[], k: number, nilai: string): Generator<CalonTanda> {
  const { baris, kolom } = tokens[k];
  const baru = tokens[k - 1]?.nilai === "fungsi";
  for (let panjang = 1; panjang < nilai.length; panjang++) {
    const [depan, belakang] = [nilai.slice(0, panjang), nilai.slice(panjang)];
    const angka = /^\d+$/.test(belakang) && !/\d$/.test(depan);
    const terpisah = baru
      ? tertulis(tokens, belakang) || tertulis(tokens, depan)
      : dikenal(tokens, k, depan) && (tertulis(tokens, belakang) || ALIAS_ANGGOTA.has(belakang));
    if (!angka && !terpisah) continue;
    for (const tanda of DI_DALAM_KATA) {
      yield { di: k, suntingan: sisipSebelum({ baris, kolom: kolom + panjang }, tanda), tanda };
    }
  }
}

/** Whether the text or the language has this word, where it stands. */
function dikenal(tokens: readonly Token[], k: number, nama: string): boolean {
  if (tokens[k - 1]?.tipe !== "TITIK") {
    const kata = KATA_TEMPAT.includes(nama) || kataBahasa(nama) !== undefined;
    return kata || tertulis(tokens, nama) || OBJEK_BAWAAN.has(nama);
  }
  const pemilik = OBJEK_BAWAAN.get(String(tokens[k - 2]?.nilai));
  const anggota = ALIAS_ANGGOTA.has(nama) || adalahAnggota(tokens, nama);
  return pemilik?.has(nama) ?? (anggota || pernahDipanggil(tokens, nama));
}
