// The names that the language defines beyond its keywords: what each is, where it exists and what it
// stands for in JavaScript.

export const JENIS = Object.freeze({
  /** Only groups members; has no value of its own. */
  NAMESPACE: "namespace",
  KELAS: "kelas",
  FUNGSI: "fungsi",
  /** An object of the browser. */
  OBJEK_HOST: "objek-host",
  /** A variable that the server gives every program. */
  GLOBAL_HOST: "global-host",
  /** A function of the runtime that stands in front of every page's client script. */
  RUNTIME_KLIEN: "runtime-klien",
});
export type Jenis = (typeof JENIS)[keyof typeof JENIS];

export const LINGKUNGAN = Object.freeze({
  KEDUANYA: "keduanya",
  SERVER: "server",
  KLIEN: "klien",
});
export type Lingkungan = (typeof LINGKUNGAN)[keyof typeof LINGKUNGAN];

export const STABILITAS = Object.freeze({ STABIL: "stabil", EKSPERIMENTAL: "eksperimental" });
export type Stabilitas = (typeof STABILITAS)[keyof typeof STABILITAS];

export interface EntriRegistri {
  readonly nama: string;
  readonly jenis: Jenis;
  readonly lingkungan: Lingkungan;
  /** The permission file that governs it. */
  readonly izin: "jaringan" | null;
  readonly stabilitas: Stabilitas;
  /** The one JavaScript global that the name stands for. */
  readonly js: string | null;
  /** Indonesian member → the JavaScript expression that it stands for. */
  readonly anggota: Anggota;
}

export type Anggota = ReadonlyMap<string, string>;

export interface SaringanNama {
  jenis?: Jenis | readonly Jenis[];
  /** Matches exactly: a name of both environments is neither "server" nor "klien". */
  lingkungan?: Lingkungan;
}

export class KesalahanRegistri extends Error {
  override readonly name = "KesalahanRegistri";
}

/** Kinds of the built-in objects. */
export const JENIS_BAWAAN: readonly Jenis[] = Object.freeze([
  JENIS.NAMESPACE,
  JENIS.KELAS,
  JENIS.FUNGSI,
  JENIS.OBJEK_HOST,
]);

const TANPA_ANGGOTA: Anggota = new Map();
const POLA_NAMA = /^[A-Za-z_][A-Za-z0-9_]*$/;

/**
 * One row for each name. Every table and list of names is derived from it and keeps its order, which is
 * also the order in which messages and completion list the members.
 */
export const ENTRI: readonly EntriRegistri[] = Object.freeze([
  entri("konsol", JENIS.NAMESPACE, {
    anggota: anggota("console", {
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
  }),
  entri("jaringan", JENIS.NAMESPACE, { izin: "jaringan", anggota: new Map([["ambil", "fetch"]]) }),
  entri("matematika", JENIS.NAMESPACE, {
    anggota: anggota("Math", {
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
  }),
  entri("json", JENIS.NAMESPACE, {
    anggota: anggota("JSON", {
      ke_teks: "stringify",
      dari_teks: "parse",
    }),
  }),
  entri("objek", JENIS.NAMESPACE, {
    anggota: anggota("Object", {
      kunci: "keys",
      nilai: "values",
      entri: "entries",
      dari_entri: "fromEntries",
      gabung: "assign",
      bekukan: "freeze",
      punya_sendiri: "hasOwn",
      buat: "create",
    }),
  }),
  entri("larik", JENIS.NAMESPACE, {
    anggota: anggota("Array", {
      adalah_larik: "isArray",
      dari: "from",
      dari_nilai: "of",
    }),
  }),
  entri("angka", JENIS.NAMESPACE, {
    anggota: anggota("Number", {
      adalah_bilangan: "isFinite",
      adalah_bulat: "isInteger",
      urai_bulat: "parseInt",
      urai_desimal: "parseFloat",
      maks_aman: "MAX_SAFE_INTEGER",
    }),
  }),
  entri("tanggal", JENIS.NAMESPACE, {
    anggota: anggota("Date", {
      sekarang: "now",
      dari_teks: "parse",
      utc: "UTC",
    }),
  }),
  entri("Janji", JENIS.KELAS, {
    js: "Promise",
    anggota: anggota("Promise", {
      semua: "all",
      balapan: "race",
      semua_selesai: "allSettled",
      apa_pun: "any",
      selesaikan: "resolve",
      tolak: "reject",
    }),
  }),
  entri("Tanggal", JENIS.KELAS, { js: "Date" }),
  entri("Peta", JENIS.KELAS, { js: "Map" }),
  entri("Himpunan", JENIS.KELAS, { js: "Set" }),
  entri("tunda", JENIS.FUNGSI, { js: "setTimeout" }),
  entri("batalkan_tunda", JENIS.FUNGSI, { js: "clearTimeout" }),
  entri("ulangi", JENIS.FUNGSI, { js: "setInterval" }),
  entri("batalkan_ulangi", JENIS.FUNGSI, { js: "clearInterval" }),
  entri("segera", JENIS.FUNGSI, { lingkungan: LINGKUNGAN.SERVER, js: "setImmediate" }),
  entri("batalkan_segera", JENIS.FUNGSI, { lingkungan: LINGKUNGAN.SERVER, js: "clearImmediate" }),
  entri("antre_mikrotugas", JENIS.FUNGSI, { js: "queueMicrotask" }),
  entri("Galat", JENIS.KELAS, { js: "Error" }),
  entri("GalatTipe", JENIS.KELAS, { js: "TypeError" }),
  entri("GalatRentang", JENIS.KELAS, { js: "RangeError" }),
  entri("GalatReferensi", JENIS.KELAS, { js: "ReferenceError" }),
  entri("GalatSintaks", JENIS.KELAS, { js: "SyntaxError" }),
  entri("GalatURI", JENIS.KELAS, { js: "URIError" }),
  entri("GalatEval", JENIS.KELAS, { js: "EvalError" }),
  entri("GalatGabungan", JENIS.KELAS, { js: "AggregateError" }),
  entri("Larik", JENIS.KELAS, { js: "Array" }),
  entri("Regex", JENIS.KELAS, { js: "RegExp" }),
  entri("penyimpanan_lokal", JENIS.NAMESPACE, {
    lingkungan: LINGKUNGAN.KLIEN,
    anggota: anggotaPenyimpanan("localStorage"),
  }),
  entri("penyimpanan_sesi", JENIS.NAMESPACE, {
    lingkungan: LINGKUNGAN.KLIEN,
    anggota: anggotaPenyimpanan("sessionStorage"),
  }),
  entri("dokumen", JENIS.OBJEK_HOST, {
    lingkungan: LINGKUNGAN.KLIEN,
    js: "document",
    anggota: anggota("document", {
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
  }),
  entri("jendela", JENIS.OBJEK_HOST, {
    lingkungan: LINGKUNGAN.KLIEN,
    js: "window",
    anggota: anggota("window", {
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
  }),
  entri("permintaan", JENIS.GLOBAL_HOST, { lingkungan: LINGKUNGAN.SERVER }),
  entri("lingkungan", JENIS.GLOBAL_HOST, { lingkungan: LINGKUNGAN.SERVER }),
  entri("__kwg", JENIS.GLOBAL_HOST, { lingkungan: LINGKUNGAN.SERVER }),
  entri("respons", JENIS.GLOBAL_HOST, { lingkungan: LINGKUNGAN.SERVER }),
  entri("basisData", JENIS.GLOBAL_HOST, { lingkungan: LINGKUNGAN.SERVER }),
  entri("dengarkan", JENIS.RUNTIME_KLIEN, { lingkungan: LINGKUNGAN.KLIEN }),
  entri("delegasi", JENIS.RUNTIME_KLIEN, { lingkungan: LINGKUNGAN.KLIEN }),
  entri("picu", JENIS.RUNTIME_KLIEN, { lingkungan: LINGKUNGAN.KLIEN }),
  entri("tunggu_peristiwa", JENIS.RUNTIME_KLIEN, { lingkungan: LINGKUNGAN.KLIEN }),
  entri("pilih", JENIS.RUNTIME_KLIEN, { lingkungan: LINGKUNGAN.KLIEN }),
  entri("pilih_semua", JENIS.RUNTIME_KLIEN, { lingkungan: LINGKUNGAN.KLIEN }),
]);

const PETA_NAMA = validasiEntri(ENTRI);

/** Maps entries by name; throws at a name that no program could write, or that stands there twice. */
export function validasiEntri<E extends { nama: string }>(daftar: readonly E[]): Map<string, E> {
  const peta = new Map<string, E>();
  for (const calon of daftar) {
    const { nama } = calon;
    if (!POLA_NAMA.test(nama)) {
      throw new KesalahanRegistri(`Registri: nama tidak sah ${JSON.stringify(nama)}`);
    }
    if (peta.has(nama)) throw new KesalahanRegistri(`Registri: nama ganda "${nama}"`);
    peta.set(nama, calon);
  }
  return peta;
}

export function cari(nama: string): EntriRegistri | undefined {
  return PETA_NAMA.get(nama);
}

/** The registry restricts only the names that it knows. */
export function tersediaDi(nama: string, lingkungan: Lingkungan): boolean {
  const ada = PETA_NAMA.get(nama)?.lingkungan ?? LINGKUNGAN.KEDUANYA;
  return ada === LINGKUNGAN.KEDUANYA || ada === lingkungan;
}

export function namaMenurut({ jenis, lingkungan }: SaringanNama = {}): string[] {
  const jenisDiterima = typeof jenis === "string" ? [jenis] : jenis;
  return ENTRI.filter(
    (e) =>
      (jenisDiterima?.includes(e.jenis) ?? true) &&
      (lingkungan === undefined || e.lingkungan === lingkungan),
  ).map((e) => e.nama);
}

function entri(
  nama: string,
  jenis: Jenis,
  sifat: Partial<Omit<EntriRegistri, "nama" | "jenis">> = {},
): EntriRegistri {
  return Object.freeze({
    nama,
    jenis,
    lingkungan: LINGKUNGAN.KEDUANYA,
    izin: null,
    stabilitas: STABILITAS.STABIL,
    js: null,
    anggota: TANPA_ANGGOTA,
    ...sifat,
  });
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
