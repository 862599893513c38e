import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { panggilanAtribut } from "../util/atribut-peristiwa.ts";

export const id = "atribut-server";
export const bolehDiabaikan = false;

/** `onclick="jual()"` runs in the browser, which does not have the functions of the server's code. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const html = simpulBerjenis(ast, "HtmlTeks").map(({ nilai }) => nilai);
  const temuan = new Map<string, Temuan>();
  for (const { peristiwa, nama } of html.flatMap(panggilanAtribut)) {
    const info = tabel.scopeGlobal.deklarasi.get(nama);
    // A script of the page's own may have one of that name.
    if (info?.jenis !== "fungsi" || html.some((teks) => teks.includes(`function ${nama}`)))
      continue;
    const { baris, kolom } = info;
    const pesan = `on${peristiwa} di html berjalan di browser, dan "${nama}" hanya ada di server. Pindahkan fungsi ini ke blok klien { … }, lalu tulis di sana: dengarkan(pilih("#…"), "${peristiwa}", ${nama});`;
    temuan.set(nama, { jenis: id, nama, pesan, baris, kolom, saran: null });
  }
  return [...temuan.values()];
}
