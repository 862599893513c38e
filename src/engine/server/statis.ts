/** Hands files of a project to its visitors as they are. */
import { constants, type Stats } from "node:fs";
import { type FileHandle, open, realpath } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { join, relative, sep } from "node:path";
import { pipeline } from "node:stream/promises";
import { jenisBerkasStatis } from "../rute/berkas-statis.ts";

export interface BerkasStatis {
  /** Open, since a build may put another file in its place at any moment. Whoever gets it closes it. */
  isi: FileHandle;
  jenis: string;
  status: Stats;
}

/** `jalur` is the path of an address. The rule holds for the file's name and for where it leads. */
export async function cariBerkasStatis(akar: string, jalur: string): Promise<BerkasStatis | null> {
  const rel = uraikan(jalur).slice(1);
  if (rel.includes("\0") || jenisBerkasStatis(rel) === null) return null;
  try {
    const asli = await realpath(join(akar, rel));
    const relAsli = relative(await realpath(akar), asli)
      .split(sep)
      .join("/");
    const jenis = jenisBerkasStatis(relAsli);
    return jenis === null ? null : await bukaBerkas(asli, jenis);
  } catch {
    return null;
  }
}

async function bukaBerkas(jalur: string, jenis: string): Promise<BerkasStatis | null> {
  // Without the flag, a named pipe would keep the request waiting for its writer.
  const isi = await open(jalur, constants.O_RDONLY | constants.O_NONBLOCK);
  const status = await isi.stat();
  if (status.isFile()) return { isi, jenis, status };
  await isi.close();
  return null;
}

/** Browsers ask each time whether the file that they have is still the right one. */
export async function kirimBerkas(
  { headers, method }: IncomingMessage,
  tujuan: ServerResponse,
  { isi, jenis, status: { size, mtimeMs } }: BerkasStatis,
): Promise<void> {
  const etag = `"${size.toString(36)}-${Math.round(mtimeMs).toString(36)}"`;
  tujuan.setHeader("etag", etag);
  tujuan.setHeader("cache-control", "no-cache");
  if (headers["if-none-match"] === etag) {
    tujuan.statusCode = 304;
    tujuan.end();
    return;
  }
  tujuan.setHeader("content-type", jenis);
  tujuan.setHeader("accept-ranges", "bytes");
  const { awal, akhir, sebagian } = bacaRentang(headers.range, size);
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
