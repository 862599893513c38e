// Parameters and patterns: what they declare, and in which order their parts take effect. All names of
// a pattern or parameter list are declared before any default value is walked, but each gets its
// order number only after the defaults in front of it; so a default that reads a later name has the
// lower number and is found to come too early.

import type {
  DaftarParameter,
  Ekspresi,
  Pola,
  PolaNama,
  Posisi,
  Sebar,
  TargetPola,
} from "../simpul.ts";
import { PencatatSimbol } from "./pencatat.ts";
import type { InfoDeklarasi, JenisDeklarasi, Scope } from "./tabel.ts";

/** The declarations made by the names of one pattern, in the order of registration. */
export type NamaPola = Map<PolaNama, InfoDeklarasi>;

export abstract class PenelusurPola extends PencatatSimbol {
  protected abstract telusuriEkspresi(node: Ekspresi | Sebar, scope: Scope): void;

  protected daftarkanParameter(fungsi: DaftarParameter & Posisi, scope: Scope): void {
    const { parameter, posisiParameter, nilaiAwal, polaParameter } = fungsi;
    const berurutan = nilaiAwal !== undefined || polaParameter !== undefined;
    const polos = parameter.map((nama, i) =>
      polaParameter?.[i]
        ? null
        : this.daftar(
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
      if (pola) this.daftarNamaPola(pola, scope, "parameter", fungsi, namaPola);
    }
    for (const [i, info] of polos.entries()) {
      this.urus(polaParameter?.[i] ?? null, nilaiAwal?.[i] ?? null, scope, namaPola);
      if (info) info.urutan = this.nomorUrut();
    }
    scope.akhirParameter = this.nomorUrut();
  }

  /** Declares the names of a pattern and walks its defaults and computed keys. */
  protected ikatPola(pola: Pola, scope: Scope, jenis: JenisDeklarasi, di: Posisi): InfoDeklarasi[] {
    const nama: NamaPola = new Map();
    this.daftarNamaPola(pola, scope, jenis, di, nama);
    this.telusuriIsiPola(pola, scope, nama);
    return [...nama.values()];
  }

  protected daftarNamaPola(
    pola: TargetPola,
    scope: Scope,
    jenis: JenisDeklarasi,
    di: Posisi,
    hasil: NamaPola,
    singkat = false,
  ): void {
    switch (pola.tipe) {
      case "PolaNama": {
        const info = this.daftar(scope, pola.nama, jenis, di, pola, 0);
        if (info) hasil.set(pola, info);
        const terakhir = singkat ? this.kemunculan?.at(-1) : undefined;
        if (terakhir?.baris === pola.baris && terakhir.kolom === pola.kolom) {
          terakhir.singkat = true;
        }
        return;
      }
      case "PolaObjek":
        for (const { jenis: bentuk, target } of pola.properti) {
          this.daftarNamaPola(target, scope, jenis, di, hasil, bentuk === "singkat");
        }
        break;
      case "PolaLarik":
        for (const elemen of pola.elemen) {
          if (elemen) this.daftarNamaPola(elemen.target, scope, jenis, di, hasil);
        }
        break;
      default:
        return;
    }
    if (pola.sisa) this.daftarNamaPola(pola.sisa, scope, jenis, di, hasil);
  }

  /** Walks what a pattern computes and numbers its names, from left to right. */
  protected telusuriIsiPola(pola: TargetPola, scope: Scope, nama: NamaPola): void {
    switch (pola.tipe) {
      case "PolaNama": {
        const info = nama.get(pola);
        if (info) info.urutan = this.nomorUrut();
        return;
      }
      case "PolaObjek":
        for (const properti of pola.properti) {
          if (properti.jenis === "terhitung") this.telusuriEkspresi(properti.kunci, scope);
          this.urus(properti.target, properti.nilaiAwal, scope, nama);
        }
        break;
      case "PolaLarik":
        for (const elemen of pola.elemen) {
          if (elemen) this.urus(elemen.target, elemen.nilaiAwal, scope, nama);
        }
        break;
      default:
        return;
    }
    if (pola.sisa) this.telusuriIsiPola(pola.sisa, scope, nama);
  }

  /** The pattern of an assignment, whose targets exist already. */
  protected telusuriPolaPenugasan(pola: Pola, scope: Scope): void {
    if (pola.tipe === "PolaObjek") {
      for (const properti of pola.properti) {
        if (properti.jenis === "terhitung") this.telusuriEkspresi(properti.kunci, scope);
        this.tugaskan(properti.target, scope, properti.jenis === "singkat");
        if (properti.nilaiAwal) this.telusuriEkspresi(properti.nilaiAwal, scope);
      }
    } else {
      for (const elemen of pola.elemen) {
        if (!elemen) continue;
        this.tugaskan(elemen.target, scope);
        if (elemen.nilaiAwal) this.telusuriEkspresi(elemen.nilaiAwal, scope);
      }
    }
    if (pola.sisa) this.tugaskan(pola.sisa, scope);
  }

  /** Walks the target of an assignment, marks it written and refuses what cannot be assigned. */
  protected tugaskan(target: TargetPola, scope: Scope, singkat = false): void {
    switch (target.tipe) {
      case "PolaObjek":
      case "PolaLarik":
        this.telusuriPolaPenugasan(target, scope);
        return;
      case "Identifier": {
        const kemunculan = this.rujuk(target, scope);
        if (kemunculan) {
          kemunculan.peran = "tulis";
          if (singkat) kemunculan.singkat = true;
        }
        this.validasiTargetAssignment(target);
        return;
      }
      case "AksesAnggota":
      case "AksesIndeks":
        this.telusuriEkspresi(target, scope);
        return;
      case "PolaNama":
        return;
    }
  }

  private urus(
    target: TargetPola | null,
    nilaiAwal: Ekspresi | null,
    scope: Scope,
    nama: NamaPola,
  ): void {
    if (nilaiAwal) this.telusuriEkspresi(nilaiAwal, scope);
    if (target) this.telusuriIsiPola(target, scope, nama);
  }
}
