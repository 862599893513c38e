/** Makes the documents of the app from their Markdown, and says what is wrong with them. */
import {
  anchorOf,
  type DocBlock,
  type DocPage,
  type DocSpan,
  headingsOf,
  spansText,
} from "../../src/screens/docs/document.ts";
import { type Bagian, bacaMarkdown, type Lapor } from "./markdown.ts";
import { namaDalamTabel } from "./tabel.ts";

/** A document with the places of its blocks in the source, in the same order as `blok`. */
export interface HalamanSumber extends DocPage {
  bagian: Bagian[];
  /** Of the document whose project this one goes on with. */
  lanjutan?: Bagian[];
}

interface HalamanTerbaca extends Omit<HalamanSumber, "lanjutan"> {
  urutan: number;
  lanjutan?: string;
}

export interface Dokumentasi {
  /** In the order of the list in the app. */
  halaman: HalamanSumber[];
  /** "id.md:baris: pesan". */
  salah: string[];
}

const KEPALA = ["judul", "ringkas", "kategori", "urutan"] as const;
const POLA_ID = /^[a-z0-9-]+$/;
const MAKS_BARIS_KODE = 24;
const MAKS_LEBAR_KODE = 303;

/** `teks` holds the Markdown by the document's id. */
export function susunDokumentasi(teks: Readonly<Record<string, string>>): Dokumentasi {
  const salah: string[] = [];
  const lapor = (id: string): Lapor => {
    return (baris, pesan) => void salah.push(`${id}.md:${baris}: ${pesan}`);
  };
  const halaman = Object.entries(teks)
    .map(([id, isi]) => bacaHalaman(id, isi, lapor(id)))
    .sort((a, b) => a.urutan - b.urutan || (a.id < b.id ? -1 : 1));
  const jangkar = new Map(
    halaman.map((satu) => [satu.id, new Set(headingsOf(satu).map(({ anchor }) => anchor))]),
  );
  for (const { id, bagian } of halaman) {
    for (const { blok, baris } of bagian) {
      for (const tautan of tautanDalam(blok)) {
        const [tujuan, tempat] = tautan.split("#");
        const ada = tempat === undefined || jangkar.get(tujuan)?.has(tempat);
        if (!jangkar.has(tujuan)) lapor(id)(baris, `Tidak ada dokumen "${tujuan}"`);
        else if (!ada) lapor(id)(baris, `"${tujuan}" tidak punya bagian "#${tempat}"`);
      }
    }
  }
  for (const [i, { id, kategori, urutan }] of halaman.entries()) {
    const sebelum = halaman[i - 1];
    if (sebelum?.urutan === urutan) lapor(id)(1, `Urutan ${urutan} sudah dipakai ${sebelum.id}.md`);
    const terpisah = halaman
      .slice(0, Math.max(0, i - 1))
      .some((satu) => satu.kategori === kategori);
    if (terpisah && sebelum.kategori !== kategori) {
      lapor(id)(1, `Dokumen "${kategori}" harus berurutan, tetapi ${sebelum.id}.md di antaranya`);
    }
  }
  const lengkap = halaman.map(({ urutan: _, lanjutan, ...satu }): HalamanSumber => {
    if (lanjutan === undefined) return satu;
    const asal = halaman.find(({ id }) => id === lanjutan);
    if (!asal) lapor(satu.id)(1, `Tidak ada dokumen "${lanjutan}"`);
    return { ...satu, lanjutan: asal?.bagian };
  });
  return { halaman: lengkap, salah };
}

function bacaHalaman(id: string, teks: string, lapor: Lapor): HalamanTerbaca {
  if (!POLA_ID.test(id)) lapor(1, "Nama berkas hanya berisi huruf kecil, angka, dan tanda hubung");
  const { kepala, bagian } = bacaMarkdown(teks, lapor);
  for (const nama of KEPALA) if (!kepala.get(nama)) lapor(1, `"${nama}" belum diisi`);
  const urutan = Number(kepala.get("urutan"));
  if (Number.isNaN(urutan)) lapor(1, '"urutan" adalah angka');
  if (bagian.length === 0) lapor(1, "Dokumen ini belum berisi apa-apa");
  periksaJudul(bagian, lapor);
  periksaTabel(bagian, lapor);
  for (const { blok, baris } of bagian) periksaBlok(blok, (pesan) => lapor(baris, pesan));
  const [judul = "", ringkas = "", kategori = ""] = KEPALA.map((nama) => kepala.get(nama));
  const dicari = kepala.get("dicari");
  const lanjutan = kepala.get("lanjutan");
  const blok = bagian.map((satu) => satu.blok);
  const isi = { id, judul, ringkas, kategori, ...(dicari && { dicari }), urutan, blok, bagian };
  return { ...isi, lanjutan };
}

function periksaJudul(bagian: readonly Bagian[], lapor: Lapor): void {
  const jangkar = new Set<string>();
  let adaBagian = false;
  for (const { blok, baris } of bagian) {
    if (blok.k !== "h") continue;
    adaBagian ||= blok.l === 2;
    if (!adaBagian) lapor(baris, 'Bagian "###" harus berada di dalam bagian "##"');
    const satu = anchorOf(spansText(blok.s));
    if (jangkar.has(satu))
      lapor(baris, `Judul ini sama dengan judul lain di dokumen ini: #${satu}`);
    jangkar.add(satu);
  }
}

/** A reference table may come in parts: between them they have each name once. */
function periksaTabel(bagian: readonly Bagian[], lapor: Lapor): void {
  const kurang = new Map<string, { baris: number; nama: Set<string> }>();
  for (const { arti, pagar, baris } of bagian) {
    if (!arti || !pagar) continue;
    const tabel = pagar.keterangan;
    const nama = kurang.get(tabel)?.nama ?? new Set(namaDalamTabel(tabel));
    kurang.set(tabel, { baris, nama });
    if (arti.length === 0) nama.clear();
    for (const satu of arti) {
      if (!nama.delete(satu.nama)) lapor(baris, `"${satu.nama}" sudah ada di tabel "${tabel}"`);
    }
  }
  for (const [tabel, { baris, nama }] of kurang) {
    if (nama.size > 0) lapor(baris, `Tabel "${tabel}" belum memuat: ${[...nama].join(", ")}`);
  }
}

function periksaBlok(blok: DocBlock, lapor: (pesan: string) => void): void {
  if (blok.k === "tbl" && blok.r.some((baris) => baris.length !== blok.h.length)) {
    lapor("Setiap baris tabel punya sel sebanyak judulnya");
  }
  if (blok.k !== "kode") return;
  const baris = blok.x.split("\n");
  if (blok.x !== blok.x.trim()) lapor("Kode tidak diawali atau diakhiri baris kosong atau spasi");
  if (blok.x.includes("\t")) lapor("Kode diinden dengan spasi, bukan TAB");
  if (baris.length > MAKS_BARIS_KODE) {
    lapor(`Kode ini ${baris.length} baris; yang muat dibaca di ponsel ${MAKS_BARIS_KODE}`);
  }
  if (baris.some((satu) => satu.length > MAKS_LEBAR_KODE)) {
    lapor(`Baris kode paling panjang ${MAKS_LEBAR_KODE} karakter`);
  }
}

function tautanDalam(blok: DocBlock): string[] {
  return spanDalam(blok).flatMap((span) => (span.t === "a" ? [span.h] : []));
}

function spanDalam(blok: DocBlock): DocSpan[] {
  switch (blok.k) {
    case "kode":
      return [];
    case "ul":
    case "ol":
      return blok.i.flat();
    case "tbl":
      return [...blok.h, ...blok.r.flat()].flat();
    default:
      return blok.s;
  }
}
