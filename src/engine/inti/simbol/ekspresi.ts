// The walk of expressions, and of the functions and classes inside them.

import { apakahAksesBawaan } from "../../bahasa/bawaan.ts";
import type {
  AnggotaKelas,
  Ekspresi,
  FungsiEkspresi,
  KelasEkspresi,
  Properti,
  Sebar,
} from "../simpul.ts";
import type { PencatatSimbol } from "./pencatat.ts";
import { daftarkanParameter } from "./pola.ts";
import type { InfoDeklarasi, Scope } from "./tabel.ts";

export function telusuriEkspresi(
  pencatat: PencatatSimbol,
  akar: Ekspresi | Sebar,
  scope: Scope,
): void {
  const dasar = pencatat.tertunda.length;
  let node: Ekspresi | Sebar | null | undefined = akar;
  while (node) {
    node = masuki(pencatat, node, scope);
    if (!node && pencatat.tertunda.length > dasar) node = pencatat.tertunda.pop();
  }
}

/** Visits one node. Returns its first part to walk; the further ones wait in `tertunda`. */
function masuki(
  pencatat: PencatatSimbol,
  node: Ekspresi | Sebar,
  scope: Scope,
): Ekspresi | Sebar | null {
  switch (node.tipe) {
    case "Identifier":
      pencatat.rujuk(node, scope);
      return null;
    case "String":
    case "Angka":
      return null;
    case "RantaiOpsional":
      return node.ekspresi;
    case "AksesAnggota":
      return masukiObjek(pencatat, node.objek, scope, node.properti);
    case "AksesIndeks":
      pencatat.tertunda.push(node.indeks);
      return masukiObjek(pencatat, node.objek, scope);
    case "Panggilan":
      for (let i = node.argumenBernama.length - 1; i >= 0; i--) {
        pencatat.tertunda.push(node.argumenBernama[i].nilai);
      }
      tunda(pencatat, node.argumen);
      return node.pemanggil.tipe === "AksesAnggota"
        ? masukiObjek(pencatat, node.pemanggil.objek, scope, node.pemanggil.properti, true)
        : node.pemanggil;
    case "Baru":
      tunda(pencatat, node.argumen);
      return node.pemanggil;
    case "PanggilanInduk":
      tunda(pencatat, node.argumen);
      return null;
    case "Array":
      tunda(pencatat, node.elemen);
      return null;
    case "Sebar":
    case "Hasilkan":
      return node.nilai;
    case "Objek":
      for (const properti of node.properti) telusuriProperti(pencatat, properti, scope);
      return null;
    case "FungsiEkspresi":
      telusuriFungsi(pencatat, node, scope);
      return null;
    case "KelasEkspresi":
      telusuriKelasEkspresi(pencatat, node, scope);
      return null;
    case "Biner":
      pencatat.tertunda.push(node.kanan);
      return node.kiri;
    case "Unary": {
      if (node.operator !== "typeof" || node.operand.tipe !== "Identifier") return node.operand;
      pencatat.rujuk(node.operand, scope);
      const resolusi = pencatat.tabel.resolusiUntuk(node.operand);
      if (resolusi) resolusi.operandJenisDari = true;
      return null;
    }
    case "Kondisional":
      pencatat.tertunda.push(node.jikaSalah, node.jikaBenar);
      return node.kondisi;
    case "TemplateLiteral":
    case "HtmlTemplate":
      for (let i = node.bagian.length - 1; i >= 0; i--) {
        const bagian = node.bagian[i];
        if ("ekspresi" in bagian) pencatat.tertunda.push(bagian.ekspresi);
      }
      return null;
    default:
      return null;
  }
}

/** The object of an access: only there can the name `induk` mean the parent object. */
function masukiObjek(
  pencatat: PencatatSimbol,
  objek: Ekspresi,
  scope: Scope,
  anggota = "",
  dipanggil = false,
): Ekspresi | null {
  if (objek.tipe !== "Identifier") return objek;
  const kemunculan = pencatat.rujuk(objek, scope, true);
  if (apakahAksesBawaan(objek.nama, anggota)) {
    pencatat.aksesBawaan.set(objek, { anggota, dipanggil, kemunculan });
  }
  return null;
}

function tunda(pencatat: PencatatSimbol, daftar: readonly (Ekspresi | Sebar)[]): void {
  for (let i = daftar.length - 1; i >= 0; i--) pencatat.tertunda.push(daftar[i]);
}

function telusuriProperti(pencatat: PencatatSimbol, properti: Properti, scope: Scope): void {
  if (properti.jenis === "singkat") {
    const kemunculan = pencatat.rujuk(properti.nilai, scope);
    if (kemunculan) kemunculan.singkat = true;
    return;
  }
  if (properti.jenis === "terhitung") {
    telusuriEkspresi(pencatat, properti.kunci, scope);
  } else if ("jenisKunci" in properti && properti.jenisKunci === "terhitung") {
    telusuriEkspresi(pencatat, properti.kunci, scope);
  }
  telusuriEkspresi(pencatat, properti.nilai, scope);
}

function telusuriFungsi(pencatat: PencatatSimbol, fungsi: FungsiEkspresi, scope: Scope): void {
  const dalam = pencatat.scopeBaru("fungsi", scope, fungsi.asinkron);
  if (fungsi.panah) dalam.panah = true;
  if (fungsi.metodeObjek) dalam.metodeObjek = true;
  daftarkanParameter(pencatat, fungsi, dalam);
  pencatat.telusuriDaftar(fungsi.badan, dalam, fungsi);
}

/**
 * The name of a class expression is visible only inside the class, its base class included:
 * `kelas A turunan A { }` reads its own name too early, whatever `A` means outside.
 */
function telusuriKelasEkspresi(pencatat: PencatatSimbol, kelas: KelasEkspresi, scope: Scope): void {
  if (kelas.nama === null) {
    if (kelas.turunan) telusuriEkspresi(pencatat, kelas.turunan, scope);
    telusuriAnggotaKelas(pencatat, kelas.anggota, scope, null);
    return;
  }
  const dalam = pencatat.scopeBaru("blok", scope);
  const letakNama = {
    baris: kelas.namaBaris ?? kelas.baris,
    kolom: kelas.namaKolom ?? kelas.kolom,
  };
  const info = pencatat.daftar(dalam, kelas.nama, "kelas", kelas, letakNama, 0);
  pencatat.catatNilai([info]);
  if (kelas.turunan) telusuriEkspresi(pencatat, kelas.turunan, dalam);
  if (info) info.urutan = pencatat.nomorUrut();
  telusuriAnggotaKelas(pencatat, kelas.anggota, dalam, info);
}

/** `kelas` is the declaration of the class's name, if it has one. */
export function telusuriAnggotaKelas(
  pencatat: PencatatSimbol,
  daftar: readonly AnggotaKelas[],
  scope: Scope,
  kelas: InfoDeklarasi | null,
): void {
  if (kelas) pencatat.kelasTerbuka.add(kelas);
  for (const anggota of daftar) {
    if (anggota.jenis === "galat") continue;
    if (anggota.jenis === "blokStatis") {
      pencatat.telusuriDaftar(anggota.badan, pencatat.scopeBaru("fungsi", scope), anggota);
      continue;
    }
    if (anggota.jenisKunci === "terhitung") telusuriEkspresi(pencatat, anggota.kunci, scope);
    if (anggota.jenis !== "field") {
      telusuriFungsi(pencatat, anggota.nilai, scope);
    } else if (anggota.nilai) {
      telusuriEkspresi(pencatat, anggota.nilai, pencatat.scopeBaru("fungsi", scope));
    }
  }
  if (kelas) pencatat.kelasTerbuka.delete(kelas);
}
