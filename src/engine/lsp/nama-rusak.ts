/**
 * The names that a statement declares which is still being typed, such as the parameters of the arrow
 * function that the cursor stands in. There is no tree of such a statement, only its tokens.
 */
import type { Posisi } from "../inti/simpul.ts";
import type { Token } from "../inti/token.ts";
import type { ModelDokumen } from "./model.ts";
import { banding, jumlahSampai } from "./posisi-model.ts";

export type JenisNamaRusak = "tetap" | "ubah" | "parameter";

/** An open bracket, and the names that live until it closes. */
interface Bingkai {
  /** Index of the token. */
  pembuka: number;
  nama: Map<string, JenisNamaRusak>;
  /** Parameters of arrow functions; they end with a comma. */
  panah: Set<string>;
  /** Declared, but not usable before the next semicolon. */
  tertunda: [string, JenisNamaRusak] | null;
}

const PEMBUKA: ReadonlySet<Token["tipe"]> = new Set<Token["tipe"]>([
  "LPAREN",
  "LBRACE",
  "LBRACKET",
]);
const PENUTUP: ReadonlySet<Token["tipe"]> = new Set<Token["tipe"]>([
  "RPAREN",
  "RBRACE",
  "RBRACKET",
]);

/** Empty outside of broken statements. */
export function namaRusakDi(model: ModelDokumen, posisi: Posisi): Map<string, JenisNamaRusak> {
  const hasil = new Map<string, JenisNamaRusak>();
  const wilayah = model.wilayahGalat.findLast(({ awal }) => banding(awal, posisi) <= 0);
  if (!wilayah) return hasil;
  const { semuaToken } = model;
  const letak = (token: Token) => token;
  const awal = jumlahSampai(semuaToken, wilayah.awal, letak) - 1;
  const sebelum = { baris: posisi.baris, kolom: posisi.kolom - 1 };
  const token = semuaToken.slice(Math.max(0, awal), jumlahSampai(semuaToken, sebelum, letak));
  const terakhir = token.at(-1);
  const { akhir } = wilayah;
  if (!terakhir || (akhir && banding(terakhir, akhir) >= 0)) return hasil;
  const bingkai = telusuri(token);
  // Behind the last semicolon of the text the statement only goes on while a bracket is open.
  if (bingkai.length === 1 && !model.dalamGalat(posisi)) return hasil;
  for (const { nama, panah } of bingkai) {
    for (const [satu, jenis] of nama) hasil.set(satu, jenis);
    for (const satu of panah) hasil.set(satu, "parameter");
  }
  return hasil;
}

/** The brackets that are still open behind the last token, outermost first; the first is none. */
function telusuri(token: readonly Token[]): Bingkai[] {
  const bingkai: Bingkai[] = [bingkaiBaru(0)];
  /** What the head of a loop or function hands to the block behind it. */
  let bekal = new Map<string, JenisNamaRusak>();
  for (const [i, { tipe, nilai }] of token.entries()) {
    const kini = bingkai[bingkai.length - 1];
    const berikut = token[i + 1];
    if (PEMBUKA.has(tipe)) {
      bingkai.push(bingkaiBaru(i, tipe === "LBRACE" ? bekal : undefined));
      bekal = new Map();
    } else if (PENUTUP.has(tipe) && bingkai.length > 1) {
      bingkai.pop();
      if (apakahPanah(berikut)) {
        const { panah } = bingkai[bingkai.length - 1];
        for (const nama of namaDalamDaftar(token, kini.pembuka + 1, i)) panah.add(nama);
      } else if (berikut?.tipe === "LBRACE") {
        bekal = selesaikan(kini);
        const parameter = apakahKepalaFungsi(token, kini.pembuka)
          ? namaDalamDaftar(token, kini.pembuka + 1, i)
          : [];
        for (const nama of parameter) bekal.set(nama, "parameter");
      }
    } else if (tipe === "TITIK_KOMA") {
      selesaikan(kini);
    } else if (tipe === "KOMA") {
      kini.panah.clear();
    } else if (tipe === "IDENTIFIER" && apakahPanah(berikut)) {
      kini.panah.add(nilai);
    } else if (tipe === "KATA_KUNCI" && (nilai === "tetap" || nilai === "ubah")) {
      if (berikut?.tipe === "IDENTIFIER") kini.tertunda = [berikut.nilai, nilai];
    }
  }
  return bingkai;
}

function bingkaiBaru(pembuka: number, nama = new Map<string, JenisNamaRusak>()): Bingkai {
  return { pembuka, nama, panah: new Set(), tertunda: null };
}

/** Makes the pending declaration usable; gives all names of the bracket. */
function selesaikan(bingkai: Bingkai): Map<string, JenisNamaRusak> {
  if (bingkai.tertunda) bingkai.nama.set(...bingkai.tertunda);
  bingkai.tertunda = null;
  return bingkai.nama;
}

/** The names that a list of parameters binds, also inside patterns; not their keys and defaults. */
function namaDalamDaftar(token: readonly Token[], dari: number, sampai: number): string[] {
  const hasil: string[] = [];
  for (let i = dari; i < sampai; i++) {
    const { tipe, nilai } = token[i];
    const sebelum = token[i - 1].tipe;
    const mengikat = PEMBUKA.has(sebelum) || ["KOMA", "TITIK_DUA", "SPREAD"].includes(sebelum);
    if (tipe === "IDENTIFIER" && mengikat && token[i + 1]?.tipe !== "TITIK_DUA") hasil.push(nilai);
  }
  return hasil;
}

function apakahPanah(token: Token | undefined): boolean {
  return token?.tipe === "OPERATOR" && token.nilai === "=>";
}

/** Whether the bracket opens the parameters of `fungsi`, `fungsi nama` or `tangkap`. */
function apakahKepalaFungsi(token: readonly Token[], pembuka: number): boolean {
  const kata = token[pembuka - 1]?.tipe === "IDENTIFIER" ? token[pembuka - 2] : token[pembuka - 1];
  return kata?.tipe === "KATA_KUNCI" && (kata.nilai === "fungsi" || kata.nilai === "tangkap");
}
