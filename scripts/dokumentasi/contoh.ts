/** Runs the examples of a document and tells what its code blocks should hold. */

import type { KueriBasisData } from "../../src/engine/eksekusi/basis-data.ts";
import { formatSource } from "../../src/host/engine-facade.ts";
import type { DocCode } from "../../src/screens/docs/document.ts";
import { deklarasiDalam, isiTabel } from "./contoh-tabel.ts";
import type { HalamanSumber } from "./halaman.ts";
import type { Bagian } from "./markdown.ts";
import { type Hasil, keJavaScript, Proyek } from "./proyek.ts";

export interface HasilContoh {
  /** What stands between the fences now, by the block's index in the document. */
  isi: [indeks: number, teks: string][];
  salah: { baris: number; pesan: string }[];
}

/** The example to which the next results belong. */
interface Contoh {
  sumber: string;
  /** Null when it was only to be read. */
  hasil: Hasil | null;
}

const LABEL_HASIL = new Set(["Keluaran", "Galat", "Respons", "js"]);
const PANAH = " → ";
const POLA_PERINTAH = /^kwg .+(\n(kwg|cd) .+)*$/;

export async function jalankanContoh(
  { id, bagian }: Pick<HalamanSumber, "id" | "bagian">,
  basisData: KueriBasisData,
): Promise<HasilContoh> {
  const hasil: HasilContoh = { isi: [], salah: [] };
  let proyek = new Proyek(berkasBagian(bagian), basisData);
  let ditampilkan = new Set<string>();
  let contoh: Contoh | null = null;
  let deklarasi: string[] = [];
  let nomor = 0;
  for (const [i, { blok, baris, pagar, arti }] of bagian.entries()) {
    if (blok.k === "h" && blok.l === 2) {
      proyek = new Proyek(berkasBagian(bagian.slice(i + 1)), basisData);
      ditampilkan = new Set();
      contoh = null;
      deklarasi = [];
    }
    deklarasi = deklarasiDalam(blok) ?? deklarasi;
    if (blok.k === "kode") nomor++;
    try {
      if (pagar && arti?.some((satu) => satu.hasil !== undefined)) {
        hasil.isi.push([i, await isiTabel(pagar.keterangan, arti, deklarasi)]);
      }
      if (blok.k !== "kode") continue;
      if (LABEL_HASIL.has(blok.b)) {
        const teks =
          blok.b === "Respons"
            ? await jawaban(proyek, pagar?.keterangan ?? "", blok.x)
            : hasilContoh(blok.b, contoh);
        hasil.isi.push([i, teks]);
      } else {
        const sisa = bagian.slice(i + 1);
        if (adalahPerintah(blok, sisa)) {
          const nanti = Object.entries(berkasBagian(sisa)).filter(([b]) => !ditampilkan.has(b));
          contoh = { sumber: blok.x, hasil: await jalankanPerintah(proyek, blok.x, nanti) };
        } else {
          const berkas = `coba/${id}-${nomor}.indo`;
          contoh = await jalankanBlok(blok, berkas, proyek, kodeBagian(sisa));
          ditampilkan.add(blok.b);
        }
        const utuh = blok.run === "jalan" || blok.b.endsWith(".indo");
        if (utuh && !contoh.hasil?.dilaporkan)
          hasil.isi.push([i, (await formatSource(blok.x)).teks.trim()]);
      }
    } catch (galat) {
      hasil.salah.push({ baris, pesan: galat instanceof Error ? galat.message : String(galat) });
    }
  }
  return hasil;
}

/** The files that the blocks of a section show; of several versions of one the first. */
function berkasBagian(bagian: readonly Bagian[]): Record<string, string> {
  const berkas: Record<string, string> = {};
  for (const { b: label, x: isi } of kodeBagian(bagian))
    if (adalahJalur(label)) berkas[label] ??= isi;
  return berkas;
}

/** Up to the next section. */
function kodeBagian(bagian: readonly Bagian[]): DocCode[] {
  const akhir = bagian.findIndex(({ blok }) => blok.k === "h" && blok.l === 2);
  const blok = (akhir < 0 ? bagian : bagian.slice(0, akhir)).map((satu) => satu.blok);
  return blok.filter((satu) => satu.k === "kode");
}

function adalahJalur(label: string): boolean {
  return /[./]/.test(label);
}

/** Lines for the console, below which stands what they print. */
function adalahPerintah({ run, x: isi }: DocCode, sisa: readonly Bagian[]): boolean {
  const berikut = kodeBagian(sisa)[0]?.b ?? "";
  return run === "ilustratif" && POLA_PERINTAH.test(isi) && LABEL_HASIL.has(berikut);
}

/** Without the files that the section only shows later: a command may be what makes them. */
async function jalankanPerintah(
  proyek: Proyek,
  perintah: string,
  nanti: readonly [berkas: string, isi: string][],
): Promise<Hasil> {
  for (const [berkas] of nanti) proyek.hapus(berkas);
  const hasil = await proyek.ketik(perintah.replaceAll("\n", " && "));
  for (const [berkas, isi] of nanti) if (!proyek.ada(berkas)) proyek.tulis(berkas, isi);
  return hasil;
}

async function jalankanBlok(
  { x: sumber, b: label, run }: DocCode,
  berkas: string,
  proyek: Proyek,
  sisaBagian: readonly DocCode[],
): Promise<Contoh> {
  const berikut = sisaBagian[0]?.b ?? "";
  if (run === "jalan" || run === "galat") {
    const hasil = await new Proyek({ [berkas]: sumber }).ketik(`kwg run '${berkas}'`);
    if (hasil.dilaporkan && run === "jalan") {
      throw new Error(`Contoh "jalan" ini mendapat laporan:\n${hasil.teks}`);
    }
    if (!hasil.dilaporkan && run === "galat") {
      throw new Error('Contoh "galat" ini berjalan tanpa laporan apa pun');
    }
    return { sumber, hasil };
  }
  if (run === "ilustratif") return { sumber, hasil: null };
  if (adalahJalur(label)) proyek.tulis(label, sumber);
  // A library is only run by the pages that use it.
  if (!label.endsWith(".indo") || /^ekspor /m.test(sumber)) return { sumber, hasil: null };
  // A page may need what only a visitor sends: then it runs when the section shows an answer.
  const bebas = berikut === "Respons" || !LABEL_HASIL.has(berikut);
  const dijawab = bebas && sisaBagian.some((satu) => satu.b === "Respons");
  const hasil = await proyek.ketik(`${dijawab ? "periksa" : "kwg run"} '${label}'`);
  if (hasil.dilaporkan && berikut !== "Galat") {
    throw new Error(`Halaman ini mendapat laporan:\n${hasil.teks}`);
  }
  return { sumber, hasil };
}

function hasilContoh(label: string, contoh: Contoh | null): string {
  if (label === "js" && contoh) return keJavaScript(contoh.sumber);
  if (!contoh?.hasil) throw new Error(`Tidak ada contoh yang dijalankan sebelum "${label}" ini`);
  const { teks, dilaporkan } = contoh.hasil;
  if (teks === "") throw new Error("Contoh sebelum blok ini tidak mencetak apa pun");
  if (dilaporkan !== (label === "Galat")) {
    throw new Error(`Blok ini berlabel "${dilaporkan ? "Galat" : "Keluaran"}", bukan "${label}"`);
  }
  return teks;
}

/**
 * With a request beside the label the block holds the page that answers. Otherwise each of its lines is
 * a request, and gets the status of its answer.
 */
async function jawaban(proyek: Proyek, permintaan: string, isi: string): Promise<string> {
  if (permintaan !== "") {
    const { status, badan } = await proyek.minta(permintaan);
    if (badan === "") throw new Error(`${permintaan} dijawab tanpa isi, dengan status ${status}`);
    return badan;
  }
  const baris: string[] = [];
  for (const satu of isi.split("\n").map((teks) => teks.split(PANAH)[0])) {
    const { status, lokasi } = await proyek.minta(satu);
    baris.push(satu + PANAH + (lokasi === undefined ? status : `${status} ke ${lokasi}`));
  }
  return baris.join("\n");
}
