import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { fungsiAsinkron } from "../util/jenis-nilai.ts";

export const id = "janji-di-halaman";
export const bolehDiabaikan = false;

/** The result of an asynchronous function that goes into a page before anybody has waited for it. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "HtmlEkspresi").flatMap(({ ekspresi }) => {
    const resolusi = ekspresi.tipe === "Identifier" ? tabel.resolusi.get(ekspresi) : undefined;
    const nilai = resolusi?.asal === "user" ? resolusi.info.nilaiAwal : ekspresi;
    const fungsi = nilai?.tipe === "Panggilan" ? fungsiAsinkron(nilai.pemanggil, tabel) : null;
    if (!fungsi) return [];
    const { nama } = fungsi;
    const { baris, kolom } = ekspresi.tipe === "Panggilan" ? ekspresi.pemanggil : ekspresi;
    const pesan = `"${nama}" adalah fungsi asinkron: hasilnya di sini masih janji. Tunggu dulu di dalam fungsi asinkron, mis. "tetap hasil = tunggu ${nama}();", lalu tampilkan {{ hasil }}.`;
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null }];
  });
}
