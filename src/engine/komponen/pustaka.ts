/**
 * Library imports and re-exports. Before parsing, each becomes on its first line a declaration
 * that asks the run-time's registry for the library; the lines behind it become empty, so that
 * line numbers stay.
 */

import type { Pernyataan, Pola, PolaNama, Program, TargetPola } from "../inti/simpul.ts";
import { KesalahanProgram, type Suntingan } from "../kesalahan.ts";
import { imporSeharusnya } from "./bentuk-impor.ts";
import { adalahBawaan, berkasBawaan, namaBawaan } from "./pustaka-bawaan.ts";
import { cariZonaMentah, type ZonaMentah } from "./zona-mentah.ts";

export interface NamaImpor {
  /** The name in the library. */
  ekspor: string;
  /** The name here. */
  lokal: string;
}

export interface ImporPustaka {
  /** As written between the quotes. */
  path: string;
  nama: NamaImpor[];
  /** First and last line, from 1. */
  baris: number;
  barisAkhir: number;
  reekspor?: true;
  /** Stands inside a client block. */
  klien?: true;
}

/** Where a name of an import stands. Columns count from 0 and are equal without `sebagai`. */
export interface LetakNamaImpor extends NamaImpor {
  /** From 1. */
  baris: number;
  kolomEkspor: number;
  kolomLokal: number;
}

export class KesalahanPustaka extends KesalahanProgram {
  override readonly name = "KesalahanPustaka";
  constructor(
    pesan: string,
    baris?: number,
    kolom?: number,
    berkas?: string,
    perbaikan?: readonly Suntingan[],
  ) {
    super(pesan, { berkas, baris, kolom, perbaikan });
  }
}

/** In UTF-16 units. */
export const BATAS_UKURAN_PUSTAKA = 1_048_576;

/** Local names that carry a re-export; the prefix keeps them apart from the user's names. */
export const AWALAN_REEKSPOR = "__ek_";
const POLA_KEPALA = /^\s*(pakai|ekspor)\s*\{/;
const POLA_PENUTUP = /^([^{}]*)\}\s*dari\s*"([^"]*)"\s*;\s*(?:\/\/.*)?$/;
const POLA_NAMA = /([A-Za-z_][A-Za-z0-9_]*)(?:(\s+sebagai\s+)([A-Za-z_][A-Za-z0-9_]*))?/y;
const BENTUK =
  'tulis "pakai { nama } dari "jalur.indo";" dan tutup daftar nama dengan "} dari "jalur.indo";"';

/** `geser` lines stand before the text in its file; errors count them. */
export function prosesPakaiPustaka(
  teks: string,
  zona: ZonaMentah,
  { registri = "__kwg", geser = 0 }: { registri?: string; geser?: number } = {},
): { sourceBersih: string; daftarPustaka: ImporPustaka[] } {
  if (!teks.includes("pakai") && !teks.includes("ekspor")) {
    return { sourceBersih: teks, daftarPustaka: [] };
  }
  const baris = teks.split("\n");
  const daftarPustaka: ImporPustaka[] = [];
  const dieksporUlang = new Set<string>();
  for (let i = 0; i < baris.length; i++) {
    const mulai = zona.penutupKomentar.get(i) ?? 0;
    if (mulai === 0 && zona.barisMentah.has(i)) continue;
    const cocok = POLA_KEPALA.exec(baris[i].slice(mulai));
    if (!cocok) continue;
    const impor = bacaImpor(baris, i, mulai + cocok[0].length, geser);
    if (cocok[1] === "ekspor") {
      impor.reekspor = true;
      tolakGanda(impor, dieksporUlang, geser);
    }
    daftarPustaka.push(impor);
    const awalan = baris[i].slice(0, mulai) + indentasi(baris[i].slice(mulai));
    baris[i] = awalan + deklarasiImpor(impor, registri);
    baris.fill("", i + 1, impor.barisAkhir);
    i = impor.barisAkhir - 1;
  }
  for (const blok of zona.blokKlien) {
    if (blok.kedalaman > 0) continue;
    const awalBadan = blok.baris + 1;
    // Blocks inside a block are refused later and not looked into.
    const zonaBadan = { ...cariZonaMentah(blok.badan), blokKlien: [] };
    const dalam = prosesPakaiPustaka(blok.badan, zonaBadan, { geser: geser + awalBadan });
    for (const impor of dalam.daftarPustaka) {
      const { baris: awal, barisAkhir } = impor;
      daftarPustaka.push({
        ...impor,
        baris: awal + awalBadan,
        barisAkhir: barisAkhir + awalBadan,
        klien: true,
      });
    }
  }
  daftarPustaka.sort((a, b) => a.baris - b.baris);
  return { sourceBersih: baris.join("\n"), daftarPustaka };
}

/** Null when the path may name a library, else why it may not. */
export function periksaJalurPustaka(path: string): string | null {
  if (adalahBawaan(path)) {
    if (namaBawaan(path)) return null;
    return `Nama pustaka bawaan tidak sah: "${path}" (huruf kecil, angka, dan "_", mis. "bawaan:teks")`;
  }
  if (berkasBawaan(path)) return 'Pustaka standar diawali "bawaan:"';
  if (!path.endsWith(".indo")) return `Jalur pustaka "${path}" harus berakhiran .indo`;
  if (path.includes("\\")) return `Jalur pustaka "${path}" harus memakai "/", bukan "\\"`;
  const segmen = relPustaka(path).split("/");
  if (segmen.some((s) => s === "" || s.startsWith("."))) {
    return `Jalur pustaka "${path}" harus dihitung dari akar proyek, tanpa "/" di depan, "..", atau nama berawalan titik`;
  }
  return null;
}

/** One library has one name, whether or not its path is written with "./". */
export function relPustaka(path: string): string {
  return path.startsWith("./") ? path.slice(2) : path;
}

/** An import in a function or block would be read only when control passes there. */
export function periksaImporTingkatAtas(tree: Program, impor: readonly ImporPustaka[]): void {
  const atas = new Set(tree.badan.map((p) => ("baris" in p ? p.baris : 0)));
  for (const { baris, reekspor, klien } of impor) {
    if (klien || atas.has(baris)) continue;
    const kata = reekspor ? "ekspor" : "pakai";
    throw new KesalahanPustaka(
      `'${kata} { … } dari' hanya boleh di tingkat atas berkas (bukan di dalam blok atau fungsi)`,
      baris,
    );
  }
}

export function mengandungEkspor(tree: Program): boolean {
  return tree.badan.some((p) => "ekspor" in p && p.ekspor === true);
}

export function namaReekspor(impor: readonly ImporPustaka[]): string[] {
  return impor.filter((i) => i.reekspor).flatMap((i) => i.nama.map((n) => n.lokal));
}

/** The names that a library offers, and the parts of the object literal that carries them. */
export function susunEkspor(
  tree: Program,
  impor: readonly ImporPustaka[],
): { eksporNama: string[]; entriEkspor: string[] } {
  const nilai = new Map<string, string>();
  const tambah = (nama: string, lokal: string, baris?: number, kolom?: number) => {
    if (nilai.has(nama)) {
      throw new KesalahanPustaka(`Nama "${nama}" diekspor lebih dari sekali`, baris, kolom);
    }
    nilai.set(nama, lokal);
  };
  for (const pernyataan of tree.badan) {
    if (!("ekspor" in pernyataan) || !pernyataan.ekspor) continue;
    if (pernyataan.tipe === "EkspresiStatement") {
      throw new KesalahanPustaka(
        "Fungsi tanpa nama tidak dapat diekspor: beri nama sesudah kata 'fungsi'",
        pernyataan.baris,
        pernyataan.kolom,
      );
    }
    const { baris, kolom } = pernyataan.posisiEkspor ?? pernyataan;
    for (const nama of namaDideklarasikan(pernyataan)) tambah(nama, nama, baris, kolom);
  }
  for (const { nama, baris, reekspor } of impor) {
    if (!reekspor) continue;
    for (const { lokal } of nama) tambah(lokal, AWALAN_REEKSPOR + lokal, baris);
  }
  // Whoever makes a page into a library leaves its last line there. That value would take the exports' place.
  const kembalikan = tree.badan.find((pernyataan) => pernyataan.tipe === "Kembalikan");
  if (kembalikan && nilai.size > 0) {
    throw new KesalahanPustaka(
      "Pustaka tidak dapat memakai 'kembalikan' di luar fungsi: pengimpornya menerima nama yang diekspor, bukan sebuah nilai",
      kembalikan.baris,
      kembalikan.kolom,
    );
  }
  return {
    eksporNama: [...nilai.keys()],
    entriEkspor: [...nilai].map(([n, lokal]) => `${n}: ${lokal}`),
  };
}

/** The names that a pattern binds, nested and rest ones included. */
function namaDalamPola(pola: Pola | PolaNama): string[] {
  if (pola.tipe === "PolaNama") return [pola.nama];
  const target: (TargetPola | null)[] =
    pola.tipe === "PolaLarik"
      ? pola.elemen.map((e) => e?.target ?? null)
      : pola.properti.map((p) => p.target);
  return [...target, pola.sisa].flatMap((t) =>
    t?.tipe === "PolaNama" || t?.tipe === "PolaLarik" || t?.tipe === "PolaObjek"
      ? namaDalamPola(t)
      : [],
  );
}

/** `baris` are the lines of the text as written. */
export function petaNamaImpor(baris: readonly string[], impor: ImporPustaka): LetakNamaImpor[] {
  const hasil: LetakNamaImpor[] = [];
  for (let n = impor.baris; n <= impor.barisAkhir; n++) {
    const isi = tanpaKomentar(baris[n - 1] ?? "");
    const buka = n === impor.baris ? isi.indexOf("{") + 1 : 0;
    const tutup = n === impor.barisAkhir ? isi.lastIndexOf("}") : isi.length;
    if (n === impor.baris && buka === 0) return [];
    for (const nama of namaDiTeks(isi, buka, tutup)) hasil.push({ baris: n, ...nama });
  }
  return hasil;
}

/** The same for an import of one line. For tests, and for programs that load the engine's modules. */
export function namaDiBarisImpor(baris: string): Omit<LetakNamaImpor, "baris">[] {
  const isi = tanpaKomentar(baris);
  const [buka, tutup] = [isi.indexOf("{"), isi.lastIndexOf("}")];
  return buka >= 0 && tutup > buka ? namaDiTeks(isi, buka + 1, tutup) : [];
}

/** Reads the import whose list begins at a column of line `awal` (from 0). */
function bacaImpor(
  baris: readonly string[],
  awal: number,
  kolom: number,
  geser: number,
): ImporPustaka {
  const nama: NamaImpor[] = [];
  const nomor = awal + 1 + geser;
  const seharusnya = imporSeharusnya(baris[awal], nomor);
  const galat = (pesan: string, di = awal) => {
    const lengkap = `Impor pustaka tidak valid: ${pesan}`;
    if (di !== awal || !seharusnya) return new KesalahanPustaka(lengkap, di + 1 + geser);
    const { tulisan, perbaikan } = seharusnya;
    return new KesalahanPustaka(
      `${lengkap}. Di sini: ${tulisan}`,
      nomor,
      undefined,
      undefined,
      perbaikan,
    );
  };
  for (let i = awal; i < baris.length; i++) {
    const mulai = i === awal ? kolom : 0;
    const isi = tanpaKomentar(baris[i]).slice(mulai);
    const penutup = POLA_PENUTUP.exec(isi);
    const daftar = penutup ? penutup[1] : isi;
    if (!penutup && /[{}"';]/.test(isi)) {
      // Any other line belongs to what follows a list that is not closed.
      throw galat(BENTUK, isi.includes("}") && !isi.includes("{") ? i : awal);
    }
    for (const satu of bacaNama(daftar, () => galat(BENTUK, i))) nama.push(satu);
    if (!penutup) continue;
    if (nama.length === 0) throw galat("daftar namanya kosong");
    const dikenal = new Set<string>();
    for (const { lokal } of nama) {
      if (dikenal.has(lokal)) throw galat(`nama "${lokal}" ditulis lebih dari sekali`);
      dikenal.add(lokal);
    }
    const salahJalur = periksaJalurPustaka(penutup[2]);
    if (salahJalur) {
      const komponen = penutup[2].endsWith(".kwg") && nama.length === 1;
      const dikenali = (komponen || !penutup[2].includes(".")) && i === awal && seharusnya;
      const sebab = komponen ? ". Komponen diambil tanpa kurung kurawal" : "";
      const saran = dikenali ? `${sebab}: ${dikenali.tulisan}` : "";
      const perbaikan = dikenali ? dikenali.perbaikan : undefined;
      throw new KesalahanPustaka(
        salahJalur + saran,
        i + 1 + geser,
        undefined,
        undefined,
        perbaikan,
      );
    }
    return { path: penutup[2], nama, baris: awal + 1, barisAkhir: i + 1 };
  }
  throw galat(BENTUK);
}

/** Names of one line, separated by commas; a line may end with its comma or without one. */
function bacaNama(daftar: string, galat: () => KesalahanPustaka): NamaImpor[] {
  if (daftar.trim() === "") return [];
  const bagian = daftar.split(",").map((b) => b.trim());
  if (bagian.at(-1) === "") bagian.pop();
  return bagian.map((satu) => {
    POLA_NAMA.lastIndex = 0;
    const cocok = POLA_NAMA.exec(satu);
    if (cocok?.[0].length !== satu.length) throw galat();
    return { ekspor: cocok[1], lokal: cocok[3] ?? cocok[1] };
  });
}

function namaDiTeks(isi: string, dari: number, sampai: number): Omit<LetakNamaImpor, "baris">[] {
  const hasil: Omit<LetakNamaImpor, "baris">[] = [];
  let i = dari;
  while (i < sampai) {
    POLA_NAMA.lastIndex = i;
    const cocok = POLA_NAMA.exec(isi);
    if (!cocok) {
      i++;
      continue;
    }
    const [teks, ekspor, penghubung, alias] = cocok;
    const kolomLokal = alias === undefined ? i : i + ekspor.length + penghubung.length;
    hasil.push({ ekspor, kolomEkspor: i, lokal: alias ?? ekspor, kolomLokal });
    i += teks.length;
  }
  return hasil;
}

function deklarasiImpor({ path, nama, reekspor }: ImporPustaka, registri: string): string {
  const ikatan = nama.map(({ ekspor, lokal }) => {
    const tujuan = reekspor ? AWALAN_REEKSPOR + lokal : lokal;
    return ekspor === tujuan ? ekspor : `${ekspor}: ${tujuan}`;
  });
  return `tetap { ${ikatan.join(", ")} } = ${registri}.pakai(${JSON.stringify(relPustaka(path))});`;
}

function tolakGanda({ nama, baris }: ImporPustaka, dikenal: Set<string>, geser: number): void {
  for (const { lokal } of nama) {
    if (dikenal.has(lokal)) {
      throw new KesalahanPustaka(`Nama "${lokal}" diekspor lebih dari sekali`, baris + geser);
    }
    dikenal.add(lokal);
  }
}

/** The names that a statement declares where it stands. */
export function namaDideklarasikan(pernyataan: Pernyataan): string[] {
  switch (pernyataan.tipe) {
    case "Deklarasi":
    case "DeklarasiFungsi":
    case "DeklarasiKelas":
      return [pernyataan.nama];
    case "DeklarasiPola":
      return namaDalamPola(pernyataan.pola);
    default:
      return [];
  }
}

function tanpaKomentar(baris: string): string {
  const komentar = baris.indexOf("//");
  return (komentar < 0 ? baris : baris.slice(0, komentar)).replace(/\r$/, "");
}

function indentasi(baris: string): string {
  return baris.slice(0, baris.length - baris.trimStart().length);
}
