// The walk of statements: which scopes they open, what they declare, and in which order their parts
// are reached. That order gives the order numbers by which a use before its declaration is found.

import type { Bertahap } from "../../util/bertahap.ts";
import { rentangBlok } from "../parser/rentang.ts";
import type {
  Berhenti,
  Berlabel,
  Coba,
  Deklarasi,
  DeklarasiFungsi,
  DeklarasiKelas,
  DeklarasiPola,
  Galat,
  Jika,
  Lanjut,
  Pernyataan,
  Pilih,
  Posisi,
  Untuk,
  UntukDalam,
  UntukDari,
} from "../simpul.ts";
import { telusuriAnggotaKelas, telusuriEkspresi } from "./ekspresi.ts";
import type { PencatatSimbol } from "./pencatat.ts";
import {
  daftarkanParameter,
  daftarNamaPola,
  ikatPola,
  type NamaPola,
  telusuriIsiPola,
  telusuriPolaPenugasan,
  tugaskan,
} from "./pola.ts";
import { type InfoDeklarasi, type InfoLabel, KesalahanSimbol, type Scope } from "./tabel.ts";

/** A closing token, as declarations carry it. */
interface Penutup {
  akhirBaris: number;
  akhirKolom: number;
}

export function telusuriDaftar(
  pencatat: PencatatSimbol,
  daftar: Pernyataan[],
  scope: Scope,
  awal?: Posisi,
): void {
  mulaiDaftar(pencatat, daftar, scope, awal);
  for (const pernyataan of daftar) telusuriStatement(pencatat, pernyataan, scope);
}

/** One statement a step. */
export function* telusuriDaftarBertahap(
  pencatat: PencatatSimbol,
  daftar: Pernyataan[],
  scope: Scope,
): Bertahap<void> {
  mulaiDaftar(pencatat, daftar, scope);
  for (const pernyataan of daftar) {
    telusuriStatement(pencatat, pernyataan, scope);
    yield;
  }
}

function mulaiDaftar(
  pencatat: PencatatSimbol,
  daftar: Pernyataan[],
  scope: Scope,
  awal?: Posisi,
): void {
  if (pencatat.kemunculan) catatRentang(scope, daftar, awal);
  hoistFungsi(pencatat, daftar, scope);
}

function catatRentang(scope: Scope, daftar: object, awal?: Posisi): void {
  const rentang = rentangBlok(daftar);
  if (!rentang) return;
  const { baris, kolom } = awal ?? rentang.awal;
  scope.rentang = { awal: { baris, kolom }, akhir: rentang.akhir };
}

/** Declares the functions of a list ahead of its walk, so that they can be called from above. */
function hoistFungsi(pencatat: PencatatSimbol, daftar: Pernyataan[], scope: Scope): void {
  for (const node of daftar) {
    if (node.tipe === "DeklarasiFungsi") {
      const info = pencatat.daftar(scope, node.nama, "fungsi", node, letakNama(node));
      if (info && pencatat.kemunculan) {
        info.asinkron = node.asinkron === true;
        info.parameter = node.parameter;
      }
    } else if (pencatat.kemunculan && node.tipe === "Galat" && node.deklarasi?.jenis === "fungsi") {
      const { deklarasi } = node;
      const info = pencatat.daftar(scope, deklarasi.nama, "fungsi", deklarasi, deklarasi);
      if (info) info.rusak = true;
    }
  }
}

function telusuriStatement(pencatat: PencatatSimbol, node: Pernyataan, scope: Scope): void {
  switch (node.tipe) {
    case "Deklarasi":
      telusuriDeklarasi(pencatat, node, scope);
      return;
    case "DeklarasiPola": {
      const sebelum = pencatat.urutanTerakhir;
      telusuriEkspresi(pencatat, node.nilai, scope);
      const info = ikatPola(pencatat, node.pola, scope, jenisIkatan(node), node, sebelum);
      berlakuSetelah(pencatat, node, info);
      return;
    }
    case "DeklarasiKelas":
      telusuriKelas(pencatat, node, scope);
      return;
    case "DeklarasiFungsi":
      telusuriDeklarasiFungsi(pencatat, node, scope);
      return;
    case "Jika":
      telusuriJika(pencatat, node, scope);
      return;
    case "Kembalikan":
      if (node.nilai) telusuriEkspresi(pencatat, node.nilai, scope);
      return;
    case "Lempar":
      telusuriEkspresi(pencatat, node.nilai, scope);
      return;
    case "Coba":
      telusuriCoba(pencatat, node, scope);
      return;
    case "Untuk":
      telusuriUntuk(pencatat, node, scope);
      return;
    case "UntukDari":
    case "UntukDalam":
      telusuriUntukIterasi(pencatat, node, scope);
      return;
    case "Selama":
      telusuriEkspresi(pencatat, node.kondisi, scope);
      telusuriDaftar(pencatat, node.badan, pencatat.scopeBaru("selama", scope));
      return;
    case "LakukanSelama":
      telusuriDaftar(pencatat, node.badan, pencatat.scopeBaru("selama", scope));
      telusuriEkspresi(pencatat, node.kondisi, scope);
      return;
    case "Pilih":
      telusuriPilih(pencatat, node, scope);
      return;
    case "Berlabel":
      telusuriBerlabel(pencatat, node, scope);
      return;
    case "Berhenti":
    case "Lanjut":
      telusuriKontrolLoop(pencatat, node, scope);
      return;
    case "AssignmentPola":
      telusuriEkspresi(pencatat, node.nilai, scope);
      telusuriPolaPenugasan(pencatat, node.pola, scope);
      return;
    case "Assignment":
    case "AssignmentGabungan":
      tugaskan(pencatat, node.target, scope);
      telusuriEkspresi(pencatat, node.nilai, scope);
      return;
    case "Pembaruan":
      tugaskan(pencatat, node.target, scope);
      return;
    case "EkspresiStatement":
      telusuriEkspresi(pencatat, node.ekspresi, scope);
      return;
    case "Galat":
      if (pencatat.kemunculan) selamatkan(pencatat, node, scope);
      return;
    case "Awakutu":
      return;
  }
}

function telusuriDeklarasi(pencatat: PencatatSimbol, node: Deklarasi, scope: Scope): void {
  const sebelum = pencatat.urutanTerakhir;
  telusuriEkspresi(pencatat, node.nilai, scope);
  const jenis = jenisIkatan(node);
  const info = pencatat.daftar(
    scope,
    node.nama,
    jenis,
    node,
    letakNama(node),
    pencatat.nomorUrut(),
  );
  if (!info) return;
  pencatat.catatNilai([info], sebelum);
  if (jenis === "tetap") info.nilaiAwal = node.nilai;
  info.nodeNilai = node.nilai;
  if (pencatat.kemunculan) info.mulaiBerlaku = setelah(node);
}

function telusuriKelas(pencatat: PencatatSimbol, node: DeklarasiKelas, scope: Scope): void {
  const sebelum = pencatat.urutanTerakhir;
  if (node.turunan) telusuriEkspresi(pencatat, node.turunan, scope);
  const info = pencatat.daftar(
    scope,
    node.nama,
    "kelas",
    node,
    letakNama(node),
    pencatat.nomorUrut(),
  );
  pencatat.catatNilai([info], sebelum);
  if (info) berlakuSetelah(pencatat, node, [info]);
  telusuriAnggotaKelas(pencatat, node.anggota, scope, info);
}

function telusuriDeklarasiFungsi(
  pencatat: PencatatSimbol,
  node: DeklarasiFungsi,
  scope: Scope,
): void {
  const dalam = pencatat.scopeBaru("fungsi", scope, node.asinkron);
  daftarkanParameter(pencatat, node, dalam);
  telusuriDaftar(pencatat, node.badan, dalam, node);
}

function telusuriJika(pencatat: PencatatSimbol, node: Jika, scope: Scope): void {
  let cabang = node.cabangLain;
  telusuriEkspresi(pencatat, node.kondisi, scope);
  telusuriDaftar(pencatat, node.badanJika, pencatat.scopeBaru("blok", scope));
  while (cabang?.tipe === "Jika") {
    telusuriEkspresi(pencatat, cabang.kondisi, scope);
    telusuriDaftar(pencatat, cabang.badanJika, pencatat.scopeBaru("blok", scope));
    cabang = cabang.cabangLain;
  }
  if (cabang) telusuriDaftar(pencatat, cabang.badan, pencatat.scopeBaru("blok", scope));
}

function telusuriCoba(
  pencatat: PencatatSimbol,
  { badan, tangkap, akhirnya }: Coba,
  scope: Scope,
): void {
  telusuriDaftar(pencatat, badan, pencatat.scopeBaru("blok", scope));
  if (tangkap) {
    const dalam = pencatat.scopeBaru("blok", scope);
    const { parameter, pola } = tangkap;
    if (parameter) pencatat.daftar(dalam, parameter.nama, "parameter", parameter, parameter);
    if (pola) ikatPola(pencatat, pola, dalam, "parameter", tangkap);
    telusuriDaftar(pencatat, tangkap.badan, dalam, tangkap);
  }
  if (akhirnya) telusuriDaftar(pencatat, akhirnya.badan, pencatat.scopeBaru("blok", scope));
}

function telusuriUntuk(pencatat: PencatatSimbol, node: Untuk, scope: Scope): void {
  const { inisialisasi, langkah } = node;
  const kepala = pencatat.scopeBaru("untuk", scope);
  if (pencatat.kemunculan) catatRentang(kepala, node.badan, node);

  const sebelum = pencatat.urutanTerakhir;
  telusuriEkspresi(pencatat, inisialisasi.nilai, kepala);
  if (inisialisasi.tipe === "DeklarasiPola") {
    const { pola } = inisialisasi;
    const info = ikatPola(pencatat, pola, kepala, "penghitung-untuk", inisialisasi, sebelum);
    berlakuSetelah(pencatat, inisialisasi, info);
  } else {
    const letak = letakNama(inisialisasi);
    const info = pencatat.daftar(
      kepala,
      inisialisasi.nama,
      "penghitung-untuk",
      inisialisasi,
      letak,
      pencatat.nomorUrut(),
    );
    pencatat.catatNilai([info], sebelum);
    if (info) berlakuSetelah(pencatat, inisialisasi, [info]);
  }

  telusuriEkspresi(pencatat, node.kondisi, kepala);
  const sebelumLangkah = pencatat.kemunculan?.length ?? 0;
  telusuriEkspresi(pencatat, langkah.nilai, kepala);
  const letak = letakNama(langkah);
  const ditulis = pencatat.jangkauan.rujuk(langkah.nama, kepala);
  pencatat.tabel.rujukanLangkahUntuk.set(langkah, {
    nama: langkah.nama,
    ...letak,
    scopeReferensi: kepala,
  });
  if (pencatat.kemunculan) {
    // `i++` and `i += 1` read the name first, as an expression; `i = …` has not met it yet.
    const pertama = pencatat.kemunculan[sebelumLangkah];
    if (pertama?.baris === letak.baris && pertama.kolom === letak.kolom) {
      pertama.peran = "tulis";
    } else {
      pencatat.kemunculan.push({
        nama: langkah.nama,
        ...letak,
        peran: "tulis",
        info: ditulis?.info ?? null,
        scope: kepala,
      });
    }
  }
  if (ditulis) pencatat.tolakTargetTetap(ditulis, letak);
  telusuriDaftar(pencatat, node.badan, pencatat.scopeBaru("blok", kepala));
}

function telusuriUntukIterasi(
  pencatat: PencatatSimbol,
  node: UntukDari | UntukDalam,
  scope: Scope,
): void {
  const kepala = pencatat.scopeBaru("untuk", scope);
  if (pencatat.kemunculan) catatRentang(kepala, node.badan, node);
  const jenis = jenisIkatan(node);
  let semua: InfoDeklarasi[];
  if (node.pola) {
    const nama: NamaPola = new Map();
    daftarNamaPola(pencatat, node.pola, kepala, jenis, node, nama);
    pencatat.catatNilai(nama.values());
    telusuriEkspresi(pencatat, node.sumber, kepala);
    telusuriIsiPola(pencatat, node.pola, kepala, nama);
    semua = [...nama.values()];
  } else {
    const info = pencatat.daftar(kepala, node.nama ?? "", jenis, node, letakNama(node), 0);
    pencatat.catatNilai([info]);
    telusuriEkspresi(pencatat, node.sumber, kepala);
    if (info) info.urutan = pencatat.nomorUrut();
    semua = info ? [info] : [];
  }
  const rentang = pencatat.kemunculan && rentangBlok(node.badan);
  if (rentang) for (const info of semua) info.mulaiBerlaku = rentang.awal;
  telusuriDaftar(pencatat, node.badan, pencatat.scopeBaru("blok", kepala));
}

/** All clauses share one scope. */
function telusuriPilih(pencatat: PencatatSimbol, node: Pilih, scope: Scope): void {
  telusuriEkspresi(pencatat, node.diskriminan, scope);
  const dalam = pencatat.scopeBaru("pilih", scope);
  if (pencatat.kemunculan) catatRentang(dalam, node.klausa);
  for (const klausa of node.klausa) hoistFungsi(pencatat, klausa.badan, dalam);
  for (const klausa of node.klausa) {
    if (klausa.jenis === "kasus") telusuriEkspresi(pencatat, klausa.nilai, dalam);
    for (const pernyataan of klausa.badan) telusuriStatement(pencatat, pernyataan, dalam);
  }
}

function telusuriBerlabel(pencatat: PencatatSimbol, node: Berlabel, scope: Scope): void {
  if (!pencatat.kemunculan) {
    telusuriStatement(pencatat, node.pernyataan, scope);
    return;
  }
  const letak = { baris: node.labelBaris, kolom: node.labelKolom };
  const info: InfoLabel = {
    jenis: "label",
    nama: node.label,
    baris: node.baris,
    kolom: node.kolom,
    namaBaris: letak.baris,
    namaKolom: letak.kolom,
    urutan: undefined,
    tingkat: 0,
  };
  pencatat.catatKemunculan(node.label, letak, "deklarasi", info);
  pencatat.label.push(info);
  telusuriStatement(pencatat, node.pernyataan, scope);
  pencatat.label.pop();
}

function telusuriKontrolLoop(
  pencatat: PencatatSimbol,
  node: Berhenti | Lanjut,
  scope: Scope,
): void {
  if (pencatat.kemunculan && node.label !== undefined) {
    const letak = { baris: node.labelBaris ?? node.baris, kolom: node.labelKolom ?? node.kolom };
    const info = pencatat.label.findLast(({ nama }) => nama === node.label) ?? null;
    pencatat.catatKemunculan(node.label, letak, "rujukan", info);
  }
  const berhenti = node.tipe === "Berhenti";
  if (dalamLoop(scope, berhenti)) return;
  const pesan = berhenti
    ? `"berhenti" hanya boleh dipakai di dalam loop 'untuk', 'selama' atau 'lakukan' (atau di dalam 'pilih') (dan tidak bisa menembus batas fungsi).`
    : `"lanjut" hanya boleh dipakai di dalam loop 'untuk', 'selama' atau 'lakukan' (dan tidak bisa menembus batas fungsi).`;
  pencatat.lapor(new KesalahanSimbol(pesan, node.baris, node.kolom));
}

/** Declares what a failed statement would have declared, so that its later uses are known. */
function selamatkan(
  pencatat: PencatatSimbol,
  { deklarasi, deklarasiPola, akhirBaris, akhirKolom }: Galat,
  scope: Scope,
): void {
  const semua: InfoDeklarasi[] = [];
  if (deklarasi && deklarasi.jenis !== "fungsi") {
    const { nama, jenis } = deklarasi;
    const info = pencatat.daftar(scope, nama, jenis, deklarasi, deklarasi, pencatat.nomorUrut());
    if (info) semua.push(info);
  } else if (deklarasiPola) {
    const nama: NamaPola = new Map();
    const { pola, kind } = deklarasiPola;
    daftarNamaPola(pencatat, pola, scope, kind, deklarasiPola, nama);
    for (const info of nama.values()) {
      info.urutan = pencatat.nomorUrut();
      semua.push(info);
    }
  }
  const akhir =
    akhirBaris === null || akhirKolom === null ? null : { baris: akhirBaris, kolom: akhirKolom };
  for (const info of semua) {
    info.rusak = true;
    info.mulaiBerlaku = akhir;
    if (!akhir) info.tidakPernahBerlaku = true;
  }
}

/** Tells the editor that the names count as declared from just after the closing token on. */
function berlakuSetelah(
  pencatat: PencatatSimbol,
  penutup: Penutup,
  semua: readonly InfoDeklarasi[],
): void {
  if (!pencatat.kemunculan) return;
  for (const info of semua) info.mulaiBerlaku = setelah(penutup);
}

function setelah({ akhirBaris, akhirKolom }: Penutup): Posisi {
  return { baris: akhirBaris, kolom: akhirKolom + 1 };
}

function jenisIkatan({
  kind,
}: Deklarasi | DeklarasiPola | UntukDari | UntukDalam): "tetap" | "ubah" {
  return kind === "const" ? "tetap" : "ubah";
}

function letakNama(node: Posisi & { namaBaris?: number; namaKolom?: number }): Posisi {
  return { baris: node.namaBaris ?? node.baris, kolom: node.namaKolom ?? node.kolom };
}

/** Whether `berhenti` or `lanjut` has a statement of its own function to act on. */
function dalamLoop(mulai: Scope, berhenti: boolean): boolean {
  for (let scope: Scope | null = mulai; scope; scope = scope.induk) {
    switch (scope.jenis) {
      case "untuk":
      case "selama":
        return true;
      case "pilih":
        if (berhenti) return true;
        break;
      case "fungsi":
        return false;
    }
  }
  return false;
}
