/** Hands files of a project to its visitors as they are. */
import { constants } from "node:fs";
import { open, realpath } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { join, relative, sep } from "node:path";
import { pipeline } from "node:stream/promises";
import { jenisBerkasStatis } from "../rute/berkas-statis.ts";
import { type BerkasTerbuka, sudahDimiliki, tandaIsi } from "./tanda-isi.ts";

export interface BerkasStatis extends BerkasTerbuka {
  jenis: string;
}

/**
 * `jalur` is the path of an address. `jenisDari` gives null for a file that no visitor may have: it is asked for the
 * file's name and for where that leads.
 */
export async function cariBerkasStatis(
  akar: string,
  jalur: string,
  jenisDari: (rel: string) => string | null = jenisBerkasStatis,
): Promise<BerkasStatis | null> {
  const rel = uraikan(jalur).slice(1);
  if (rel.includes("\0") || jenisDari(rel) === null) return null;
  try {
    const asli = await realpath(join(akar, rel));
    const relAsli = relative(await realpath(akar), asli)
      .split(sep)
      .join("/");
    const jenis = jenisDari(relAsli);
    return jenis === null ? null : await bukaBerkas(asli, jenis);
  } catch {
    return null;
  }
}

async function bukaBerkas(tempat: string, jenis: string): Promise<BerkasStatis | null> {
  // Without the flag, a named pipe would keep the request waiting for its writer.
  const isi = await open(tempat, constants.O_RDONLY | constants.O_NONBLOCK);
  const status = await isi.stat();
  if (status.isFile()) return { isi, tempat, jenis, status };
  await isi.close();
  return null;
}

/** Browsers ask each time whether the file that they have is still the right one. */
export async function kirimBerkas(
  { headers, method }: IncomingMessage,
  tujuan: ServerResponse,
  berkas: BerkasStatis,
): Promise<void> {
  const { isi, jenis, status } = berkas;
  const { size } = status;
  const tanda = await tandaIsi(berkas);
  tujuan.setHeader("etag", tanda);
  tujuan.setHeader("cache-control", "no-cache");
  if (sudahDimiliki(headers["if-none-match"], tanda)) {
    tujuan.statusCode = 304;
    tujuan.end();
    return;
  }
  tujuan.setHeader("content-type", jenis);
  tujuan.setHeader("accept-ranges", "bytes");
  // A part of another film than the one that has begun is of no use.
  const berlanjut = (headers["if-range"] ?? tanda) === tanda;
  const { awal, akhir, sebagian } = bacaRentang(berlanjut ? headers.range : undefined, size);
  if (sebagian) {
    tujuan.statusCode = 206;
    tujuan.setHeader("content-range", `bytes ${awal}-${akhir}/${size}`);
  }
  tujuan.setHeader("content-length", akhir - awal + 1);
  if (method === "HEAD" || size === 0) {
    tujuan.end();
    return;
  }
  // The end is what the length has promised, also while somebody writes on.
  const aliran = isi.createReadStream({ start: awal, end: akhir, autoClose: false });
  // Who has seen enough of a film goes without a word.
  await pipeline(aliran, tujuan).catch(() => tujuan.destroy());
}

/** Some browsers play a film only when they can ask for parts of it. Any other wish gets the whole file. */
function bacaRentang(
  range: string | undefined,
  ukuran: number,
): { awal: number; akhir: number; sebagian: boolean } {
  const utuh = { awal: 0, akhir: ukuran - 1, sebagian: false };
  const [, dari = "", sampai = ""] = /^bytes=(\d*)-(\d*)$/.exec(range ?? "") ?? [];
  if (dari === "" && sampai === "") return utuh;
  // Without a beginning so many bytes from the end are meant.
  const awal = dari === "" ? Math.max(0, ukuran - Number(sampai)) : Number(dari);
  const akhir = dari === "" || sampai === "" ? utuh.akhir : Math.min(Number(sampai), utuh.akhir);
  return awal <= akhir ? { awal, akhir, sebagian: true } : utuh;
}

function uraikan(jalur: string): string {
  try {
    return decodeURIComponent(jalur);
  } catch {
    return "";
  }
}
