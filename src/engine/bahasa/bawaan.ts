// The built-in objects, classes and functions, and what each stands for in JavaScript.

import { cariSaran } from "../util/jarak-edit.ts";
import { hitung } from "./pembaca.ts";
import { type Anggota, ENTRI, JENIS_BAWAAN, LINGKUNGAN, namaMenurut } from "./registri.ts";
import { SEBUTAN_CETAK } from "./sebutan.ts";

const BAWAAN = ENTRI.filter(({ jenis }) => JENIS_BAWAAN.includes(jenis));

/** Built-in object → member → the JavaScript expression that the member stands for. Many have no members. */
export const OBJEK_BAWAAN: ReadonlyMap<string, Anggota> = new Map(
  BAWAAN.map(({ nama, anggota }) => [nama, anggota]),
);

/** Built-in class, function or browser object → the JavaScript global that it stands for. */
export const KELAS_BAWAAN: ReadonlyMap<string, string> = new Map(
  BAWAAN.flatMap(({ nama, js }) => (js === null ? [] : [[nama, js]])),
);

const STATIS_GALAT = Object.freeze(["captureStackTrace", "stackTraceLimit", "prepareStackTrace"]);

/** JavaScript class → the static members that it has at run time, in any of the known engines. */
export const STATIS_JS_DIKENAL: ReadonlyMap<string, readonly string[]> = new Map([
  ["Promise", ["all", "allSettled", "any", "race", "reject", "resolve", "withResolvers", "try"]],
  ["Date", ["now", "parse", "UTC"]],
  ["Map", ["groupBy"]],
  ["Set", []],
  ["Array", ["from", "fromAsync", "isArray", "of"]],
  ["RegExp", ["escape", "input", "lastMatch", "lastParen", "leftContext", "rightContext"]],
  ["Error", [...STATIS_GALAT, "isError"]],
  ["TypeError", STATIS_GALAT],
  ["RangeError", STATIS_GALAT],
  ["ReferenceError", STATIS_GALAT],
  ["SyntaxError", STATIS_GALAT],
  ["URIError", STATIS_GALAT],
  ["EvalError", STATIS_GALAT],
  ["AggregateError", STATIS_GALAT],
]);

/** Static members that every JavaScript class has. */
const STATIS_UMUM = new Set(["prototype", "name", "length"]);

/**
 * Web Storage members that are written as a function of their own, because the plain method throws
 * on a full or blocked store, or knows only texts.
 */
export const PEMBUNGKUS_BAWAAN: ReadonlyMap<string, Anggota> = new Map([
  ["penyimpanan_lokal", pembungkusPenyimpanan("localStorage")],
  ["penyimpanan_sesi", pembungkusPenyimpanan("sessionStorage")],
]);

/** What a wrapper reads besides the store itself. */
const GLOBAL_PEMBUNGKUS = new Map([
  ["simpan_json", ["JSON", "undefined"]],
  ["ambil_json", ["JSON"]],
]);

/** JavaScript function → the one that running programs call in its place. Those of `Math` are all in `hitung`. */
const TERBACA: ReadonlyMap<string, string> = new Map([
  ["Number.parseInt", "__kwg.uraiBulat"],
  ["Number.parseFloat", "__kwg.uraiDesimal"],
  ["Date.parse", "__kwg.bacaWaktu"],
  ["JSON.stringify", "__kwg.keJson"],
]);

export const HANYA_KLIEN: ReadonlySet<string> = new Set(
  namaMenurut({ jenis: JENIS_BAWAAN, lingkungan: LINGKUNGAN.KLIEN }),
);
export const HANYA_SERVER: ReadonlySet<string> = new Set(
  namaMenurut({ jenis: JENIS_BAWAAN, lingkungan: LINGKUNGAN.SERVER }),
);

export function apakahObjekBawaan(nama: string): boolean {
  return OBJEK_BAWAAN.has(nama);
}

export function daftarAnggotaBawaan(nama: string): string[] {
  return [...(OBJEK_BAWAAN.get(nama)?.keys() ?? [])];
}

export function apakahAksesBawaan(objek: string, anggota: string): boolean {
  return OBJEK_BAWAAN.get(objek)?.has(anggota) ?? false;
}

/** The member that is meant by a name that the object does not have, or null. */
export function maksudAnggotaBawaan(objek: string, nama: string): string | null {
  const anggota = OBJEK_BAWAAN.get(objek);
  if (!anggota) return null;
  const kecil = nama.toLowerCase();
  for (const [satu, js] of anggota) {
    if (satu === kecil || js.split(".").at(-1)?.toLowerCase() === kecil) return satu;
  }
  if (objek === "konsol" && SEBUTAN_CETAK.has(kecil)) return "catat";
  return cariSaran(nama, [...anggota.keys()]);
}

/** The JavaScript text of `objek.anggota`; throws when that is no built-in member. */
export function terjemahkanAksesBawaan(objek: string, anggota: string): string {
  const js = OBJEK_BAWAAN.get(objek)?.get(anggota);
  if (js === undefined) {
    throw new Error(`"${objek}.${anggota}" bukan akses bawaan Kawung yang dikenal.`);
  }
  return js;
}

/** The function in whose place one stands that also reads what a form gives; any other text stays as it is. */
export function denganPembaca(js: string): string {
  const nama = js.startsWith("Math.") ? js.slice("Math.".length) : "";
  return nama in hitung ? `__kwg.hitung.${nama}` : (TERBACA.get(js) ?? js);
}

/**
 * The JavaScript globals that the code for `objek.anggota` reads. A user variable of such a name
 * would stand in their way.
 */
export function globalAksesBawaan(objek: string, anggota: string): string[] {
  const [utama] = terjemahkanAksesBawaan(objek, anggota).split(".");
  const tambahan = ambilPembungkus(objek, anggota) ? GLOBAL_PEMBUNGKUS.get(anggota) : undefined;
  return [utama, ...(tambahan ?? [])];
}

export function apakahKelasBawaan(nama: string): boolean {
  return KELAS_BAWAAN.has(nama);
}

export function namaJsKelas(nama: string): string | undefined {
  return KELAS_BAWAAN.get(nama);
}

/** Whether the class has the static member; null when that cannot be judged. */
export function apakahStatisKelasSah(kelas: string, anggota: string): boolean | null {
  const dikenal = STATIS_JS_DIKENAL.get(KELAS_BAWAAN.get(kelas) ?? "");
  if (!dikenal) return null;
  return apakahAksesBawaan(kelas, anggota) || STATIS_UMUM.has(anggota) || dikenal.includes(anggota);
}

/** The Indonesian static members of a class, then the JavaScript ones. */
export function daftarStatisKelas(kelas: string): string[] {
  const dikenal = STATIS_JS_DIKENAL.get(KELAS_BAWAAN.get(kelas) ?? "") ?? [];
  return [...daftarAnggotaBawaan(kelas), ...dikenal];
}

export function apakahHanyaKlien(nama: string): boolean {
  return HANYA_KLIEN.has(nama);
}

export function apakahHanyaServer(nama: string): boolean {
  return HANYA_SERVER.has(nama);
}

export function ambilPembungkus(objek: string, anggota: string): string | undefined {
  return PEMBUNGKUS_BAWAAN.get(objek)?.get(anggota);
}

function pembungkusPenyimpanan(penyimpanan: string): Anggota {
  return new Map([
    [
      "simpan_aman",
      `((__k, __v) => { try { ${penyimpanan}.setItem(__k, __v); return true; } catch (__e) { return false; } })`,
    ],
    [
      "simpan_json",
      `((__k, __v) => { try { const __t = JSON.stringify(__v); if (__t === undefined) return false; ${penyimpanan}.setItem(__k, __t); return true; } catch (__e) { return false; } })`,
    ],
    [
      "ambil_json",
      `((__k, __d) => { try { const __t = ${penyimpanan}.getItem(__k); return __t === null ? __d : JSON.parse(__t); } catch (__e) { return __d; } })`,
    ],
    [
      "ambil_aman",
      `((__k, __d) => { try { const __t = ${penyimpanan}.getItem(__k); return __t === null ? __d : __t; } catch (__e) { return __d; } })`,
    ],
  ]);
}
