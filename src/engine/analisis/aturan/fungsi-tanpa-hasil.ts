import type { DeklarasiFungsi, Pernyataan, Simpul } from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "fungsi-tanpa-hasil";
export const butuhUtuh = true;
export const bolehDiabaikan = false;

/** A function that returns nothing, though its value is used. */
export function periksa({ ast, tabel, blokJsAsli }: KonteksAnalisis): Temuan[] {
  // Raw JavaScript inside a function may return for it.
  if (blokJsAsli.length > 0) return [];
  const tanpaHasil = new Map(
    simpulBerjenis(ast, "DeklarasiFungsi")
      .filter((fungsi) => !fungsi.asinkron && !fungsi.pembangkit && !mengembalikan(fungsi))
      // Another rule says so of a last line that only lacks the word.
      .filter(({ badan }) => !hanyaKurangKata(badan.at(-1)))
      .map((fungsi) => [`${fungsi.baris}:${fungsi.nama}`, fungsi]),
  );
  if (tanpaHasil.size === 0) return [];
  const temuan: Temuan[] = [];
  for (const nilai of nilaiTerpakai(ast)) {
    if (nilai.tipe !== "Panggilan" || nilai.pemanggil.tipe !== "Identifier") continue;
    const resolusi = tabel.resolusi.get(nilai.pemanggil);
    if (resolusi?.asal !== "user") continue;
    const kunci = `${resolusi.info.baris}:${resolusi.info.nama}`;
    const fungsi = tanpaHasil.get(kunci);
    if (!fungsi) continue;
    tanpaHasil.delete(kunci);
    const { nama, namaBaris: baris, namaKolom: kolom } = fungsi;
    const pesan = `"${nama}" tidak memberi hasil, padahal hasilnya dipakai di baris ${nilai.pemanggil.baris}. Tulis "kembalikan" dan nilainya di akhir fungsi ini.`;
    temuan.push({ jenis: id, nama, pesan, baris, kolom, saran: null });
  }
  return temuan;
}

function hanyaKurangKata(terakhir: Pernyataan | undefined): boolean {
  return terakhir?.tipe === "EkspresiStatement" && terakhir.ekspresi.tipe === "Biner";
}

function mengembalikan({ badan }: DeklarasiFungsi): boolean {
  const cari = (simpul: Simpul): boolean => {
    // A function that always fails gives no value either, and means it.
    if (simpul.tipe === "Kembalikan") return simpul.nilai !== null;
    if (simpul.tipe === "Lempar" || simpul.tipe === "Galat") return true;
    if (simpul.tipe === "DeklarasiFungsi" || simpul.tipe === "FungsiEkspresi") return false;
    let ada = false;
    kunjungiAnak(simpul, (anak) => {
      ada ||= cari(anak);
    });
    return ada;
  };
  return badan.some(cari);
}

/** The expressions whose value goes somewhere. */
function nilaiTerpakai(ast: KonteksAnalisis["ast"]): Simpul[] {
  return [
    ...simpulBerjenis(ast, "Deklarasi").map(({ nilai }) => nilai),
    ...simpulBerjenis(ast, "Assignment").map(({ nilai }) => nilai),
    ...simpulBerjenis(ast, "Biner")
      .filter(({ operator }) => !["&&", "||", "??"].includes(operator))
      .flatMap(({ kiri, kanan }) => [kiri, kanan]),
    ...simpulBerjenis(ast, "TemplateEkspresi").map(({ ekspresi }) => ekspresi),
    ...simpulBerjenis(ast, "HtmlEkspresi").map(({ ekspresi }) => ekspresi),
    ...simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) =>
      pemanggil.tipe === "AksesAnggota" && pemanggil.properti === "catat" ? argumen : [],
    ),
  ];
}
