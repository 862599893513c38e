import { PERISTIWA_PERAMBAN, SEBUTAN_PERISTIWA } from "../../bahasa/sebutan.ts";
import type { TabelSimbol } from "../../inti/simbol.ts";
import type { AksesAnggota, Ekspresi, Panggilan } from "../../inti/simpul.ts";
import { gantiSepanjang, sisipSebelum } from "../../inti/sunting.ts";
import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "peristiwa-tak-dikenal";
export const bolehDiabaikan = false;

const PENDENGAR = new Set(["dengarkan", "delegasi", "tunggu_peristiwa"]);

/** Listening for "klik", which no browser sends, and listening to a text in place of its element. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  let dikirim: ReturnType<typeof peristiwaDikirim> | undefined;
  return simpulBerjenis(ast, "Panggilan").flatMap((satu): Temuan[] => {
    const nama = fungsiRuntime(satu, tabel);
    const pendengar = PENDENGAR.has(nama);
    const { pemanggil } = satu;
    const asli = pemanggil.tipe === "AksesAnggota" && pemanggil.properti === "addEventListener";
    if (pemanggil.tipe === "AksesAnggota" && pemanggil.objek.tipe === "Panggilan") {
      const dipilih = fungsiRuntime(pemanggil.objek, tabel) === "pilih";
      if (dipilih && argumenKe(satu, 0)?.tipe === "FungsiEkspresi") return diklik(pemanggil);
    }
    if (!pendengar && !asli) return [];
    const jenis = argumenKe(satu, asli ? 0 : 1);
    dikirim ??= peristiwaDikirim(tabel);
    return [
      ...(pendengar ? sasaranTeks(nama, argumenKe(satu, 0), jenis) : []),
      ...(dikirim.has(teksArgumen(jenis)) ? [] : jenisLain(jenis)),
    ];
  });
}

/** What a page may send as events of its own, under any name: `baru CustomEvent("ganti")`, `kabari("ganti")`. */
export function peristiwaDikirim(tabel: TabelSimbol): ReadonlySet<string | null> {
  const pengirim = [
    ...simpulBerjenis(tabel.ast, "Baru"),
    ...simpulBerjenis(tabel.ast, "Panggilan").filter(
      (satu) => satu.pemanggil.tipe === "Identifier" && !PENDENGAR.has(fungsiRuntime(satu, tabel)),
    ),
  ];
  return new Set(
    pengirim.flatMap(({ argumen }) =>
      argumen.map((satu) => (satu.tipe === "String" ? satu.nilai : null)),
    ),
  );
}

/** The name of a called function that the program does not declare. */
function fungsiRuntime({ pemanggil }: Panggilan, tabel: TabelSimbol): string {
  const runtime =
    pemanggil.tipe === "Identifier" && tabel.resolusi.get(pemanggil)?.asal === "tidak-terdefinisi";
  return runtime ? pemanggil.nama : "";
}

/** `pilih("#t").klik(() => { … })` clicks the button once, and never calls the function. */
function diklik({ properti, baris, kolom }: AksesAnggota): Temuan[] {
  if (properti !== "klik" && properti !== "click") return [];
  const pesan = `"${properti}" sendiri mengklik elemennya. Untuk menanggapi klik tulis dengarkan(elemen, "click", …).`;
  return [{ jenis: id, nama: properti, pesan, baris, kolom, saran: null }];
}

function sasaranTeks(nama: string, sasaran: Ekspresi | null, jenis: Ekspresi | null): Temuan[] {
  if (sasaran?.tipe !== "String") return [];
  const { baris, kolom, nilai } = sasaran;
  if (PERISTIWA_PERAMBAN.has(nilai) && jenis?.tipe !== "String") {
    const pesan = `Elemennya ditulis lebih dulu: ${nama}(elemen, "${nilai}", …).`;
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null }];
  }
  const elemen = `pilih("${nilai}")`;
  const pesan = `"${nama}" membutuhkan elemennya, bukan teks: tulis ${elemen}.`;
  const perbaikan = [
    sisipSebelum(sasaran, "pilih("),
    sisipSebelum({ baris, kolom: kolom + nilai.length + 2 }, ")"),
  ];
  return [{ jenis: id, nama, pesan, baris, kolom, saran: null, perbaikan }];
}

function jenisLain(jenis: Ekspresi | null): Temuan[] {
  const nama = teksArgumen(jenis);
  const kecil = nama?.toLowerCase() ?? "";
  const saran =
    SEBUTAN_PERISTIWA.get(kecil) ??
    (kecil !== nama && PERISTIWA_PERAMBAN.has(kecil) ? kecil : undefined);
  if (!jenis || nama === null || !saran) return [];
  const { baris, kolom } = jenis;
  const pesan = `Browser tidak mengenal peristiwa "${nama}": tulis "${saran}".`;
  const perbaikan = [gantiSepanjang({ baris, kolom: kolom + 1 }, nama.length, saran)];
  return [{ jenis: id, nama, pesan, baris, kolom, saran: null, perbaikan }];
}

function teksArgumen(argumen: Ekspresi | null): string | null {
  return argumen?.tipe === "String" ? argumen.nilai : null;
}
