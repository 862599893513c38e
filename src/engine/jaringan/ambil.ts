/**
 * Fetches from the internet for a program, as far as its project allows it. An answer may lead to another
 * address; there everything is checked anew.
 */
import { type IncomingMessage, request as mintaHttp, type RequestOptions } from "node:http";
import { request as mintaHttps } from "node:https";
import type { LookupFunction } from "node:net";
import { promisify } from "node:util";
import { brotliDecompress, unzip } from "node:zlib";
import type {
  AmbilJaringan,
  JawabanJaringan,
  PermintaanJaringan,
} from "../eksekusi/jaringan-program.ts";
import { NAMA, VERSI } from "../info.ts";
import { kodeSistem, pesanGalat } from "../kesalahan.ts";
import type { VariabelProses } from "../konfigurasi/env.ts";
import { bacaIzinJaringan, type IzinJaringan, periksaHost } from "../konfigurasi/izin.ts";
import { type AlamatIp, adalahPrivat, cariAlamat } from "./alamat.ts";

/** Sends one request to one of these addresses. */
export type Hubungi = (
  url: URL,
  permintaan: PermintaanJaringan,
  alamat: readonly AlamatIp[],
  izin: IzinJaringan,
  signal: AbortSignal,
) => Promise<Omit<JawabanJaringan, "url" | "dialihkan">>;

/**
 * Counts the redirects followed, not the requests: the sixth redirect throws, so one call sends at
 * most six requests.
 */
const MAKS_ALIHAN = 5;
/**
 * Another 3xx, such as 304, goes back to the program as an ordinary answer.
 */
const STATUS_ALIHAN = new Set([301, 302, 303, 307, 308]);
/** The connection's own affairs, which no program decides. */
const HEADER_SAMBUNGAN =
  /^(?:host|connection|content-length|expect|keep-alive|te|trailer|transfer-encoding|upgrade|accept-encoding|proxy-.*)$/i;
/** All that another host gets to see: any other header may hold a key. */
const HEADER_UMUM = /^(?:accept|accept-language|content-type|user-agent)$/i;

const PESAN_SAMBUNGAN = new Map<unknown, string>([
  ["ENOTFOUND", "nama itu tidak dikenal"],
  ["EAI_AGAIN", "nama itu tidak dapat dicari; periksa sambungan internet"],
  ["ECONNREFUSED", "tidak ada server yang menerima sambungan"],
  ["ECONNRESET", "sambungan diputus"],
]);

/**
 * `unzip` tells gzip from deflate by the first bytes, so one function serves both names.
 */
const bukaZip = promisify<Buffer, { maxOutputLength: number }, Buffer>(unzip);
const PEMBUKA = new Map<string | undefined, typeof bukaZip>([
  ["gzip", bukaZip],
  ["deflate", bukaZip],
  ["br", promisify(brotliDecompress)],
]);

/** The permissions are read at each request: they may just have been written. */
export function buatAmbil(akar: string, env: VariabelProses): AmbilJaringan {
  return (permintaan) => ambil(permintaan, bacaIzinJaringan(akar, env));
}

/**
 * Each round checks protocol, host and addresses, in that order, before `hubungi` sends anything.
 * A redirect goes through the same checks because it only replaces `kini` and starts the next
 * round.
 */
export async function ambil(
  permintaan: PermintaanJaringan,
  izin: IzinJaringan,
  hubungi: Hubungi = hubungiServer,
  cari: typeof cariAlamat = cariAlamat,
): Promise<JawabanJaringan> {
  // One deadline for the whole chain: a redirect does not start the time afresh.
  const signal = AbortSignal.timeout(izin.batasWaktuMs);
  let kini = permintaan;
  for (let alihan = 0; ; alihan++) {
    const url = new URL(kini.url);
    if (!/^https?:$/.test(url.protocol)) {
      throw new Error(`Hanya alamat http dan https yang dapat diambil, bukan ${url.protocol}`);
    }
    periksaHost(izin, url);
    // The lookup runs inside `denganPesan` too, so an unknown name is reported with its host just
    // like a broken connection.
    const jawaban = await denganPesan(url, izin, signal, async () =>
      hubungi(url, kini, await alamatBoleh(url, izin, cari, signal), izin, signal),
    );
    const lokasi = jawaban.header.find(([nama]) => nama.toLowerCase() === "location")?.[1];
    const berlanjut = STATUS_ALIHAN.has(jawaban.status) && lokasi !== undefined;
    // With "manual" the redirect itself is the answer, its location still among the headers.
    if (!berlanjut || kini.alihan === "manual") {
      return { ...jawaban, url: url.href, dialihkan: alihan > 0 };
    }
    if (kini.alihan === "error" || alihan === MAKS_ALIHAN) {
      throw new Error(
        kini.alihan === "error"
          ? `${url.host} mengalihkan ke alamat lain`
          : `${permintaan.url} mengalihkan lebih dari ${MAKS_ALIHAN} kali`,
      );
    }
    kini = ikuti(kini, url, jawaban.status, lokasi);
  }
}

function ikuti(
  permintaan: PermintaanJaringan,
  dari: URL,
  status: number,
  lokasi: string,
): PermintaanJaringan {
  // The location may be relative: "../b" seen from the path "/x/y/z" becomes "/x/b".
  const ke = new URL(lokasi, dari);
  // Node would turn a name and password in the address into an authorization header.
  ke.username = ke.password = "";
  const { metode } = permintaan;
  // 303 turns everything but HEAD into GET; 301 and 302 do so only with POST, so a PUT stays a
  // PUT. 307 and 308 keep method and body.
  const jadiGet = (status === 303 && metode !== "HEAD") || (status < 303 && metode === "POST");
  // An origin includes scheme and port, so a step from http to https on one host already counts as
  // another. What is dropped here stays dropped, even if a later redirect leads back to the first
  // origin.
  const header = permintaan.header.filter(
    ([nama]) =>
      (ke.origin === dari.origin || HEADER_UMUM.test(nama)) &&
      !(jadiGet && /^content-/i.test(nama)),
  );
  return {
    ...permintaan,
    url: ke.href,
    header,
    ...(jadiGet && { metode: "GET", badan: undefined }),
  };
}

/** The name is looked up once: what is checked here is also where the connection goes. */
async function alamatBoleh(
  { hostname }: URL,
  { privat }: IzinJaringan,
  cari: typeof cariAlamat,
  signal: AbortSignal,
): Promise<AlamatIp[]> {
  // A lookup cannot be cancelled by the signal, so the race stops waiting for it instead.
  const semua = await Promise.race([cari(hostname), terputus(signal)]);
  // A name with both public and private addresses stays reachable, but only by the public ones.
  const boleh = privat ? semua : semua.filter(({ address }) => !adalahPrivat(address));
  if (boleh.length > 0) return boleh;
  throw new Error(
    "namanya menunjuk ke perangkat ini atau jaringan di sekitarnya; itu hanya boleh dengan KWG_IZIN_JARINGAN_PRIVAT=1",
  );
}

function terputus(signal: AbortSignal): Promise<never> {
  return new Promise((_, tolak) => {
    signal.addEventListener("abort", () => tolak(signal.reason), { once: true });
  });
}

const hubungiServer: Hubungi = async (url, permintaan, alamat, izin, signal) => {
  // Answers Node's own lookup with the addresses already checked. The URL keeps the name, so the
  // Host header and the certificate check still go by it. Node wants a list or a single address
  // depending on `all`; the first one exists because `alamatBoleh` throws rather than return an
  // empty list.
  const lookup: LookupFunction = (_nama, { all }, lanjut) =>
    all ? lanjut(null, [...alamat]) : lanjut(null, alamat[0].address, alamat[0].family);
  const opsi: RequestOptions = {
    method: permintaan.metode,
    headers: susunHeader(permintaan),
    lookup,
    signal,
    // A connection of its own, that no setting of the process leads elsewhere.
    agent: false,
  };
  // Settles as soon as the headers are in. A failure while the body arrives surfaces in the loop
  // of `bacaBadan`.
  const jawaban = await new Promise<IncomingMessage>((lanjut, tolak) => {
    const minta = url.protocol === "https:" ? mintaHttps : mintaHttp;
    minta(url, opsi, lanjut).on("error", tolak).end(permintaan.badan);
  });
  const header: [string, string][] = [];
  // `rawHeaders` is flat, name and value in turn. Read this way, repeated headers such as
  // Set-Cookie remain separate pairs.
  for (let i = 0; i < jawaban.rawHeaders.length; i += 2) {
    const [nama, nilai] = jawaban.rawHeaders.slice(i, i + 2);
    // They speak of the answer as it was packed.
    if (!/^content-(?:encoding|length)$/i.test(nama)) header.push([nama, nilai]);
  }
  return {
    status: jawaban.statusCode ?? 0,
    teksStatus: jawaban.statusMessage ?? "",
    header,
    badan: await bacaBadan(jawaban, izin.maksBadan),
  };
};

function susunHeader({ header, badan }: PermintaanJaringan): Record<string, string | number> {
  // A program's header may replace the first two, but not `accept-encoding`, which
  // `HEADER_SAMBUNGAN` holds back: it must name only what `PEMBUKA` can open.
  const hasil: Record<string, string | number> = {
    accept: "*/*",
    "user-agent": `${NAMA}/${VERSI}`,
    "accept-encoding": "gzip, deflate, br",
  };
  for (const [nama, nilai] of header) if (!HEADER_SAMBUNGAN.test(nama)) hasil[nama] = nilai;
  if (badan) hasil["content-length"] = badan.length;
  return hasil;
}

/**
 * The limit holds twice, for the bytes received and for the unpacked ones. With a limit of 1000,
 * pieces of 600 and 500 bytes fail at the second, before it is stored; exactly 1000 pass.
 */
async function bacaBadan(jawaban: IncomingMessage, maksBadan: number): Promise<Uint8Array> {
  const bagian: Buffer[] = [];
  let panjang = 0;
  for await (const satu of jawaban) {
    panjang += satu.length;
    if (panjang > maksBadan) throw terlaluBesar(maksBadan);
    bagian.push(satu);
  }
  const badan = Buffer.concat(bagian);
  const buka = PEMBUKA.get(jawaban.headers["content-encoding"]);
  // An answer to HEAD may name an encoding without having a body, and unpacking zero bytes would
  // fail.
  if (!buka || panjang === 0) return badan;
  try {
    // Stops a small packed body from swelling past the limit in memory.
    return await buka(badan, { maxOutputLength: maksBadan });
  } catch (galat) {
    throw kodeSistem(galat) === "ERR_BUFFER_TOO_LARGE" ? terlaluBesar(maksBadan) : galat;
  }
}

function terlaluBesar(maksBadan: number): Error {
  return new Error(`jawabannya melewati ${maksBadan} byte`);
}

/** Says which host has failed, and by what. */
async function denganPesan<T>(
  { host }: URL,
  { batasWaktuMs }: IzinJaringan,
  signal: AbortSignal,
  kerja: () => Promise<T>,
): Promise<T> {
  try {
    return await kerja();
  } catch (galat) {
    // Comes first, because an abort surfaces as errors of various kinds that would hide the real
    // cause.
    if (signal.aborted) throw new Error(`${host} tidak menjawab dalam ${batasWaktuMs} ms`);
    // Errors thrown by `alamatBoleh` and `bacaBadan` have no code listed in the table, so their
    // own text follows the host.
    const sebab = PESAN_SAMBUNGAN.get(kodeSistem(galat)) ?? pesanGalat(galat);
    throw new Error(`Jaringan ke ${host} gagal: ${sebab}`);
  }
}
