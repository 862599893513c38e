/**
 * How a request gets its answer, while a site is written and when it is served to its visitors.
 *
 * The way of a page: its path is looked up in the route file (`rute/matcher.ts`), its program runs with the request
 * in scope, and what that returns is the page. Its client blocks become one script behind the client runtime, with a
 * line map by which errors name the page's own lines in the preview and in a browser's console. A server reads the
 * request from the visitor (`permintaan.ts`), whom it knows by a cookie (`sesi.ts`); in the app the preview tells it.
 */
import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from "node:http";
import { KesalahanURI, type PencocokRute } from "../rute/matcher.ts";
import type { Rute } from "../rute/parser.ts";
import { type Jawaban, type JawabanHalaman, jawabPesan, kirim } from "./jawaban.ts";
import { Kepergian } from "./kepergian.ts";
import { ServerSitus } from "./penutupan.ts";
import {
  type Alamat,
  bacaAlamat,
  bacaIsi,
  kenaliPengirim,
  type PerekamPermintaan,
  PermintaanDitolak,
  rekamPermintaan,
  sambunganAman,
} from "./permintaan.ts";
import { DaftarPengunjung, susunKuki } from "./sesi.ts";
import { type BerkasStatis, kirimBerkas } from "./statis.ts";

export type RuteHalaman = Pick<Rute, "metode" | "path" | "target">;

export interface Situs {
  /** Of every answer. */
  readonly header: OutgoingHttpHeaders;
  /** Answers what concerns neither a page nor a file of the site; null for everything else. */
  dahulukan(permintaan: IncomingMessage, tujuan: ServerResponse, jalur: string): Jawaban | null;
  /** Throws when the site has no valid routes. */
  rute(): PencocokRute<RuteHalaman>;
  jalankan(
    target: string,
    rekam: PerekamPermintaan,
    kepergian?: Kepergian,
  ): Promise<JawabanHalaman>;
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

export function buatServer(situs: Situs): ServerSitus {
  const pengunjung = new DaftarPengunjung();
  const opsi = {
    headersTimeout: BATAS_HEADER_MS,
    requestTimeout: BATAS_PERMINTAAN_MS,
    keepAliveTimeout: BATAS_SEPI_MS,
    connectionsCheckingInterval: JEDA_PERIKSA_MS,
  };
  const header = Object.entries(situs.header);
  const server = new ServerSitus(opsi, (permintaan, tujuan) => {
    for (const [nama, nilai] of header) if (nilai !== undefined) tujuan.setHeader(nama, nilai);
    const balas = (jawaban: Jawaban) => kirim(tujuan, jawaban, !server.listening);
    return layani(situs, pengunjung, permintaan, tujuan, balas);
  });
  return server;
}

async function layani(
  situs: Situs,
  daftar: DaftarPengunjung,
  permintaan: IncomingMessage,
  tujuan: ServerResponse,
  balas: (jawaban: Jawaban) => void,
): Promise<void> {
  let target: string | undefined;
  let kepergian: Kepergian | undefined;
  try {
    const alamat = bacaAlamat(permintaan);
    const dahulu = situs.dahulukan(permintaan, tujuan, alamat.jalur);
    if (dahulu === SUDAH_DIJAWAB) return;
    if (dahulu) return balas(dahulu);
    const cocok = situs.rute().selidiki(permintaan.method ?? "GET", alamat.jalur);
    if (cocok && "rute" in cocok) {
      target = cocok.rute.target;
      if (permintaan.method === "GET") kepergian = new Kepergian(tujuan);
      return balas(await jawab(situs, daftar, permintaan, alamat, cocok.rute, kepergian));
    }
    const berkas = cocok ? null : await situs.berkas(alamat.jalur);
    if (!berkas) {
      const petunjuk = situs.petunjukRute?.(permintaan.method, alamat.jalur);
      return balas(jawabTanpaHalaman(cocok, petunjuk));
    }
    try {
      if (METODE_BERKAS.includes(permintaan.method ?? "")) {
        await kirimBerkas(permintaan, tujuan, berkas);
      } else balas(jawabMetodeTak(METODE_BERKAS));
    } finally {
      await berkas.isi.close();
    }
  } catch (galat) {
    // The page has most likely failed for that reason, which is nobody's fault.
    if (kepergian?.signal.aborted) return;
    balas(jawabDitolak(galat) ?? situs.jawabGagal(galat, permintaan, target));
  }
}

async function jawab(
  situs: Situs,
  daftar: DaftarPengunjung,
  permintaan: IncomingMessage,
  alamat: Alamat,
  { target, params }: RuteHalaman & { params: Record<string, string> },
  kepergian: Kepergian | undefined,
): Promise<Jawaban> {
  const isi = await bacaIsi(permintaan);
  const aman = sambunganAman(permintaan);
  const pengirim = METODE_BERKAS.includes(permintaan.method ?? "")
    ? {}
    : kenaliPengirim(permintaan, isi);
  const { jawaban, sesi } = await daftar.layani(
    {
      kuki: isi.kuki,
      target,
      alamat: alamat.jalur + alamat.kueri,
      cara: permintaan.headers.accept,
      ...pengirim,
    },
    (pengunjung) =>
      situs.jalankan(
        target,
        () =>
          rekamPermintaan(permintaan, alamat, params, isi, {
            sesi: pengunjung.data === null ? undefined : JSON.parse(pengunjung.data),
            tokenCsrf: daftar.token(pengunjung),
            csrfSah: daftar.tokenSah(pengunjung, isi.token),
            aman,
          }),
        kepergian,
      ),
  );
  const kuki = [...(jawaban.perubahan?.kuki ?? []), ...(sesi ? [susunKuki(sesi, aman)] : [])];
  return kuki.length === 0
    ? jawaban
    : { ...jawaban, header: { ...jawaban.header, "set-cookie": kuki } };
}

function jawabTanpaHalaman(
  cocok: ReturnType<PencocokRute<RuteHalaman>["selidiki"]>,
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
