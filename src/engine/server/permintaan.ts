/** Reads a visitor's request into what a page's program sees of it. */
import { createHash } from "node:crypto";
import type { IncomingHttpHeaders, IncomingMessage } from "node:http";
import { MAKS_BADAN } from "../eksekusi/batas.ts";
import type { RekamanPermintaan } from "../eksekusi/konteks-http.ts";
import {
  type BadanPermintaan,
  type DataServer,
  TIPE_FORM,
} from "../runtime/permintaan-lingkungan.ts";
import type { Kedatangan } from "./sesi.ts";

/**
 * Makes what a page's program sees. Many pages are the same for everybody, and never look. `mengubahSesi`: this one may
 * change what is saved for its visitor, and waits for its turn.
 */
export type PerekamPermintaan = (mengubahSesi: boolean) => Promise<RekamanPermintaan>;

/** What shows who has sent a request. */
export interface IsiPermintaan {
  badan: BadanPermintaan;
  /** Shows that a form or a script is the site's own. */
  token: string | undefined;
}

export interface Alamat {
  /** Without the query, as it was sent. */
  jalur: string;
  /** With "?", or empty. */
  kueri: string;
}

/** A request that can only be refused. */
export class PermintaanDitolak extends Error {
  readonly status: 400 | 413;
  constructor(status: 400 | 413, pesan: string) {
    super(pesan);
    this.status = status;
  }
}

/** Where a form or a script puts the token that shows that it is the site's own. */
const KOLOM_CSRF = "_csrf";
const HEADER_CSRF = "x-csrf-token";
/** What visitors are asked for when they log in. The guide names some of these words (`keamanan.md`). */
const KOLOM_RAHASIA =
  /sandi|passw|pwd|rahasia|secret|kode_?(?:akses|masuk)|(?<![a-z])(?:pass|pin|otp)(?![a-z])/i;
const NAMA_JSON = /"[^"]*"\s*:/g;
/** A request without these has no body, nor says of which kind it would be. */
const BERBADAN = ["content-length", "transfer-encoding", "content-type"];
/** In bytes. */
const BADAN_BESAR = 16_384;
const TANPA_BADAN: BadanPermintaan = { tipe: "", teks: "" };
type Isian = NonNullable<BadanPermintaan["form"]>;
const TANPA_ISIAN: Isian = { nilai: {}, daftar: {} };
const TANPA_KUKI: Readonly<Record<string, string>> = {};

export function bacaAlamat({ url = "" }: IncomingMessage): Alamat {
  // Some clients send the whole address.
  const asal = url.startsWith("/") ? url : url.replace(/^https?:\/\/[^/?]*/i, "");
  if (!asal.startsWith("/")) throw new PermintaanDitolak(400, "Alamat tidak sah");
  const tanda = asal.indexOf("?");
  return tanda < 0
    ? { jalur: asal, kueri: "" }
    : { jalur: asal.slice(0, tanda), kueri: asal.slice(tanda) };
}

/** Most forms are far smaller. */
export function berbadanBesar({ headers }: IncomingMessage): boolean {
  const { "content-length": tertulis = 0, "transfer-encoding": potongan } = headers;
  return potongan !== undefined || Number(tertulis) >= BADAN_BESAR;
}

export async function bacaIsi(permintaan: IncomingMessage): Promise<IsiPermintaan> {
  const { headers } = permintaan;
  const badan = berbadan(headers) ? await bacaBadan(permintaan) : TANPA_BADAN;
  const token = badan.form?.nilai[KOLOM_CSRF] ?? satuNilai(headers[HEADER_CSRF]);
  return { badan, token };
}

/** A login is known by the name of a field, in a form, in a link, or in what a script sends. */
export function kenaliFormulir(
  { method, url, headers }: Pick<IncomingMessage, "method" | "url" | "headers">,
  { kueri }: Alamat,
  { teks, form }: BadanPermintaan,
): Omit<Kedatangan, "nama"> {
  const kolom = form ? Object.keys(form.nilai) : (teks.match(NAMA_JSON) ?? []);
  const rahasia = [...Object.keys(bacaIsian(kueri).nilai), ...kolom].some((nama) =>
    KOLOM_RAHASIA.test(nama),
  );
  const dariSkrip = !untukDilihat(headers);
  // A script that counts taps sends the same again, and means it.
  if (!form || (dariSkrip && form.nilai[KOLOM_CSRF] === undefined)) return { rahasia };
  // Two pages can have the same button: "+" in the list and in the cart, or an answer to each question.
  const isi = `${method} ${url} ${headers.referer ?? ""} ${teks}`;
  const formulir = createHash("sha256").update(isi).digest("base64url");
  return { rahasia, formulir, dariSkrip };
}

/** Whether a browser wants to show the answer as a page. */
export function untukDilihat({ accept }: IncomingHttpHeaders): boolean {
  return accept?.includes("text/html") !== false;
}

export function rekamPermintaan(
  { headers, method = "GET" }: IncomingMessage,
  { jalur, kueri }: Alamat,
  params: Readonly<Record<string, string>>,
  { badan }: IsiPermintaan,
  kuki: Readonly<Record<string, string>>,
  server: DataServer,
): RekamanPermintaan {
  const query = bacaIsian(kueri);
  return {
    metode: method,
    jalur,
    url: jalur + kueri,
    params,
    query: query.nilai,
    queryDaftar: query.daftar,
    header: bacaHeader(headers),
    kuki,
    badan,
    server,
  };
}

/**
 * Whether the visitor's browser would keep a cookie that is for safe connections only. A proxy may say how he came;
 * browsers say where a request comes from only to sites that they have reached safely.
 */
export function sambunganAman({ headers }: IncomingMessage): boolean {
  const cara = satuNilai(headers["x-forwarded-proto"]) ?? "";
  return /^https\b/.test(cara) || headers["sec-fetch-site"] !== undefined;
}

export function berbadan(headers: IncomingHttpHeaders): boolean {
  return BERBADAN.some((nama) => headers[nama] !== undefined);
}

async function bacaBadan(permintaan: IncomingMessage): Promise<BadanPermintaan> {
  const bita = await bacaBita(permintaan);
  const { "content-type": jenis } = permintaan.headers;
  if (bita.length === 0 && jenis === undefined) return TANPA_BADAN;
  const [tipe, ...sifat] = (jenis ?? "").toLowerCase().split(";");
  const badan: BadanPermintaan = { tipe: tipe.trim(), teks: "" };
  const charset = sifat.map((satu) => /^\s*charset="?([^"\s]*)/.exec(satu)?.[1]).find(Boolean);
  if (charset && !/^(?:utf-?8|us-ascii)$/.test(charset)) badan.charset = charset;
  try {
    badan.teks = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bita);
  } catch {
    return { ...badan, mentah: bita.toString("base64") };
  }
  if (badan.tipe === TIPE_FORM) badan.form = bacaIsian(badan.teks);
  return badan;
}

/** What is left of a body that is too long is thrown away as it comes, until the server's time is up. */
async function bacaBita(permintaan: IncomingMessage): Promise<Buffer> {
  const { "content-length": tertulis, "transfer-encoding": potongan } = permintaan.headers;
  if (tertulis === undefined && potongan === undefined) return Buffer.alloc(0);
  if (Number(tertulis ?? 0) > MAKS_BADAN) throw terlaluBesar();
  if (permintaan.destroyed) throw terputus();
  return new Promise((lanjut, tolak) => {
    const bagian: Buffer[] = [];
    let panjang = 0;
    permintaan.on("data", (satu: Buffer) => {
      panjang += satu.length;
      if (panjang <= MAKS_BADAN) bagian.push(satu);
      else tolak(terlaluBesar());
    });
    permintaan.on("end", () => lanjut(Buffer.concat(bagian)));
    const putus = () => tolak(terputus());
    permintaan.on("error", putus);
    permintaan.on("close", () => {
      if (!permintaan.complete) putus();
    });
  });
}

function terputus(): PermintaanDitolak {
  return new PermintaanDitolak(400, "Permintaan terputus");
}

function terlaluBesar(): PermintaanDitolak {
  return new PermintaanDitolak(413, `Isi permintaan melewati ${MAKS_BADAN / 1024} KB`);
}

/** The named values of a query or a form: the first of each name, and all of them. */
function bacaIsian(teks: string): Isian {
  if (teks === "") return TANPA_ISIAN;
  const nilai: Record<string, string> = Object.create(null);
  const daftar: Record<string, string[]> = Object.create(null);
  for (const [nama, isi] of new URLSearchParams(teks)) {
    if (daftar[nama]) {
      daftar[nama].push(isi);
    } else {
      nilai[nama] = isi;
      daftar[nama] = [isi];
    }
  }
  return { nilai, daftar };
}

/** The first value of each name. */
export function bacaKuki(header = ""): Readonly<Record<string, string>> {
  if (header === "") return TANPA_KUKI;
  const kuki: Record<string, string> = Object.create(null);
  for (const pasangan of header.split(";")) {
    const tanda = pasangan.indexOf("=");
    const nama = pasangan.slice(0, tanda).trim();
    if (tanda > 0 && !(nama in kuki)) kuki[nama] = uraikan(pasangan.slice(tanda + 1).trim());
  }
  return kuki;
}

function uraikan(nilai: string): string {
  try {
    return decodeURIComponent(nilai);
  } catch {
    return nilai;
  }
}

function bacaHeader(headers: IncomingHttpHeaders): Record<string, string> {
  const header: Record<string, string> = Object.create(null);
  for (const [nama, nilai] of Object.entries(headers)) header[nama] = satuNilai(nilai) ?? "";
  return header;
}

function satuNilai(nilai: string | string[] | undefined): string | undefined {
  return Array.isArray(nilai) ? nilai.join(", ") : nilai;
}
