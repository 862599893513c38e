/**
 * Finds where a text can only be one that the program knows: behind `jika (!menu[nama]) { kembalikan … }`, or in
 * the branch of `jika (kota.termasuk(nama))`.
 */
import type { TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Pernyataan, Simpul } from "../../inti/simpul.ts";
import { kunjungiAnak, telusuri } from "../../inti/telusur.ts";
import { berakhirPasti } from "./akhir-alur.ts";
import { tulisanPendek } from "./tulisan.ts";

/** Texts as they are written: "nama", "permintaan.query.nama". */
type Dikenal = ReadonlySet<string>;

const TANPA: Dikenal = new Set();
/** From a constant to the one that it was made from, and so on. */
const LANGKAH_TERBANYAK = 4;
/** They give numbers. */
const PENGHITUNG = new Set("angka matematika Number parseInt parseFloat".split(" "));
/** They may look for what must not be in a text as well as for what must. */
const PENGUJI = new Set("uji cocok test match exec eksekusi".split(" "));

/** The uses of names and members that hold such a text. */
export function teksDiperiksa(tabel: TabelSimbol): ReadonlySet<Ekspresi> {
  const hasil = new Set<Ekspresi>();

  const jelajahi = (simpul: Simpul, dikenal: Dikenal): void => {
    if (simpul.tipe === "Jika") {
      jelajahi(simpul.kondisi, dikenal);
      daftar(simpul.badanJika, gabung(dikenal, syarat(simpul.kondisi, true)));
      if (simpul.cabangLain) {
        jelajahi(simpul.cabangLain, gabung(dikenal, syarat(simpul.kondisi, false)));
      }
    } else if (simpul.tipe === "Kondisional") {
      jelajahi(simpul.kondisi, dikenal);
      jelajahi(simpul.jikaBenar, gabung(dikenal, syarat(simpul.kondisi, true)));
      jelajahi(simpul.jikaSalah, gabung(dikenal, syarat(simpul.kondisi, false)));
    } else if (simpul.tipe === "Pilih") {
      for (const klausa of simpul.klausa) {
        const cocok = klausa.jenis === "kasus" ? new Set(disebut(simpul.diskriminan)) : TANPA;
        daftar(klausa.badan, gabung(dikenal, cocok));
      }
    } else {
      const bernama = simpul.tipe === "Identifier" || simpul.tipe === "AksesAnggota";
      if (bernama && disebut(simpul).some((satu) => dikenal.has(satu))) hasil.add(simpul);
      const badan = "badan" in simpul && Array.isArray(simpul.badan) ? simpul.badan : [];
      const diBadan = new Set<Simpul>(badan);
      daftar(badan, dikenal);
      kunjungiAnak(simpul, (anak) => {
        if (!diBadan.has(anak)) jelajahi(anak, dikenal);
      });
    }
  };

  const daftar = (isi: readonly Pernyataan[], awal: Dikenal): void => {
    let dikenal = awal;
    for (const satu of isi) {
      jelajahi(satu, dikenal);
      // `n = angka.urai_bulat(n);`
      if (satu.tipe === "Assignment" && satu.target.tipe === "Identifier") {
        const { nama } = satu.target;
        const lain = [...dikenal].filter((satu) => satu !== nama);
        dikenal = new Set(tanpaMarkup(satu.nilai) ? [...lain, nama] : lain);
      }
      if (satu.tipe !== "Jika") continue;
      const selainnya = syarat(satu.kondisi, false);
      if (berakhirPasti(satu.badanJika)) {
        dikenal = gabung(dikenal, selainnya);
      } else if (selainnya.size > 0) {
        // `jika (!boleh.termasuk(warna)) { warna = "merah"; }`
        const diganti = namaTanpaMarkup(satu.badanJika);
        dikenal = gabung(dikenal, new Set([...selainnya].filter((nama) => diganti.has(nama))));
      }
    }
  };

  /** What is known once a condition has turned out to be true, or false. */
  const syarat = (kondisi: Ekspresi, benar: boolean): Dikenal => {
    if (kondisi.tipe === "Unary" && kondisi.operator === "!")
      return syarat(kondisi.operand, !benar);
    if (kondisi.tipe !== "Biner") return diuji(kondisi, benar, LANGKAH_TERBANYAK);
    const { operator, kiri, kanan } = kondisi;
    if (operator === "&&" || operator === "||") {
      const [a, b] = [syarat(kiri, benar), syarat(kanan, benar)];
      const keduanya = (operator === "&&") === benar;
      return keduanya ? gabung(a, b) : new Set([...a].filter((satu) => b.has(satu)));
    }
    if (operator === "in") return benar ? new Set(disebut(kiri)) : TANPA;
    if (kanan.tipe === "Angka" || kanan.tipe === "Unary") {
      // How many were found, or at which place: any, or none. And what can be compared is a number.
      const ada = operator === "<" || operator === "===" ? !benar : benar;
      const angka = benar && operator !== "!==" ? disebut(kiri) : [];
      return gabung(diuji(kiri, ada, LANGKAH_TERBANYAK), new Set(angka));
    }
    const sama = operator === "===" ? benar : operator === "!==" && !benar;
    const kosong = [kiri, kanan].some(
      (satu) => satu.tipe === "NilaiKosong" || (satu.tipe === "String" && satu.nilai === ""),
    );
    if (kosong) return diuji(kiri, !sama, LANGKAH_TERBANYAK);
    return sama ? new Set([...disebut(kiri), ...disebut(kanan)]) : TANPA;
  };

  /** What a value was looked for with: `menu[nama]`, `kota.termasuk(nama)`, `sah(nama)`. */
  const diuji = (nilai: Ekspresi, ada: boolean, sisa: number): Dikenal => {
    const dicari = new Set<string>();
    const catat = (satu: Ekspresi): void => {
      for (const nama of disebut(satu)) dicari.add(nama);
    };
    telusuri(nilai, (simpul) => {
      if (simpul.tipe === "AksesIndeks" && ada) catat(simpul.indeks);
      if (simpul.tipe === "Biner" && simpul.operator === "===" && ada) {
        catat(simpul.kiri);
        catat(simpul.kanan);
      }
      if (simpul.tipe === "Panggilan") {
        const { pemanggil, argumen } = simpul;
        const metode = pemanggil.tipe === "AksesAnggota" ? pemanggil.properti : null;
        const penguji = metode === null || PENGUJI.has(metode);
        const ditolak = !ada && (metode === "termasuk" || metode === "includes");
        if (pemanggil.tipe === "AksesAnggota" && (penguji || ditolak)) catat(pemanggil.objek);
        if (penguji || ada) for (const satu of argumen) if (satu.tipe !== "Sebar") catat(satu);
      }
      if (simpul.tipe === "Identifier" && sisa > 0) {
        const awal = nilaiAwal(simpul);
        if (awal) for (const nama of diuji(awal, ada, sisa - 1)) dicari.add(nama);
      }
    });
    return dicari;
  };

  /** How a text is written, and what it was made from. */
  const disebut = (nilai: Ekspresi, sisa = LANGKAH_TERBANYAK): string[] => {
    if (sisa === 0) return [];
    switch (nilai.tipe) {
      case "Identifier": {
        const awal = nilaiAwal(nilai);
        return [nilai.nama, ...(awal ? disebut(awal, sisa - 1) : [])];
      }
      case "AksesAnggota":
        return [tulisanPendek(nilai) ?? ""].filter(Boolean);
      case "Panggilan":
        return nilai.pemanggil.tipe === "AksesAnggota" ? disebut(nilai.pemanggil.objek, sisa) : [];
      case "Biner":
        return nilai.operator === "??" || nilai.operator === "||" ? disebut(nilai.kiri, sisa) : [];
      default:
        return [];
    }
  };

  const nilaiAwal = (simpul: Ekspresi): Ekspresi | undefined => {
    const resolusi = simpul.tipe === "Identifier" ? tabel.resolusi.get(simpul) : undefined;
    return resolusi?.asal === "user" ? resolusi.info.nilaiAwal : undefined;
  };

  daftar(tabel.ast.badan, TANPA);
  return hasil;
}

/** The variables that a list of statements gives a number, or a text of the program's own. */
function namaTanpaMarkup(isi: readonly Pernyataan[]): Dikenal {
  return new Set(
    isi.flatMap((satu) =>
      satu.tipe === "Assignment" && satu.target.tipe === "Identifier" && tanpaMarkup(satu.nilai)
        ? [satu.target.nama]
        : [],
    ),
  );
}

function tanpaMarkup(nilai: Ekspresi): boolean {
  switch (nilai.tipe) {
    case "String":
    case "Angka":
    case "Boolean":
    case "NilaiKosong":
      return true;
    case "Unary":
      return nilai.operator !== "await";
    case "Biner":
      if (["+", "&&", "||", "??"].includes(nilai.operator)) {
        return tanpaMarkup(nilai.kiri) && tanpaMarkup(nilai.kanan);
      }
      return true;
    case "Panggilan": {
      const { pemanggil } = nilai;
      const pemilik = pemanggil.tipe === "AksesAnggota" ? pemanggil.objek : pemanggil;
      return pemilik.tipe === "Identifier" && PENGHITUNG.has(pemilik.nama);
    }
    default:
      return false;
  }
}

function gabung(a: Dikenal, b: Dikenal): Dikenal {
  if (b.size === 0) return a;
  return a.size === 0 ? b : new Set([...a, ...b]);
}
