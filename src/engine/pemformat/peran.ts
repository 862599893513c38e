/** Tells tokens apart that only the syntax tree can: the "{" of a block or object, word or keyword. */

import { kunjungiAnak } from "../analisis/util/telusur.ts";
import { rentangBlok } from "../inti/parser.ts";
import type { AnggotaKelas, Program, Properti, Simpul } from "../inti/simpul.ts";
import type { PeranToken, Potongan, PotonganToken } from "./pemindai.ts";

/** Gives the tokens of a source their roles in its tree, which is walked once. */
export function beriPeran(potongan: readonly Potongan[], ast: Program): void {
  const pemberi = new PemberiPeran(daftarToken(potongan));
  const kunjungi = (simpul: Simpul): void => {
    pemberi.baca(simpul);
    kunjungiAnak(simpul, kunjungi);
  };
  kunjungi(ast);
}

/** Gives the tokens of a text the roles of the same tokens in another text. */
export function salinPeran(dari: readonly Potongan[], ke: readonly Potongan[]): void {
  const asal = daftarToken(dari);
  for (const [i, satu] of daftarToken(ke).entries()) satu.peran = asal[i].peran;
}

class PemberiPeran {
  private readonly tokens: readonly PotonganToken[];

  constructor(tokens: readonly PotonganToken[]) {
    this.tokens = tokens;
  }

  baca(simpul: Simpul): void {
    switch (simpul.tipe) {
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
        this.tandaiBlok(simpul.badan);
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

  /** The body of an arrow function may begin without a "{". */
  private tandaiBlok(daftar: readonly object[]): void {
    const awal = rentangBlok(daftar)?.awal;
    const pembuka = awal && this.cari(awal.baris, awal.kolom);
    if (pembuka?.token.tipe === "LBRACE") pembuka.peran = "pembuka-blok";
  }

  private tandai(peran: PeranToken, baris: number | undefined, kolom: number | undefined): void {
    if (baris === undefined || kolom === undefined) return;
    const satu = this.cari(baris, kolom);
    if (satu) satu.peran = peran;
  }

  /** The token at a place, unless it stands inside a template literal or html block. */
  private cari(baris: number, kolom: number): PotonganToken | undefined {
    const { tokens } = this;
    let bawah = 0;
    let atas = tokens.length;
    while (bawah < atas) {
      const tengah = (bawah + atas) >> 1;
      const { token } = tokens[tengah];
      if (token.baris < baris || (token.baris === baris && token.kolom < kolom)) bawah = tengah + 1;
      else atas = tengah;
    }
    const satu = tokens[bawah];
    return satu?.token.baris === baris && satu.token.kolom === kolom ? satu : undefined;
  }
}

function daftarToken(potongan: readonly Potongan[]): PotonganToken[] {
  return potongan.filter((satu) => satu.jenis === "token");
}
