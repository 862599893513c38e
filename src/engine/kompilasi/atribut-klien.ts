/**
 * `onclick="tambah()"` in the page's markup does not see the functions of its client blocks: the browser would
 * call `tambah` undeclared, though its author has it before his eyes.
 */
import type { Temuan } from "../analisis/index.ts";
import { panggilanAtribut } from "../analisis/util/atribut-peristiwa.ts";
import type { TabelSimbol } from "../inti/simbol.ts";
import type { Program } from "../inti/simpul.ts";
import { simpulBerjenis } from "../inti/telusur.ts";

/** Stands at the function, where the cure is to be written. */
export function temuanAtribut({ scopeGlobal }: TabelSimbol, halaman: Program): Temuan[] {
  const temuan = new Map<string, Temuan>();
  for (const { nilai } of simpulBerjenis(halaman, "HtmlTeks")) {
    for (const { peristiwa, nama } of panggilanAtribut(nilai)) {
      const info = scopeGlobal.deklarasi.get(nama);
      if (!info) continue;
      const { baris, kolom } = info;
      const pesan = `on${peristiwa} di html tidak mengenal "${nama}" dari blok klien. Hapus atribut itu, lalu tulis di blok ini: dengarkan(pilih("#…"), "${peristiwa}", ${nama});`;
      temuan.set(nama, { jenis: "atribut-klien", nama, pesan, baris, kolom, saran: null });
    }
  }
  return [...temuan.values()];
}
