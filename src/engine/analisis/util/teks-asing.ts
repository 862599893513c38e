/**
 * Finds a text that a visitor can choose, such as `permintaan.query.nama`, where a value is put together from it. Only what
 * stands there is looked at, and what a constant of it was made from: whatever else may happen to a text on the way counts
 * as making it harmless.
 */
import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type { DeklarasiFungsi, Ekspresi, FungsiEkspresi, Sebar } from "../../inti/simpul.ts";
import { argumenKe, kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import { tulisanPendek } from "./tulisan.ts";

/** What a visitor can put into an address, or a page of his into a form, for somebody else. */
const ISI_PERMINTAAN = new Set("query queryDaftar params form formDaftar json teks".split(" "));
/** What a visitor has typed: a link can fill in a field too. */
const ISIAN = new Set(["nilai", "value"]);
const PEMILIH = new Set("pilih cari dari_id querySelector getElementById".split(" "));
const LOKASI = new Set("search hash href pencarian".split(" "));
/** Methods whose result holds the text that they belong to. */
const PENERUS = new Set(
  "huruf_besar huruf_kecil pangkas gabung get trim toUpperCase toLowerCase join".split(" "),
);
const UKURAN = new Set(["panjang", "length"]);
/** They look for a text among those that a program knows. */
const PENCOCOK = new Set(
  "termasuk includes punya has uji test cocok match temukan find".split(" "),
);

export class PelacakTeks {
  private readonly tabel: TabelSimbol;
  /** What patterns take their names from, by the place of the statement. */
  private readonly sumber = new Map<string, Ekspresi>();
  /** Whether a visitor's text is in them. */
  private readonly konstanta = new Map<InfoDeklarasi, boolean>();
  /** Texts that are looked up or compared somewhere: what else a program does with them it may well do with those alone. */
  private readonly dicocokkan = new Set<string>();

  constructor(tabel: TabelSimbol) {
    this.tabel = tabel;
    const { ast } = tabel;
    const cocok: (Ekspresi | Sebar)[] = [
      ...simpulBerjenis(ast, "AksesIndeks").map(({ indeks }) => indeks),
      ...simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) => {
        if (pemanggil.tipe !== "AksesAnggota") return argumen;
        return PENCOCOK.has(pemanggil.properti) ? [pemanggil.objek, ...argumen] : [];
      }),
      ...simpulBerjenis(ast, "Biner").flatMap(({ operator, kiri, kanan }) => {
        const dikenal = operator === "in" || (/^[!=]==$/.test(operator) && !apakahKosong(kanan));
        return dikenal ? [kiri, kanan] : [];
      }),
    ];
    for (const satu of cocok)
      if (satu.tipe !== "Sebar") this.dicocokkan.add(tulisanPendek(satu) ?? "");
    for (const satu of simpulBerjenis(tabel.ast, "DeklarasiPola")) {
      this.sumber.set(letak(satu), satu.nilai);
    }
  }

  /** The expression from which a visitor's text comes into a value, or null. */
  asal(nilai: Ekspresi): Ekspresi | null {
    if (this.dicocokkan.has(tulisanPendek(nilai) ?? "-")) return null;
    switch (nilai.tipe) {
      case "TemplateLiteral": {
        const isi = nilai.bagian.flatMap((satu) =>
          satu.tipe === "TemplateEkspresi" ? [satu.ekspresi] : [],
        );
        return this.salahSatu(isi);
      }
      case "Biner":
        return ["+", "||", "??"].includes(nilai.operator)
          ? this.salahSatu([nilai.kiri, nilai.kanan])
          : null;
      case "Kondisional":
        return this.salahSatu([nilai.jikaBenar, nilai.jikaSalah]);
      case "Unary":
        return nilai.operator === "await" ? this.asal(nilai.operand) : null;
      case "RantaiOpsional":
        return this.asal(nilai.ekspresi);
      case "AksesIndeks":
        // One character is no markup.
        return nilai.indeks.tipe === "Angka" ? null : this.asal(nilai.objek);
      case "AksesAnggota": {
        const { objek, properti } = nilai;
        if (this.apakahPermintaan(objek)) return ISI_PERMINTAAN.has(properti) ? nilai : null;
        if (LOKASI.has(properti) && apakahLokasi(objek)) return nilai;
        if (ISIAN.has(properti) && this.pemilihElemen(objek) !== null) return nilai;
        // The message names it as it is written here.
        return !UKURAN.has(properti) && this.asal(objek) ? nilai : null;
      }
      case "Panggilan": {
        const { pemanggil } = nilai;
        if (pemanggil.tipe !== "AksesAnggota") return null;
        if (this.apakahPermintaan(pemanggil.objek)) return this.asal(pemanggil) && nilai;
        return PENERUS.has(pemanggil.properti) ? this.asal(pemanggil.objek) : null;
      }
      case "Identifier": {
        const info = this.info(nilai);
        return info?.jenis === "tetap" && this.berasalDariPengunjung(info) ? nilai : null;
      }
      default:
        return null;
    }
  }

  /** By what an element was looked for; null for any other value. */
  pemilihElemen(simpul: Ekspresi): string | null {
    const nilai = this.info(simpul)?.nilaiAwal ?? simpul;
    if (nilai.tipe !== "Panggilan") return null;
    const { pemanggil } = nilai;
    const nama = pemanggil.tipe === "AksesAnggota" ? pemanggil.properti : namaSendiri(pemanggil);
    const pemilih = PEMILIH.has(nama) ? argumenKe(nilai, 0) : null;
    return pemilih?.tipe === "String" ? pemilih.nilai : null;
  }

  /** What a page answers, also by a function of its own: `kembalikan f();`. */
  jawaban(): Ekspresi[] {
    const fungsi = simpulBerjenis(this.tabel.ast, "DeklarasiFungsi");
    return nilaiKembali(this.tabel.ast).flatMap((nilai) => {
      const nama = nilai.tipe === "Panggilan" ? namaSendiri(nilai.pemanggil) : "";
      const milik = fungsi.find((satu) => satu.nama === nama);
      return milik ? nilaiKembali(milik) : [nilai];
    });
  }

  private salahSatu(daftar: readonly Ekspresi[]): Ekspresi | null {
    return daftar.map((satu) => this.asal(satu)).find(Boolean) ?? null;
  }

  private berasalDariPengunjung(info: InfoDeklarasi): boolean {
    const dulu = this.konstanta.get(info);
    if (dulu !== undefined) return dulu;
    // `tetap nama = nama.pangkas();` leads back to itself.
    this.konstanta.set(info, false);
    const sumber = this.sumber.get(letak(info)) ?? info.nilaiAwal;
    const hasil = !!sumber && this.asal(sumber) !== null;
    this.konstanta.set(info, hasil);
    return hasil;
  }

  private info(simpul: Ekspresi): InfoDeklarasi | null {
    const resolusi = simpul.tipe === "Identifier" ? this.tabel.resolusi.get(simpul) : undefined;
    return resolusi?.asal === "user" ? resolusi.info : null;
  }

  private apakahPermintaan(simpul: Ekspresi): boolean {
    return namaSendiri(simpul) === "permintaan" && !this.info(simpul);
  }
}

/** The values that a function, or a file, gives back by itself. */
function nilaiKembali({ badan }: Pick<DeklarasiFungsi | FungsiEkspresi, "badan">): Ekspresi[] {
  const hasil: Ekspresi[] = [];
  const cari = (simpul: Parameters<typeof kunjungiAnak>[0]): void => {
    if (simpul.tipe === "DeklarasiFungsi" || simpul.tipe === "FungsiEkspresi") return;
    if (simpul.tipe === "Kembalikan" && simpul.nilai) hasil.push(simpul.nilai);
    else kunjungiAnak(simpul, cari);
  };
  badan.forEach(cari);
  return hasil;
}

function apakahKosong(nilai: Ekspresi): boolean {
  return nilai.tipe === "NilaiKosong" || (nilai.tipe === "String" && nilai.nilai === "");
}

/** `jendela.lokasi`, `location` */
function apakahLokasi(simpul: Ekspresi): boolean {
  const nama = simpul.tipe === "AksesAnggota" ? simpul.properti : namaSendiri(simpul);
  return nama === "lokasi" || nama === "location";
}

function letak({ baris, kolom }: { baris: number; kolom: number }): string {
  return `${baris}:${kolom}`;
}

function namaSendiri(simpul: Ekspresi): string {
  return simpul.tipe === "Identifier" ? simpul.nama : "";
}
