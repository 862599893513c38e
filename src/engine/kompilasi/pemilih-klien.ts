/**
 * `pilih("beli")` in a client block looks for a tag of that name. When the page beside it has an element
 * with that id or class instead, only the sign in front is missing.
 */
import type { Temuan } from "../analisis/index.ts";
import { TAG_HTML } from "../bahasa/tag-html.ts";
import type { Posisi, Program } from "../inti/simpul.ts";
import { sisipSebelum } from "../inti/sunting.ts";
import { argumenKe, simpulBerjenis } from "../inti/telusur.ts";

/** What `pilih` is asked for, where that is a plain word. */
interface PemilihPolos extends Posisi {
  nama: string;
}

/** The ids and classes that the page's own markup gives, with the sign by which they are chosen. */
export type TandaElemen = ReadonlyMap<string, "#" | ".">;

const PEMILIH: ReadonlySet<string> = new Set(["pilih", "pilih_semua"]);
const POLA_KATA = /^[A-Za-z][\w-]*$/;
const POLA_NAMA_ELEMEN = /\b(id|class)\s*=\s*["']([^"'<>]*)["']/g;

function pemilihPolos(klien: Program): PemilihPolos[] {
  return simpulBerjenis(klien, "Panggilan").flatMap((panggilan): PemilihPolos[] => {
    const { pemanggil } = panggilan;
    if (pemanggil.tipe !== "Identifier" || !PEMILIH.has(pemanggil.nama)) return [];
    const pemilih = argumenKe(panggilan, 0);
    if (pemilih?.tipe !== "String" || !POLA_KATA.test(pemilih.nilai)) return [];
    const { nilai: nama, baris, kolom } = pemilih;
    return [{ nama, baris, kolom }];
  });
}

export function temuanPemilih(klien: Program, tanda: TandaElemen): Temuan[] {
  return pemilihPolos(klien).flatMap(({ nama, baris, kolom }): Temuan[] => {
    const awalan = tanda.get(nama);
    if (!awalan || TAG_HTML.has(nama.toLowerCase())) return [];
    const hasil = `"${awalan}${nama}"`;
    const sebutan = awalan === "#" ? "id" : "class";
    const pesan = `"${nama}" mencari tag <${nama}>. Elemen dengan ${sebutan} itu dipilih dengan ${hasil}`;
    const perbaikan = [sisipSebelum({ baris, kolom: kolom + 1 }, awalan)];
    return [{ jenis: "pemilih-klien", nama, pesan, baris, kolom, saran: null, perbaikan }];
  });
}

export function tandaElemen(halaman: Program): TandaElemen {
  const hasil = new Map<string, "#" | ".">();
  for (const { nilai } of simpulBerjenis(halaman, "HtmlTeks")) {
    for (const [, atribut, isi] of nilai.matchAll(POLA_NAMA_ELEMEN)) {
      for (const nama of isi.split(/\s+/)) {
        if (atribut === "id") hasil.set(nama, "#");
        else if (!hasil.has(nama)) hasil.set(nama, ".");
      }
    }
  }
  return hasil;
}
