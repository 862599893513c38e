/** Component imports of scripts, and the calls of the imported components. */

import type { Panggilan } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import {
  type DefinisiKomponen,
  KesalahanKomponen,
  parseKomponen,
  posisiDeklarasi,
} from "../../komponen/parser.ts";
import { periksaJalurKomponen } from "../../komponen/pemanggil.ts";
import { type BerkasProyek, bacaBerkasProyek } from "../berkas-proyek.ts";
import type { Dokumen } from "../dokumen.ts";
import {
  type Entri,
  type ImporKomponenDokumen,
  type InfoNama,
  type ModelDokumen,
  modelDari,
} from "../model.ts";
import { rentangLsp } from "../posisi-lsp.ts";
import type { Diagnostik, Keparahan, RentangLsp } from "../protokol.ts";
import { akarProyek, type OpsiProyek } from "../proyek.ts";

/** Lines and columns count from 0. */
export interface LokasiDeklarasi {
  nama: string;
  baris: number;
  kolomNama: number;
  parameter: { nama: string; kolom: number }[];
}

export interface KomponenTermuat {
  teks: string;
  kanonik: string;
  deklarasi: LokasiDeklarasi | null;
  /** Null when the file is no valid component. */
  def: DefinisiKomponen | null;
}

export interface PanggilanKomponen {
  node: Panggilan;
  /** Of the component's name here. */
  info: InfoNama;
  entri: Entri;
}

type HasilImpor = BerkasProyek | { keadaan: "bentuk"; pesan: string };

const MAKS_IMPOR = 50;

/** What rendering the page would refuse: broken imports, and calls that leave a parameter out. */
export function diagnostikImpor(dokumen: Dokumen, opsi: OpsiProyek): Diagnostik[] {
  const model = modelDari(dokumen);
  if (model.komponen.length === 0) return [];
  const panggilan = kumpulkanPanggilan(model);
  const definisi = new Map<string, DefinisiKomponen>();
  const hasil: Diagnostik[] = [];
  for (const impor of model.komponen.slice(0, MAKS_IMPOR)) {
    const { nama } = impor;
    const berkas = selesaikanImpor(dokumen, impor, opsi);
    const lapor = (message: string, severity: Keparahan = 1) =>
      hasil.push(diagnostik(rentangJalur(model, impor), message, severity));
    if (berkas.keadaan === "ada") {
      const def = uraikan(berkas.teks);
      if (def) definisi.set(nama, def);
    } else if (berkas.keadaan === "hilang") {
      const pesan = `Komponen "${nama}" tidak ditemukan: berkas "${berkas.relatif}" tidak ada. Periksa path pada baris "pakai" dan ejaan nama berkasnya.`;
      if (panggilan.some((satu) => satu.info.nama === nama)) lapor(pesan);
      else lapor(`${pesan} (belum dipanggil di dokumen ini, jadi belum menggagalkan halaman)`, 2);
    } else if (berkas.keadaan !== "tak-tentu") {
      lapor(berkas.pesan);
    }
  }
  for (const satu of panggilan) {
    const def = definisi.get(satu.info.nama);
    const pesan = def && pesanArgumenKurang(satu, def);
    if (!pesan) continue;
    const { baris, kolom, nama } = satu.entri;
    hasil.push(diagnostik(rentangLsp(baris, kolom, nama.length), pesan, 1));
  }
  return hasil;
}

/** The file of a component that the document imports under a name; null when it cannot be read. */
export function muatKomponenImpor(
  dokumen: Dokumen,
  nama: string,
  opsi: OpsiProyek,
): KomponenTermuat | null {
  const impor = modelDari(dokumen).komponen.find((satu) => satu.nama === nama);
  if (!impor) return null;
  const berkas = selesaikanImpor(dokumen, impor, opsi);
  if (berkas.keadaan !== "ada") return null;
  const { teks, kanonik } = berkas;
  return { teks, kanonik, deklarasi: lokasiDeklarasi(teks), def: uraikan(teks) };
}

export function kumpulkanPanggilan(model: ModelDokumen): PanggilanKomponen[] {
  if (model.komponen.length === 0) return [];
  return simpulBerjenis(model.program, "Panggilan").flatMap((node) => {
    const { pemanggil } = node;
    if (pemanggil.tipe !== "Identifier") return [];
    const entri = model.entriMulai(pemanggil.baris, pemanggil.kolom);
    const info = entri?.info;
    if (entri?.nama !== pemanggil.nama || info?.jenis !== "komponen") return [];
    return [{ node, info, entri }];
  });
}

/** Where a component file names itself and its parameters; null when it has no header. */
export function lokasiDeklarasi(teks: string): LokasiDeklarasi | null {
  const daftar = teks.split("\n");
  const baris = daftar.findIndex((isi) => isi.trim() !== "");
  const letak = baris < 0 ? null : posisiDeklarasi(daftar[baris]);
  if (!letak) return null;
  const parameter = letak.parameter.map(({ nama, offset }) => ({ nama, kolom: offset }));
  return { nama: letak.nama, baris, kolomNama: letak.offset, parameter };
}

function selesaikanImpor(
  dokumen: Dokumen,
  { nama, path }: ImporKomponenDokumen,
  opsi: OpsiProyek,
): HasilImpor {
  const salah = periksaJalurKomponen(nama, path);
  if (salah) return { keadaan: "bentuk", pesan: salah };
  const akar = akarProyek(dokumen.uri, opsi.rootUri);
  if (akar === null) return { keadaan: "tak-tentu" };
  const untuk = { jalur: `Path komponen "${nama}"`, berkas: "File komponen" };
  return bacaBerkasProyek(akar, path, untuk, opsi);
}

/** Null for a faulty component: its own file reports the fault. */
function uraikan(teks: string): DefinisiKomponen | null {
  try {
    return parseKomponen(teks);
  } catch (galat) {
    if (!(galat instanceof KesalahanKomponen)) throw galat;
    return null;
  }
}

/** Null when nothing is missing, or when positional arguments leave open what is. */
function pesanArgumenKurang(
  { node, info }: PanggilanKomponen,
  { nama, parameter }: DefinisiKomponen,
): string | null {
  if (node.argumen.length > 0) return null;
  const diberikan = new Set(node.argumenBernama.map((argumen) => argumen.nama));
  const [pertama, ...lain] = parameter.filter((satu) => !diberikan.has(satu));
  if (pertama === undefined) return null;
  const sisa = lain.length > 0 ? ` (argumen lain yang kurang: ${lain.join(", ")})` : "";
  return `Gagal merender komponen "${info.nama}": Komponen "${nama}" butuh argumen "${pertama}" yang tidak diberikan${sisa}`;
}

/** The path between its quotes, or else the component's name. */
function rentangJalur(
  model: ModelDokumen,
  { nama, path, baris, kolom }: ImporKomponenDokumen,
): RentangLsp {
  const di = model.barisAsli[baris - 1].indexOf(path, kolom - 1 + nama.length);
  return path !== "" && di >= 0
    ? rentangLsp(baris, di + 1, path.length)
    : rentangLsp(baris, kolom, nama.length);
}

function diagnostik(range: RentangLsp, message: string, severity: Keparahan): Diagnostik {
  return { range, severity, code: "KesalahanPemanggilKomponen", source: "kawung", message };
}
