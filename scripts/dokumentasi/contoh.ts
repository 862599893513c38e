/** Runs the examples of a document and tells what its code blocks should hold. */

import type { KueriBasisData } from "../../src/engine/eksekusi/basis-data.ts";
import { BERKAS_RUTE } from "../../src/engine/rute/akar-proyek.ts";
import { formatSource } from "../../src/host/engine-facade.ts";
import type { DocCode } from "../../src/screens/docs/document.ts";
import { AlamatBab } from "./alamat.ts";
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
/** What the frame around all pages of a site leaves to each one. */
const POLA_ISI = /<main>(.*)<\/main>/s;
const POLA_PERINTAH = /^kwg .+(\n(kwg|cd) .+)*$/;

/** One project goes through the whole document, as that of a reader who follows it to its end. */
export async function jalankanContoh(
  { id, bagian, lanjutan = [] }: Pick<HalamanSumber, "id" | "bagian" | "lanjutan">,
  basisData: KueriBasisData,
): Promise<HasilContoh> {
  const hasil: HasilContoh = { isi: [], salah: [] };
  const proyek = new Proyek({}, basisData);
  const alamat = new AlamatBab(proyek);
  if (bagian.some(({ blok }) => blok.k === "kode" && adalahJalur(blok.b))) {
    await proyek.ketik("kwg init");
  }
  for (const { blok } of lanjutan) if (blok.k === "kode") simpan(blok, proyek);
  /** Files that the section shows further down: the pages that use them are checked before. */
  let nanti = berkasNanti(proyek, bagian);
  let contoh: Contoh | null = null;
  let deklarasi: string[] = [];
  let nomor = 0;
  for (const [i, { blok, baris, pagar, arti }] of bagian.entries()) {
    const sisa = bagian.slice(i + 1);
    if (blok.k === "h" && blok.l === 2) {
      await proyek.ketik("cd");
      nanti = berkasNanti(proyek, sisa);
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
      if (blok.b === "Respons") {
        const permintaan = pagar?.keterangan ?? "";
        hasil.isi.push([i, await jawaban(alamat, baris, permintaan, blok.x)]);
      } else if (LABEL_HASIL.has(blok.b)) {
        hasil.isi.push([i, hasilContoh(blok.b, contoh)]);
      } else {
        if (adalahPerintah(blok, sisa)) {
          contoh = { sumber: blok.x, hasil: await jalankanPerintah(proyek, blok.x, nanti) };
        } else {
          nanti.delete(blok.b);
          const berkas = `coba/${id}-${nomor}.indo`;
          contoh = await jalankanBlok(blok, berkas, proyek, kodeBagian(sisa));
          if (blok.b === BERKAS_RUTE) alamat.catatRute(proyek.baca(BERKAS_RUTE), baris);
        }
        const utuh = blok.run === "jalan" || blok.b.endsWith(".indo");
        if (utuh && !contoh.hasil?.dilaporkan)
          hasil.isi.push([i, (await formatSource(blok.x)).teks.trim()]);
      }
    } catch (galat) {
      hasil.salah.push({ baris, pesan: galat instanceof Error ? galat.message : String(galat) });
    }
  }
  hasil.salah.push(...(await alamat.bukaSemua()));
  return hasil;
}

/** Writes what the section shows and the project lacks; of several versions of a file the first. */
function berkasNanti(proyek: Proyek, bagian: readonly Bagian[]): Map<string, string> {
  const nanti = new Map<string, string>();
  for (const { b: label, x: isi } of kodeBagian(bagian)) {
    if (!adalahJalur(label) || proyek.ada(label)) continue;
    proyek.tulis(label, isi);
    nanti.set(label, isi);
  }
  return nanti;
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
  nanti: ReadonlyMap<string, string>,
): Promise<Hasil> {
  for (const berkas of nanti.keys()) proyek.hapus(berkas);
  const hasil = await proyek.ketik(perintah.replaceAll("\n", " && "));
  for (const [berkas, isi] of nanti) if (!proyek.ada(berkas)) proyek.tulis(berkas, isi);
  return hasil;
}

function simpan({ x: isi, b: label, tambah }: DocCode, proyek: Proyek): void {
  if (tambah) proyek.tulis(label, `${proyek.baca(label)}${isi}`);
  else if (adalahJalur(label)) proyek.tulis(label, isi);
}

async function jalankanBlok(
  blok: DocCode,
  berkas: string,
  proyek: Proyek,
  sisaBagian: readonly DocCode[],
): Promise<Contoh> {
  const { x: sumber, b: label, run } = blok;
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
  simpan(blok, proyek);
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
async function jawaban(
  alamat: AlamatBab,
  letak: number,
  permintaan: string,
  isi: string,
): Promise<string> {
  if (permintaan !== "") {
    const { status, badan } = await alamat.minta(permintaan, letak);
    if (badan === "") throw new Error(`${permintaan} dijawab tanpa isi, dengan status ${status}`);
    return POLA_ISI.exec(badan)?.[1] ?? badan;
  }
  const baris: string[] = [];
  for (const satu of isi.split("\n").map((teks) => teks.split(PANAH)[0])) {
    const { status, lokasi } = await alamat.minta(satu, letak);
    baris.push(satu + PANAH + (lokasi === undefined ? status : `${status} ke ${lokasi}`));
  }
  return baris.join("\n");
}
