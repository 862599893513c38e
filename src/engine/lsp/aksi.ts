/** Quick fixes for the diagnostics of scripts. One is offered only after it has been tried out. */
import { bacaDirektif } from "../analisis/util/direktif.ts";
import { apakahKomponen, diagnostikDokumen, SEVERITAS } from "./diagnostik.ts";
import { Dokumen } from "./dokumen.ts";
import { modelDari } from "./model.ts";
import { catatanDari, posisiDari } from "./pesan.ts";
import { keModel, posisiSah } from "./posisi-lsp.ts";
import type { AksiKode, Diagnostik, PosisiLsp, RentangLsp, SuntinganTeks } from "./protokol.ts";

interface Kandidat {
  title: string;
  edits: SuntinganTeks[];
  /** The one that the editor applies when it is not asked which. */
  pilihanUtama: boolean;
}

type PembuatKandidat = (dokumen: Dokumen, diagnostik: Diagnostik) => Kandidat | null;

const JENIS = "quickfix";
const MAKS_DIAGNOSTIK = 20;
/** The longest text that a title shows, in UTF-16 units. */
const MAKS_JUDUL = 40;
/** In UTF-16 units. A longer text takes too long to check again. */
const MAKS_TEKS = 2_000_000;

/** A name, or a member such as `konsol.catat`. */
const POLA_NAMA = /^[A-Za-z_$][A-Za-z0-9_$]*(?:\.[A-Za-z_$][A-Za-z0-9_$]*)?$/;
/** Findings whose suggestion replaces the name that they mark. */
const KODE_NAMA = new Set(["identifier-tak-dikenal", "metode-salah-eja"]);

const PEMBUAT: readonly PembuatKandidat[] = [
  kandidatPerbaikan,
  kandidatSaran,
  kandidatTetapKeUbah,
  kandidatEscape,
  kandidatAbaikan,
];

/** `range` and `context` are as the client sent them. */
export function aksiKode(dokumen: Dokumen, range: unknown, context: unknown): AksiKode[] {
  const diminta = bacaRentang(range);
  if (!diminta || apakahKomponen(dokumen) || !mintaPerbaikan(context)) return [];
  const semua = diagnostikDokumen(dokumen);
  return semua
    .filter((diagnostik) => bersinggungan(diagnostik.range, diminta))
    .slice(0, MAKS_DIAGNOSTIK)
    .flatMap((diagnostik) =>
      PEMBUAT.flatMap((buat): AksiKode[] => {
        const kandidat = buat(dokumen, diagnostik);
        if (!kandidat || !terbukti(dokumen, kandidat, diagnostik, semua)) return [];
        const { title, edits, pilihanUtama } = kandidat;
        return [
          {
            title,
            kind: JENIS,
            diagnostics: [diagnostik],
            isPreferred: pilihanUtama,
            edit: { changes: { [dokumen.uri]: edits } },
          },
        ];
      }),
    );
}

/** The text of a document with edits that do not overlap. */
export function terapkan(dokumen: Dokumen, edits: readonly SuntinganTeks[]): string {
  const offset = ({ line, character }: PosisiLsp) => dokumen.offsetDari(line, character);
  return edits
    .map(({ range, newText }) => ({ a: offset(range.start), b: offset(range.end), newText }))
    .sort((x, y) => y.a - x.a)
    .reduce((teks, { a, b, newText }) => teks.slice(0, a) + newText + teks.slice(b), dokumen.teks);
}

function bacaRentang(nilai: unknown): RentangLsp | null {
  const { start, end } = catatanDari(nilai);
  const [awal, akhir] = [bacaPosisi(start), bacaPosisi(end)];
  return awal && akhir && { start: awal, end: akhir };
}

function bacaPosisi(nilai: unknown): PosisiLsp | null {
  const posisi = posisiDari({ position: nilai });
  return posisi && posisiSah(posisi) ? posisi : null;
}

/** Whether the client wants quick fixes; one that names no kinds wants all. */
function mintaPerbaikan(context: unknown): boolean {
  const { only } = catatanDari(context);
  if (!Array.isArray(only)) return true;
  return only.some(
    (jenis) =>
      typeof jenis === "string" &&
      (jenis === "" || jenis === JENIS || jenis.startsWith(`${JENIS}.`)),
  );
}

function bersinggungan(a: RentangLsp, b: RentangLsp): boolean {
  return !sesudah(a.start, b.end) && !sesudah(b.start, a.end);
}

function sesudah(a: PosisiLsp, b: PosisiLsp): boolean {
  return a.line > b.line || (a.line === b.line && a.character > b.character);
}

/** What whoever found the fault knows to be right. */
function kandidatPerbaikan(_dokumen: Dokumen, { data }: Diagnostik): Kandidat | null {
  const edits = data?.perbaikan;
  return edits ? { title: judulPerbaikan(edits), edits: [...edits], pilihanUtama: true } : null;
}

function judulPerbaikan(edits: readonly SuntinganTeks[]): string {
  const [{ range, newText }] = edits;
  const teks = newText.trim();
  if (edits.length > 1 || teks.length > MAKS_JUDUL || teks.includes("\n")) return "Perbaiki";
  if (teks === "") return "Hapus";
  const kosong = !sesudah(range.end, range.start);
  return kosong ? `Tambahkan ${teks}` : `Ganti dengan ${teks}`;
}

/** A name that is nearly that of a known one. */
function kandidatSaran(_dokumen: Dokumen, { code, data, range }: Diagnostik): Kandidat | null {
  const saran = data?.saran ?? "";
  if (!KODE_NAMA.has(code) || !POLA_NAMA.test(saran)) return null;
  return {
    title: `Ganti dengan "${saran}"`,
    edits: [{ range, newText: saran }],
    pilihanUtama: true,
  };
}

/** A constant that is assigned to. */
function kandidatTetapKeUbah(
  dokumen: Dokumen,
  { code, message, range }: Diagnostik,
): Kandidat | null {
  if (code !== "KesalahanSimbol" || !message.includes('dideklarasikan dengan "tetap"')) return null;
  const { baris, kolom } = keModel(range.start);
  const info = modelDari(dokumen).entriMulai(baris, kolom)?.info;
  if (info?.jenis !== "tetap") return null;
  const line = info.baris - 1;
  const character = info.kolom - 1;
  if (!dokumen.teksBaris(line).startsWith("tetap", character)) return null;
  const kata = { start: { line, character }, end: { line, character: character + "tetap".length } };
  return {
    title: `Ubah deklarasi "${info.nama}" menjadi "ubah" (agar dapat diisi ulang)`,
    edits: [{ range: kata, newText: "ubah" }],
    pilihanUtama: false,
  };
}

function kandidatEscape(dokumen: Dokumen, { code, range }: Diagnostik): Kandidat | null {
  const { start } = range;
  if (code !== "escape-tak-perlu" || dokumen.teksBaris(start.line)[start.character] !== "\\") {
    return null;
  }
  const end = { line: start.line, character: start.character + 1 };
  return {
    title: "Hapus backslash yang tidak perlu",
    edits: [{ range: { start, end }, newText: "" }],
    pilihanUtama: true,
  };
}

/** Silences a warning that may be meant so. */
function kandidatAbaikan(dokumen: Dokumen, { code, data, range }: Diagnostik): Kandidat | null {
  if (!data?.bolehDiabaikan) return null;
  const { line } = range.start;
  const atas = dokumen.teksBaris(line - 1);
  // The second line of these two is the one that the directive speaks of.
  const adaDirektif = line > 0 && bacaDirektif(atas).has(2);
  const di = adaDirektif ? { line: line - 1, character: atas.length } : { line, character: 0 };
  const indentasi = /^[ \t]*/.exec(dokumen.teksBaris(line))?.[0] ?? "";
  const akhirBaris = dokumen.teks.includes("\r\n") ? "\r\n" : "\n";
  return {
    title: `Abaikan "${code}" untuk baris ini (// abaikan-analisis)`,
    edits: [
      {
        range: { start: di, end: di },
        newText: adaDirektif
          ? `, ${code}`
          : `${indentasi}// abaikan-analisis: ${code}${akhirBaris}`,
      },
    ],
    pilihanUtama: false,
  };
}

/**
 * Whether the edits take away this diagnostic, no other one, and bring none. Behind a text that could not
 * be read, others may come to light once it can: there it counts that reading gets further.
 */
function terbukti(
  dokumen: Dokumen,
  { edits }: Kandidat,
  { code, range, severity, data }: Diagnostik,
  semua: readonly Diagnostik[],
): boolean {
  if (dokumen.teks.length > MAKS_TEKS) return false;
  const { uri, idBahasa, versi } = dokumen;
  const hasil = new Dokumen(uri, idBahasa, versi, terapkan(dokumen, edits));
  const temuan = diagnostikDokumen(hasil);
  if (severity === SEVERITAS.galat && data?.perbaikan) {
    const sampaiSini = (satu: Diagnostik) =>
      satu.severity === SEVERITAS.galat && !sesudah(satu.range.start, range.start);
    return temuan.filter(sampaiSini).length < semua.filter(sampaiSini).length;
  }
  const sisa = hitungKode(temuan);
  const sebelum = hitungKode(semua);
  if (data?.perbaikan) {
    // A declaration that was missing may explain several findings.
    const berkurang = (sisa.get(code) ?? 0) < (sebelum.get(code) ?? 0);
    return berkurang && [...sisa].every(([kode, n]) => n <= (sebelum.get(kode) ?? 0));
  }
  sisa.set(code, (sisa.get(code) ?? 0) + 1);
  return sisa.size === sebelum.size && [...sisa].every(([kode, n]) => sebelum.get(kode) === n);
}

function hitungKode(daftar: readonly Diagnostik[]): Map<string, number> {
  const jumlah = new Map<string, number>();
  for (const { code } of daftar) jumlah.set(code, (jumlah.get(code) ?? 0) + 1);
  return jumlah;
}
