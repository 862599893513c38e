// Member access. A member of a built-in object has one JavaScript text. On any other value an
// Indonesian member name may be the program's own or stand for a JavaScript member, and only the
// value at run time tells which; the generated code asks it, and evaluates it once.

import {
  ambilPembungkus,
  apakahAksesBawaan,
  apakahHanyaKlien,
  apakahKelasBawaan,
  apakahObjekBawaan,
  daftarAnggotaBawaan,
  denganPembaca,
  globalAksesBawaan,
  maksudAnggotaBawaan,
  namaJsKelas,
  terjemahkanAksesBawaan,
} from "../../bahasa/bawaan.ts";
import {
  apakahPenampungDataDinamis,
  kandidatAnggota,
  kandidatSifat,
  SIFAT_ELEMEN,
} from "../../bahasa/metode.ts";
import type { Identifier } from "../simpul.ts";
import { gantiSepanjang } from "../sunting.ts";
import { basisAnggota } from "./kurung.ts";
import {
  apakahInduk,
  apakahRujukBawaan,
  namaBawaan,
  namaKelas,
  pastikanGlobalTerbuka,
  pastikanLingkunganBawaan,
} from "./nama.ts";
import {
  KesalahanGenerator,
  type Penulis,
  type SimpulEkspresi,
  type TautanAnggota,
  TEMP_NILAI,
  TEMP_OBJEK,
} from "./penulis.ts";

/** "panggil" is the callee of a call, "tulis" the target of an assignment, an update or `hapus`. */
export type ModeAnggota = "baca" | "panggil" | "tulis";

export function generateAnggota(g: Penulis, node: TautanAnggota, mode: ModeAnggota): string {
  const { objek, properti } = node;
  if (objek.tipe === "Identifier" && apakahObjekBawaan(objek.nama) && apakahRujukBawaan(g, objek)) {
    return anggotaBawaan(g, node, objek, mode);
  }
  const kandidat = kandidatAlias(g, node, mode);
  if (kandidat.length > 0) return pilihanAnggota(g, node, kandidat, mode);
  const { jumlahBagian } = g;
  const basis = basisAnggota(g, objek);
  return `${basis}${awalTautan(g, node, jumlahBagian)}.${properti}`;
}

/**
 * What goes between a receiver and its member. `jumlahBagian` is that from before the receiver was
 * written: one whose own parts moved to other lines does not tell on which line it ends.
 */
function awalTautan(g: Penulis, { objek, baris }: TautanAnggota, jumlahBagian: number): string {
  const penerima = isiTemp(objek);
  const diketahui = jumlahBagian === g.jumlahBagian && "baris" in penerima;
  return g.awalBagian(baris, diketahui ? penerima.baris : undefined);
}

export function apakahReceiverInduk(g: Penulis, objek: SimpulEkspresi): boolean {
  return objek.tipe === "Induk" || (objek.tipe === "Identifier" && apakahInduk(g, objek));
}

/** The JavaScript members that the name may stand for; the last one is taken without a test. */
export function kandidatAlias(
  g: Penulis,
  { objek, properti }: TautanAnggota,
  mode: ModeAnggota = "baca",
): readonly string[] {
  const cariKandidat = mode === "panggil" ? kandidatAnggota : kandidatSifat;
  const kandidat = cariKandidat(properti, g.lingkungan);
  return kandidat.length > 0 && apakahDataDinamis(g, objek) ? [] : kandidat;
}

function apakahDataDinamis(g: Penulis, objek: SimpulEkspresi): boolean {
  const penampung = isiTemp(objek);
  if (penampung.tipe !== "AksesAnggota") return false;
  const pemilik = isiTemp(penampung.objek);
  if (pemilik.tipe !== "Identifier") return false;
  return apakahPenampungDataDinamis({ ...penampung, objek: pemilik }, (nama) =>
    apakahRujukBawaan(g, nama),
  );
}

/** What the source has where an optional chain reads a temporary. */
function isiTemp(node: SimpulEkspresi): SimpulEkspresi {
  return node.tipe === "TempSementara" ? node.isi : node;
}

function anggotaBawaan(
  g: Penulis,
  node: TautanAnggota,
  objek: Identifier,
  mode: ModeAnggota,
): string {
  const { nama } = objek;
  const { properti } = node;
  const kelas = namaJsKelas(nama);
  if (apakahAksesBawaan(nama, properti)) {
    pastikanLingkunganBawaan(g, objek);
    if (mode === "tulis" && apakahHanyaKlien(nama) && !apakahKelasBawaan(nama)) {
      throw new KesalahanGenerator(
        `Anggota "${nama}.${properti}" tidak dapat ditugaskan atau dihapus. Untuk menulis item pakai ${nama}.simpan(kunci, nilai)`,
        node.baris,
        node.kolom,
      );
    }
    const global = globalAksesBawaan(nama, properti);
    const pembungkus = ambilPembungkus(nama, properti);
    if (pembungkus) {
      pastikanGlobalTerbuka(g, objek, `${nama}.${properti}`, global);
      // `simpan_json` says of a map that it could not be stored.
      return g.penandaBaris ? pembungkus.replace("JSON.stringify", denganPembaca) : pembungkus;
    }
    const kode = terjemahkanAksesBawaan(nama, properti);
    const hasil = namaBawaan(g, objek, `${nama}.${properti}`, kode, global);
    return g.penandaBaris ? denganPembaca(hasil) : hasil;
  }
  if (kelas !== undefined) return `${namaKelas(g, objek, kelas)}.${properti}`;
  // A member that stands no deeper on a later line is the next statement, and this line half-typed.
  const terputus = node.baris > objek.baris && node.kolom <= objek.kolom;
  const { baris, kolom } = terputus ? objek : node;
  const saran = terputus ? null : maksudAnggotaBawaan(nama, properti);
  throw new KesalahanGenerator(
    `"${nama}" tidak punya anggota "${properti}". ${saran ? `Maksud Anda "${saran}"? ` : ""}Anggota yang tersedia: ${daftarAnggotaBawaan(nama).join(", ")}.`,
    baris,
    kolom,
    saran ? [gantiSepanjang({ baris, kolom }, properti.length, saran)] : undefined,
  );
}

/**
 * Chooses the member by what the receiver has: the Indonesian name first, then the candidates. A
 * call and a write choose the key, so that the method keeps its receiver and the write its target.
 * A write to a receiver that has none of the names creates the Indonesian one.
 */
function pilihanAnggota(
  g: Penulis,
  node: TautanAnggota,
  kandidat: readonly string[],
  mode: ModeAnggota,
): string {
  const { objek, properti } = node;
  const { jumlahBagian } = g;
  const murni = apakahReceiverMurni(objek);
  const basis = murni ? basisAnggota(g, objek) : `(${TEMP_OBJEK} = ${g.generateEkspresi(objek)})`;
  const pindah = awalTautan(g, node, jumlahBagian);
  const ulang = murni ? basis : TEMP_OBJEK;
  if (!murni) g.pakaiTemp("o");
  const ada = `!== ${g.takTerdefinisi} ?`;

  const semua = urutanNama(g, properti, kandidat, mode);
  if (mode === "baca") {
    g.pakaiTemp("t");
    let rantai = "";
    for (const nama of semua.slice(0, -1)) {
      rantai += `(${TEMP_NILAI} = ${ulang}.${nama}) ${ada} ${TEMP_NILAI} : `;
    }
    rantai += `${ulang}.${semua.at(-1)}`;
    return murni ? `(${pindah}${rantai})` : `(${basis}, ${pindah}${rantai})`;
  }

  if (mode === "panggil" && g.penandaBaris) {
    return `${basis}${pindah}[${kunciMetode(g, node, ulang, kandidat)}]`;
  }
  const diuji = mode === "tulis" ? semua : semua.slice(0, -1);
  const terakhir = mode === "tulis" ? properti : semua.at(-1);
  let kunci = "";
  for (const nama of diuji) kunci += `${ulang}.${nama} ${ada} "${nama}" : `;
  return `${basis}${pindah}[${kunci}"${terakhir}"]`;
}

/**
 * The names to try, the Indonesian one first. In a page a form has its fields as members, and one called
 * `data` or `teks` must not hide what every element has.
 */
function urutanNama(
  g: Penulis,
  properti: string,
  kandidat: readonly string[],
  mode: ModeAnggota,
): string[] {
  const diElemen = g.lingkungan === "klien" && mode !== "panggil" && SIFAT_ELEMEN.has(properti);
  const [pertama, ...lain] = kandidat;
  return diElemen ? [pertama, properti, ...lain] : [properti, ...kandidat];
}

/**
 * The name under which the receiver has the method. A receiver without it is handed on, so that the
 * program hears what it called on what: the script engine would only show this expression.
 */
function kunciMetode(
  g: Penulis,
  { objek, properti }: TautanAnggota,
  penerima: string,
  kandidat: readonly string[],
): string {
  const sendiri = `${penerima}.${properti}`;
  // In a page a form's field of that name is no method, and the form still has its own.
  const kosong = g.lingkungan === "klien" ? "" : `${sendiri} === ${g.takTerdefinisi} && `;
  let kunci = `typeof ${sendiri} === "function" ? "${properti}" : `;
  for (const nama of kandidat) {
    kunci += `${kosong}typeof ${penerima}.${nama} === "function" ? "${nama}" : `;
  }
  // `super` is no value; its methods run on `this`.
  const pemilik = apakahReceiverInduk(g, objek) ? "this" : penerima;
  return `${kunci}__kwg.tanpaMetode(${pemilik}, "${properti}")`;
}

/** Evaluating it twice has no effect, so its text is repeated. */
function apakahReceiverMurni({ tipe }: SimpulEkspresi): boolean {
  return (
    tipe === "Identifier" ||
    tipe === "Induk" ||
    tipe === "String" ||
    tipe === "Angka" ||
    tipe === "AngkaBesar" ||
    tipe === "Boolean" ||
    tipe === "TempSementara" ||
    tipe === "NilaiKosong"
  );
}
