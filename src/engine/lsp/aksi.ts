/**
 * Quick fixes for the diagnostics of scripts. Whoever finds a fault also knows the cure, but all of them pass here:
 * one is offered only when it writes nothing anew that the user wrote, and has been tried out.
 */
import { bacaDirektif } from "../analisis/util/direktif.ts";
import { apakahKomponen, diagnostikDokumen, SEVERITAS } from "./diagnostik.ts";
import { Dokumen } from "./dokumen.ts";
import { catatanDari, posisiDari } from "./pesan.ts";
import { posisiSah } from "./posisi-lsp.ts";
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

/** Numbers and texts. */
const POLA_NILAI = /"[^"\n]*"|'[^'\n]*'|`[^`]*`|\d[\w.]*/g;

/** `Rp 15.000,-` */
const POLA_HARGA = /^(?:Rp|IDR)?\.?\s*(\d[\d.,]*?)(?:,-|,00)?$/i;

const PEMBUAT: readonly PembuatKandidat[] = [kandidatPerbaikan, kandidatAbaikan];

/** `range` and `context` are as the client sent them. */
export function aksiKode(dokumen: Dokumen, range: unknown, context: unknown): AksiKode[] {
  const diminta = bacaRentang(range);
  if (!diminta || apakahKomponen(dokumen) || !mintaPerbaikan(context)) return [];
  const semua = diagnostikDokumen(dokumen);
  return semua
    .filter((diagnostik) => bersinggungan(diagnostik.range, diminta))
    .filter((satu) => !ikutan(satu, semua))
    .slice(0, MAKS_DIAGNOSTIK)
    .flatMap((diagnostik) =>
      PEMBUAT.flatMap((buat): AksiKode[] => {
        const kandidat = buat(dokumen, diagnostik);
        if (!kandidat || !nilaiTetap(dokumen, kandidat) || sebelumKode(dokumen, kandidat))
          return [];
        if (!terbukti(dokumen, kandidat, diagnostik, semua)) return [];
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

/** Whether an error follows another one on its line, and is most likely only its echo. */
function ikutan(
  { code: milik, range, severity }: Diagnostik,
  semua: readonly Diagnostik[],
): boolean {
  if (severity !== SEVERITAS.galat) return false;
  const { line, character } = range.start;
  return semua.some(
    ({ severity: s, code, range: { start } }) =>
      s === severity &&
      code === "KesalahanParser" &&
      start.line === line &&
      (start.character < character || milik !== code),
  );
}

/** Whether a fix leaves the user's numbers and texts as they are, but for the signs of a price and missing quotes. */
function nilaiTetap(dokumen: Dokumen, { edits }: Kandidat): boolean {
  const nilai = (teks: string) => (tandaBiasa(teks).match(POLA_NILAI) ?? []).join();
  return edits.every(({ range: { start, end }, newText }) => {
    const awal = dokumen.offsetDari(start.line, start.character);
    const akhir = dokumen.offsetDari(end.line, end.character);
    const lama = dokumen.teks.slice(awal, akhir);
    const harga = POLA_HARGA.exec(lama)?.[1].replace(/[.,]/g, "");
    return (
      nilai(lama) === nilai(newText) ||
      tanpaKutip(lama) === tanpaKutip(newText) ||
      newText === harga
    );
  });
}

function tanpaKutip(teks: string): string {
  return teks.replace(/["']/g, "");
}

/** `telur // 12;` was to divide. With a ";" in front the rest would stay a comment. */
function sebelumKode(dokumen: Dokumen, { edits }: Kandidat): boolean {
  return edits.some(({ range: { end }, newText }) => {
    const sisa = dokumen.teksBaris(end.line).slice(end.character);
    return newText.endsWith(";") && /^\s*\/\/.*;[\s})]*$/.test(sisa);
  });
}

/** As it is typed: chats and phones have signs of their own for quotes, "²" and "…". */
function tandaBiasa(teks: string): string {
  return teks.normalize("NFKC").replace(/[“”„]/g, '"').replace(/[‘’‚]/g, "'");
}

/** What whoever found the fault knows to be right. */
function kandidatPerbaikan(dokumen: Dokumen, { data, range }: Diagnostik): Kandidat | null {
  const edits = data?.perbaikan;
  if (!edits) return null;
  // What changes only another line may not be what its author means to give up.
  const { line } = range.start;
  const disini = edits.some(({ range: { start, end } }) => start.line <= line && line <= end.line);
  return {
    title: data.judulPerbaikan ?? judulPerbaikan(dokumen, edits),
    edits: [...edits],
    pilihanUtama: disini,
  };
}

/** What the edits do, if all do the same; else the line that they make, if it is short. */
function judulPerbaikan(dokumen: Dokumen, edits: readonly SuntinganTeks[]): string {
  const [judul, ...lain] = new Set(edits.map((satu) => judulSuntingan(dokumen, satu)));
  if (lain.length === 0) return judul;
  const [{ line }, ...letak] = edits.flatMap(({ range: { start, end } }) => [start, end]);
  const [hasil] = terapkan(dokumen, edits).slice(dokumen.offsetDari(line, 0)).split("\n", 1);
  const terbaca = letak.every((satu) => satu.line === line) && hasil.trim().length <= MAKS_JUDUL;
  if (terbaca) return `Tulis ${hasil.trim()}`;
  if ([judul, ...lain].join() === "Tambahkan (,Tambahkan )") return "Tambahkan ( dan )";
  const dariObrolan = edits.every(({ range: { start, end } }) =>
    /^[^\0-\x7f]$/.test(dokumen.teksBaris(start.line).slice(start.character, end.character)),
  );
  return dariObrolan ? "Ganti dengan tanda biasa" : "Perbaiki";
}

function judulSuntingan(dokumen: Dokumen, { range, newText }: SuntinganTeks): string {
  const teks = newText.trim();
  if (teks.length > MAKS_JUDUL || teks.includes("\n")) return "Perbaiki";
  const { start, end } = range;
  const baris = dokumen.teksBaris(start.line);
  const lama = start.line === end.line ? baris.slice(start.character, end.character) : "\n";
  if (teks === "") {
    if (lama === "") return "Tambahkan spasi";
    if (newText === " " && lama.length === 1) return "Ganti dengan spasi biasa";
    return lama.length > MAKS_JUDUL ? "Hapus" : `Hapus ${lama.trim()}`.trim();
  }
  if (lama.trim() === "" && teks === "_") {
    const [kiri] = /\w*$/.exec(baris.slice(0, start.character)) ?? [""];
    const [kanan] = /^\w*/.exec(baris.slice(end.character)) ?? [""];
    return `Sambung jadi "${kiri}_${kanan}"`;
  }
  if (lama.trim() === "") return `Tambahkan ${teks}`;
  if (POLA_NAMA.test(teks)) return `Ganti dengan "${teks}"`;
  return /\w/.test(lama + teks) ? `Ganti dengan ${teks}` : `Ganti ${lama.trim()} dengan ${teks}`;
}

/** Silences a warning that may be meant so. */
function kandidatAbaikan(dokumen: Dokumen, { code, data }: Diagnostik): Kandidat | null {
  if (!data?.abaikanDi) return null;
  const line = data.abaikanDi - 1;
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
 * Whether the text is better with the edits. Behind an error, the user's other mistakes come to light once it is mended:
 * it counts that reading gets past its place. Of warnings there must be fewer, and none of another kind more.
 */
function terbukti(
  dokumen: Dokumen,
  { edits }: Kandidat,
  { code, range, severity }: Diagnostik,
  semua: readonly Diagnostik[],
): boolean {
  if (dokumen.teks.length > MAKS_TEKS) return false;
  const { uri, idBahasa, versi } = dokumen;
  const temuan = diagnostikDokumen(new Dokumen(uri, idBahasa, versi, terapkan(dokumen, edits)));
  if (severity === SEVERITAS.galat) {
    // An error of another kind was hidden by this one, also further up: `x == 1 || x == 2`.
    const sampaiSini = ({ code: lain, range: { start } }: Diagnostik) =>
      lain === code && !sesudah(start, range.start);
    return temuan.filter(sampaiSini).length < semua.filter(sampaiSini).length;
  }
  const sisa = hitungKode(temuan);
  const sebelum = hitungKode(semua);
  // A declaration that was missing may explain several findings.
  const berkurang = (sisa.get(code) ?? 0) < (sebelum.get(code) ?? 0);
  return berkurang && [...sisa].every(([kode, n]) => n <= (sebelum.get(kode) ?? 0));
}

function hitungKode(daftar: readonly Diagnostik[]): Map<string, number> {
  const jumlah = new Map<string, number>();
  for (const { code } of daftar) jumlah.set(code, (jumlah.get(code) ?? 0) + 1);
  return jumlah;
}
