/**
 * A browser has variables such as `status` and `name`. A client block that means the one which the page's
 * server code declares would get the browser's without a word.
 */
import type { Temuan } from "../analisis/index.ts";
import { GLOBAL_KLIEN_DASAR } from "../bahasa/global-peramban.ts";
import type { TabelSimbol } from "../inti/simbol.ts";

const PERAMBAN: ReadonlySet<string> = new Set(GLOBAL_KLIEN_DASAR);

export function temuanPeramban(klien: TabelSimbol, halaman: TabelSimbol): Temuan[] {
  return [...klien.resolusi].flatMap(([{ nama, baris, kolom }, { asal }]): Temuan[] => {
    if (asal !== "tidak-terdefinisi" || !PERAMBAN.has(nama)) return [];
    if (!halaman.scopeGlobal.deklarasi.has(nama)) return [];
    const pesan = `"${nama}" di blok klien adalah milik browser, bukan yang dideklarasikan di kode server. Kirim nilainya lewat atribut data-* di html; bila milik browser yang dimaksud, tulis window.${nama}`;
    return [{ jenis: "identifier-tak-dikenal", nama, pesan, baris, kolom, saran: null }];
  });
}
