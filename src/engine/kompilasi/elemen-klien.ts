/**
 * A client block that goes on with an element which its page does not have should hear which one that is:
 * the browser would only name the member that it wanted of nothing.
 */
import { SIFAT_DIPERIKSA } from "../bahasa/elemen-hilang.ts";
import { kandidatAnggota } from "../bahasa/metode.ts";
import type { TabelSimbol } from "../inti/simbol.ts";
import type { Ekspresi, Identifier, Panggilan, Program, Sebar } from "../inti/simpul.ts";
import { argumenKe, simpulBerjenis } from "../inti/telusur.ts";

/** Functions of the client runtime whose first argument is an element. */
const PENERIMA_ELEMEN: ReadonlySet<string> = new Set([
  "dengarkan",
  "delegasi",
  "picu",
  "tunggu_peristiwa",
]);
const PEMILIH: ReadonlySet<string> = new Set(["pilih", "pilih_semua"]);
/** Methods of the document and of elements that look for one. */
const PENCARI: ReadonlySet<string> = new Set(["cari", "querySelector", "getElementById"]);
const DOKUMEN: ReadonlySet<string> = new Set(["dokumen", "document"]);

/** `pilih("#a").teks` becomes `__kwg.elemen(pilih("#a"), "#a").teks`. */
export function jagaElemen(tree: Program, tabel: TabelSimbol): void {
  // All are found before the first is changed: a constant is looked up where it is declared.
  const perubahan: (() => void)[] = [];
  const jaga = (
    simpul: Ekspresi | Sebar | undefined,
    ganti: (baru: Ekspresi) => void,
    anggota?: string,
  ): void => {
    if (simpul?.tipe !== "Identifier" && simpul?.tipe !== "Panggilan") return;
    const pemilih = pemilihDari(simpul, tabel);
    if (pemilih) perubahan.push(() => ganti(panggilElemen(simpul, pemilih, anggota)));
  };
  const panggilan = simpulBerjenis(tree, "Panggilan");
  const dipanggil = new Set<Ekspresi>(panggilan.map(({ pemanggil }) => pemanggil));
  for (const jenis of ["AksesAnggota", "AksesIndeks"] as const) {
    for (const akses of simpulBerjenis(tree, jenis)) {
      if (akses.opsional) continue;
      const ganti = (baru: Ekspresi): void => {
        akses.objek = baru;
      };
      const diperiksa =
        akses.tipe === "AksesAnggota" &&
        // The generator itself looks for a method that has an Indonesian name.
        (dipanggil.has(akses)
          ? kandidatAnggota(akses.properti, "klien").length === 0
          : SIFAT_DIPERIKSA.includes(akses.properti));
      jaga(akses.objek, ganti, diperiksa ? akses.properti : undefined);
    }
  }
  for (const { pemanggil, argumen } of panggilan) {
    if (pemanggil.tipe !== "Identifier" || !PENERIMA_ELEMEN.has(pemanggil.nama)) continue;
    if (!milikBahasa(pemanggil, tabel)) continue;
    jaga(argumen[0], (baru) => {
      argumen[0] = baru;
    });
  }
  for (const ubah of perubahan) ubah();
}

/** What an element was looked for by, where the text tells; null for every other value. */
function pemilihDari(simpul: Ekspresi, tabel: TabelSimbol): Ekspresi | null {
  if (simpul.tipe === "Panggilan") {
    const pemilih = mencari(simpul, tabel) ? argumenKe(simpul, 0) : null;
    return pemilih && tanpaAkibat(pemilih) ? pemilih : null;
  }
  const nilai = tabel.deklarasiDari(simpul)?.nilaiAwal;
  if (nilai?.tipe !== "Panggilan") return null;
  const pemilih = pemilihDari(nilai, tabel);
  // Any other may have changed since.
  return pemilih?.tipe === "String" ? pemilih : null;
}

function mencari({ pemanggil }: Panggilan, tabel: TabelSimbol): boolean {
  if (pemanggil.tipe === "Identifier") {
    return PEMILIH.has(pemanggil.nama) && milikBahasa(pemanggil, tabel);
  }
  if (pemanggil.tipe !== "AksesAnggota" || !PENCARI.has(pemanggil.properti)) return false;
  const { objek } = pemanggil;
  const dokumen =
    objek.tipe === "Identifier" && DOKUMEN.has(objek.nama) && milikBahasa(objek, tabel);
  return dokumen || pemilihDari(objek, tabel) !== null;
}

function milikBahasa(nama: Identifier, tabel: TabelSimbol): boolean {
  return tabel.resolusiUntuk(nama)?.asal !== "user";
}

/** In the generated code the selector stands twice, so it may do nothing but give its value. */
function tanpaAkibat(simpul: Ekspresi): boolean {
  if (simpul.tipe === "Biner") return tanpaAkibat(simpul.kiri) && tanpaAkibat(simpul.kanan);
  return simpul.tipe === "String" || simpul.tipe === "Angka" || simpul.tipe === "Identifier";
}

function panggilElemen(
  simpul: Identifier | Panggilan,
  pemilih: Ekspresi,
  anggota?: string,
): Ekspresi {
  const letak = { baris: simpul.baris, kolom: simpul.kolom };
  const nama: Ekspresi[] =
    anggota === undefined ? [] : [{ tipe: "String", nilai: anggota, ...letak }];
  const kwg: Identifier = { tipe: "Identifier", nama: "__kwg", ...letak };
  return {
    tipe: "Panggilan",
    pemanggil: { tipe: "AksesAnggota", objek: kwg, properti: "elemen", ...letak },
    argumen: [simpul, pemilih, ...nama],
    argumenBernama: [],
    ...letak,
  };
}
