/**
 * Finds a text that a visitor can choose, such as `permintaan.query.nama`, in the value that is put together with it: where
 * it stands there, and in what the value's names were given. Whatever a function makes of a text counts as harmless.
 */
import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type {
  AksesAnggota,
  Assignment,
  AssignmentGabungan,
  DeklarasiFungsi,
  Ekspresi,
  FungsiEkspresi,
  Program,
  Sebar,
  Simpul,
} from "../../inti/simpul.ts";
import { argumenKe, kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import { awalTulisan, tulisanPendek } from "./tulisan.ts";

/** What a visitor can put into an address, or a page of his into a form, for somebody else. */
const ISI_PERMINTAAN = new Set("query queryDaftar params form formDaftar json teks".split(" "));
/** What a visitor has typed: a link can fill in a field too. */
const ISIAN = new Set(["nilai", "value"]);
const PEMILIH = new Set("pilih cari dari_id querySelector getElementById".split(" "));
const LOKASI = new Set("search hash href pencarian".split(" "));
const PEMBACA_ALAMAT = new Set(["URL", "URLSearchParams"]);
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
  private readonly tabel: TabelSimbol;
  /** What patterns take their names from, by the place of the statement. */
  private readonly sumberPola = new Map<string, Ekspresi>();
  /** What names are given after their declaration. */
  private readonly penugasan = new Map<InfoDeklarasi, (Assignment | AssignmentGabungan)[]>();
  /** Whether a name holds a visitor's text. */
  private readonly isian = new Map<InfoDeklarasi, boolean>();
  private readonly dicocokkan: ReadonlySet<string>;

  constructor(tabel: TabelSimbol, dicocokkan = teksDicocokkan(tabel.ast)) {
    const { ast } = tabel;
    this.tabel = tabel;
    this.dicocokkan = dicocokkan;
    for (const satu of simpulBerjenis(ast, "DeklarasiPola")) {
      this.sumberPola.set(letak(satu), satu.nilai);
    }
    const penugasan = [
      ...simpulBerjenis(ast, "Assignment").filter((satu) => "target" in satu),
      ...simpulBerjenis(ast, "AssignmentGabungan"),
    ];
    for (const satu of penugasan) {
      const info = this.tabel.deklarasiDari(satu.target);
      if (info) this.penugasan.set(info, [...(this.penugasan.get(info) ?? []), satu]);
    }
  }

  /** The expression from which a visitor's text comes into a value, or null. */
  asal(nilai: Ekspresi): Ekspresi | null {
    switch (nilai.tipe) {
      case "TemplateLiteral":
        return this.salahSatu(
          nilai.bagian.flatMap((satu) => (satu.tipe === "TemplateEkspresi" ? [satu.ekspresi] : [])),
        );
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
      case "AksesAnggota":
        return this.dicocokkan.has(tulisanPendek(nilai) ?? "") ? null : this.asalAnggota(nilai);
      case "Baru": {
        const alamat = PEMBACA_ALAMAT.has(namaSendiri(nilai.pemanggil))
          ? argumenKe(nilai, 0)
          : null;
        return alamat && this.asal(alamat);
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
          ? this.salahSatu(pemanggil.objek.elemen.filter((satu) => satu.tipe !== "Sebar"))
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

  /** By what an element was looked for; null for any other value. */
  pemilihElemen(simpul: Ekspresi): string | null {
    const nilai = this.tabel.deklarasiDari(simpul)?.nilaiAwal ?? simpul;
    if (nilai.tipe !== "Panggilan") return null;
    const { pemanggil } = nilai;
    const nama = pemanggil.tipe === "AksesAnggota" ? pemanggil.properti : namaSendiri(pemanggil);
    const pemilih = PEMILIH.has(nama) ? argumenKe(nilai, 0) : null;
    return pemilih?.tipe === "String" ? pemilih.nilai : null;
  }

  private asalAnggota(akses: AksesAnggota): Ekspresi | null {
    const { objek, properti } = akses;
    const isian =
      (LOKASI.has(properti) && apakahLokasi(objek)) ||
      (ISIAN.has(properti) && this.pemilihElemen(objek) !== null) ||
      // The message names it as it is written here.
      (this.apakahPermintaan(objek)
        ? ISI_PERMINTAAN.has(properti)
        : !UKURAN.has(properti) && this.asal(objek) !== null);
    return isian ? akses : null;
  }

  private salahSatu(daftar: readonly Ekspresi[]): Ekspresi | null {
    return daftar.map((satu) => this.asal(satu)).find(Boolean) ?? null;
  }

  private apakahIsian(info: InfoDeklarasi): boolean {
    const dulu = this.isian.get(info);
    if (dulu !== undefined) return dulu;
    // `tetap nama = nama.pangkas();` leads back to itself.
    this.isian.set(info, false);
    const awal = this.sumberPola.get(letak(info)) ?? info.nodeNilai;
    let hasil = awal ? this.asal(awal) !== null : false;
    for (const { tipe, nilai } of this.penugasan.get(info) ?? []) {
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

/** What a page answers, also by a function of its own: `kembalikan f();`. */
export function jawabanHalaman(ast: Program): Ekspresi[] {
  const fungsi = simpulBerjenis(ast, "DeklarasiFungsi");
  return nilaiKembali(ast).flatMap((nilai) => {
    const nama = nilai.tipe === "Panggilan" ? namaSendiri(nilai.pemanggil) : "";
    const milik = fungsi.find((satu) => satu.nama === nama);
    return milik ? nilaiKembali(milik) : [nilai];
  });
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

/**
 * The texts that a program looks up or compares somewhere. What it does with them elsewhere it may well do with the
 * known ones alone. `kecuali` are lookups that don't count.
 */
export function teksDicocokkan(
  ast: Program,
  kecuali: ReadonlySet<Simpul> = new Set(),
): ReadonlySet<string> {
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
    ...simpulBerjenis(ast, "AksesIndeks").map(({ indeks }) => indeks),
    ...simpulBerjenis(ast, "Panggilan").flatMap((panggilan) => {
      const { pemanggil, argumen } = panggilan;
      if (pemanggil.tipe !== "AksesAnggota") return perintah.has(panggilan) ? [] : argumen;
      const { objek, properti } = pemanggil;
      const satu = argumenKe(panggilan, 0);
      // `jika (nama.termasuk("<")) { … }`
      const tandaHtml = satu?.tipe === "String" && satu.nilai === "<";
      if (tandaHtml || PENCOCOK.has(properti)) return [objek];
      const mencari = PENCARI.has(properti) && !satuan.has(namaSendiri(awalTulisan(objek)));
      return mencari && !kecuali.has(panggilan) ? argumen : [];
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
