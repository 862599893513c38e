// The built-in objects, classes and functions, and what each stands for in JavaScript. Orders matter:
// they are the orders in which messages and completion list the names.

import { JENIS_BAWAAN, LINGKUNGAN, namaMenurut, pastikanKonsisten } from "./registri.ts";

type Anggota = ReadonlyMap<string, string>;

const TANPA_ANGGOTA: Anggota = new Map();

/**
 * Built-in object → member → the JavaScript expression that the member stands for. The objects
 * without members are here so that their names count as built-ins.
 */
export const OBJEK_BAWAAN: ReadonlyMap<string, Anggota> = new Map([
  [
    "konsol",
    anggota("console", {
      catat: "log",
      galat: "error",
      peringatan: "warn",
      info: "info",
      debug: "debug",
      tabel: "table",
      kelompok: "group",
      akhir_kelompok: "groupEnd",
      waktu: "time",
      akhir_waktu: "timeEnd",
      hitung: "count",
      tegaskan: "assert",
    }),
  ],
  ["jaringan", new Map([["ambil", "fetch"]])],
  [
    "matematika",
    anggota("Math", {
      pi: "PI",
      e: "E",
      ln2: "LN2",
      ln10: "LN10",
      log2e: "LOG2E",
      log10e: "LOG10E",
      akar2: "SQRT2",
      akar_setengah: "SQRT1_2",
      mutlak: "abs",
      maks: "max",
      min: "min",
      bulatkan: "round",
      bulatkan_bawah: "floor",
      bulatkan_atas: "ceil",
      potong_desimal: "trunc",
      tanda: "sign",
      pangkat: "pow",
      akar: "sqrt",
      akar_pangkat_tiga: "cbrt",
      eksp: "exp",
      eksp_min1: "expm1",
      log: "log",
      log2: "log2",
      log10: "log10",
      log_plus1: "log1p",
      acak: "random",
      hipotenusa: "hypot",
      sin: "sin",
      cos: "cos",
      tan: "tan",
      asin: "asin",
      acos: "acos",
      atan: "atan",
      atan2: "atan2",
      sinh: "sinh",
      cosh: "cosh",
      tanh: "tanh",
      asinh: "asinh",
      acosh: "acosh",
      atanh: "atanh",
      bulat_float32: "fround",
      kali_int32: "imul",
      nol_depan_32: "clz32",
    }),
  ],
  [
    "json",
    anggota("JSON", {
      ke_teks: "stringify",
      dari_teks: "parse",
    }),
  ],
  [
    "objek",
    anggota("Object", {
      kunci: "keys",
      nilai: "values",
      entri: "entries",
      dari_entri: "fromEntries",
      gabung: "assign",
      bekukan: "freeze",
      punya_sendiri: "hasOwn",
      buat: "create",
    }),
  ],
  [
    "larik",
    anggota("Array", {
      adalah_larik: "isArray",
      dari: "from",
      dari_nilai: "of",
    }),
  ],
  [
    "angka",
    anggota("Number", {
      adalah_bilangan: "isFinite",
      adalah_bulat: "isInteger",
      urai_bulat: "parseInt",
      urai_desimal: "parseFloat",
      maks_aman: "MAX_SAFE_INTEGER",
    }),
  ],
  [
    "tanggal",
    anggota("Date", {
      sekarang: "now",
      dari_teks: "parse",
      utc: "UTC",
    }),
  ],
  [
    "Janji",
    anggota("Promise", {
      semua: "all",
      balapan: "race",
      semua_selesai: "allSettled",
      apa_pun: "any",
      selesaikan: "resolve",
      tolak: "reject",
    }),
  ],
  ["Tanggal", TANPA_ANGGOTA],
  ["Peta", TANPA_ANGGOTA],
  ["Himpunan", TANPA_ANGGOTA],
  ["tunda", TANPA_ANGGOTA],
  ["batalkan_tunda", TANPA_ANGGOTA],
  ["ulangi", TANPA_ANGGOTA],
  ["batalkan_ulangi", TANPA_ANGGOTA],
  ["segera", TANPA_ANGGOTA],
  ["batalkan_segera", TANPA_ANGGOTA],
  ["antre_mikrotugas", TANPA_ANGGOTA],
  ["Galat", TANPA_ANGGOTA],
  ["GalatTipe", TANPA_ANGGOTA],
  ["GalatRentang", TANPA_ANGGOTA],
  ["GalatReferensi", TANPA_ANGGOTA],
  ["GalatSintaks", TANPA_ANGGOTA],
  ["GalatURI", TANPA_ANGGOTA],
  ["GalatEval", TANPA_ANGGOTA],
  ["GalatGabungan", TANPA_ANGGOTA],
  ["Larik", TANPA_ANGGOTA],
  ["Regex", TANPA_ANGGOTA],
  ["penyimpanan_lokal", anggotaPenyimpanan("localStorage")],
  ["penyimpanan_sesi", anggotaPenyimpanan("sessionStorage")],
  [
    "dokumen",
    anggota("document", {
      cari: "querySelector",
      cari_semua: "querySelectorAll",
      dari_id: "getElementById",
      buat: "createElement",
      buat_teks: "createTextNode",
      buat_fragmen: "createDocumentFragment",
      badan: "body",
      kepala: "head",
      judul: "title",
      elemen_aktif: "activeElement",
      elemen_akar: "documentElement",
      status_muat: "readyState",
    }),
  ],
  [
    "jendela",
    anggota("window", {
      lokasi: "location",
      riwayat: "history",
      navigasi: "navigator",
      layar: "screen",
      lebar: "innerWidth",
      tinggi: "innerHeight",
      gulir_x: "scrollX",
      gulir_y: "scrollY",
      gulir: "scrollTo",
      buka: "open",
      tutup: "close",
      cari_gaya: "getComputedStyle",
      minta_frame: "requestAnimationFrame",
      batal_frame: "cancelAnimationFrame",
    }),
  ],
]);

/** Built-in class, function or browser object → the JavaScript global that it stands for. */
export const KELAS_BAWAAN: ReadonlyMap<string, string> = new Map([
  ["dokumen", "document"],
  ["jendela", "window"],
  ["Janji", "Promise"],
  ["Tanggal", "Date"],
  ["Peta", "Map"],
  ["Himpunan", "Set"],
  ["Larik", "Array"],
  ["Regex", "RegExp"],
  ["tunda", "setTimeout"],
  ["batalkan_tunda", "clearTimeout"],
  ["ulangi", "setInterval"],
  ["batalkan_ulangi", "clearInterval"],
  ["segera", "setImmediate"],
  ["batalkan_segera", "clearImmediate"],
  ["antre_mikrotugas", "queueMicrotask"],
  ["Galat", "Error"],
  ["GalatTipe", "TypeError"],
  ["GalatRentang", "RangeError"],
  ["GalatReferensi", "ReferenceError"],
  ["GalatSintaks", "SyntaxError"],
  ["GalatURI", "URIError"],
  ["GalatEval", "EvalError"],
  ["GalatGabungan", "AggregateError"],
]);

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

export const HANYA_KLIEN: ReadonlySet<string> = new Set(
  namaMenurut({ jenis: JENIS_BAWAAN, lingkungan: LINGKUNGAN.KLIEN }),
);
export const HANYA_SERVER: ReadonlySet<string> = new Set(
  namaMenurut({ jenis: JENIS_BAWAAN, lingkungan: LINGKUNGAN.SERVER }),
);

// A name that is missing on either side would resolve in one stage and fail in the next.
pastikanKonsisten(OBJEK_BAWAAN, KELAS_BAWAAN);

export function apakahObjekBawaan(nama: string): boolean {
  return OBJEK_BAWAAN.has(nama);
}

export function daftarAnggotaBawaan(nama: string): string[] {
  return [...(OBJEK_BAWAAN.get(nama)?.keys() ?? [])];
}

export function apakahAksesBawaan(objek: string, anggota: string): boolean {
  return OBJEK_BAWAAN.get(objek)?.has(anggota) ?? false;
}

/** The JavaScript text of `objek.anggota`; throws when that is no built-in member. */
export function terjemahkanAksesBawaan(objek: string, anggota: string): string {
  const js = OBJEK_BAWAAN.get(objek)?.get(anggota);
  if (js === undefined) {
    throw new Error(`"${objek}.${anggota}" bukan akses bawaan Kawung yang dikenal.`);
  }
  return js;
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

function anggota(global: string, nama: Record<string, string>): Anggota {
  return new Map(Object.entries(nama).map(([indonesia, js]) => [indonesia, `${global}.${js}`]));
}

function anggotaPenyimpanan(penyimpanan: string): Anggota {
  return anggota(penyimpanan, {
    simpan: "setItem",
    ambil: "getItem",
    hapus: "removeItem",
    kosongkan: "clear",
    kunci: "key",
    panjang: "length",
    simpan_aman: "setItem",
    simpan_json: "setItem",
    ambil_json: "getItem",
    ambil_aman: "getItem",
  });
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
