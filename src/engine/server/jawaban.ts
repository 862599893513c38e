/** What a server sends back, and how it gets on its way. */
import type { OutgoingHttpHeaders, ServerResponse } from "node:http";
import type { HasilRuang, ResponsHalaman } from "../eksekusi/pesan.ts";
import { CSRF_DITOLAK, type PemakaianSesi } from "../runtime/permintaan-lingkungan.ts";
import { halamanPesan } from "./halaman-pesan.ts";

export interface Jawaban {
  status: number;
  header?: OutgoingHttpHeaders;
  badan?: string | Buffer;
}

/** What becomes of a page's visitor besides. */
export interface JawabanHalaman extends Jawaban {
  perubahan?: PemakaianSesi & Pick<ResponsHalaman, "kuki">;
}

export interface HasilHalaman extends Pick<HasilRuang, "nilai" | "respons"> {
  /** Markup that loads the scripts of the page. */
  skrip: string;
}

export const HTML = "text/html; charset=utf-8";
/** Its visitor has no cookie, or another one than when he opened it. */
const FORMULIR_ASING =
  "Formulir ini tidak dikenali. Izinkan kuki di browser, kembali ke halamannya, muat ulang, lalu kirim sekali lagi.";
const JAVASCRIPT = "text/javascript; charset=utf-8";
const JSON_UTF8 = "application/json; charset=utf-8";

export function jawabPesan(status: number, pesan: string, depan = "/", petunjuk?: string): Jawaban {
  return {
    status,
    header: { "content-type": HTML },
    badan: halamanPesan(status, pesan, depan, petunjuk),
  };
}

/** For who has reached the site by a name that it does not answer to. */
export function jawabSalahHost(port: number): Jawaban {
  const depan = `http://localhost:${port}/`;
  return jawabPesan(403, `Buka situs ini lewat ${depan}`, depan);
}

export function jawabSkrip(badan: string, simpan?: string): Jawaban {
  return { status: 200, header: { "content-type": JAVASCRIPT, "cache-control": simpan }, badan };
}

export function jawabHalaman(hasil: HasilHalaman): JawabanHalaman {
  const jawaban: JawabanHalaman = susunJawaban(hasil);
  if (hasil.respons) {
    const { kuki, sesi, csrf, dibaca } = hasil.respons;
    jawaban.perubahan = { kuki, sesi, csrf };
    // The browser's history would still show it to whoever comes after a logout.
    if (dibaca) jawaban.header = { ...jawaban.header, "cache-control": "no-store" };
  }
  return jawaban;
}

/**
 * For a page with a form: its visitor gets a name with it. Whoever sends two forms before the first is answered could
 * else not be known as one.
 */
export function perluNama(jawaban: JawabanHalaman): JawabanHalaman {
  return { ...jawaban, perubahan: { kuki: [], ...jawaban.perubahan, csrf: true } };
}

/** A text that a page returns is markup; any other value is data for a program that asks. */
function susunJawaban({ nilai, respons, skrip }: HasilHalaman): Jawaban {
  if (respons?.status !== undefined) {
    const { status, badan = "", jenis, lokasi } = respons;
    if (badan === CSRF_DITOLAK) return jawabPesan(status, FORMULIR_ASING);
    const isi = jenis === HTML ? denganSkrip(badan, skrip) : badan;
    return { status, header: { "content-type": jenis, location: lokasi }, badan: isi };
  }
  if (nilai === undefined || nilai === null || typeof nilai === "string") {
    return {
      status: 200,
      header: { "content-type": HTML },
      badan: denganSkrip(nilai ?? "", skrip),
    };
  }
  return { status: 200, header: { "content-type": JSON_UTF8 }, badan: JSON.stringify(nilai) };
}

/** Scripts run when the page has been read, wherever they stand; at its end they are in nobody's way. */
function denganSkrip(html: string, skrip: string): string {
  if (skrip === "") return html;
  const [sebelum] = /^[\s\S]*(?=<\/body)/i.exec(html) ?? [html];
  return sebelum + skrip + html.slice(sebelum.length);
}

/** `terakhir`: the connection ends with this answer. */
export function kirim(
  tujuan: ServerResponse,
  { status, header = {}, badan = "" }: Jawaban,
  terakhir: boolean,
): void {
  if (tujuan.headersSent || tujuan.destroyed) return;
  if (terakhir) tujuan.setHeader("connection", "close");
  for (const [nama, nilai] of Object.entries(header)) {
    if (nilai === undefined) continue;
    // Others may have put theirs there already.
    if (nama === "set-cookie") tujuan.appendHeader(nama, nilai as string[]);
    else tujuan.setHeader(nama, nilai);
  }
  tujuan.statusCode = status;
  tujuan.end(badan);
}
