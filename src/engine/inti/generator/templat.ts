// Template literals and html blocks.

import type { HtmlTemplate, TemplateLiteral } from "../simpul.ts";
import type { Penulis } from "./penulis.ts";

const PERLU_ESCAPE = /[\\`$\u0000-\u001f\u007f\u2028\u2029\ud800-\udfff]/;

export function generateTemplateLiteral(g: Penulis, { bagian }: TemplateLiteral): string {
  let kode = "`";
  for (const isi of bagian) {
    kode +=
      isi.tipe === "TemplateTeks"
        ? escapeTeksTemplate(isi.nilai)
        : `\${${g.generateEkspresi(isi.ekspresi)}}`;
  }
  return `${kode}\``;
}

/** Writes a template's text so that JavaScript reads the same text back. */
export function escapeTeksTemplate(teks: string): string {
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
export function generateHtmlTemplate(g: Penulis, { bagian }: HtmlTemplate): string {
  const teks: string[] = [];
  const konteks: string[] = [];
  let nilai = "";
  let kini = "";
  for (const isi of bagian) {
    if (isi.tipe === "HtmlTeks") {
      kini += isi.nilai;
      continue;
    }
    teks.push(kini);
    kini = "";
    if (konteks.length > 0) nilai += ", ";
    nilai += g.generateEkspresi(isi.ekspresi);
    konteks.push(isi.konteks);
  }
  teks.push(kini);
  const hanyaTeks = konteks.every((satu) => satu === "teks");
  const daftarKonteks = hanyaTeks ? "" : `, ${JSON.stringify(konteks)}`;
  return `__kwg.html(${JSON.stringify(teks)}, [${nilai}]${daftarKonteks})`;
}

function apakahSurogatAtas(kode: number): boolean {
  return kode >= 0xd800 && kode <= 0xdbff;
}

function apakahSurogatBawah(kode: number): boolean {
  return kode >= 0xdc00 && kode <= 0xdfff;
}
