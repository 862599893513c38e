/**
 * Follows a text that a visitor can choose, such as `permintaan.query.nama`, to where it is used. Only ways that
 * the source shows are followed: whatever else may happen to a text on the way counts as making it harmless.
 */
import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type {
  AksesAnggota,
  DeklarasiFungsi,
  Ekspresi,
  FungsiEkspresi,
  Panggilan,
  Sebar,
} from "../../inti/simpul.ts";
import { argumenKe, kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import { teksDiperiksa } from "./teks-diperiksa.ts";

/** Where a text comes from; null when it is not known to be a stranger's. */
type Asal = Ekspresi | null;
type Fungsi = DeklarasiFungsi | FungsiEkspresi;
/** What the parameters of the function that is being followed were given. */
type Parameter = ReadonlyMap<string, Asal>;

/** A text may be made from others in very many ways. */
const LANGKAH_TERBANYAK = 10_000;

/** In UTF-16 units: no script is shorter. */
const MARKUP_TERPENDEK = 20;

/** What a visitor can put into an address, or a page of his into a form, for somebody else. */
const ISI_PERMINTAAN = new Set("query queryDaftar params form formDaftar json teks".split(" "));
/** What a visitor has typed: a link can fill in a field too. */
const ISIAN = new Set(["nilai", "value"]);
const PEMILIH = new Set("pilih cari dari_id querySelector getElementById".split(" "));
const LOKASI = new Set("search hash href pencarian".split(" "));
/** Methods whose result holds the text that they are given, or that they belong to. */
const PENERUS = new Set(
  `huruf_besar huruf_kecil pangkas pangkas_awal pangkas_akhir isi_awal isi_akhir ulang normalisasi ke_teks
  gabung sambung balik urutkan saring bagi get getAll toString trim toUpperCase toLowerCase join concat
  filter split`.split(/\s+/),
);
/** They give what their function makes of each item. */
const PEMETA = new Set(["petakan", "map"]);
const UKURAN = new Set(["panjang", "length", "ukuran", "size"]);

export class PelacakTeks {
  private readonly tabel: TabelSimbol;
  private readonly fungsi = new Map<string, Fungsi>();
  /** What patterns and loops take their names from, by the place of the statement. */
  private readonly sumber = new Map<string, Ekspresi>();
  private readonly diberikan = new Map<InfoDeklarasi, Ekspresi[]>();
  private diperiksa: ReadonlySet<Ekspresi> | undefined;
  /** What is being followed: a text may be made from itself. */
  private readonly jalur = new Set<InfoDeklarasi | Fungsi>();
  private sisa = 0;
  private dirangkai: Ekspresi | null = null;

  constructor(tabel: TabelSimbol) {
    this.tabel = tabel;
    const { ast } = tabel;
    for (const satu of simpulBerjenis(ast, "DeklarasiFungsi")) {
      this.fungsi.set(letak(satu) + satu.nama, satu);
    }
    for (const satu of simpulBerjenis(ast, "DeklarasiPola"))
      this.sumber.set(letak(satu), satu.nilai);
    for (const satu of simpulBerjenis(ast, "UntukDari")) this.sumber.set(letak(satu), satu.sumber);
    const penugasan = [
      ...simpulBerjenis(ast, "Assignment"),
      ...simpulBerjenis(ast, "AssignmentGabungan"),
    ];
    for (const satu of penugasan) {
      const info = "target" in satu ? this.info(satu.target) : null;
      if (info) this.diberikan.set(info, [...(this.diberikan.get(info) ?? []), satu.nilai]);
    }
  }

  /** The expression from which a visitor's text comes into a value, or null. */
  asal(nilai: Ekspresi): Asal {
    this.sisa = LANGKAH_TERBANYAK;
    this.dirangkai = null;
    return this.lacak(nilai, new Map());
  }

  /** Where the text that was found last is put together with others; null when it is used as it is. */
  get rangkaian(): Ekspresi | null {
    return this.dirangkai;
  }

  private lacak(nilai: Ekspresi | Sebar | null, parameter: Parameter): Asal {
    if (!nilai || this.sisa-- <= 0) return null;
    const asal = this.telusuri(nilai, parameter);
    const rangkaian = nilai.tipe === "TemplateLiteral" || nilai.tipe === "Biner";
    if (asal && rangkaian) this.dirangkai = nilai;
    if (!asal || (nilai.tipe !== "Identifier" && nilai.tipe !== "AksesAnggota")) return asal;
    this.diperiksa ??= teksDiperiksa(this.tabel);
    return this.diperiksa.has(nilai) ? null : asal;
  }

  private telusuri(nilai: Ekspresi | Sebar, parameter: Parameter): Asal {
    const lanjut = (satu: Ekspresi | Sebar | null) => this.lacak(satu, parameter);
    const salahSatu = (daftar: readonly (Ekspresi | Sebar)[]): Asal => {
      for (const satu of daftar) {
        const asal = lanjut(satu);
        if (asal) return asal;
      }
      return null;
    };
    switch (nilai.tipe) {
      case "TemplateLiteral":
        return salahSatu(
          nilai.bagian.flatMap((satu) => (satu.tipe === "TemplateEkspresi" ? [satu.ekspresi] : [])),
        );
      case "Biner":
        if (nilai.operator === "&&") return lanjut(nilai.kanan);
        return ["+", "||", "??"].includes(nilai.operator)
          ? salahSatu([nilai.kiri, nilai.kanan])
          : null;
      case "Kondisional":
        return salahSatu([nilai.jikaBenar, nilai.jikaSalah]);
      case "Unary":
        return nilai.operator === "await" ? lanjut(nilai.operand) : null;
      case "RantaiOpsional":
        return lanjut(nilai.ekspresi);
      case "Sebar":
        return lanjut(nilai.nilai);
      case "Array":
        return salahSatu(nilai.elemen);
      case "Objek":
        return salahSatu(nilai.properti.map((satu) => satu.nilai));
      case "Baru":
        return nilai.pemanggil.tipe === "Identifier" && nilai.pemanggil.nama === "URLSearchParams"
          ? salahSatu(nilai.argumen)
          : null;
      case "AksesIndeks":
        // One character is no markup.
        return nilai.indeks.tipe === "Angka" ? null : lanjut(nilai.objek);
      case "AksesAnggota":
        return this.anggota(nilai, parameter);
      case "Panggilan":
        return this.panggilan(nilai, parameter);
      case "Identifier": {
        const info = this.info(nilai);
        if (!info) return null;
        if (info.jenis === "parameter") return parameter.get(info.nama) ?? null;
        const sumber = this.sumber.get(letak(info));
        if (sumber && this.apakahPermintaan(sumber)) {
          return ISI_PERMINTAAN.has(info.nama) ? nilai : null;
        }
        const awal = sumber ?? info.nodeNilai;
        return this.sekali(info, () =>
          salahSatu([...(awal ? [awal] : []), ...(this.diberikan.get(info) ?? [])]),
        );
      }
      default:
        return null;
    }
  }

  private anggota(akses: AksesAnggota, parameter: Parameter): Asal {
    const { objek, properti } = akses;
    if (this.apakahPermintaan(objek)) return ISI_PERMINTAAN.has(properti) ? akses : null;
    if (UKURAN.has(properti)) return null;
    if (LOKASI.has(properti) && this.apakahLokasi(objek)) return akses;
    if (ISIAN.has(properti) && this.pemilihElemen(objek) !== null) return akses;
    const isi = this.info(objek)?.nodeNilai;
    if (isi?.tipe === "Objek") {
      const milik = isi.properti.find((satu) => "kunci" in satu && satu.kunci === properti);
      if (milik) return this.lacak(milik.nilai, parameter);
    }
    const asal = this.lacak(objek, parameter);
    // The message names it as it is written here.
    return asal === objek ? akses : asal;
  }

  private panggilan(panggilan: Panggilan, parameter: Parameter): Asal {
    const { pemanggil, argumen } = panggilan;
    if (pemanggil.tipe !== "AksesAnggota") {
      const fungsi = this.fungsiDari(pemanggil);
      if (!fungsi) return null;
      const diberi = argumen.map((satu) => this.lacak(satu, parameter));
      return this.hasil(fungsi, diberi, parameter);
    }
    const { objek, properti } = pemanggil;
    if (this.apakahPermintaan(objek)) return ISI_PERMINTAAN.has(properti) ? panggilan : null;
    if (objek.tipe === "Identifier" && ["json", "JSON"].includes(objek.nama)) {
      return ["ke_teks", "stringify"].includes(properti)
        ? this.lacak(argumenKe(panggilan, 0), parameter)
        : null;
    }
    const asal = this.lacak(objek, parameter);
    if (PEMETA.has(properti)) {
      const fungsi = argumen[0] && argumen[0].tipe !== "Sebar" ? this.fungsiDari(argumen[0]) : null;
      return fungsi && this.hasil(fungsi, [asal], parameter);
    }
    return PENERUS.has(properti) || potonganPanjang(panggilan, properti) ? asal : null;
  }

  /** What a function gives back. */
  private hasil(fungsi: Fungsi, diberi: readonly Asal[], luar: Parameter): Asal {
    const parameter = new Map(luar);
    for (const [i, nama] of fungsi.parameter.entries()) parameter.set(nama, diberi[i] ?? null);
    return this.sekali(fungsi, () => {
      for (const nilai of nilaiKembali(fungsi)) {
        const asal = this.lacak(nilai, parameter);
        if (asal) return asal;
      }
      return null;
    });
  }

  private fungsiDari(nilai: Ekspresi): Fungsi | null {
    if (nilai.tipe === "FungsiEkspresi") return nilai;
    const info = this.info(nilai);
    if (info?.nilaiAwal?.tipe === "FungsiEkspresi") return info.nilaiAwal;
    return info ? (this.fungsi.get(letak(info) + info.nama) ?? null) : null;
  }

  private info(simpul: Ekspresi): InfoDeklarasi | null {
    const resolusi = simpul.tipe === "Identifier" ? this.tabel.resolusi.get(simpul) : undefined;
    return resolusi?.asal === "user" ? resolusi.info : null;
  }

  private apakahPermintaan(simpul: Ekspresi): boolean {
    return simpul.tipe === "Identifier" && simpul.nama === "permintaan" && !this.info(simpul);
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

  /** `jendela.lokasi`, `location` */
  private apakahLokasi(simpul: Ekspresi): boolean {
    if (simpul.tipe === "AksesAnggota") return ["lokasi", "location"].includes(simpul.properti);
    return simpul.tipe === "Identifier" && simpul.nama === "location" && !this.info(simpul);
  }

  private sekali(satu: InfoDeklarasi | Fungsi, lacak: () => Asal): Asal {
    if (this.jalur.has(satu)) return null;
    this.jalur.add(satu);
    const asal = lacak();
    this.jalur.delete(satu);
    return asal;
  }
}

/** The values that a function, or a file, gives back by itself. */
export function nilaiKembali({ badan }: Pick<Fungsi, "badan">): Ekspresi[] {
  const hasil: Ekspresi[] = [];
  const cari = (simpul: Parameters<typeof kunjungiAnak>[0]): void => {
    if (simpul.tipe === "DeklarasiFungsi" || simpul.tipe === "FungsiEkspresi") return;
    if (simpul.tipe === "Kembalikan" && simpul.nilai) hasil.push(simpul.nilai);
    else kunjungiAnak(simpul, cari);
  };
  badan.forEach(cari);
  return hasil;
}

/** `pesan.potong(0, 500)`; a few letters are no markup. */
function potonganPanjang(panggilan: Panggilan, metode: string): boolean {
  const sampai = metode === "potong" || metode === "slice" ? argumenKe(panggilan, 1) : null;
  return sampai?.tipe === "Angka" && Number(sampai.nilai) >= MARKUP_TERPENDEK;
}

function letak({ baris, kolom }: { baris: number; kolom: number }): string {
  return `${baris}:${kolom}:`;
}

function namaSendiri(simpul: Ekspresi): string {
  return simpul.tipe === "Identifier" ? simpul.nama : "";
}
