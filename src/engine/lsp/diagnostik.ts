/** What the checkers find in a document, as the client shows it. */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { daftarKonflik, PESAN_KONFLIK } from "../inti/tanda-konflik.ts";
import { type KesalahanKawung, KesalahanProgram, type Suntingan } from "../kesalahan.ts";
import { komponenTampak } from "../kompilasi/kompilator.ts";
import { periksaBertahap, type SumberTerurai } from "../kompilasi/periksa.ts";
import { KesalahanRute, parseRuteDariSource } from "../rute/parser.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { Dokumen } from "./dokumen.ts";
import { akhirKata } from "./kata.ts";
import { adalahBerkasRute, diagnostikKomponen } from "./komponen/berkas-kwg.ts";
import { diagnostikImpor } from "./komponen/panggilan.ts";
import { type ModelDokumen, modelBertahap } from "./model.ts";
import type { Diagnostik, Keparahan, RentangLsp, SuntinganTeks } from "./protokol.ts";
import { akarProyek, type OpsiProyek } from "./proyek.ts";
import { diagnostikPustaka } from "./pustaka-navigasi.ts";

export interface OpsiDiagnostik extends OpsiProyek {
  /** Warnings also count as one error. */
  ketat?: boolean;
}

/** What a checker found; only a warning has a name to suggest, or may be silenced. */
interface Temuan {
  baris?: number;
  kolom?: number;
  saran?: string | null;
  abaikanDi?: number;
  perbaikan?: readonly Suntingan[];
  judulPerbaikan?: string;
}

export const SEVERITAS = Object.freeze({ galat: 1, peringatan: 2 } as const);

/** All prices of a list share one cure, which mends them together. */
const sudahLsp = new WeakMap<readonly Suntingan[], SuntinganTeks[]>();

export function apakahKomponen({ uri, idBahasa }: Pick<Dokumen, "uri" | "idBahasa">): boolean {
  return /\.kwg$/i.test(uri) || idBahasa === "kwg";
}

/** In the order of the text. A checker that fails is itself reported, at the start of the text. */
export function diagnostikDokumen(dokumen: Dokumen, opsi?: OpsiDiagnostik): Diagnostik[] {
  return sekaligus(diagnostikBertahap(dokumen, opsi));
}

/** The same in steps. They are worth nothing once the text has changed. */
export function* diagnostikBertahap(
  dokumen: Dokumen,
  opsi: OpsiDiagnostik = {},
): Bertahap<Diagnostik[]> {
  const konflik = daftarKonflik(dokumen.teks);
  if (konflik.length > 0) return konflik.map((satu) => diagnostikGalat(dokumen, satu));
  const hasil: Diagnostik[] = [];
  try {
    if (!apakahKomponen(dokumen)) yield* periksaNaskah(dokumen, opsi, hasil);
    else if (adalahBerkasRute(dokumen.uri)) periksaRute(dokumen, opsi, hasil);
    else hasil.push(...diagnostikKomponen(dokumen));
  } catch (galat) {
    hasil.push(galatInternal(dokumen, galat));
  }
  const sisaKonflik = hasil.filter(({ message }) => message === PESAN_KONFLIK);
  if (sisaKonflik.length > 0) return sisaKonflik;
  return hasil.sort(
    ({ range: { start: a }, severity: s }, { range: { start: b }, severity: t }) =>
      a.line - b.line || a.character - b.character || s - t,
  );
}

/** The same for a file that no client has open. `folder` is where the client's projects lie. */
export function diagnostikBerkas(
  jalur: string,
  teks: string,
  folder: string,
): Bertahap<Diagnostik[]> {
  const dokumen = new Dokumen(pathToFileURL(jalur).href, "kawung", 0, teks);
  return diagnostikBertahap(dokumen, { rootUri: pathToFileURL(folder).href });
}

function* periksaNaskah(
  dokumen: Dokumen,
  opsi: OpsiDiagnostik,
  hasil: Diagnostik[],
): Bertahap<void> {
  const model = yield* modelBertahap(dokumen);
  const { galat, peringatan } = yield* periksaBertahap(dokumen.teks, {
    ketat: opsi.ketat === true,
    terurai: terurai(model),
    root: akarProyek(dokumen.uri, opsi.rootUri) ?? undefined,
  });
  for (const satu of peringatan) {
    hasil.push(diagnostik(dokumen, satu, satu.pesan, satu.jenis, "peringatan"));
  }
  for (const satu of galat) hasil.push(diagnostikGalat(dokumen, satu));
  hasil.push(...diagnostikImpor(dokumen, opsi));
  const { siap, barisAsli } = model;
  if (!siap || siap.daftarPustaka.length === 0) return;
  for (const satu of diagnostikPustaka(dokumen, siap.daftarPustaka, barisAsli, opsi)) {
    hasil.push(diagnostik(dokumen, satu, satu.pesan, "KesalahanPustaka", "galat"));
  }
}

/** What the check takes over from the model; undefined for a text that nothing could be made of. */
function terurai({ siap, uraian, tabel, komponen }: ModelDokumen): SumberTerurai | undefined {
  if (!siap?.praProses || !tabel) return undefined;
  const dasar = { pra: siap.praProses, uraian };
  // The model also declares components whose names the program takes for itself.
  const samaNama = komponenTampak(dasar.pra, uraian.program).length === komponen.length;
  return samaNama ? { ...dasar, tabel } : dasar;
}

function periksaRute(dokumen: Dokumen, opsi: OpsiProyek, hasil: Diagnostik[]): void {
  try {
    const akar = akarProyek(dokumen.uri, opsi.rootUri);
    for (const satu of parseRuteDariSource(dokumen.teks)) {
      if (akar === null || existsSync(join(akar, satu.target))) continue;
      const pesan = `Berkas "${satu.target}" tidak ada di folder proyek ini. Buat berkasnya di sana, atau perbaiki namanya.`;
      hasil.push(diagnostik(dokumen, satu, pesan, "halaman-hilang", "peringatan"));
    }
  } catch (galat) {
    if (!(galat instanceof KesalahanProgram || galat instanceof KesalahanRute)) throw galat;
    hasil.push(diagnostikGalat(dokumen, galat));
  }
}

function diagnostikGalat(dokumen: Dokumen, galat: KesalahanKawung): Diagnostik {
  return diagnostik(dokumen, galat, galat.teks, galat.name, "galat");
}

function diagnostik(
  dokumen: Dokumen,
  temuan: Temuan,
  message: string,
  code: string,
  severitas: keyof typeof SEVERITAS,
): Diagnostik {
  const severity: Keparahan = SEVERITAS[severitas];
  const { saran, abaikanDi, perbaikan, judulPerbaikan } = temuan;
  const hasil: Diagnostik = {
    range: rentangTemuan(dokumen, temuan.baris, temuan.kolom),
    severity,
    code,
    source: "kawung",
    message,
  };
  const data: Diagnostik["data"] = {};
  if (saran) data.saran = saran;
  if (abaikanDi) data.abaikanDi = abaikanDi;
  if (perbaikan) data.perbaikan = suntinganLsp(perbaikan);
  if (perbaikan && judulPerbaikan) data.judulPerbaikan = judulPerbaikan;
  if (Object.keys(data).length > 0) hasil.data = data;
  return hasil;
}

function suntinganLsp(perbaikan: readonly Suntingan[]): SuntinganTeks[] {
  const ada = sudahLsp.get(perbaikan);
  if (ada) return ada;
  const hasil = perbaikan.map(({ baris, kolom, akhirBaris, akhirKolom, teks }) => ({
    range: {
      start: { line: baris - 1, character: kolom - 1 },
      end: { line: akhirBaris - 1, character: akhirKolom - 1 },
    },
    newText: teks,
  }));
  sudahLsp.set(perbaikan, hasil);
  return hasil;
}

/** The word that begins at a place, else one character; without a line, the rest of the first one. */
function rentangTemuan(dokumen: Dokumen, baris?: number, kolom?: number): RentangLsp {
  const adaBaris = nomorSah(baris);
  const line = adaBaris ? baris - 1 : 0;
  const isi = dokumen.teksBaris(line);
  const awal = nomorSah(kolom) ? Math.min(kolom - 1, isi.length) : 0;
  const kata = akhirKata(isi, awal);
  const akhir = kata > awal ? kata : Math.min(awal + 1, isi.length);
  return {
    start: { line, character: awal },
    end: { line, character: adaBaris ? akhir : isi.length },
  };
}

function nomorSah(nomor: number | undefined): nomor is number {
  return nomor !== undefined && Number.isInteger(nomor) && nomor >= 1;
}

function galatInternal(dokumen: Dokumen, galat: unknown): Diagnostik {
  return {
    range: rentangTemuan(dokumen, 1, 1),
    severity: SEVERITAS.galat,
    source: "kawung",
    code: "KesalahanInternal",
    message: `Kesalahan internal pemeriksa (laporkan sebagai bug): ${namaGalat(galat) ?? "Error"}`,
  };
}

function namaGalat(galat: unknown): string | null {
  return galat instanceof Error && galat.name ? galat.name : null;
}
