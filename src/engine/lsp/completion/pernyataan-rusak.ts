/**
 * What a statement that is still being typed says about the place of the cursor: the names that it
 * declares, such as the parameters of the arrow function around, and which function or `pilih` the
 * cursor stands in. There is no tree of such a statement, only its tokens.
 */
import type { Posisi } from "../../inti/simpul.ts";
import type { Token } from "../../inti/token.ts";
import { banding, jumlahSampai } from "../model/posisi.ts";
import type { ModelDokumen } from "../model.ts";
import { apakahPembuka, apakahPenutup, pembukaDari } from "./kurung.ts";

export type JenisNamaRusak = "tetap" | "ubah" | "parameter";

export interface TempatRusak {
  nama: ReadonlyMap<string, JenisNamaRusak>;
  /** Whether the innermost function may wait; null when the statement itself has none around. */
  dalamAsinkron: boolean | null;
  /** The innermost open bracket is the body of a `pilih`. */
  dalamPilih: boolean;
  /** The last token is the colon of `kasus …:` or `bawaan:`. */
  sesudahKlausa: boolean;
}

/** An open bracket, and the names that live until it closes. */
interface Bingkai {
  /** Index of the token. */
  pembuka: number;
  nama: Map<string, JenisNamaRusak>;
  /** Parameters of arrow functions; they end with a comma or semicolon. */
  panah: Set<string>;
  /** Declared, but not usable before the next semicolon. */
  tertunda: [string, JenisNamaRusak][];
}

/** Not in a broken statement. */
const DI_LUAR: TempatRusak = {
  nama: new Map(),
  dalamAsinkron: null,
  dalamPilih: false,
  sesudahKlausa: false,
};

export function tempatRusakDi(model: ModelDokumen, posisi: Posisi): TempatRusak {
  const wilayah = model.wilayahGalat.findLast(({ awal }) => banding(awal, posisi) <= 0);
  if (!wilayah) return DI_LUAR;
  const { semuaToken } = model;
  const letak = (token: Token) => token;
  const awal = jumlahSampai(semuaToken, wilayah.awal, letak) - 1;
  const sebelum = { baris: posisi.baris, kolom: posisi.kolom - 1 };
  const token = semuaToken.slice(Math.max(0, awal), jumlahSampai(semuaToken, sebelum, letak));
  const terakhir = token.at(-1);
  const { akhir } = wilayah;
  if (!terakhir || (akhir && banding(terakhir, akhir) >= 0)) return DI_LUAR;
  const bingkai = telusuri(token);
  // Behind the last semicolon of the text the statement only goes on while a bracket is open.
  if (bingkai.length === 1 && !model.dalamGalat(posisi)) return DI_LUAR;
  const semuaNama = new Map<string, JenisNamaRusak>();
  for (const { nama, panah } of bingkai) {
    for (const [satu, jenis] of nama) semuaNama.set(satu, jenis);
    for (const satu of panah) semuaNama.set(satu, "parameter");
  }
  const dalamPilih = apakahBadanPilih(token, bingkai[bingkai.length - 1].pembuka);
  return {
    nama: semuaNama,
    dalamAsinkron: cariAsinkron(token),
    dalamPilih,
    sesudahKlausa: dalamPilih && apakahSesudahKlausa(token),
  };
}

/** The brackets that are still open behind the last token, outermost first; the first is none. */
function telusuri(token: readonly Token[]): Bingkai[] {
  const bingkai: Bingkai[] = [bingkaiBaru(0)];
  /** What the head of a loop or function hands to the block behind it. */
  let bekal = new Map<string, JenisNamaRusak>();
  for (const [i, { tipe, nilai }] of token.entries()) {
    const kini = bingkai[bingkai.length - 1];
    const berikut = token[i + 1];
    if (apakahPembuka(tipe)) {
      bingkai.push(bingkaiBaru(i, tipe === "LBRACE" ? bekal : undefined));
      bekal = new Map();
    } else if (apakahPenutup(tipe) && bingkai.length > 1) {
      bingkai.pop();
      const { panah, tertunda } = bingkai[bingkai.length - 1];
      const kata = kataDeklarasi(token[kini.pembuka - 1]);
      if (kata) {
        for (const nama of namaDalamDaftar(token, kini.pembuka + 1, i)) tertunda.push([nama, kata]);
      } else if (apakahPanah(berikut)) {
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
      kini.panah.clear();
    } else if (tipe === "KOMA") {
      kini.panah.clear();
    } else if (tipe === "IDENTIFIER" && apakahPanah(berikut)) {
      kini.panah.add(nilai);
    } else if (tipe === "IDENTIFIER") {
      const kata = kataDeklarasi(token[i - 1]);
      if (kata) kini.tertunda.push([nilai, kata]);
    }
  }
  return bingkai;
}

function bingkaiBaru(pembuka: number, nama = new Map<string, JenisNamaRusak>()): Bingkai {
  return { pembuka, nama, panah: new Set(), tertunda: [] };
}

/** Makes the pending names usable; gives all names of the bracket. */
function selesaikan(bingkai: Bingkai): Map<string, JenisNamaRusak> {
  for (const [nama, jenis] of bingkai.tertunda) bingkai.nama.set(nama, jenis);
  bingkai.tertunda = [];
  return bingkai.nama;
}

/** The names that a list of parameters binds, also inside patterns; not their keys and defaults. */
function namaDalamDaftar(token: readonly Token[], dari: number, sampai: number): string[] {
  const hasil: string[] = [];
  for (let i = dari; i < sampai; i++) {
    const { tipe, nilai } = token[i];
    const sebelum = token[i - 1].tipe;
    const mengikat = apakahPembuka(sebelum) || ["KOMA", "TITIK_DUA", "SPREAD"].includes(sebelum);
    if (tipe === "IDENTIFIER" && mengikat && token[i + 1]?.tipe !== "TITIK_DUA") hasil.push(nilai);
  }
  return hasil;
}

/** The word of a declaration whose name or pattern follows. */
function kataDeklarasi(token: Token | undefined): "tetap" | "ubah" | null {
  if (token?.tipe !== "KATA_KUNCI") return null;
  return token.nilai === "tetap" || token.nilai === "ubah" ? token.nilai : null;
}

function apakahPanah(token: Token | undefined): boolean {
  return token?.tipe === "OPERATOR" && token.nilai === "=>";
}

/** Whether a bracket with a block behind it holds parameters, also those of `nama(…) { }`. */
function apakahKepalaFungsi(token: readonly Token[], pembuka: number): boolean {
  const sebelum = token[pembuka - 1];
  return sebelum?.tipe === "KATA_KUNCI"
    ? sebelum.nilai === "fungsi" || sebelum.nilai === "tangkap"
    : sebelum?.nilai !== "pilih";
}

/** Looks outwards from the last token for the function that it belongs to. */
function cariAsinkron(token: readonly Token[]): boolean | null {
  /** A comma or semicolon stands between: arrow functions before it have ended. */
  let terpisah = false;
  for (let i = token.length - 1; i >= 0; i--) {
    const { tipe } = token[i];
    if (apakahPenutup(tipe)) {
      i = pembukaDari(token, i);
    } else if (apakahPembuka(tipe)) {
      terpisah = false;
      const kepala = tipe === "LBRACE" ? pembukaDari(token, i - 1) : i;
      const kata = token[kepala - 1]?.nilai;
      if (kepala < i - 1 && kata !== "tangkap" && apakahKepalaFungsi(token, kepala)) {
        return apakahAsinkron(token, kepala);
      }
    } else if (tipe === "KOMA" || tipe === "TITIK_KOMA") {
      terpisah = true;
    } else if (!terpisah && apakahPanah(token[i])) {
      return apakahAsinkron(token, pembukaDari(token, i - 1));
    }
  }
  return null;
}

/** Whether `asinkron` stands before the parameters that begin at an index. */
function apakahAsinkron(token: readonly Token[], kepala: number): boolean {
  let i = kepala - 1;
  while (token[i]?.tipe === "IDENTIFIER" || token[i]?.nilai === "fungsi") i--;
  return token[i]?.nilai === "asinkron";
}

function apakahBadanPilih(token: readonly Token[], pembuka: number): boolean {
  if (token[pembuka].tipe !== "LBRACE" || token[pembuka - 1]?.tipe !== "RPAREN") return false;
  return token[pembukaDari(token, pembuka - 1) - 1]?.nilai === "pilih";
}

function apakahSesudahKlausa(token: readonly Token[]): boolean {
  let i = token.length - 1;
  if (token[i].tipe !== "TITIK_DUA") return false;
  for (let tertutup = 0; tertutup >= 0 && i > 0; ) {
    const { tipe, nilai } = token[--i];
    if (apakahPenutup(tipe)) tertutup++;
    else if (apakahPembuka(tipe)) tertutup--;
    else if (tertutup > 0) continue;
    else if (tipe === "TITIK_KOMA" || tipe === "TITIK_DUA") return false;
    else if (nilai === "kasus" || nilai === "bawaan") return true;
  }
  return false;
}
