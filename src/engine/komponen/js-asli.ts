/**
 * Raw JavaScript blocks. Each is taken out before parsing, leaves a placeholder statement behind,
 * and is put back into the generated text line for line.
 */
import { penanda } from "../inti/peta-baris.ts";
import { akhirBlokJs } from "../inti/pindai-js.ts";
import { KesalahanProgram, type RincianKesalahan } from "../kesalahan.ts";
import { galatSesudahBlok } from "./sesudah-blok.ts";
import { adalahKepalaJsAsli, type ZonaMentah } from "./zona-mentah.ts";

export interface BlokJsAsli {
  placeholder: string;
  badan: string;
  /** The header's line, from 1. */
  baris: number;
  /** The closing line, from 0. */
  akhir: number;
}

export class KesalahanJsAsli extends KesalahanProgram {
  override readonly name = "KesalahanJsAsli";
  constructor(pesan: string, baris: number, rincian: RincianKesalahan = {}) {
    super(pesan, { ...rincian, baris });
  }
}

const POLA_PLACEHOLDER = /^[ \t]*(?:\/\*@kwg-baris:\d+\*\/)?[ \t]*__js_asli_(\d+)__;[ \t]*$/;
/** A line that JavaScript would take for more of the statement above, if that one lacks its ";". */
const POLA_LANJUTAN = /^([ \t]*(?:\/\*@kwg-baris:\d+\*\/)?[ \t]*)(?=[[(`+\-/])(?!\/[/*])/;

export function prosesJsAsli(
  teks: string,
  { barisMentah }: Pick<ZonaMentah, "barisMentah">,
): { sourceBersih: string; daftarBlokJs: BlokJsAsli[] } {
  if (!teks.includes("js_asli")) return { sourceBersih: teks, daftarBlokJs: [] };
  const daftarBlokJs: BlokJsAsli[] = [];
  const baris = teks.split("\n");
  const hasil: string[] = [];
  let awal = 0;
  for (let i = 0; i < baris.length; i++) {
    const lf = awal + baris[i].length;
    if (barisMentah.has(i) || !adalahKepalaJsAsli(baris[i])) {
      hasil.push(baris[i]);
      awal = lf + 1;
      continue;
    }
    const tutup = akhirBlokJs(teks, lf);
    if (tutup < 0) {
      throw new KesalahanJsAsli(
        `Blok js_asli tidak ditutup: tambahkan "}" sesudah isinya, yang dimulai di baris ${i + 1}`,
        baris.length,
      );
    }
    const akhir = i + jumlahLf(teks, lf, tutup);
    const awalPenutup = teks.lastIndexOf("\n", tutup) + 1;
    const sisa = galatSesudahBlok("js_asli", baris[akhir].slice(tutup + 1 - awalPenutup), {
      baris: akhir + 1,
      kolom: tutup + 2 - awalPenutup,
    });
    if (sisa) throw new KesalahanJsAsli(sisa.pesan, akhir + 1, sisa.rincian);
    // What stands before the closing brace on its line belongs to the body.
    const ekor = teks.slice(awalPenutup, tutup);
    const isi = baris.slice(i + 1, akhir);
    if (ekor.trim() !== "") isi.push(ekor);
    const placeholder = `__js_asli_${daftarBlokJs.length}__`;
    daftarBlokJs.push({ placeholder, badan: isi.join("\n"), baris: i + 1, akhir });
    hasil.push(`${placeholder};`);
    for (let kosong = i; kosong < akhir; kosong++) hasil.push("");
    awal = awalPenutup + baris[akhir].length + 1;
    i = akhir;
  }
  return { sourceBersih: hasil.join("\n"), daftarBlokJs };
}

/** `penandaBaris` puts the marker of its source line in front of every line put back. */
export function sisipUlangJsAsli(
  js: string,
  daftarBlokJs: readonly BlokJsAsli[],
  { penandaBaris = false }: { penandaBaris?: boolean } = {},
): string {
  if (daftarBlokJs.length === 0) return js;
  let sesudahBlok = false;
  return js
    .split("\n")
    .map((baris) => {
      const nomor = POLA_PLACEHOLDER.exec(baris)?.[1];
      const blok = nomor === undefined ? undefined : daftarBlokJs[Number(nomor)];
      if (!blok) {
        const pemisah = sesudahBlok ? baris.replace(POLA_LANJUTAN, "$1;") : baris;
        sesudahBlok &&= baris.trim() === "";
        return pemisah;
      }
      sesudahBlok = true;
      return blok.badan
        .split("\n")
        .map((isi, i) => (penandaBaris ? penanda(blok.baris + 1 + i) + isi : isi))
        .join("\n");
    })
    .join("\n");
}

function jumlahLf(teks: string, dari: number, sampai: number): number {
  let jumlah = 0;
  for (let lf = teks.indexOf("\n", dari); lf >= 0 && lf < sampai; jumlah++) {
    lf = teks.indexOf("\n", lf + 1);
  }
  return jumlah;
}
