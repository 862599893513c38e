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
/** "dist.baru" is what a build of an earlier version has left behind when it was cut off. */
const FOLDER_TERTUTUP = new Set(["data", "migrasi", "dist", "dist.baru", "node_modules"]);

/** `rel` is a path from the project's root. Null for a file that no visitor may have. */
export function jenisBerkasStatis(rel: string): string | null {
  const segmen = rel.split(/[/\\]/);
  if (segmen.some((satu) => satu === "" || satu.startsWith("."))) return null;
  if (FOLDER_TERTUTUP.has(segmen[0].toLowerCase())) return null;
  return JENIS_BERKAS.get(extname(rel).toLowerCase()) ?? null;
}
