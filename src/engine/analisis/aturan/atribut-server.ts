import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { panggilanAtribut } from "../util/atribut-peristiwa.ts";
import { skripHalaman } from "../util/markup.ts";

export const id = "atribut-server";
export const bolehDiabaikan = false;

/** `onclick="jual()"` runs in the browser, which does not have the functions of the server's code. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const skrip = skripHalaman(ast);
  if (skrip.berkas) return [];
  const temuan = new Map<string, Temuan>();
  for (const { nilai } of simpulBerjenis(ast, "HtmlTeks")) {
    for (const { peristiwa, nama } of panggilanAtribut(nilai)) {
      const info = tabel.scopeGlobal.deklarasi.get(nama);
      if (info?.jenis !== "fungsi" || skrip.kata.has(nama)) continue;
      const { baris, kolom } = info;
      const pesan = `on${peristiwa} di html berjalan di browser, dan "${nama}" hanya ada di server. Pindahkan fungsi ini ke blok klien { … }, lalu tulis di sana: dengarkan(pilih("#…"), "${peristiwa}", ${nama});`;
      temuan.set(nama, { jenis: id, nama, pesan, baris, kolom, saran: null });
    }
  }
  return [...temuan.values()];
}
