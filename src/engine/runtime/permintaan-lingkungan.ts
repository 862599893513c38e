/**
 * The request that a page program reads and the builder with which it answers. What comes from
 * outside arrives as JSON text; everything handed to the program is frozen and inherits nothing.
 * A response is an empty token whose details only its own builder knows, so that no program can
 * forge or change one.
 */

import { angkaTakJelas } from "../bahasa/baca-angka.ts";
import { bacaOpsi, type NamaOpsi } from "../bahasa/baca-opsi.ts";
import { bukanTanggal } from "../bahasa/baca-tanggal.ts";
import { keJson } from "../bahasa/ke-json.ts";

export interface DataPermintaan {
  metode: string;
  jalur: string;
  url: string;
  query: Record<string, string>;
  queryDaftar: Record<string, string[]>;
  header: Record<string, string>;
  kuki: Record<string, string>;
  badan: BadanPermintaan;
  /** Absent in the preview, which has no visitors. */
  server?: DataServer;
}

export interface BadanPermintaan {
  tipe: string;
  teks: string;
  form?: { nilai: Record<string, string>; daftar: Record<string, string[]> };
  /** Base64 of a body that is no UTF-8 text; `teks` is empty then. */
  mentah?: string;
  /** Of a body that says to be in another one than UTF-8. */
  charset?: string;
}

export interface DataLingkungan {
  nilai: Record<string, string>;
  rahasia: string[];
}

/** What a server knows of the visitor. */
export interface DataServer {
  /** Absent without a session. */
  sesi?: unknown;
  /** Of the visitor's session, also of one that this page may begin. */
  tokenCsrf: string;
  csrfSah: boolean;
  /** Whether browsers take cookies on this connection that are for safe ones only. */
  aman: boolean;
}

export interface Permintaan extends Omit<DataPermintaan, "badan" | "server"> {
  params: Record<string, string>;
  sesi: unknown;
  csrfSah: boolean;
  ambilHeader(nama: string): string | undefined;
  teks(): Promise<string>;
  json(): Promise<unknown>;
  form(): Promise<Record<string, string>>;
  formDaftar(): Promise<Record<string, string[]>>;
  bita(): Promise<Uint8Array>;
}

export interface OpsiKuki {
  httpOnly?: boolean;
  secure?: boolean;
  sameSite?: string;
  path?: string;
  maxAge?: number;
}

export interface PembangunRespons {
  json(nilai: unknown, status?: number): object;
  teks(nilai: unknown, status?: number): object;
  html(nilai: unknown, status?: number): object;
  kosong(status?: number): object;
  alihkan(lokasi: string, status?: number): object;
  /** The refusal of a request that the site's own pages did not send, else nothing. */
  wajibCsrf(): object | undefined;
  tokenCsrf(): string;
  simpanSesi(data: unknown): void;
  hapusSesi(): void;
  kuki(nama: string, nilai: unknown, opsi?: OpsiKuki): void;
}

/** What a page has done with its visitor's session. */
export interface PemakaianSesi {
  /** It has looked at the data, so that its answer is for this visitor alone. */
  dibaca?: true;
  /** JSON text of the new data; null ends the session. */
  sesi?: string | null;
  /** The page has handed out the token, which needs a session. */
  csrf?: true;
}

/** What a token stands for. Without a status the program only set cookies or changed the session. */
export interface RincianRespons extends PemakaianSesi {
  status?: number;
  badan?: string;
  jenis?: string;
  lokasi?: string;
  kuki: { length: number; [indeks: number]: string };
}

export interface PermintaanLingkungan {
  permintaan: Readonly<Permintaan>;
  lingkungan: Readonly<Record<string, string>>;
  respons: Readonly<PembangunRespons>;
  rincianRespons(nilai: unknown): RincianRespons | undefined;
  /** The status for an error of this request's body readers, or about a number or a date that came with it. */
  kenaliGalatBadan(galat: unknown): 400 | 415 | undefined;
}

interface IsiToken {
  status: number;
  badan: string;
  jenis?: string;
  lokasi?: string;
}

const MAKS_KUKI = 16;
const PANJANG_KUKI = 4096;
/** So begin the names of the cookies by which a server knows its visitors. */
export const KUKI_SESI = "kwg_sesi";
/** UTF-16 units of a session's JSON text: a server keeps a thousand of them. */
const MAKS_SESI = 16_384;
/** Of what needs a visitor, whom neither a program that is run alone nor a preview has. */
const HANYA_SERVER = "hanya tersedia pada server: coba dengan kwg run";
/** These change nothing, so anybody may send them. */
const METODE_AMAN = new Set(["GET", "HEAD", "OPTIONS"]);
const POLA_NAMA_KUKI = /^[A-Za-z0-9!#$%&'*+.^_|~`-]+$/;
const POLA_PATH_KUKI = /^\/[!-:<-~]*$/;
const POLA_LOKASI = /^\/(?![/\\])[!-[\]-~]*$/;
export const TIPE_FORM = "application/x-www-form-urlencoded";
/** What a program sends back for a form without the token. */
export const CSRF_DITOLAK = "403: Token CSRF tidak sah";
const OPSI_KUKI: NamaOpsi = new Map(
  ["maxAge", "path", "sameSite", "httpOnly", "secure"].map((nama) => [nama, nama]),
);
const CONTOH_KUKI =
  'respons.kuki("tema", "gelap", { maxAge: 3600, path: "/", sameSite: "Lax", httpOnly: benar, secure: benar })';
const OBJEK_DIKIRIM = "Objek dikirim dengan respons.json(objek)";
const OBJEK_DI_KUKI = "Kuki hanya menyimpan teks. Ubah dulu objeknya: json.ke_teks(objek)";
const STATUS_TANPA_BADAN = new Set([204, 205, 304]);
const STATUS_ALIHAN = new Set([301, 302, 303, 307, 308]);
const SAME_SITE = new Map([
  ["lax", "Lax"],
  ["strict", "Strict"],
  ["none", "None"],
]);

export function buatPermintaanLingkungan(
  jsonPermintaan: string,
  jsonParameter: string,
  jsonLingkungan: string,
): PermintaanLingkungan {
  return susunPermintaanLingkungan(
    JSON.parse(jsonPermintaan),
    JSON.parse(jsonParameter),
    JSON.parse(jsonLingkungan),
  );
}

export function susunPermintaanLingkungan(
  data: DataPermintaan,
  params: Record<string, string>,
  lingkungan: DataLingkungan,
): PermintaanLingkungan {
  const galatBadan = new WeakMap<object, 400 | 415>();
  const pemakaian: PemakaianSesi = {};
  return {
    permintaan: buatPermintaan(data, params, galatBadan, pemakaian),
    lingkungan: buatLingkungan(lingkungan),
    ...buatRespons(data, pemakaian),
    kenaliGalatBadan(galat) {
      if (typeof galat !== "object" || galat === null) return undefined;
      const pesan = String(Reflect.get(galat, "message"));
      const ditolak = angkaTakJelas(pesan) ?? bukanTanggal(pesan);
      if (ditolak === undefined) return galatBadan.get(galat);
      // Whether the visitor has written it, in the address, a form or another body. Who writes 15.000 means no 5.000.
      // The empty field of a form stands there as `[""]`. In an address that is only a search for anything.
      const kiriman = JSON.stringify([data.badan, ditolak && [params, data.queryDaftar]]);
      const didahului = kiriman.split(ditolak || '[""]').slice(0, -1);
      return didahului.some((teks) => !/\d$/.test(teks)) ? 400 : undefined;
    },
  };
}

function buatPermintaan(
  data: DataPermintaan,
  params: Record<string, string>,
  galatBadan: WeakMap<object, 400 | 415>,
  pemakaian: PemakaianSesi,
): Readonly<Permintaan> {
  const { tipe, form, mentah, charset } = data.badan;
  const header = salin(data.header);

  function tolak(galat: Error, status: 400 | 415): never {
    galatBadan.set(galat, status);
    throw galat;
  }
  function wajibTipe(sah: boolean, diharapkan: string): void {
    if (sah) return;
    const diterima = tipe || "(tanpa Content-Type)";
    const dibuka = !tipe && diharapkan === TIPE_FORM;
    const saran = dibuka
      ? ". Halaman ini menerima formulir: buka halaman formulirnya, lalu kirim dari sana"
      : "";
    tolak(new Error(`Tipe konten harus ${diharapkan}, diterima: ${diterima}${saran}`), 415);
  }
  function bacaTeks(): string {
    if (charset) tolak(new Error(`Badan harus teks UTF-8, diterima: ${charset}`), 415);
    if (mentah) tolak(new Error("Badan bukan teks UTF-8 yang sah"), 400);
    return data.badan.teks;
  }

  return Object.freeze({
    metode: data.metode,
    jalur: data.jalur,
    url: data.url,
    params: salin(params),
    query: salin(data.query),
    queryDaftar: salinDaftar(data.queryDaftar),
    header,
    kuki: salin(data.kuki),
    get sesi() {
      if (data.server) pemakaian.dibaca = true;
      return data.server?.sesi;
    },
    csrfSah: data.server?.csrfSah ?? false,
    ambilHeader(nama) {
      const dicari = String(nama).toLowerCase();
      const kunci = Object.keys(header).find((k) => k.toLowerCase() === dicari);
      return kunci === undefined ? undefined : header[kunci];
    },
    teks: async () => bacaTeks(),
    async json() {
      wajibTipe(tipe === "application/json" || tipe.endsWith("+json"), "application/json");
      const teks = bacaTeks();
      try {
        return JSON.parse(teks);
      } catch (galat) {
        return tolak(new Error("Badan bukan JSON yang sah", { cause: galat }), 400);
      }
    },
    async form() {
      wajibTipe(tipe === TIPE_FORM, TIPE_FORM);
      bacaTeks();
      return salin(form?.nilai ?? {});
    },
    async formDaftar() {
      wajibTipe(tipe === TIPE_FORM, TIPE_FORM);
      bacaTeks();
      return salinDaftar(form?.daftar ?? {});
    },
    bita: async () =>
      mentah
        ? Uint8Array.from(atob(mentah), (karakter) => karakter.charCodeAt(0))
        : new TextEncoder().encode(data.badan.teks),
  } satisfies Permintaan);
}

function buatRespons(
  { metode, server }: DataPermintaan,
  pemakaian: PemakaianSesi,
): Pick<PermintaanLingkungan, "respons" | "rincianRespons"> {
  const isiToken = new WeakMap<object, IsiToken>();
  const daftarKuki: string[] = [];

  function token(isi: IsiToken): object {
    if (!Number.isInteger(isi.status) || isi.status < 200 || isi.status > 599) {
      throw new TypeError("Status respons harus bilangan bulat 200 sampai 599");
    }
    if (STATUS_TANPA_BADAN.has(isi.status) && isi.badan !== "") {
      throw new TypeError("Status ini tidak boleh membawa badan respons");
    }
    const hasil = Object.freeze(Object.create(null));
    isiToken.set(hasil, isi);
    return hasil;
  }

  const respons: PembangunRespons = {
    json: (nilai, status = 200) =>
      token({
        status,
        badan: keJson(sudahDitunggu(nilai)) ?? "null",
        jenis: "application/json; charset=utf-8",
      }),
    teks: (nilai, status = 200) =>
      token({ status, badan: teksDari(nilai, OBJEK_DIKIRIM), jenis: "text/plain; charset=utf-8" }),
    html: (nilai, status = 200) =>
      token({ status, badan: teksDari(nilai, OBJEK_DIKIRIM), jenis: "text/html; charset=utf-8" }),
    kosong: (status = 204) => token({ status, badan: "" }),
    alihkan(lokasi, status = 303) {
      if (typeof lokasi !== "string" || !POLA_LOKASI.test(lokasi)) throw lokasiDitolak(lokasi);
      if (!STATUS_ALIHAN.has(status)) throw new TypeError("Status pengalihan tidak sah");
      return token({ status, badan: "", lokasi });
    },
    wajibCsrf: () =>
      server && (server.csrfSah || METODE_AMAN.has(metode))
        ? undefined
        : token({
            status: 403,
            badan: CSRF_DITOLAK,
            jenis: "text/plain; charset=utf-8",
          }),
    tokenCsrf() {
      if (!server) throw new Error(`Token CSRF ${HANYA_SERVER}`);
      pemakaian.csrf = true;
      return server.tokenCsrf;
    },
    simpanSesi(data) {
      if (!server) throw new Error(`Sesi ${HANYA_SERVER}`);
      pemakaian.sesi = teksSesi(data);
    },
    hapusSesi() {
      if (server) pemakaian.sesi = null;
    },
    kuki(nama, nilai, opsi) {
      const pilihan = bacaOpsi(opsi, OPSI_KUKI, CONTOH_KUKI);
      const teks = susunKuki(nama, nilai, { secure: server?.aman, ...pilihan });
      if (daftarKuki.length >= MAKS_KUKI || teks.length > PANJANG_KUKI) {
        throw new RangeError("Batas ukuran atau jumlah kuki respons terlampaui");
      }
      daftarKuki.push(teks);
    },
  };

  function rincianRespons(nilai: unknown): RincianRespons | undefined {
    const isi = typeof nilai === "object" && nilai !== null ? isiToken.get(nilai) : undefined;
    if (!isi && daftarKuki.length === 0 && Object.keys(pemakaian).length === 0) return undefined;
    return { ...isi, kuki: { ...daftarKuki, length: daftarKuki.length }, ...pemakaian };
  }
  return { respons: Object.freeze(respons), rincianRespons };
}

/** A promise has a text and a JSON like any object, and neither tells anything. */
function sudahDitunggu(nilai: unknown): unknown {
  if (Object.prototype.toString.call(nilai) !== "[object Promise]") return nilai;
  throw new TypeError(
    'Nilai ini masih janji, belum hasilnya. Tunggu dulu, mis. "tetap hasil = tunggu ambil();"',
  );
}

/** `saran` is for who gives an object, of which a text would say nothing. */
function teksDari(nilai: unknown, saran: string): string {
  const teks = String(sudahDitunggu(nilai));
  if (typeof nilai !== "object" || !/^\[object \w+\]$/.test(teks)) return teks;
  throw new TypeError(saran);
}

function lokasiDitolak(lokasi: unknown): TypeError {
  if (typeof lokasi === "string" && /^\/(?![/\\])/.test(lokasi)) {
    return new TypeError(
      'Alamat alihan memuat spasi atau tanda lain yang harus disandikan: respons.alihkan("/cari?kata=" + encodeURIComponent(kata))',
    );
  }
  const jalur = typeof lokasi === "string" && /^\w[\w/-]*$/.test(lokasi) ? lokasi : "menu";
  return new TypeError(
    `Alamat alihan adalah halaman di situs ini, diawali satu "/": respons.alihkan("/${jalur}")`,
  );
}

function teksSesi(data: unknown): string {
  const teks = keJson(sudahDitunggu(data));
  if (teks === undefined || teks === "null") {
    throw new TypeError("Data sesi harus berupa objek atau nilai lain yang punya bentuk JSON");
  }
  if (teks.length > MAKS_SESI) {
    throw new RangeError(`Data sesi terlalu besar (maksimum ${MAKS_SESI} karakter)`);
  }
  return teks;
}

function susunKuki(nama: string, nilai: unknown, opsi: OpsiKuki): string {
  if (typeof nama !== "string" || !POLA_NAMA_KUKI.test(nama)) {
    throw new TypeError("Nama kuki tidak sah");
  }
  if (nama.startsWith(KUKI_SESI)) throw new TypeError(`Nama kuki ${nama} dicadangkan untuk sesi`);
  const { httpOnly = true, secure = true, sameSite = "Lax", path = "/", maxAge } = opsi;
  const situs = SAME_SITE.get(String(sameSite).toLowerCase());
  if (!situs) throw new TypeError('Opsi kuki sameSite harus "Lax", "Strict", atau "None"');
  if (!POLA_PATH_KUKI.test(path)) throw new TypeError("Opsi kuki path tidak sah");
  if (maxAge !== undefined && !Number.isSafeInteger(maxAge)) {
    throw new TypeError("Opsi kuki maxAge harus bilangan bulat (detik)");
  }
  return [
    `${nama}=${encodeURIComponent(teksDari(nilai, OBJEK_DI_KUKI))}`,
    `Path=${path}`,
    ...(maxAge === undefined ? [] : [`Max-Age=${maxAge}`]),
    `SameSite=${situs}`,
    ...(httpOnly ? ["HttpOnly"] : []),
    ...(secure ? ["Secure"] : []),
  ].join("; ");
}

/** Secrets are readable by name but never listed. */
function buatLingkungan(data: DataLingkungan): Readonly<Record<string, string>> {
  const isi = Object.entries(data.nilai);
  if (isi.length === 0) return KOSONG;
  const hasil: Record<string, string> = Object.create(null);
  for (const [nama, value] of isi) {
    Object.defineProperty(hasil, nama, { value, enumerable: !data.rahasia.includes(nama) });
  }
  return Object.freeze(hasil);
}

/** Most parts of most requests are that, and to make an object that inherits nothing takes long. */
const KOSONG: Readonly<Record<string, never>> = Object.freeze(Object.create(null));

function salin<T>(rekaman: Record<string, T>): Readonly<Record<string, T>> {
  const isi = Object.entries(rekaman);
  if (isi.length === 0) return KOSONG;
  const hasil: Record<string, T> = Object.create(null);
  for (const [kunci, nilai] of isi) hasil[kunci] = nilai;
  return Object.freeze(hasil);
}

function salinDaftar(rekaman: Record<string, string[]>): Readonly<Record<string, string[]>> {
  const beku = Object.entries(rekaman).map(([k, v]) => [k, Object.freeze([...v])]);
  return salin(Object.fromEntries(beku));
}
