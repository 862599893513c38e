/** Completion on import lines: paths in quotes, and names between the braces. */
import { daftarBawaan } from "../../komponen/pustaka-bawaan.ts";
import type { Dokumen } from "../dokumen.ts";
import type { ItemLengkapi, RentangLsp } from "../protokol.ts";
import { akarProyek, cariKomponen, cariPustaka, type OpsiProyek } from "../proyek.ts";
import { daftarEkspor, type EntriEkspor, muatPustaka } from "../pustaka-navigasi.ts";
import { JENIS } from "./item.ts";

/** The braces of an import in which the cursor stands. */
export interface DaftarImpor {
  /** The library's path; null while there is none. */
  path: string | null;
  /** The names before the cursor, as the library has them. */
  disebut: ReadonlySet<string>;
  /** What stands behind the last comma. */
  terakhir: string;
}

/** Lines looked at above and below the cursor. */
const MAKS_BARIS = 200;

const POLA_JALUR_PUSTAKA = /^\s*(?:pakai|ekspor)\s*\{[^{}]*\}\s*dari\s+"([^"]*)$/;
const POLA_JALUR_KOMPONEN = /^\s*pakai\s+[\p{L}_$][\p{L}\p{N}_$]*\s+dari\s+["']([^"']*)$/u;
const POLA_KEPALA = /^\s*(?:pakai|ekspor)\s*\{([^{}]*)$/;
const POLA_EKOR = /^[^{}"]*\}\s*dari\s+"([^"]*)"/;
const BUKAN_DAFTAR = /[{}"]/;
const POLA_ALIAS = /^\s*[\p{L}\p{N}_$]+\s+sebagai(?:\s|$)/u;

/** `awalan` is the line up to the cursor, which stands in a string that is still open. */
export function lengkapiJalur(
  dokumen: Dokumen,
  line: number,
  awalan: string,
  { rootUri }: OpsiProyek,
): ItemLengkapi[] {
  const pustaka = POLA_JALUR_PUSTAKA.exec(awalan);
  const ditulis = pustaka?.[1] ?? POLA_JALUR_KOMPONEN.exec(awalan)?.[1];
  if (ditulis === undefined) return [];
  const akar = akarProyek(dokumen.uri, rootUri);
  const range = {
    start: { line, character: awalan.length - ditulis.length },
    end: { line, character: awalan.length },
  };
  const item = (label: string, detail: string, urut: string): ItemLengkapi => ({
    label,
    kind: JENIS.berkas,
    detail,
    sortText: urut + label,
    textEdit: { range, newText: label },
  });
  if (!pustaka) return akar ? cariKomponen(akar).map((path) => item(path, "komponen", "")) : [];
  return [
    ...daftarBawaan().map((nama) => item(`bawaan:${nama}`, "pustaka standar", "1")),
    ...(akar ? cariPustaka(akar).map((path) => item(path, "pustaka", "0")) : []),
  ];
}

/** Null when the cursor does not stand between the braces of an import. */
export function daftarImporDi(
  dokumen: Dokumen,
  line: number,
  awalan: string,
  akhiran: string,
): DaftarImpor | null {
  const sebelum = namaSebelum(dokumen, line, awalan);
  if (sebelum === null) return null;
  const bagian = sebelum.split(",");
  const disebut = bagian.map((satu) => satu.trim().split(/\s/, 1)[0]).filter(Boolean);
  return {
    path: jalurSesudah(dokumen, line, akhiran),
    disebut: new Set(disebut),
    terakhir: bagian[bagian.length - 1],
  };
}

/** The exports that the import does not name yet; the word being typed counts as not named. */
export function lengkapiEkspor(
  dokumen: Dokumen,
  { path, disebut, terakhir }: DaftarImpor,
  kata: string,
  range: RentangLsp,
  opsi: OpsiProyek,
): ItemLengkapi[] {
  if (path === null || POLA_ALIAS.test(terakhir)) return [];
  const pustaka = muatPustaka(dokumen, path, opsi);
  if (!pustaka) return [];
  return daftarEkspor(pustaka.teks)
    .filter(({ nama }) => nama === kata || !disebut.has(nama))
    .map((ekspor) => ({
      label: ekspor.nama,
      kind: jenisItem(ekspor),
      detail: ekspor.jenis,
      documentation: ekspor.tandaTangan,
      sortText: ekspor.nama,
      textEdit: { range, newText: ekspor.nama },
    }));
}

/** The text between the opening brace and the cursor. */
function namaSebelum(dokumen: Dokumen, line: number, awalan: string): string | null {
  const potongan: string[] = [];
  for (let i = line; i >= Math.max(0, line - MAKS_BARIS); i--) {
    const isi = tanpaKomentar(i === line ? awalan : dokumen.teksBaris(i));
    const kepala = POLA_KEPALA.exec(isi);
    potongan.push(kepala ? kepala[1] : isi);
    if (kepala) return potongan.reverse().join("\n");
    if (BUKAN_DAFTAR.test(isi)) return null;
  }
  return null;
}

function jalurSesudah(dokumen: Dokumen, line: number, akhiran: string): string | null {
  const sampai = Math.min(dokumen.awalBaris.length - 1, line + MAKS_BARIS);
  for (let i = line; i <= sampai; i++) {
    const isi = tanpaKomentar(i === line ? akhiran : dokumen.teksBaris(i));
    const ekor = POLA_EKOR.exec(isi);
    if (ekor) return ekor[1];
    if (BUKAN_DAFTAR.test(isi)) return null;
  }
  return null;
}

function tanpaKomentar(isi: string): string {
  const komentar = isi.indexOf("//");
  return komentar < 0 ? isi : isi.slice(0, komentar);
}

function jenisItem({ jenis }: EntriEkspor): number {
  if (jenis === "kelas") return JENIS.kelas;
  return jenis.startsWith("fungsi") ? JENIS.fungsi : JENIS.variabel;
}
