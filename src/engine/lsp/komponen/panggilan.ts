/** Component imports of scripts, and the calls of the imported components. */
import {
  type PanggilanKomponen,
  panggilanKomponen,
  pesanArgumenKurang,
} from "../../kompilasi/panggilan-komponen.ts";
import {
  type DefinisiKomponen,
  KesalahanKomponen,
  parseKomponen,
  posisiDeklarasi,
} from "../../komponen/parser.ts";
import { periksaJalurKomponen } from "../../komponen/pemanggil.ts";
import { type BerkasProyek, bacaBerkasProyek } from "../berkas-proyek.ts";
import type { Dokumen } from "../dokumen.ts";
import { type ImporKomponenDokumen, type ModelDokumen, modelDari } from "../model.ts";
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
      if (panggilan.some((satu) => satu.pemanggil.nama === nama)) lapor(pesan);
      else lapor(`${pesan} (belum dipanggil di dokumen ini, jadi belum menggagalkan halaman)`, 2);
    } else if (berkas.keadaan !== "tak-tentu") {
      lapor(berkas.pesan);
    }
  }
  for (const satu of panggilan) {
    const def = definisi.get(satu.pemanggil.nama);
    const pesan = def && pesanArgumenKurang(satu, def);
    if (!pesan) continue;
    const { baris, kolom, nama } = satu.pemanggil;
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

export function kumpulkanPanggilan({ program, tabel }: ModelDokumen): PanggilanKomponen[] {
  return tabel ? panggilanKomponen(program, tabel) : [];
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
