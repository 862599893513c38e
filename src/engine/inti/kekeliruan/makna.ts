/**
 * What nobody writes although it can be read, as far as the names of the program tell: a sum of what
 * `konsol.catat` gives, a function that is not called, a variable that is. A line that comes to this with one more
 * sign lacks another one.
 */
import { hasilAnggota, pernahMetode, selaluMetode } from "../../bahasa/anggota-nilai.ts";
import { apakahKelasBawaan, OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { GLOBAL_KLIEN_RUNTIME, GLOBAL_SERVER_SAJA } from "../../bahasa/global-klien.ts";
import { ALIAS_ANGGOTA, ALIAS_ANGGOTA_KLIEN } from "../../bahasa/metode.ts";
import { SEBUTAN_CETAK } from "../../bahasa/sebutan.ts";
import type { Ekspresi, Pernyataan, Sebar, Simpul } from "../simpul.ts";
import { telusuri } from "../telusur.ts";
import type { Token } from "../token.ts";
import {
  adalahAnggota,
  adalahData,
  adalahFungsi,
  dideklarasikan,
  milikBahasa,
  parameterFungsi,
  pernahDipanggil,
  tertulis,
} from "./dasar.ts";
import { apakahPercuma, HARFIAH, simpulJanggal } from "./janggal.ts";

export interface Terurai {
  tokens: readonly Token[];
  badan: readonly (Pernyataan | Ekspresi)[];
}

const ANGKA_SAJA: ReadonlySet<string> = new Set("- * / % **".split(" "));
const HITUNGAN: ReadonlySet<string> = new Set(["+", ...ANGKA_SAJA]);
const PARAMETER_KLIEN: ReadonlyMap<string, number> = new Map([
  ["pilih", 1],
  ["pilih_semua", 1],
  ["dengarkan", 3],
]);
/** The members of built-in objects that are no functions. */
const TETAPAN: ReadonlySet<string> = new Set(["pi", "e", "panjang", "metode", "jalur"]);

/** What names a part of an object; a selector or a query is handed to a function. */
const POLA_KUNCI = /^[\p{L}\p{N}_ -]*$/u;

/** The names and members in what was read that neither it nor the program has. */
export function namaAsing(tokens: readonly Token[], terurai: Terurai): Set<string> {
  const hasil = new Set<string>();
  // What is called may come from a library.
  const ada = (nama: string) =>
    dideklarasikan(tokens, nama) ||
    (pernahDipanggil(tokens, nama) && !ALIAS_ANGGOTA.has(nama)) ||
    milikBahasa(nama) ||
    dideklarasikan(terurai.tokens, nama);
  for (const satu of terurai.badan) {
    telusuri(satu, (simpul) => {
      if (simpul.tipe === "Identifier") {
        if (!ada(simpul.nama)) hasil.add(simpul.nama);
      } else if (simpul.tipe === "AksesAnggota") {
        const { objek, properti } = simpul;
        const dikenal = bawaan(tokens, objek)
          ? (OBJEK_BAWAAN.get(namaDari(objek))?.has(properti) ?? true)
          : ALIAS_ANGGOTA.has(properti) ||
            ALIAS_ANGGOTA_KLIEN.has(properti) ||
            adalahAnggota(tokens, properti);
        if (!dikenal) hasil.add(`.${properti}`);
      }
    });
  }
  return hasil;
}

export function tanpaMakna(tokens: readonly Token[], { badan }: Terurai): boolean {
  const pemeriksa = new Pemeriksa(tokens);
  for (const satu of badan) telusuri(satu, (simpul) => pemeriksa.periksa(simpul));
  return pemeriksa.janggal || pemeriksa.bawaanLepas > 0;
}

class Pemeriksa {
  janggal = false;
  /** How often a name such as `konsol` stands without one of its members. */
  bawaanLepas = 0;
  private readonly tokens: readonly Token[];

  constructor(tokens: readonly Token[]) {
    this.tokens = tokens;
  }

  periksa(simpul: Simpul): void {
    if (simpul.tipe === "Identifier" && bawaan(this.tokens, simpul)) this.bawaanLepas++;
    if (simpul.tipe === "AksesAnggota" && bawaan(this.tokens, simpul.objek)) this.bawaanLepas--;
    this.janggal ||= simpulJanggal(simpul) || this.percuma(simpul);
  }

  private percuma(simpul: Simpul): boolean {
    switch (simpul.tipe) {
      case "Panggilan": {
        const { pemanggil, argumen, argumenBernama } = simpul;
        if (this.bukanFungsi(pemanggil)) return true;
        // `pilih("#beli", "click", …)`: its ")" stands too far behind.
        const nama = pemanggil.tipe === "Identifier" ? pemanggil.nama : "";
        const parameter = dideklarasikan(this.tokens, nama)
          ? parameterFungsi(this.tokens, nama)
          : PARAMETER_KLIEN.get(nama);
        if (parameter && parameter > 0 && argumen.length !== parameter) return true;
        // Only components have named arguments.
        if (argumenBernama.length > 0 && !/^[A-Z]/.test(namaDari(pemanggil))) return true;
        if (!mencetak(simpul)) return false;
        // Alone, a function may be printed to see what it is.
        const dilihat = argumen.length === 1 && argumen[0].tipe === "Identifier";
        return argumen.some((satu) => panah(satu) || (!dilihat && this.belumDipanggil(satu)));
      }
      case "AksesAnggota": {
        const { objek, properti } = simpul;
        // `pilih("#total".teks)`: the text stands in a bracket that ends too late.
        if (objek.tipe === "String" && !ALIAS_ANGGOTA.has(properti)) return true;
        return mencetak(objek) || this.belumDipanggil(objek) || namaDari(objek) === properti;
      }
      case "AksesIndeks":
        return (
          this.belumDipanggil(simpul.objek) ||
          panah(simpul.indeks) ||
          (simpul.indeks.tipe === "Biner" && !hitungan(simpul.indeks)) ||
          (simpul.indeks.tipe === "String" && !POLA_KUNCI.test(simpul.indeks.nilai))
        );
      case "Biner":
        // `a + (b + c)`: nobody writes brackets that change nothing.
        if (
          simpul.kanan.tipe === "Biner" &&
          simpul.operator === "+" &&
          simpul.kanan.operator === "+"
        )
          return true;
        // `!(harga) > 0`
        if (!hitungan(simpul) && simpul.kiri.tipe === "Unary" && simpul.kanan.tipe === "Angka")
          return true;
        // `umur > (17 dan anggota)`
        if (["&&", "||"].includes(simpul.operator) && simpul.kiri.tipe === "Angka") return true;
        return [simpul.kiri, simpul.kanan].some(
          (nilai) =>
            mencetak(nilai) ||
            panah(nilai) ||
            this.belumDipanggil(nilai) ||
            (ANGKA_SAJA.has(simpul.operator) && apakahTeks(nilai)) ||
            (hitungan(simpul) && simpul.kanan.tipe === "String" && this.asing(nilai)) ||
            memberiDaftar(nilai) ||
            nilai.tipe === "HtmlTemplate",
        );
      case "Kondisional":
        // `total = harga - 5:` was to end there.
        if (simpul.jikaSalah.baris > simpul.jikaBenar.baris) return true;
        return HARFIAH.has(simpul.kondisi.tipe) || this.belumDipanggil(simpul.kondisi);
      case "Unary":
        // `tunggu permintaan.form;`
        if (simpul.operator === "await" && simpul.operand.tipe === "AksesAnggota") return true;
        return simpul.operator === "+" || this.belumDipanggil(simpul.operand);
      case "Deklarasi":
        return simpul.nilai.tipe === "AksesAnggota" && this.belumDipanggil(simpul.nilai);
      case "Kembalikan":
        return simpul.nilai !== null && this.belumDipanggil(simpul.nilai);
      case "AssignmentGabungan":
        return !this.dapatDiisi(simpul.target) || membaca(simpul.nilai, namaDari(simpul.target));
      case "Assignment":
        return "target" in simpul && !this.dapatDiisi(simpul.target);
      case "EkspresiStatement":
        return apakahPercuma(simpul.ekspresi) || nilaiSaja(simpul.ekspresi);
      case "Jika":
      case "Selama":
        return panah(simpul.kondisi) || hitungan(simpul.kondisi);
      case "DeklarasiFungsi":
        return simpul.nilaiAwal?.some((nilai) => nilai?.tipe === "Identifier") ?? false;
      case "UntukDari":
        return panah(simpul.sumber);
      case "Array":
        return isiCampuran(simpul.elemen) || satuIsi(simpul.elemen);
      case "Objek": {
        // Two objects that have become one.
        const kunci = simpul.properti.flatMap((satu) => ("kunci" in satu ? [satu.kunci] : []));
        return new Set(kunci).size < kunci.length;
      }
      default:
        return false;
    }
  }

  /** A variable that nothing calls, or a member that is no method of any value. */
  private bukanFungsi(simpul: Ekspresi): boolean {
    const { tokens } = this;
    if (simpul.tipe === "AksesAnggota") {
      const { objek, properti } = simpul;
      if (bawaan(tokens, objek)) return TETAPAN.has(properti);
      const nilaiSaja = ALIAS_ANGGOTA.has(properti)
        ? !pernahMetode(properti)
        : adalahAnggota(tokens, properti);
      return nilaiSaja && !pernahDipanggil(tokens, properti);
    }
    if (simpul.tipe !== "Identifier" || !dideklarasikan(tokens, simpul.nama)) return false;
    if (adalahData(tokens, simpul.nama)) return true;
    return !adalahFungsi(tokens, simpul.nama) && !pernahDipanggil(tokens, simpul.nama);
  }

  /** A function or method where its result is meant. */
  private belumDipanggil(simpul: Ekspresi | Sebar): boolean {
    const { tokens } = this;
    if (simpul.tipe === "Identifier") {
      return adalahFungsi(tokens, simpul.nama) || fungsiKlien(tokens, simpul.nama);
    }
    if (simpul.tipe !== "AksesAnggota" || adalahAnggota(tokens, simpul.properti)) return false;
    const { objek, properti } = simpul;
    if (bawaan(tokens, objek)) {
      return OBJEK_BAWAAN.has(namaDari(objek)) && !TETAPAN.has(properti);
    }
    return selaluMetode(properti) || pernahDipanggil(tokens, properti);
  }

  /** `data.tanya "SELECT …"`: a member that is written only here most likely lacks its brackets. */
  private asing(simpul: Ekspresi): boolean {
    if (simpul.tipe !== "AksesAnggota") return false;
    const { properti } = simpul;
    const dikenal = ALIAS_ANGGOTA.has(properti) || ALIAS_ANGGOTA_KLIEN.has(properti);
    return !dikenal && !tertulis(this.tokens, properti, 2);
  }

  private dapatDiisi(target: Ekspresi): boolean {
    const { tokens } = this;
    if (target.tipe === "AksesAnggota") {
      return !bawaan(tokens, target.objek) && !this.belumDipanggil(target);
    }
    if (target.tipe !== "Identifier") return true;
    // `print "halo";` was to print, and not to be given a value.
    const mencetak = SEBUTAN_CETAK.has(target.nama) && !dideklarasikan(tokens, target.nama);
    return !mencetak && !adalahFungsi(tokens, target.nama) && !bawaan(tokens, target);
  }
}

function namaDari(simpul: Ekspresi): string {
  if (simpul.tipe === "AksesAnggota") return simpul.properti;
  return simpul.tipe === "Identifier" ? simpul.nama : "";
}

/** `pilih`, `dengarkan` and the others that a page has */
function fungsiKlien(tokens: readonly Token[], nama: string): boolean {
  return GLOBAL_KLIEN_RUNTIME.includes(nama) && !dideklarasikan(tokens, nama);
}

/** `konsol`, but not `tunda`, which has no members, `Janji`, which is a class, or a variable called `larik`. */
function bawaan(tokens: readonly Token[], simpul: Ekspresi): boolean {
  if (simpul.tipe !== "Identifier" || apakahKelasBawaan(simpul.nama)) return false;
  if (dideklarasikan(tokens, simpul.nama)) return false;
  const anggota = OBJEK_BAWAAN.get(simpul.nama);
  return anggota ? anggota.size > 0 : GLOBAL_SERVER_SAJA.includes(simpul.nama);
}

/** A statement that compares or chooses, and does nothing with what comes of it. */
function nilaiSaja(simpul: Ekspresi): boolean {
  if (simpul.tipe === "Kondisional") return simpul.jikaBenar.tipe !== "Panggilan";
  if (simpul.tipe !== "Biner") return false;
  return !["&&", "||", "??"].includes(simpul.operator) || apakahPercuma(simpul.kanan);
}

/** `konsol.catat(…)` gives nothing. */
function mencetak(simpul: Ekspresi): boolean {
  if (simpul.tipe !== "Panggilan" || simpul.pemanggil.tipe !== "AksesAnggota") return false;
  return namaDari(simpul.pemanggil.objek) === "konsol";
}

/** `barang.saring(satu => …)`: nobody calculates with a list, or compares it. */
function memberiDaftar(simpul: Ekspresi): boolean {
  if (simpul.tipe !== "Panggilan" || !simpul.argumen.some(panah)) return false;
  return hasilAnggota("larik", namaDari(simpul.pemanggil)) === "larik";
}

function panah({ tipe }: Ekspresi | Sebar): boolean {
  return tipe === "FungsiEkspresi";
}

/** `total += total + harga` counts twice. */
function membaca(nilai: Ekspresi, nama: string): boolean {
  let ada = false;
  telusuri(nilai, (simpul) => {
    ada ||=
      (simpul.tipe === "Identifier" || simpul.tipe === "AksesAnggota") && namaDari(simpul) === nama;
  });
  return ada;
}

function hitungan(simpul: Ekspresi): boolean {
  return simpul.tipe === "Biner" && HITUNGAN.has(simpul.operator);
}

/** A text, also one that something was joined to. */
function apakahTeks(simpul: Ekspresi): boolean {
  if (simpul.tipe !== "Biner") return simpul.tipe === "String" || simpul.tipe === "TemplateLiteral";
  return simpul.operator === "+" && (apakahTeks(simpul.kiri) || apakahTeks(simpul.kanan));
}

/** `[soal[nomor]]`, `[["Kopi", "Teh"]]`, `[nama + ":"]`: nobody makes a list of that alone. */
function satuIsi([satu, ...lain]: readonly (Ekspresi | Sebar | null)[]): boolean {
  if (!satu || lain.length > 0) return false;
  return (
    ["AksesIndeks", "Array"].includes(satu.tipe) || (satu.tipe === "Biner" && apakahTeks(satu))
  );
}

/** `[["Kopi"], "Teh"]`, `["Kopi" + "Teh"]`, `[80 + 65, 92]` */
function isiCampuran(elemen: readonly (Ekspresi | Sebar | null)[]): boolean {
  const daftar = elemen.filter((satu) => satu?.tipe === "Array").length;
  const disambung = (satu: Ekspresi | Sebar | null) => {
    if (satu?.tipe !== "Biner" || satu.kiri.tipe !== satu.kanan.tipe) return false;
    return satu.kiri.tipe === "String" || (satu.kiri.tipe === "Angka" && elemen.length > 1);
  };
  return (daftar > 0 && daftar < elemen.length) || elemen.some(disambung);
}
