/**
 * How a request gets its answer, while a site is written and when it is served to its visitors.
 *
 * The way of a page: its path is looked up in the route file (`rute/matcher.ts`), its program runs with the request
 * in scope, and what that returns is the page. Its client blocks become one script behind the client runtime, with a
 * line map by which errors name the page's own lines in the preview and in a browser's console. A server reads the
 * request from the visitor (`permintaan.ts`), whom it knows by a cookie (`sesi.ts`); in the app the preview tells it.
 */
import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from "node:http";
import { type HasilRute, KesalahanURI, type PencocokRute } from "../rute/matcher.ts";
import type { Rute } from "../rute/parser.ts";
import { Antrean } from "../util/antrean.ts";
import { dariHalamanSendiri } from "./asal.ts";
import { type Jawaban, type JawabanHalaman, jawabPesan, kirim } from "./jawaban.ts";
import { jawabanDilihat, sesudahFormulir, sesudahHalaman } from "./ketukan.ts";
import { namaKukiDilihat, namaKukiSesi, susunKuki } from "./kuki-sesi.ts";
import { ServerSitus } from "./penutupan.ts";
import {
  type Alamat,
  bacaAlamat,
  bacaIsi,
  bacaKuki,
  berbadan,
  berbadanBesar,
  kenaliFormulir,
  type PerekamPermintaan,
  PermintaanDitolak,
  rekamPermintaan,
  sambunganAman,
  untukDilihat,
} from "./permintaan.ts";
import { buatToken, DaftarPengunjung, tokenSah } from "./sesi.ts";
import { type BerkasStatis, kirimBerkas } from "./statis.ts";

export type RuteHalaman = Pick<Rute, "metode" | "path" | "target">;

export interface Situs {
  /** Of every answer. */
  readonly header: OutgoingHttpHeaders;
  /** Answers what concerns neither a page nor a file of the site; null for everything else. */
  dahulukan(permintaan: IncomingMessage, tujuan: ServerResponse, jalur: string): Jawaban | null;
  /** Throws when the site has no valid routes. */
  rute(): PencocokRute<RuteHalaman>;
  jalankan(target: string, rekam: PerekamPermintaan): Promise<JawabanHalaman>;
  /** The answer of a page that is the same for everybody, whoever asks; null for any other page. */
  jalankanSeragam?(target: string): Promise<JawabanHalaman> | null;
  berkas(jalur: string): Promise<BerkasStatis | null>;
  /** What whoever writes the site is told about an address that it lacks. */
  petunjukRute?(metode: string | undefined, jalur: string): string | undefined;
  /** What a visitor gets to see when his page has failed. */
  jawabGagal(galat: unknown, permintaan: IncomingMessage, target?: string): Jawaban;
}

/** Has answered in its own way, or will. */
export const SUDAH_DIJAWAB: Jawaban = { status: 0 };

const METODE_BERKAS = ["GET", "HEAD"];

/** Who sends his request letter by letter holds a place that others need. */
const BATAS_HEADER_MS = 15_000;
const BATAS_PERMINTAAN_MS = 60_000;
const JEDA_PERIKSA_MS = 5000;
/** Longer than a proxy keeps a connection that nobody uses, or it would send a request into a closed one. */
const BATAS_SEPI_MS = 65_000;

/**
 * Until it is answered, a large form takes many times its size: whoever sends thousands at once would fill the memory.
 * What waits here has not been read yet. Others pass by.
 */
const besar = new Antrean(64);

export function buatServer(situs: Situs): ServerSitus {
  const daftar = new DaftarPengunjung();
  const opsi = {
    headersTimeout: BATAS_HEADER_MS,
    requestTimeout: BATAS_PERMINTAAN_MS,
    keepAliveTimeout: BATAS_SEPI_MS,
    connectionsCheckingInterval: JEDA_PERIKSA_MS,
  };
  const header = Object.entries(situs.header);
  const server = new ServerSitus(opsi, async (permintaan, tujuan) => {
    for (const [nama, nilai] of header) if (nilai !== undefined) tujuan.setHeader(nama, nilai);
    const terakhir = !server.listening;
    const jawaban = await layani(situs, daftar, permintaan, tujuan);
    if (jawaban !== SUDAH_DIJAWAB) kirim(tujuan, jawaban, terakhir);
  });
  return server;
}

async function layani(
  situs: Situs,
  daftar: DaftarPengunjung,
  permintaan: IncomingMessage,
  tujuan: ServerResponse,
): Promise<Jawaban> {
  let target: string | undefined;
  try {
    const alamat = bacaAlamat(permintaan);
    const dahulu = situs.dahulukan(permintaan, tujuan, alamat.jalur);
    if (dahulu) return dahulu;
    catatHalaman(permintaan, tujuan);
    const cocok = situs.rute().selidiki(permintaan.method ?? "GET", alamat.jalur);
    const berkas = berkasDulu(permintaan, cocok) ? await situs.berkas(alamat.jalur) : null;
    if (!berkas && cocok && "rute" in cocok) {
      target = cocok.rute.target;
      const { rute } = cocok;
      const kerja = () => jawab(situs, daftar, permintaan, alamat, rute);
      return await (berbadanBesar(permintaan) ? besar.jalankan(kerja) : kerja());
    }
    if (!berkas) {
      return jawabTanpaHalaman(cocok, situs.petunjukRute?.(permintaan.method, alamat.jalur));
    }
    try {
      if (!METODE_BERKAS.includes(permintaan.method ?? "")) return jawabMetodeTak(METODE_BERKAS);
      await kirimBerkas(permintaan, tujuan, berkas);
      return SUDAH_DIJAWAB;
    } finally {
      await berkas.isi.close();
    }
  } catch (galat) {
    return jawabDitolak(galat) ?? situs.jawabGagal(galat, permintaan, target);
  }
}

/** What a visitor is shown after his form can be a page, a file, or that there is none. */
function catatHalaman(permintaan: IncomingMessage, tujuan: ServerResponse): void {
  const { method, headers } = permintaan;
  if (method !== "GET" || headers.cookie === undefined || !untukDilihat(headers)) return;
  const nama = namaKukiDilihat(headers);
  // After a redirect it still names the page with the form.
  const berformulir = headers.referer?.endsWith(`${headers.host}${permintaan.url}`) === true;
  const kuki = sesudahHalaman(bacaKuki(headers.cookie)[nama], berformulir);
  if (kuki === null) return;
  tujuan.appendHeader("set-cookie", susunKuki(nama, kuki, sambunganAman(permintaan)));
}

/** An address with a parameter, such as "/:nama", stands for all that the site has no file for. */
function berkasDulu({ method = "" }: IncomingMessage, cocok: HasilRute<RuteHalaman> | undefined) {
  if (!cocok) return true;
  if (!METODE_BERKAS.includes(method)) return false;
  return !("rute" in cocok) || cocok.rute.path.includes("/:");
}

async function jawab(
  situs: Situs,
  daftar: DaftarPengunjung,
  permintaan: IncomingMessage,
  alamat: Alamat,
  { target, params }: RuteHalaman & { params: Record<string, string> },
): Promise<Jawaban> {
  const seragam = berbadan(permintaan.headers) ? null : situs.jalankanSeragam?.(target);
  if (seragam) return seragam;
  const isi = await bacaIsi(permintaan);
  const kuki = bacaKuki(permintaan.headers.cookie);
  const namaKuki = namaKukiSesi(permintaan.headers);
  const aman = sambunganAman(permintaan);
  const namaDilihat = namaKukiDilihat(permintaan.headers);
  const datang = {
    nama: kuki[namaKuki],
    dilihat: jawabanDilihat(kuki[namaDilihat]),
    ...kenaliFormulir(permintaan, alamat, isi.badan),
  };
  const { jawaban, sesi } = await daftar.layani(datang, (buka) =>
    situs.jalankan(target, async (mengubahSesi) => {
      const pengunjung = await buka(mengubahSesi);
      return rekamPermintaan(permintaan, alamat, params, isi, kuki, {
        sesi: pengunjung.data === null ? undefined : JSON.parse(pengunjung.data),
        tokenCsrf: buatToken(pengunjung),
        csrfSah:
          tokenSah(pengunjung, isi.token) ||
          (pengunjung.data === null && !!isi.token && dariHalamanSendiri(permintaan.headers)),
        aman,
      });
    }),
  );
  const baru = [...(jawaban.perubahan?.kuki ?? [])];
  if (sesi !== null) baru.push(susunKuki(namaKuki, sesi, aman));
  if (datang.formulir !== undefined) {
    baru.push(susunKuki(namaDilihat, sesudahFormulir(kuki[namaDilihat], jawaban), aman));
  }
  return baru.length === 0
    ? jawaban
    : { ...jawaban, header: { ...jawaban.header, "set-cookie": baru } };
}

function jawabTanpaHalaman(
  cocok: HasilRute<RuteHalaman> | undefined,
  petunjuk: string | undefined,
): Jawaban {
  if (cocok && "opsi" in cocok) return { status: 204, header: { allow: cocok.allow.join(", ") } };
  if (cocok && "metodeTak" in cocok) return jawabMetodeTak(cocok.metodeTak);
  return jawabPesan(404, "Halaman tidak ditemukan", "/", petunjuk);
}

function jawabMetodeTak(boleh: readonly string[]): Jawaban {
  const jawaban = jawabPesan(405, "Alamat ini tidak menerima permintaan seperti itu");
  return { ...jawaban, header: { ...jawaban.header, allow: boleh.join(", ") } };
}

/** For requests that are at fault themselves. */
function jawabDitolak(galat: unknown): Jawaban | null {
  if (galat instanceof PermintaanDitolak) return jawabPesan(galat.status, galat.message);
  return galat instanceof KesalahanURI ? jawabPesan(400, galat.teks) : null;
}
