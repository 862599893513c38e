/** Tells tokens apart that only the syntax tree can: the "{" of a block or object, word or keyword. */

import { kunjungiAnak } from "../analisis/util/telusur.ts";
import { rentangBlok } from "../inti/parser.ts";
import type { AnggotaKelas, Program, Properti, Simpul } from "../inti/simpul.ts";
import type { HasilPindai } from "./pemindai.ts";

/** What a token is by its place in the syntax tree, where its own kind does not tell. */
export type PeranToken =
  | "biasa"
  /** A "{" around statements, clauses or class members. */
  | "pembuka-blok"
  /** A word that is a keyword here and a name elsewhere. */
  | "kata-kunci"
  /** The word `kasus` or `bawaan` that begins a clause. */
  | "awal-klausa"
  | "titik-dua-klausa"
  | "titik-dua-label"
  /** The first token of a method's key, which may be spelled like a keyword. */
  | "kunci-metode";

/** The role of each piece of a source. Costs one walk over its tree. */
export function kumpulkanPeran(sumber: HasilPindai, ast: Program): PeranToken[] {
  const pengumpul = new PengumpulPeran(sumber);
  const kunjungi = (simpul: Simpul): void => {
    switch (simpul.tipe) {
      // Half of all nodes are of these kinds, and nothing is inside them.
      case "Identifier":
      case "String":
      case "Angka":
        return;
    }
    pengumpul.baca(simpul);
    kunjungiAnak(simpul, kunjungi);
  };
  kunjungi(ast);
  return pengumpul.peran;
}

class PengumpulPeran {
  readonly peran: PeranToken[];
  private readonly sumber: HasilPindai;

  constructor(sumber: HasilPindai) {
    this.sumber = sumber;
    this.peran = new Array<PeranToken>(sumber.potongan.length).fill("biasa");
  }

  baca(simpul: Simpul): void {
    switch (simpul.tipe) {
      case "AksesAnggota":
      case "Panggilan":
      case "Biner":
        // Most of the other nodes: they say nothing about their tokens.
        break;
      case "Blok":
      case "Untuk":
      case "Selama":
        this.tandaiBlok(simpul.badan);
        break;
      case "Jika":
        this.tandaiBlok(simpul.badanJika);
        break;
      case "Coba":
        this.tandaiBlok(simpul.badan);
        if (simpul.tangkap) this.tandaiBlok(simpul.tangkap.badan);
        if (simpul.akhirnya) this.tandaiBlok(simpul.akhirnya.badan);
        break;
      case "UntukDari":
      case "UntukDalam":
        this.tandaiBlok(simpul.badan);
        this.tandai("kata-kunci", simpul.kataBaris, simpul.kataKolom);
        break;
      case "LakukanSelama":
        this.tandaiBlok(simpul.badan);
        this.tandai("kata-kunci", simpul.baris, simpul.kolom);
        break;
      case "Hasilkan":
        this.tandai("kata-kunci", simpul.baris, simpul.kolom);
        break;
      case "Berlabel":
        this.tandai("titik-dua-label", simpul.titikDuaBaris, simpul.titikDuaKolom);
        break;
      case "DeklarasiFungsi":
      case "FungsiEkspresi":
        if (!("badanEkspresi" in simpul)) this.tandaiBlok(simpul.badan);
        this.tandai("kata-kunci", simpul.pembangkitBaris, simpul.pembangkitKolom);
        if ("metode" in simpul) this.tandai("kunci-metode", simpul.baris, simpul.kolom);
        break;
      case "Objek":
        for (const properti of simpul.properti) this.tandaiPengubah(properti);
        break;
      case "DeklarasiKelas":
      case "KelasEkspresi":
        this.tandaiBlok(simpul.anggota);
        for (const anggota of simpul.anggota) {
          if (anggota.jenis === "blokStatis") this.tandaiBlok(anggota.badan);
          else this.tandaiPengubah(anggota);
        }
        break;
      case "Pilih":
        this.tandaiBlok(simpul.klausa);
        this.tandai("kata-kunci", simpul.baris, simpul.kolom);
        for (const klausa of simpul.klausa) {
          this.tandai("awal-klausa", klausa.baris, klausa.kolom);
          this.tandai("titik-dua-klausa", klausa.titikDuaBaris, klausa.titikDuaKolom);
        }
        break;
    }
  }

  /** The words in front of a member's key. */
  private tandaiPengubah(anggota: AnggotaKelas | Properti): void {
    if ("pembangkitBaris" in anggota) {
      this.tandai("kata-kunci", anggota.pembangkitBaris, anggota.pembangkitKolom);
    }
    if ("statisBaris" in anggota) {
      this.tandai("kata-kunci", anggota.statisBaris, anggota.statisKolom);
    }
  }

  private tandaiBlok(daftar: readonly object[]): void {
    const awal = rentangBlok(daftar)?.awal;
    if (awal) this.tandai("pembuka-blok", awal.baris, awal.kolom);
  }

  /** Does nothing for a place inside a template literal or html block, which have no pieces. */
  private tandai(peran: PeranToken, baris: number | undefined, kolom: number | undefined): void {
    if (baris === undefined || kolom === undefined) return;
    const { potongan, tokenBaris } = this.sumber;
    let bawah = tokenBaris[baris] ?? potongan.length;
    let atas = tokenBaris[baris + 1] ?? potongan.length;
    while (bawah < atas) {
      const tengah = (bawah + atas) >> 1;
      const satu = potongan[tengah];
      if (satu.baris === baris && satu.kolom < kolom) bawah = tengah + 1;
      else atas = tengah;
    }
    const satu = potongan[bawah];
    if (satu?.baris === baris && satu.kolom === kolom) this.peran[bawah] = peran;
  }
}
