/** The files of a project that visitors may have as they are. */
import { createReadStream, type Stats } from "node:fs";
import { realpath, stat } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { extname, join, relative, sep } from "node:path";
import { pipeline } from "node:stream/promises";

export interface BerkasStatis {
  /** Where it really is. */
  jalur: string;
  jenis: string;
  status: Stats;
}

/** Everything else stays inside: programs, settings, databases and what nobody has thought of. */
const JENIS_BERKAS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    ".avif": "image/avif",
    ".css": "text/css; charset=utf-8",
    ".gif": "image/gif",
    ".htm": "text/html; charset=utf-8",
    ".html": "text/html; charset=utf-8",
    ".ico": "image/x-icon",
    ".jpeg": "image/jpeg",
    ".jpg": "image/jpeg",
    ".js": "text/javascript; charset=utf-8",
    ".m4a": "audio/mp4",
    ".mjs": "text/javascript; charset=utf-8",
    ".mp3": "audio/mpeg",
    ".mp4": "video/mp4",
    ".ogg": "audio/ogg",
    ".otf": "font/otf",
    ".pdf": "application/pdf",
    ".png": "image/png",
    ".svg": "image/svg+xml",
    ".ttf": "font/ttf",
    ".txt": "text/plain; charset=utf-8",
    ".wav": "audio/wav",
    ".webm": "video/webm",
    ".webmanifest": "application/manifest+json",
    ".webp": "image/webp",
    ".woff": "font/woff",
    ".woff2": "font/woff2",
    ".xml": "application/xml; charset=utf-8",
  }),
);
const FOLDER_TERTUTUP = new Set(["data", "migrasi", "dist", "node_modules"]);

/** `rel` is a path from the project's root. Null for a file that no visitor may have. */
export function jenisBerkasStatis(rel: string): string | null {
  const segmen = rel.split(/[/\\]/);
  if (segmen.some((satu) => satu === "" || satu.startsWith("."))) return null;
  if (FOLDER_TERTUTUP.has(segmen[0].toLowerCase())) return null;
  return JENIS_BERKAS.get(extname(rel).toLowerCase()) ?? null;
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
    const status = await stat(asli);
    return jenis !== null && status.isFile() ? { jalur: asli, jenis, status } : null;
  } catch {
    return null;
  }
}

/** Browsers ask each time whether the file that they have is still the right one. */
export async function kirimBerkas(
  { headers, method }: IncomingMessage,
  tujuan: ServerResponse,
  { jalur, jenis, status: { size, mtimeMs } }: BerkasStatis,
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
  tujuan.setHeader("content-length", size);
  if (method === "HEAD") tujuan.end();
  // The end is what the length has promised, also while somebody writes on.
  else if (size === 0) tujuan.end();
  else await pipeline(createReadStream(jalur, { end: size - 1 }), tujuan);
}

function uraikan(jalur: string): string {
  try {
    return decodeURIComponent(jalur);
  } catch {
    return "";
  }
}
