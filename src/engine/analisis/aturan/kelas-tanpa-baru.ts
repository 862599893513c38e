import type { Ekspresi } from "../../inti/simpul.ts";
import { sisipSebelum } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "kelas-tanpa-baru";
export const bolehDiabaikan = false;

/** The built-in classes that give something else, or fail, without the word. */
const BUTUH_BARU = new Set(["Tanggal", "Peta", "Himpunan", "Janji"]);

/** `Tanggal()` in place of `baru Tanggal()` */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Panggilan").flatMap((panggilan): Temuan[] => {
    const { pemanggil } = panggilan;
    if (pemanggil.tipe !== "Identifier") return [];
    const kelas =
      tabel.resolusi.get(pemanggil)?.asal === "bawaan"
        ? BUTUH_BARU.has(pemanggil.nama)
        : tabel.deklarasiDari(pemanggil)?.jenis === "kelas";
    if (!kelas || (pemanggil.nama === "Tanggal" && !disimpan(panggilan, ast))) return [];
    const { nama, baris, kolom } = pemanggil;
    const pesan = `"${nama}" adalah kelas: objeknya dibuat dengan baru ${nama}(…).`;
    const perbaikan = [sisipSebelum(pemanggil, "baru ")];
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null, perbaikan }];
  });
}

/** The bare call gives a text, which can be shown or added to another one. */
function disimpan(tanggal: Ekspresi, ast: KonteksAnalisis["ast"]): boolean {
  return (
    simpulBerjenis(ast, "Deklarasi").some(({ nilai }) => nilai === tanggal) ||
    simpulBerjenis(ast, "Assignment").some(({ nilai }) => nilai === tanggal) ||
    simpulBerjenis(ast, "AksesAnggota").some(({ objek }) => objek === tanggal)
  );
}
