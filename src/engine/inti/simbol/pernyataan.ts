// The walk of statements: which scopes they open, what they declare, and in which order their parts
// are reached. That order gives the order numbers by which a use before its declaration is found.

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
  Program,
  Untuk,
  UntukDalam,
  UntukDari,
} from "../simpul.ts";
import { PenelusurEkspresi } from "./ekspresi.ts";
import type { NamaPola } from "./pola.ts";
import {
  type InfoDeklarasi,
  type InfoLabel,
  KesalahanSimbol,
  type KomponenTerimpor,
  type Scope,
  type TabelSimbol,
} from "./tabel.ts";

/** A closing token, as declarations carry it. */
interface Penutup {
  akhirBaris: number;
  akhirKolom: number;
}

export class PenelusurPernyataan extends PenelusurEkspresi {
  /** Editor mode: the labels around the statement being walked, innermost last. */
  private readonly label: InfoLabel[] = [];

  bangun(program: Program, komponen: readonly KomponenTerimpor[]): TabelSimbol {
    const { scopeGlobal } = this.tabel;
    for (const { nama, path, baris, kolom = 1 } of komponen) {
      const letak = { baris, kolom };
      const info = this.daftar(scopeGlobal, nama, "komponen", letak, letak);
      if (info && path !== undefined) info.path = path;
    }
    this.telusuriDaftar(program.badan, scopeGlobal);
    this.tinjauKemunculan();
    return this.tabel;
  }

  protected override telusuriDaftar(daftar: Pernyataan[], scope: Scope, awal?: Posisi): void {
    if (this.kemunculan) this.catatRentang(scope, daftar, awal);
    this.hoistFungsi(daftar, scope);
    for (const pernyataan of daftar) this.telusuriStatement(pernyataan, scope);
  }

  private catatRentang(scope: Scope, daftar: object, awal?: Posisi): void {
    const rentang = rentangBlok(daftar);
    if (!rentang) return;
    const { baris, kolom } = awal ?? rentang.awal;
    scope.rentang = { awal: { baris, kolom }, akhir: rentang.akhir };
  }

  /** Declares the functions of a list ahead of its walk, so that they can be called from above. */
  private hoistFungsi(daftar: Pernyataan[], scope: Scope): void {
    for (const node of daftar) {
      if (node.tipe === "DeklarasiFungsi") {
        const info = this.daftar(scope, node.nama, "fungsi", node, letakNama(node));
        if (info && this.kemunculan) {
          info.asinkron = node.asinkron === true;
          info.parameter = node.parameter;
        }
      } else if (this.kemunculan && node.tipe === "Galat" && node.deklarasi?.jenis === "fungsi") {
        const { deklarasi } = node;
        const info = this.daftar(scope, deklarasi.nama, "fungsi", deklarasi, deklarasi);
        if (info) info.rusak = true;
      }
    }
  }

  private telusuriStatement(node: Pernyataan, scope: Scope): void {
    switch (node.tipe) {
      case "Deklarasi":
        this.telusuriDeklarasi(node, scope);
        return;
      case "DeklarasiPola": {
        this.telusuriEkspresi(node.nilai, scope);
        const info = this.ikatPola(node.pola, scope, jenisIkatan(node), node);
        this.berlakuSetelah(node, info);
        return;
      }
      case "DeklarasiKelas":
        this.telusuriKelas(node, scope);
        return;
      case "DeklarasiFungsi":
        this.telusuriDeklarasiFungsi(node, scope);
        return;
      case "Jika":
        this.telusuriJika(node, scope);
        return;
      case "Kembalikan":
        if (node.nilai) this.telusuriEkspresi(node.nilai, scope);
        return;
      case "Lempar":
        this.telusuriEkspresi(node.nilai, scope);
        return;
      case "Coba":
        this.telusuriCoba(node, scope);
        return;
      case "Untuk":
        this.telusuriUntuk(node, scope);
        return;
      case "UntukDari":
      case "UntukDalam":
        this.telusuriUntukIterasi(node, scope);
        return;
      case "Selama":
        this.telusuriEkspresi(node.kondisi, scope);
        this.telusuriDaftar(node.badan, this.scopeBaru("selama", scope));
        return;
      case "LakukanSelama":
        this.telusuriDaftar(node.badan, this.scopeBaru("selama", scope));
        this.telusuriEkspresi(node.kondisi, scope);
        return;
      case "Pilih":
        this.telusuriPilih(node, scope);
        return;
      case "Berlabel":
        this.telusuriBerlabel(node, scope);
        return;
      case "Berhenti":
      case "Lanjut":
        this.telusuriKontrolLoop(node, scope);
        return;
      case "AssignmentPola":
        this.telusuriEkspresi(node.nilai, scope);
        this.telusuriPolaPenugasan(node.pola, scope);
        return;
      case "Assignment":
      case "AssignmentGabungan":
        this.tugaskan(node.target, scope);
        this.telusuriEkspresi(node.nilai, scope);
        return;
      case "Pembaruan":
        this.tugaskan(node.target, scope);
        return;
      case "EkspresiStatement":
        this.telusuriEkspresi(node.ekspresi, scope);
        return;
      case "Galat":
        if (this.kemunculan) this.selamatkan(node, scope);
        return;
      case "Awakutu":
        return;
    }
  }

  private telusuriDeklarasi(node: Deklarasi, scope: Scope): void {
    this.telusuriEkspresi(node.nilai, scope);
    const jenis = jenisIkatan(node);
    const info = this.daftar(scope, node.nama, jenis, node, letakNama(node), this.nomorUrut());
    if (!info) return;
    if (jenis === "tetap") info.nilaiAwal = node.nilai;
    if (!this.kemunculan) return;
    info.nodeNilai = node.nilai;
    info.mulaiBerlaku = setelah(node);
  }

  private telusuriKelas(node: DeklarasiKelas, scope: Scope): void {
    if (node.turunan) this.telusuriEkspresi(node.turunan, scope);
    const info = this.daftar(scope, node.nama, "kelas", node, letakNama(node), this.nomorUrut());
    if (info) this.berlakuSetelah(node, [info]);
    this.telusuriAnggotaKelas(node.anggota, scope, info);
  }

  private telusuriDeklarasiFungsi(node: DeklarasiFungsi, scope: Scope): void {
    const dalam = this.scopeBaru("fungsi", scope, node.asinkron);
    this.daftarkanParameter(node, dalam);
    this.telusuriDaftar(node.badan, dalam, node);
  }

  private telusuriJika(node: Jika, scope: Scope): void {
    let cabang = node.cabangLain;
    this.telusuriEkspresi(node.kondisi, scope);
    this.telusuriDaftar(node.badanJika, this.scopeBaru("blok", scope));
    while (cabang?.tipe === "Jika") {
      this.telusuriEkspresi(cabang.kondisi, scope);
      this.telusuriDaftar(cabang.badanJika, this.scopeBaru("blok", scope));
      cabang = cabang.cabangLain;
    }
    if (cabang) this.telusuriDaftar(cabang.badan, this.scopeBaru("blok", scope));
  }

  private telusuriCoba({ badan, tangkap, akhirnya }: Coba, scope: Scope): void {
    this.telusuriDaftar(badan, this.scopeBaru("blok", scope));
    if (tangkap) {
      const dalam = this.scopeBaru("blok", scope);
      const { parameter, pola } = tangkap;
      if (parameter) this.daftar(dalam, parameter.nama, "parameter", parameter, parameter);
      if (pola) this.ikatPola(pola, dalam, "parameter", tangkap);
      this.telusuriDaftar(tangkap.badan, dalam, tangkap);
    }
    if (akhirnya) this.telusuriDaftar(akhirnya.badan, this.scopeBaru("blok", scope));
  }

  private telusuriUntuk(node: Untuk, scope: Scope): void {
    const { inisialisasi, langkah } = node;
    const kepala = this.scopeBaru("untuk", scope);
    if (this.kemunculan) this.catatRentang(kepala, node.badan, node);

    this.telusuriEkspresi(inisialisasi.nilai, kepala);
    if (inisialisasi.tipe === "DeklarasiPola") {
      const info = this.ikatPola(inisialisasi.pola, kepala, "penghitung-untuk", inisialisasi);
      this.berlakuSetelah(inisialisasi, info);
    } else {
      const letak = letakNama(inisialisasi);
      const info = this.daftar(
        kepala,
        inisialisasi.nama,
        "penghitung-untuk",
        inisialisasi,
        letak,
        this.nomorUrut(),
      );
      if (info) this.berlakuSetelah(inisialisasi, [info]);
    }

    this.telusuriEkspresi(node.kondisi, kepala);
    const sebelumLangkah = this.kemunculan?.length ?? 0;
    this.telusuriEkspresi(langkah.nilai, kepala);
    const letak = letakNama(langkah);
    const ditulis = this.jangkauan.rujuk(langkah.nama, kepala)?.info ?? null;
    this.tabel.rujukanLangkahUntuk.set(langkah, {
      nama: langkah.nama,
      ...letak,
      scopeReferensi: kepala,
    });
    if (this.kemunculan) {
      // `i++` and `i += 1` read the name first, as an expression; `i = …` has not met it yet.
      const pertama = this.kemunculan[sebelumLangkah];
      if (pertama?.baris === letak.baris && pertama.kolom === letak.kolom) {
        pertama.peran = "tulis";
      } else {
        this.kemunculan.push({
          nama: langkah.nama,
          ...letak,
          peran: "tulis",
          info: ditulis,
          scope: kepala,
        });
      }
    }
    if (ditulis) this.tolakTargetTetap(ditulis, letak);
    this.telusuriDaftar(node.badan, this.scopeBaru("blok", kepala));
  }

  private telusuriUntukIterasi(node: UntukDari | UntukDalam, scope: Scope): void {
    const kepala = this.scopeBaru("untuk", scope);
    if (this.kemunculan) this.catatRentang(kepala, node.badan, node);
    const jenis = jenisIkatan(node);
    let semua: InfoDeklarasi[];
    if (node.pola) {
      const nama: NamaPola = new Map();
      this.daftarNamaPola(node.pola, kepala, jenis, node, nama);
      this.telusuriEkspresi(node.sumber, kepala);
      this.telusuriIsiPola(node.pola, kepala, nama);
      semua = [...nama.values()];
    } else {
      const info = this.daftar(kepala, node.nama ?? "", jenis, node, letakNama(node), 0);
      this.telusuriEkspresi(node.sumber, kepala);
      if (info) info.urutan = this.nomorUrut();
      semua = info ? [info] : [];
    }
    const rentang = this.kemunculan && rentangBlok(node.badan);
    if (rentang) for (const info of semua) info.mulaiBerlaku = rentang.awal;
    this.telusuriDaftar(node.badan, this.scopeBaru("blok", kepala));
  }

  /** All clauses share one scope. */
  private telusuriPilih(node: Pilih, scope: Scope): void {
    this.telusuriEkspresi(node.diskriminan, scope);
    const dalam = this.scopeBaru("pilih", scope);
    if (this.kemunculan) this.catatRentang(dalam, node.klausa);
    for (const klausa of node.klausa) this.hoistFungsi(klausa.badan, dalam);
    for (const klausa of node.klausa) {
      if (klausa.jenis === "kasus") this.telusuriEkspresi(klausa.nilai, dalam);
      for (const pernyataan of klausa.badan) this.telusuriStatement(pernyataan, dalam);
    }
  }

  private telusuriBerlabel(node: Berlabel, scope: Scope): void {
    if (!this.kemunculan) {
      this.telusuriStatement(node.pernyataan, scope);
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
    this.catatKemunculan(node.label, letak, "deklarasi", info);
    this.label.push(info);
    this.telusuriStatement(node.pernyataan, scope);
    this.label.pop();
  }

  private telusuriKontrolLoop(node: Berhenti | Lanjut, scope: Scope): void {
    if (this.kemunculan && node.label !== undefined) {
      const letak = { baris: node.labelBaris ?? node.baris, kolom: node.labelKolom ?? node.kolom };
      const info = this.label.findLast(({ nama }) => nama === node.label) ?? null;
      this.catatKemunculan(node.label, letak, "rujukan", info);
    }
    const berhenti = node.tipe === "Berhenti";
    if (dalamLoop(scope, berhenti)) return;
    const pesan = berhenti
      ? `"berhenti" hanya boleh dipakai di dalam loop 'untuk', 'selama' atau 'lakukan' (atau di dalam 'pilih') (dan tidak bisa menembus batas fungsi).`
      : `"lanjut" hanya boleh dipakai di dalam loop 'untuk', 'selama' atau 'lakukan' (dan tidak bisa menembus batas fungsi).`;
    this.lapor(new KesalahanSimbol(pesan, node.baris, node.kolom));
  }

  /** Declares what a failed statement would have declared, so that its later uses are known. */
  private selamatkan(
    { deklarasi, deklarasiPola, akhirBaris, akhirKolom }: Galat,
    scope: Scope,
  ): void {
    const semua: InfoDeklarasi[] = [];
    if (deklarasi && deklarasi.jenis !== "fungsi") {
      const { nama, jenis } = deklarasi;
      const info = this.daftar(scope, nama, jenis, deklarasi, deklarasi, this.nomorUrut());
      if (info) semua.push(info);
    } else if (deklarasiPola) {
      const nama: NamaPola = new Map();
      const { pola, kind } = deklarasiPola;
      this.daftarNamaPola(pola, scope, kind, deklarasiPola, nama);
      for (const info of nama.values()) {
        info.urutan = this.nomorUrut();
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
  private berlakuSetelah(penutup: Penutup, semua: readonly InfoDeklarasi[]): void {
    if (!this.kemunculan) return;
    for (const info of semua) info.mulaiBerlaku = setelah(penutup);
  }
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
