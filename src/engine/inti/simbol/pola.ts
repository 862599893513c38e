// Parameters and patterns: what they declare, and in which order their parts take effect. All names of
// a pattern or parameter list are declared before any default value is walked, but each gets its
// order number only after the defaults in front of it; so a default that reads a later name has the
// lower number and is found to come too early.

import type { DaftarParameter, Ekspresi, Pola, PolaNama, Posisi, TargetPola } from "../simpul.ts";
import type { PencatatSimbol } from "./pencatat.ts";
import type { InfoDeklarasi, JenisDeklarasi, Scope } from "./tabel.ts";

/** The declarations made by the names of one pattern, in the order of registration. */
export type NamaPola = Map<PolaNama, InfoDeklarasi>;

export function daftarkanParameter(
  pencatat: PencatatSimbol,
  fungsi: DaftarParameter & Posisi,
  scope: Scope,
): void {
  const { parameter, posisiParameter, nilaiAwal, polaParameter } = fungsi;
  const berurutan = nilaiAwal !== undefined || polaParameter !== undefined;
  const polos = parameter.map((nama, i) =>
    polaParameter?.[i]
      ? null
      : pencatat.daftar(
          scope,
          nama,
          "parameter",
          fungsi,
          posisiParameter[i] ?? fungsi,
          berurutan ? 0 : undefined,
        ),
  );
  if (!berurutan) return;
  const namaPola: NamaPola = new Map();
  for (const pola of polaParameter ?? []) {
    if (pola) daftarNamaPola(pencatat, pola, scope, "parameter", fungsi, namaPola);
  }
  pencatat.catatNilai([...polos, ...namaPola.values()]);
  for (const [i, info] of polos.entries()) {
    urus(pencatat, polaParameter?.[i] ?? null, nilaiAwal?.[i] ?? null, scope, namaPola);
    if (info) info.urutan = pencatat.nomorUrut();
  }
  scope.akhirParameter = pencatat.nomorUrut();
}

/**
 * Declares the names of a pattern and walks its defaults and computed keys. The value was walked after the
 * order number `sebelumNilai`.
 */
export function ikatPola(
  pencatat: PencatatSimbol,
  pola: Pola,
  scope: Scope,
  jenis: JenisDeklarasi,
  di: Posisi,
  sebelumNilai = pencatat.urutanTerakhir,
): InfoDeklarasi[] {
  const nama: NamaPola = new Map();
  daftarNamaPola(pencatat, pola, scope, jenis, di, nama);
  pencatat.catatNilai(nama.values(), sebelumNilai);
  telusuriIsiPola(pencatat, pola, scope, nama);
  return [...nama.values()];
}

export function daftarNamaPola(
  pencatat: PencatatSimbol,
  pola: TargetPola,
  scope: Scope,
  jenis: JenisDeklarasi,
  di: Posisi,
  hasil: NamaPola,
  singkat = false,
): void {
  switch (pola.tipe) {
    case "PolaNama": {
      const info = pencatat.daftar(scope, pola.nama, jenis, di, pola, 0);
      if (info) hasil.set(pola, info);
      const terakhir = singkat ? pencatat.kemunculan?.at(-1) : undefined;
      if (terakhir?.baris === pola.baris && terakhir.kolom === pola.kolom) {
        terakhir.singkat = true;
      }
      return;
    }
    case "PolaObjek":
      for (const { jenis: bentuk, target } of pola.properti) {
        daftarNamaPola(pencatat, target, scope, jenis, di, hasil, bentuk === "singkat");
      }
      break;
    case "PolaLarik":
      for (const elemen of pola.elemen) {
        if (elemen) daftarNamaPola(pencatat, elemen.target, scope, jenis, di, hasil);
      }
      break;
    default:
      return;
  }
  if (pola.sisa) daftarNamaPola(pencatat, pola.sisa, scope, jenis, di, hasil);
}

/** Walks what a pattern computes and numbers its names, from left to right. */
export function telusuriIsiPola(
  pencatat: PencatatSimbol,
  pola: TargetPola,
  scope: Scope,
  nama: NamaPola,
): void {
  switch (pola.tipe) {
    case "PolaNama": {
      const info = nama.get(pola);
      if (info) info.urutan = pencatat.nomorUrut();
      return;
    }
    case "PolaObjek":
      for (const properti of pola.properti) {
        if (properti.jenis === "terhitung") pencatat.telusuriEkspresi(properti.kunci, scope);
        urus(pencatat, properti.target, properti.nilaiAwal, scope, nama);
      }
      break;
    case "PolaLarik":
      for (const elemen of pola.elemen) {
        if (elemen) urus(pencatat, elemen.target, elemen.nilaiAwal, scope, nama);
      }
      break;
    default:
      return;
  }
  if (pola.sisa) telusuriIsiPola(pencatat, pola.sisa, scope, nama);
}

/** The pattern of an assignment, whose targets exist already. */
export function telusuriPolaPenugasan(pencatat: PencatatSimbol, pola: Pola, scope: Scope): void {
  if (pola.tipe === "PolaObjek") {
    for (const properti of pola.properti) {
      if (properti.jenis === "terhitung") pencatat.telusuriEkspresi(properti.kunci, scope);
      tugaskan(pencatat, properti.target, scope, properti.jenis === "singkat");
      if (properti.nilaiAwal) pencatat.telusuriEkspresi(properti.nilaiAwal, scope);
    }
  } else {
    for (const elemen of pola.elemen) {
      if (!elemen) continue;
      tugaskan(pencatat, elemen.target, scope);
      if (elemen.nilaiAwal) pencatat.telusuriEkspresi(elemen.nilaiAwal, scope);
    }
  }
  if (pola.sisa) tugaskan(pencatat, pola.sisa, scope);
}

/** Walks the target of an assignment, marks it written and refuses what cannot be assigned. */
export function tugaskan(
  pencatat: PencatatSimbol,
  target: TargetPola,
  scope: Scope,
  singkat = false,
): void {
  switch (target.tipe) {
    case "PolaObjek":
    case "PolaLarik":
      telusuriPolaPenugasan(pencatat, target, scope);
      return;
    case "Identifier": {
      const kemunculan = pencatat.rujuk(target, scope);
      if (kemunculan) {
        kemunculan.peran = "tulis";
        if (singkat) kemunculan.singkat = true;
      }
      pencatat.validasiTargetAssignment(target);
      return;
    }
    case "AksesAnggota":
    case "AksesIndeks":
      pencatat.telusuriEkspresi(target, scope);
      return;
    case "PolaNama":
      return;
  }
}

function urus(
  pencatat: PencatatSimbol,
  target: TargetPola | null,
  nilaiAwal: Ekspresi | null,
  scope: Scope,
  nama: NamaPola,
): void {
  if (nilaiAwal) pencatat.telusuriEkspresi(nilaiAwal, scope);
  if (target) telusuriIsiPola(pencatat, target, scope, nama);
}
