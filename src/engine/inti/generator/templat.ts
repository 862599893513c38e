// Template literals and html blocks.

import type { Ekspresi, HtmlTemplate, TemplateLiteral } from "../simpul.ts";
import { barisAwal, tulisBagian } from "./baris.ts";
import type { Penulis } from "./penulis.ts";

const PERLU_ESCAPE = /[\\`$\u0000-\u001f\u007f\u2028\u2029\ud800-\udfff]/;

export function generateTemplateLiteral(g: Penulis, { bagian, baris }: TemplateLiteral): string {
  let kode = "`";
  let sebelum: number | undefined = baris;
  for (const isi of bagian) {
    if (isi.tipe === "TemplateTeks") {
      kode += escapeTeksTemplate(isi.nilai);
      continue;
    }
    kode += `\${${tulisBagian(g, isi.ekspresi, sebelum)}}`;
    sebelum = barisAwal(isi.ekspresi);
  }
  return `${kode}\``;
}

/** Writes a template's text so that JavaScript reads the same text back. */
function escapeTeksTemplate(teks: string): string {
  if (!PERLU_ESCAPE.test(teks)) return teks;
  let hasil = "";
  for (let i = 0; i < teks.length; i++) {
    const karakter = teks[i];
    const kode = teks.charCodeAt(i);
    if (karakter === "\\" || karakter === "`") hasil += `\\${karakter}`;
    else if (karakter === "$") hasil += teks[i + 1] === "{" ? "\\$" : "$";
    else if (karakter === "\n") hasil += "\\n";
    else if (karakter === "\r") hasil += "\\r";
    else if (apakahSurogatAtas(kode) && apakahSurogatBawah(teks.charCodeAt(i + 1))) {
      hasil += karakter + teks[++i];
    } else if (
      kode < 0x20 ||
      kode === 0x7f ||
      kode === 0x2028 ||
      kode === 0x2029 ||
      apakahSurogatAtas(kode) ||
      apakahSurogatBawah(kode)
    ) {
      hasil += `\\u${kode.toString(16).padStart(4, "0")}`;
    } else hasil += karakter;
  }
  return hasil;
}

/** The run-time joins texts and values and escapes each value for the place where it stands. */
export function generateHtmlTemplate(g: Penulis, { bagian, baris }: HtmlTemplate): string {
  const teks: string[] = [];
  const konteks: string[] = [];
  let nilai = "";
  let kini = "";
  let sebelum: number | undefined = baris;
  for (const isi of bagian) {
    if (isi.tipe === "HtmlTeks") {
      kini += isi.nilai;
      continue;
    }
    teks.push(kini);
    kini = "";
    if (konteks.length > 0) nilai += ", ";
    const barisSisipan = barisAwal(isi.ekspresi);
    nilai += g.awalBagian(barisSisipan, sebelum);
    nilai += nilaiSisipan(g, isi.ekspresi, barisSisipan !== baris);
    sebelum = barisSisipan;
    konteks.push(isi.konteks);
  }
  teks.push(kini);
  const hanyaTeks = konteks.every((satu) => satu === "teks");
  const daftarKonteks = hanyaTeks ? "" : `, ${JSON.stringify(konteks)}`;
  return `__kwg.html(${JSON.stringify(teks)}, [${nilai}]${daftarKonteks})`;
}

/**
 * The run-time joins a whole page at once. So that a value which it cannot show is blamed on its own
 * line, `sisip` looks at the value there.
 */
function nilaiSisipan(g: Penulis, ekspresi: Ekspresi, dibawah: boolean): string {
  const kode = g.generateEkspresi(ekspresi);
  return g.penandaBaris && dibawah ? `__kwg.sisip(${kode})` : kode;
}

function apakahSurogatAtas(kode: number): boolean {
  return kode >= 0xd800 && kode <= 0xdbff;
}

function apakahSurogatBawah(kode: number): boolean {
  return kode >= 0xdc00 && kode <= 0xdfff;
}
