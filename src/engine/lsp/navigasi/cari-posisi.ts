/** What stands at a position of a script. */
import type { ArgumenBernama, Posisi } from "../../inti/simpul.ts";
import { apakahTitikAkses } from "../../inti/token.ts";
import { type ImporPustaka, type LetakNamaImpor, petaNamaImpor } from "../../komponen/pustaka.ts";
import { akhirKata, awalKata } from "../kata.ts";
import { kumpulkanPanggilan } from "../komponen/panggilan.ts";
import type { Entri, InfoNama, ModelDokumen } from "../model.ts";
import { keModel } from "../posisi-lsp.ts";
import type { PosisiLsp } from "../protokol.ts";

/** The position is that of the first character. */
export interface KataDitemukan extends Posisi {
  kata: string;
}

export interface SimbolDitemukan extends Posisi {
  nama: string;
  entri: Entri | null;
  /** Null for a name that the document does not declare. */
  info: InfoNama | null;
}

export interface ArgumenDitemukan {
  arg: ArgumenBernama;
  /** Of the component that is called. */
  info: InfoNama;
}

export interface NamaImporDitemukan {
  impor: ImporPustaka;
  nama: LetakNamaImpor;
  /** Which of the two names of `ekspor sebagai lokal` is meant. */
  sisi: "ekspor" | "lokal";
}

/** A word is also found from the place just behind it. */
export function kataDi(model: ModelDokumen, { baris, kolom }: Posisi): KataDitemukan | null {
  const isi = model.barisAsli[baris - 1];
  if (isi === undefined) return null;
  const awal = awalKata(isi, Math.min(kolom - 1, isi.length));
  const akhir = akhirKata(isi, awal);
  if (akhir === awal || akhir < kolom - 1) return null;
  return { kata: isi.slice(awal, akhir), baris, kolom: awal + 1 };
}

export function simbolDi(model: ModelDokumen, posisi: PosisiLsp): SimbolDitemukan | null {
  if (!model.siap) return null;
  const kata = kataDi(model, keModel(posisi));
  if (!kata) return null;
  const { kata: nama, baris, kolom } = kata;
  const entri = model.entriMulai(baris, kolom);
  if (entri?.nama === nama) return { nama, baris, kolom, entri, info: entri.info };
  if (!apakahNamaDalamGalat(model, kata)) return null;
  return { nama, baris, kolom, entri: null, info: model.cariNama(nama, kata) };
}

/** Whether a word is a name in a broken statement, of which the symbol table knows nothing. */
export function apakahNamaDalamGalat(model: ModelDokumen, kata: KataDitemukan): boolean {
  const i = model.indeksTokenMulai(kata);
  const token = model.semuaToken[i];
  if (token?.tipe !== "IDENTIFIER" || token.nilai !== kata.kata) return false;
  const sebelum = model.semuaToken[i - 1];
  if (sebelum && apakahTitikAkses(sebelum.tipe)) return false;
  return model.dalamGalat(token) && !model.adalahKunci(i);
}

export function argBernamaKomponenDi(
  model: ModelDokumen,
  { baris, kolom }: Posisi,
): ArgumenDitemukan | null {
  for (const { node, info } of kumpulkanPanggilan(model)) {
    for (const arg of node.argumenBernama) {
      if (arg.baris !== baris || arg.kolom !== kolom) continue;
      if (model.barisAsli[baris - 1]?.startsWith(arg.nama, kolom - 1)) return { arg, info };
    }
  }
  return null;
}

/** The library import that a position names: on the import's own lines or where its name is used. */
export function imporPustakaDi(model: ModelDokumen, posisi: PosisiLsp): NamaImporDitemukan | null {
  const daftar = model.siap?.daftarPustaka ?? [];
  if (daftar.length === 0) return null;
  const baris = posisi.line + 1;
  const disini = daftar.find((impor) => impor.baris <= baris && baris <= impor.barisAkhir);
  if (disini) return namaDiImpor(model, disini, posisi);
  const info = simbolDi(model, posisi)?.info;
  if (!info) return null;
  for (const impor of daftar) {
    // The imported names are declared by what stands in for the import, on its first line.
    if (impor.klien || impor.baris !== info.namaBaris) continue;
    const nama = petaNamaImpor(model.barisAsli, impor).find(({ lokal }) => lokal === info.nama);
    if (nama) return { impor, nama, sisi: "lokal" };
  }
  return null;
}

function namaDiImpor(
  { barisAsli }: ModelDokumen,
  impor: ImporPustaka,
  { line, character }: PosisiLsp,
): NamaImporDitemukan | null {
  const meliputi = (kolom: number, nama: string) =>
    kolom <= character && character <= kolom + nama.length;
  for (const nama of petaNamaImpor(barisAsli, impor)) {
    if (nama.baris !== line + 1) continue;
    const beralias = nama.kolomEkspor !== nama.kolomLokal;
    if (beralias && meliputi(nama.kolomEkspor, nama.ekspor)) return { impor, nama, sisi: "ekspor" };
    if (meliputi(nama.kolomLokal, nama.lokal)) {
      return { impor, nama, sisi: beralias ? "lokal" : "ekspor" };
    }
  }
  return null;
}
