/**
 * The request that a page program reads and the builder with which it answers. What comes from
 * outside arrives as JSON text; everything handed to the program is frozen and inherits nothing.
 * A response is an empty token whose details only its own builder knows, so that no program can
 * forge or change one.
 */

export interface DataPermintaan {
  metode: string;
  jalur: string;
  url: string;
  query: Record<string, string>;
  queryDaftar: Record<string, string[]>;
  header: Record<string, string>;
  kuki: Record<string, string>;
  badan: BadanPermintaan;
}

export interface BadanPermintaan {
  tipe: string;
  teks: string;
  form?: { nilai: Record<string, string>; daftar: Record<string, string[]> };
}

export interface Permintaan extends Omit<DataPermintaan, "badan"> {
  params: Record<string, string>;
  sesi: undefined;
  csrfSah: false;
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
  wajibCsrf(): object;
  tokenCsrf(): never;
  simpanSesi(): never;
  hapusSesi(): void;
  kuki(nama: string, nilai: unknown, opsi?: OpsiKuki): void;
}

/** What a token stands for; all of it undefined when the program only set cookies. */
export interface RincianRespons {
  status?: number;
  badan?: string;
  jenis?: string;
  lokasi?: string;
  kuki: { length: number; [indeks: number]: string };
  sesi: undefined;
  csrf: false;
}

export interface PermintaanLingkungan {
  permintaan: Readonly<Permintaan>;
  lingkungan: Readonly<Record<string, string>>;
  respons: Readonly<PembangunRespons>;
  rincianRespons(nilai: unknown): RincianRespons | undefined;
  /** The status for an error of this request's body readers. */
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
const KUKI_SESI = "kwg_sesi";
const POLA_NAMA_KUKI = /^[A-Za-z0-9!#$%&'*+.^_|~`-]+$/;
const POLA_PATH_KUKI = /^\/[!-:<-~]*$/;
const POLA_LOKASI = /^\/(?![/\\])[!-[\]-~]*$/;
const TIPE_FORM = "application/x-www-form-urlencoded";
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
  const data: DataPermintaan = JSON.parse(jsonPermintaan);
  const params: Record<string, string> = JSON.parse(jsonParameter);
  const galatBadan = new WeakMap<object, 400 | 415>();
  return {
    permintaan: buatPermintaan(data, params, galatBadan),
    lingkungan: buatLingkungan(JSON.parse(jsonLingkungan)),
    ...buatRespons(),
    kenaliGalatBadan: (galat) =>
      typeof galat === "object" && galat !== null ? galatBadan.get(galat) : undefined,
  };
}

function buatPermintaan(
  data: DataPermintaan,
  params: Record<string, string>,
  galatBadan: WeakMap<object, 400 | 415>,
): Readonly<Permintaan> {
  const { tipe, teks, form } = data.badan;
  const header = salin(data.header);

  function tolak(galat: Error, status: 400 | 415): never {
    galatBadan.set(galat, status);
    throw galat;
  }
  function wajibTipe(sah: boolean, diharapkan: string): void {
    if (sah) return;
    const diterima = tipe || "(tanpa Content-Type)";
    tolak(new Error(`Tipe konten harus ${diharapkan}, diterima: ${diterima}`), 415);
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
    sesi: undefined,
    csrfSah: false,
    ambilHeader(nama) {
      const dicari = String(nama).toLowerCase();
      const kunci = Object.keys(header).find((k) => k.toLowerCase() === dicari);
      return kunci === undefined ? undefined : header[kunci];
    },
    teks: async () => teks,
    async json() {
      wajibTipe(tipe === "application/json" || tipe.endsWith("+json"), "application/json");
      try {
        return JSON.parse(teks);
      } catch (galat) {
        return tolak(galat instanceof Error ? galat : new Error(String(galat)), 400);
      }
    },
    async form() {
      wajibTipe(tipe === TIPE_FORM, TIPE_FORM);
      return salin(form?.nilai ?? {});
    },
    async formDaftar() {
      wajibTipe(tipe === TIPE_FORM, TIPE_FORM);
      return salinDaftar(form?.daftar ?? {});
    },
    bita: async () => new TextEncoder().encode(teks),
  } satisfies Permintaan);
}

function buatRespons(): Pick<PermintaanLingkungan, "respons" | "rincianRespons"> {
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
        badan: JSON.stringify(nilai) ?? "null",
        jenis: "application/json; charset=utf-8",
      }),
    teks: (nilai, status = 200) =>
      token({ status, badan: String(nilai), jenis: "text/plain; charset=utf-8" }),
    html: (nilai, status = 200) =>
      token({ status, badan: String(nilai), jenis: "text/html; charset=utf-8" }),
    kosong: (status = 204) => token({ status, badan: "" }),
    alihkan(lokasi, status = 303) {
      if (typeof lokasi !== "string" || !POLA_LOKASI.test(lokasi)) {
        throw new TypeError("Lokasi alihan harus berupa jalur asal yang sudah terenkode");
      }
      if (!STATUS_ALIHAN.has(status)) throw new TypeError("Status pengalihan tidak sah");
      return token({ status, badan: "", lokasi });
    },
    wajibCsrf: () =>
      token({
        status: 403,
        badan: "403: Token CSRF tidak sah",
        jenis: "text/plain; charset=utf-8",
      }),
    tokenCsrf() {
      throw new Error("Token CSRF hanya tersedia pada server");
    },
    simpanSesi() {
      throw new Error("Sesi hanya tersedia pada server");
    },
    hapusSesi() {},
    kuki(nama, nilai, opsi = {}) {
      const teks = susunKuki(nama, nilai, opsi);
      if (daftarKuki.length >= MAKS_KUKI || teks.length > PANJANG_KUKI) {
        throw new RangeError("Batas ukuran atau jumlah kuki respons terlampaui");
      }
      daftarKuki.push(teks);
    },
  };

  function rincianRespons(nilai: unknown): RincianRespons | undefined {
    const isi = typeof nilai === "object" && nilai !== null ? isiToken.get(nilai) : undefined;
    if (!isi && daftarKuki.length === 0) return undefined;
    const kuki = { ...daftarKuki, length: daftarKuki.length };
    return { ...isi, kuki, sesi: undefined, csrf: false };
  }
  return { respons: Object.freeze(respons), rincianRespons };
}

function susunKuki(nama: string, nilai: unknown, opsi: OpsiKuki): string {
  if (typeof nama !== "string" || !POLA_NAMA_KUKI.test(nama)) {
    throw new TypeError("Nama kuki tidak sah");
  }
  if (nama === KUKI_SESI) throw new TypeError(`Nama kuki ${KUKI_SESI} dicadangkan untuk sesi`);
  const { httpOnly = true, secure = true, sameSite = "Lax", path = "/", maxAge } = opsi;
  const situs = SAME_SITE.get(String(sameSite).toLowerCase());
  if (!situs) throw new TypeError('Opsi kuki sameSite harus "Lax", "Strict", atau "None"');
  if (!POLA_PATH_KUKI.test(path)) throw new TypeError("Opsi kuki path tidak sah");
  if (maxAge !== undefined && !Number.isSafeInteger(maxAge)) {
    throw new TypeError("Opsi kuki maxAge harus bilangan bulat (detik)");
  }
  return [
    `${nama}=${encodeURIComponent(String(nilai))}`,
    `Path=${path}`,
    ...(maxAge === undefined ? [] : [`Max-Age=${maxAge}`]),
    `SameSite=${situs}`,
    ...(httpOnly ? ["HttpOnly"] : []),
    ...(secure ? ["Secure"] : []),
  ].join("; ");
}

/** Secrets are readable by name but never listed. */
function buatLingkungan(data: {
  nilai: Record<string, string>;
  rahasia: string[];
}): Readonly<Record<string, string>> {
  const hasil: Record<string, string> = Object.create(null);
  for (const [nama, value] of Object.entries(data.nilai)) {
    Object.defineProperty(hasil, nama, { value, enumerable: !data.rahasia.includes(nama) });
  }
  return Object.freeze(hasil);
}

function salin<T>(rekaman: Record<string, T>): Record<string, T> {
  const hasil: Record<string, T> = Object.create(null);
  for (const [kunci, nilai] of Object.entries(rekaman)) hasil[kunci] = nilai;
  return Object.freeze(hasil);
}

function salinDaftar(rekaman: Record<string, string[]>): Record<string, string[]> {
  const beku = Object.entries(rekaman).map(([k, v]) => [k, Object.freeze([...v])]);
  return salin(Object.fromEntries(beku));
}
