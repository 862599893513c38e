/**
 * Follows a text that a visitor can choose, such as `permintaan.query.nama`, to where it is used. Only ways that
 * the source shows are followed: whatever else may happen to a text on the way counts as making it harmless, and so
 * does a lookup among those that the program knows.
 */
import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Program, Sebar, Simpul } from "../../inti/simpul.ts";
import { argumenKe, kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import { dijalankan, type Fungsi, fungsiBernama, type NilaiNama } from "./nilai-nama.ts";
import { awalTulisan, tulisanPendek } from "./tulisan.ts";

/** What a visitor can put into an address, or a page of his into a form, for somebody else. */
const ISI_PERMINTAAN = new Set("query queryDaftar params form formDaftar json teks".split(" "));
/** Methods whose result holds the text that they belong to. */
const PENERUS = new Set(
  "huruf_besar huruf_kecil pangkas potong gabung get trim toUpperCase toLowerCase slice join".split(
    " ",
  ),
);
const UKURAN = new Set(["panjang", "length"]);
/** They look for a text among those that a program knows, or for a pattern in the text that they belong to. */
const PENCARI = new Set("termasuk includes punya has uji test temukan find".split(" "));
const PENCOCOK = new Set(["cocok", "match"]);

export class PelacakTeks {
  private readonly diberi: NilaiNama;
  private readonly tabel: TabelSimbol;
  private readonly dicocokkan: ReadonlySet<string>;
  /** Whether a name holds a visitor's text. */
  private readonly isian = new Map<InfoDeklarasi, boolean>();

  constructor(tabel: TabelSimbol, diberi: NilaiNama, dicocokkan: ReadonlySet<string>) {
    this.tabel = tabel;
    this.diberi = diberi;
    this.dicocokkan = dicocokkan;
  }

  /** The expression from which a visitor's text comes into a value, or null. */
  asal(nilai: Ekspresi | Sebar): Ekspresi | null {
    switch (nilai.tipe) {
      case "TemplateLiteral":
      case "Biner":
      case "Kondisional":
        return this.salahSatu(bagianTeks(nilai));
      case "Unary":
        return nilai.operator === "await" ? this.asal(nilai.operand) : null;
      case "RantaiOpsional":
        return this.asal(nilai.ekspresi);
      case "AksesIndeks":
        // One character is no markup.
        return nilai.indeks.tipe === "Angka" ? null : this.asal(nilai.objek);
      case "AksesAnggota": {
        const { objek, properti } = nilai;
        if (this.dicocokkan.has(tulisanPendek(nilai) ?? "")) return null;
        const isian = this.apakahPermintaan(objek)
          ? ISI_PERMINTAAN.has(properti)
          : !UKURAN.has(properti) && this.asal(objek) !== null;
        // The message names it as it is written here.
        return isian ? nilai : null;
      }
      case "Panggilan": {
        const { pemanggil } = nilai;
        if (pemanggil.tipe !== "AksesAnggota") return null;
        if (this.apakahPermintaan(pemanggil.objek)) return this.asal(pemanggil) && nilai;
        const sampai = argumenKe(nilai, 1);
        const satuHuruf = sampai?.tipe === "Angka" && sampai.nilai === "1";
        if (!PENERUS.has(pemanggil.properti) || satuHuruf) return null;
        // `["<p>", nama].gabung("")`. A list itself is answered as JSON.
        return pemanggil.objek.tipe === "Array"
          ? this.salahSatu(pemanggil.objek.elemen)
          : this.asal(pemanggil.objek);
      }
      case "Identifier": {
        const info = this.dicocokkan.has(nilai.nama) ? null : this.tabel.deklarasiDari(nilai);
        return info && this.apakahIsian(info) ? nilai : null;
      }
      default:
        return null;
    }
  }

  private salahSatu(daftar: readonly (Ekspresi | Sebar)[]): Ekspresi | null {
    return daftar.map((satu) => this.asal(satu)).find(Boolean) ?? null;
  }

  private apakahIsian(info: InfoDeklarasi): boolean {
    const dulu = this.isian.get(info);
    if (dulu !== undefined) return dulu;
    let hasil = false;
    for (const { tipe, nilai } of this.diberi(info)) {
      // `nama = nama.pangkas();` leads back to itself.
      this.isian.set(info, hasil);
      if (this.asal(nilai)) hasil = true;
      // `n = angka.urai_bulat(n);` cleans all that was there, `jika (!n) { n = "Tamu"; }` doesn't.
      else if (tipe === "Assignment" && nilai.tipe === "Panggilan") hasil = false;
    }
    this.isian.set(info, hasil);
    return hasil;
  }

  private apakahPermintaan(simpul: Ekspresi): boolean {
    return namaSendiri(simpul) === "permintaan" && !this.tabel.deklarasiDari(simpul);
  }
}

/**
 * The values that a page puts its answer together from: `kembalikan kepala() + isi();` has those that the two functions
 * give back, too. `lewat` are the calls of these functions, and what it looks up on the way.
 */
export function jawabanHalaman(
  ast: Program,
  dikirim: readonly Ekspresi[],
): { jawaban: ReadonlySet<Ekspresi>; lewat: ReadonlySet<Simpul> } {
  const fungsi = fungsiBernama(ast);
  const jawaban = new Set([...nilaiKembali(ast), ...dikirim]);
  const lewat = new Set<Simpul>();
  const cari = (nilai: Ekspresi): void => {
    // `nama + ": " + nilai[nama]` shows the name whether it is known or not.
    if (nilai.tipe === "AksesIndeks") lewat.add(nilai);
    if (nilai.tipe !== "Panggilan") {
      bagianTeks(nilai).forEach(cari);
      return;
    }
    const jalan = dijalankan(nilai, fungsi);
    if (jalan) {
      lewat.add(nilai);
      for (const satu of nilaiKembali(jalan.fungsi)) jawaban.add(satu);
    } else if (nilai.pemanggil.tipe === "AksesAnggota" && PENERUS.has(nilai.pemanggil.properti)) {
      cari(nilai.pemanggil.objek);
    }
  };
  // What is added on the way comes up, too.
  for (const nilai of jawaban) cari(nilai);
  return { jawaban, lewat };
}

/** The parts of which one can be, or go into, a text. */
function bagianTeks(nilai: Ekspresi): Ekspresi[] {
  switch (nilai.tipe) {
    case "TemplateLiteral":
      return nilai.bagian.flatMap((satu) => ("ekspresi" in satu ? [satu.ekspresi] : []));
    case "Biner":
      return ["+", "||", "??"].includes(nilai.operator) ? [nilai.kiri, nilai.kanan] : [];
    case "Kondisional":
      return [nilai.jikaBenar, nilai.jikaSalah];
    default:
      return [];
  }
}

/** The values that a function, or a file, gives back by itself. */
function nilaiKembali({ badan }: Pick<Fungsi, "badan">): Ekspresi[] {
  const hasil: Ekspresi[] = [];
  const cari = (simpul: Simpul): void => {
    if (simpul.tipe === "DeklarasiFungsi" || simpul.tipe === "FungsiEkspresi") return;
    if (simpul.tipe === "Kembalikan" && simpul.nilai) hasil.push(simpul.nilai);
    else kunjungiAnak(simpul, cari);
  };
  badan.forEach(cari);
  return hasil;
}

/**
 * The texts that a program looks up or compares somewhere. What it does with them elsewhere it may well do with the
 * known ones alone. `kecuali` are lookups that don't count.
 */
export function teksDicocokkan(ast: Program, kecuali: ReadonlySet<Simpul>): ReadonlySet<string> {
  // `simpan(nama);` looks nothing up.
  const perintah = new Set(
    simpulBerjenis(ast, "EkspresiStatement").map(({ ekspresi }) =>
      ekspresi.tipe === "Unary" ? ekspresi.operand : ekspresi,
    ),
  );
  // Nor does `barang.saring((satu) => satu.termasuk(kata))`, which finds any part of a word.
  const satuan = new Set([
    ...simpulBerjenis(ast, "FungsiEkspresi").flatMap(({ parameter }) => parameter),
    ...simpulBerjenis(ast, "UntukDari").map(({ nama }) => nama),
  ]);
  const dicocokkan: (Ekspresi | Sebar)[] = [
    ...simpulBerjenis(ast, "AksesIndeks").flatMap((s) => (kecuali.has(s) ? [] : s.indeks)),
    ...simpulBerjenis(ast, "Pilih").flatMap((satu) => (kecuali.has(satu) ? [] : satu.diskriminan)),
    ...simpulBerjenis(ast, "Panggilan").flatMap((panggilan) => {
      const { pemanggil, argumen } = panggilan;
      const dihitung = !kecuali.has(panggilan);
      if (pemanggil.tipe !== "AksesAnggota") {
        return dihitung && !perintah.has(panggilan) ? argumen : [];
      }
      const { objek, properti } = pemanggil;
      const satu = argumenKe(panggilan, 0);
      // `jika (nama.termasuk("<")) { … }`
      const tandaHtml = satu?.tipe === "String" && satu.nilai === "<";
      if (tandaHtml || PENCOCOK.has(properti)) return [objek];
      const mencari = PENCARI.has(properti) && !satuan.has(namaSendiri(awalTulisan(objek)));
      return mencari && dihitung ? argumen : [];
    }),
    ...simpulBerjenis(ast, "Biner").flatMap((biner) => {
      const { operator, kiri, kanan } = biner;
      const mencocokkan = operator === "in" || (/^[!=]==$/.test(operator) && !apakahKosong(kanan));
      return mencocokkan && !kecuali.has(biner) ? [kiri, kanan] : [];
    }),
  ];
  return new Set(
    dicocokkan.flatMap((satu) => (satu.tipe === "Sebar" ? [] : (tulisanPendek(satu) ?? []))),
  );
}

function apakahKosong(nilai: Ekspresi): boolean {
  return nilai.tipe === "NilaiKosong" || (nilai.tipe === "String" && nilai.nilai === "");
}

function namaSendiri(simpul: Ekspresi): string {
  return simpul.tipe === "Identifier" ? simpul.nama : "";
}
