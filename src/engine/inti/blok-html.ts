import { apakahKodeNama, apakahKodeSpasi } from "./leksikal.ts";

/** Text of an html block as written; `offset` is the index of its first character. */
export interface TeksHtmlMentah {
  tipe: "teks";
  nilai: string;
  offset: number;
}

/** The text between "{{" and "}}" as written; `offset` is the index of its first character. */
export interface InterpolasiMentah {
  tipe: "ekspresi";
  sumber: string;
  offset: number;
}

export type BagianHtmlMentah = TeksHtmlMentah | InterpolasiMentah;

/** A text part that was tidied has no place in the source any more. */
export type BagianHtmlRapi = { tipe: "teks"; nilai: string } | InterpolasiMentah;

const LF = 10;
const TAB = 9;
const SPASI = 32;

/** The index after the "{" of an html block that starts at an index, or -1 when none starts there. */
export function cariKurungBukaHtml(teks: string, i: number): number {
  if (!teks.startsWith("html", i)) return -1;
  if (i > 0 && apakahKodeNama(teks.charCodeAt(i - 1))) return -1;
  const isi = awalIsiHtml(teks, i);
  if (isi < 0) return -1;
  let sebelum = i - 1;
  while (sebelum >= 0 && apakahKodeSpasi(teks.charCodeAt(sebelum))) sebelum--;
  return teks.charAt(sebelum) === "." ? -1 : isi;
}

/** The index after the "{" that follows the word "html" at an index on the same line, or -1. */
export function awalIsiHtml(teks: string, html: number): number {
  const kurawal = lewatiBlank(teks, html + "html".length);
  return teks.startsWith("{", kurawal) ? kurawal + 1 : -1;
}

/** The index of the first character from `i` on that is neither a blank nor a tab. */
function lewatiBlank(teks: string, i: number): number {
  let j = i;
  while (j < teks.length && apakahBlank(teks.charCodeAt(j))) j++;
  return j;
}

/**
 * Takes the indentation that all lines of a block share, and the whitespace next to its braces, out of
 * its text. `isiMentah` is the whole body as written.
 */
export function rapikanBagianHtml(
  bagian: readonly BagianHtmlMentah[],
  isiMentah: string,
): BagianHtmlRapi[] {
  const indentasi = indentasiBersama(isiMentah);
  const hasil: BagianHtmlRapi[] = [];
  for (let i = 0; i < bagian.length; i++) {
    const satu = bagian[i];
    if (satu.tipe === "ekspresi") {
      hasil.push(satu);
      continue;
    }
    let nilai = indentasi > 0 ? tanpaIndentasi(satu.nilai, indentasi) : satu.nilai;
    if (i === 0) nilai = nilai.trimStart();
    if (i === bagian.length - 1) nilai = nilai.trimEnd();
    if (nilai !== "") hasil.push({ tipe: "teks", nilai });
  }
  return hasil;
}

function apakahBlank(kode: number): boolean {
  return kode === SPASI || kode === TAB;
}

/** The smallest indentation of the lines after the first that hold more than whitespace. */
function indentasiBersama(isi: string): number {
  let terkecil = -1;
  for (let lf = isi.indexOf("\n"); lf >= 0; lf = isi.indexOf("\n", lf + 1)) {
    const awal = lewatiBlank(isi, lf + 1);
    const lebar = awal - lf - 1;
    if ((terkecil < 0 || lebar < terkecil) && !apakahSisaBarisKosong(isi, awal)) terkecil = lebar;
  }
  return Math.max(terkecil, 0);
}

function apakahSisaBarisKosong(isi: string, awal: number): boolean {
  let i = awal;
  while (i < isi.length && isi.charCodeAt(i) !== LF) {
    if (!apakahKodeSpasi(isi.charCodeAt(i))) return false;
    i++;
  }
  return true;
}

function tanpaIndentasi(nilai: string, lebar: number): string {
  let lf = nilai.indexOf("\n");
  if (lf < 0) return nilai;
  let hasil = "";
  let awal = 0;
  while (lf >= 0) {
    hasil += nilai.slice(awal, lf + 1);
    awal = Math.min(lewatiBlank(nilai, lf + 1), lf + 1 + lebar);
    lf = nilai.indexOf("\n", awal);
  }
  return hasil + nilai.slice(awal);
}
