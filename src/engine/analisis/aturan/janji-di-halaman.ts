import type { Ekspresi, Identifier } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "janji-di-halaman";
export const bolehDiabaikan = false;

/** The result of an asynchronous function that goes into a page before anybody has waited for it. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const asinkron = new Set(
    simpulBerjenis(ast, "DeklarasiFungsi")
      .filter((fungsi) => fungsi.asinkron && !fungsi.pembangkit)
      .map(({ baris, kolom }) => `${baris}:${kolom}`),
  );
  if (asinkron.size === 0) return [];

  const deklarasi = (nama: Identifier) => {
    const resolusi = tabel.resolusiUntuk(nama);
    return resolusi?.asal === "user" ? resolusi.info : null;
  };
  /** The asynchronous function whose call gives this value. */
  const sumberJanji = (nilai: Ekspresi | undefined): string | null => {
    if (nilai?.tipe !== "Panggilan" || nilai.pemanggil.tipe !== "Identifier") return null;
    const fungsi = deklarasi(nilai.pemanggil);
    return fungsi && asinkron.has(`${fungsi.baris}:${fungsi.kolom}`) ? fungsi.nama : null;
  };

  return simpulBerjenis(ast, "HtmlEkspresi").flatMap(({ ekspresi }) => {
    const nilai = ekspresi.tipe === "Identifier" ? deklarasi(ekspresi)?.nilaiAwal : ekspresi;
    const nama = sumberJanji(nilai);
    if (nama === null) return [];
    const { baris, kolom } = ekspresi.tipe === "Panggilan" ? ekspresi.pemanggil : ekspresi;
    const pesan = `"${nama}" adalah fungsi asinkron: hasilnya di sini masih janji. Tunggu dulu di dalam fungsi asinkron, mis. "tetap hasil = tunggu ${nama}();", lalu tampilkan {{ hasil }}.`;
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null }];
  });
}
