import type { InfoDeklarasi, Resolusi } from "../../inti/simbol.ts";
import type { AksesAnggota } from "../../inti/simpul.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { cariPelanggaranTdz } from "../util/tdz.ts";
import { titikPenutup } from "./anggota-nilai.ts";

export const id = "akses-sebelum-deklarasi";
export const bolehDiabaikan = false;

/** A variable, class or parameter that is used before the line that gives it its value. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { tabel, ast } = konteks;
  const temuan: Temuan[] = [];
  for (const [{ nama, baris, kolom }, resolusi] of tabel.resolusi) {
    const deklarasi = cariPelanggaranTdz(nama, resolusi);
    if (!deklarasi) continue;
    const sendiri = dipakaiDiNilainya(deklarasi, baris, kolom);
    // `tetap harga = 5000.` takes the next statement for a part of its value, and the full stop is told.
    const diakhiriTitik = (akses: AksesAnggota) =>
      deklarasi.baris <= akses.baris && akses.baris <= baris && titikPenutup(akses, konteks);
    if (sendiri && simpulBerjenis(ast, "AksesAnggota").some(diakhiriTitik)) continue;
    const luar = sendiri ? dariLuar(nama, resolusi) : null;
    temuan.push({
      jenis: id,
      nama,
      pesan: luar
        ? pesanDariLuar(nama, luar)
        : sendiri
          ? pesanDiNilainya(nama)
          : pesan(nama, deklarasi),
      // When the value began on an earlier line, that one is most likely only half-typed.
      ...(sendiri && deklarasi.baris < baris
        ? { baris: deklarasi.baris, kolom: deklarasi.kolom }
        : { baris, kolom }),
      saran: null,
      perbaikan:
        luar && deklarasi.jenis === "ubah"
          ? [gantiSepanjang(deklarasi, "ubah ".length, "")]
          : undefined,
    });
  }
  return temuan;
}

/**
 * `ubah total = total + 1;` in a loop: the variable around it that is meant. Not so `untuk (tetap buah dari buah)` and
 * `tetap rata = rata(nilai);`, which need another name.
 */
function dariLuar(nama: string, { scopeReferensi }: Resolusi): InfoDeklarasi | null {
  const baru = scopeReferensi?.cari(nama);
  if (!baru || baru.scope.jenis === "untuk") return null;
  const luar = baru.scope.induk?.cari(nama)?.info;
  return luar && luar.jenis !== "fungsi" ? luar : null;
}

function dipakaiDiNilainya(
  { jenis, baris, kolom }: InfoDeklarasi,
  barisPakai: number,
  kolomPakai: number,
): boolean {
  return (
    jenis !== "parameter" && (baris < barisPakai || (baris === barisPakai && kolom < kolomPakai))
  );
}

function pesanDariLuar(nama: string, { baris }: InfoDeklarasi): string {
  return `"${nama}" di sini nama baru, yang belum punya nilai. Untuk mengubah "${nama}" dari baris ${baris} tulis tanpa "ubah": ${nama} = …;`;
}

function pesanDiNilainya(nama: string): string {
  return `"${nama}" dipakai di dalam nilai awalnya sendiri, saat belum punya nilai: program akan error saat dijalankan. Beri salah satunya nama lain.`;
}

function pesan(nama: string, deklarasi: InfoDeklarasi): string {
  if (deklarasi.jenis === "parameter") {
    return `Parameter "${nama}" dipakai di nilai default sebelum diinisialisasi: parameter diinisialisasi dari kiri ke kanan, jadi default hanya boleh memakai parameter di sebelah kirinya (program akan error saat dijalankan). Urutkan ulang parameter, atau pakai fungsi/ekspresi yang ditunda.`;
  }
  const tempat = deklarasi.baris ? ` (deklarasinya ada di baris ${deklarasi.baris})` : "";
  const sebab =
    deklarasi.jenis === "kelas"
      ? '. Kelas tidak diangkat (seperti "tetap"): tidak bisa dipakai sebelum baris deklarasinya Program akan error saat dijalankan. Pindahkan deklarasi kelas ke atas.'
      : '. Variabel "tetap"/"ubah" tidak bisa dipakai sebelum baris deklarasinya Program akan error saat dijalankan. Pindahkan deklarasinya ke atas.';
  return `"${nama}" dipakai sebelum dideklarasikan${tempat}${sebab}`;
}
