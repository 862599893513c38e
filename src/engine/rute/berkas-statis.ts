/** Which files of a project its visitors may have as they are. */
import { extname } from "node:path";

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
    ".wav": "audio/wav",
    ".webm": "video/webm",
    ".webmanifest": "application/manifest+json",
    ".webp": "image/webp",
    ".woff": "font/woff",
    ".woff2": "font/woff2",
  }),
);
/** Any other text is for its owner: a list of customers, what he is owed. */
const JENIS_TEKS: ReadonlyMap<string, string> = new Map([
  ["", "text/plain; charset=utf-8"],
  [".json", "application/json; charset=utf-8"],
  [".txt", "text/plain; charset=utf-8"],
  [".xml", "application/xml; charset=utf-8"],
]);
/** Browsers and search engines ask for these by name, and for whatever lies in the folder. */
const TEKS_DIMINTA = new Set(["ads.txt", "robots.txt", "sitemap.xml"]);
const FOLDER_DIMINTA = ".well-known";
const FOLDER_PROGRAM = ["halaman", "komponen", "pustaka", "server"];
/** "dist.baru" is what a build of an earlier version has left behind when it was cut off. */
const FOLDER_TERTUTUP = new Set([...FOLDER_PROGRAM, "data", "migrasi", "dist", "dist.baru"]);
const FOLDER_PAKET = "node_modules";

/** `rel` is a path from the project's root. Null for a file that no visitor may have. */
export function jenisBerkasStatis(rel: string): string | null {
  const segmen = rel.split(/[/\\]/);
  const diminta = segmen[0] === FOLDER_DIMINTA && segmen.length > 1;
  if (segmen.slice(diminta ? 1 : 0).some(tertutup)) return null;
  if (FOLDER_TERTUTUP.has(segmen[0].toLowerCase())) return null;
  const akhiran = extname(rel).toLowerCase();
  const teks = diminta || TEKS_DIMINTA.has(rel) ? JENIS_TEKS.get(akhiran) : undefined;
  return teks ?? JENIS_BERKAS.get(akhiran) ?? null;
}

/** The folder of programs in which a file lies. Null for any other file. */
export function folderProgram(rel: string): string | null {
  return FOLDER_PROGRAM.find((folder) => rel.startsWith(`${folder}/`)) ?? null;
}

function tertutup(segmen: string): boolean {
  return segmen === "" || segmen.startsWith(".") || segmen.toLowerCase() === FOLDER_PAKET;
}
