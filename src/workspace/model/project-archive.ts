/**
 * Reads a project from a ZIP archive. Every entry is judged before anything is unpacked or written,
 * so an archive that is refused costs the workspace nothing. What is no text of a project is left out,
 * and named.
 */
import { bacaDirektoriZip, type EntriZip, ekstrak, isiCocok } from "../../host/zip-directory.ts";
import { formatBytes } from "../../platform/numbers.ts";
import { decodeUtf8Strict } from "../../platform/utf8.ts";
import {
  type ChosenEntries,
  checkNotEmpty,
  checkTotal,
  chooseEntries,
  Refusal,
} from "./archive-entries.ts";
import { toProjectName } from "./project-name.ts";
import type { SkippedItem } from "./skipped-item.ts";
import { compareTexts } from "./text-order.ts";

export interface ProjectArchive {
  /** Made of the archive's own name. */
  name: string;
  /** Texts by path. */
  files: Readonly<Record<string, string>>;
  dirs: readonly string[];
  skipped: readonly SkippedItem[];
}

export type ArchiveResult = { ok: true; archive: ProjectArchive } | { ok: false; message: string };

export const MAX_PROJECT_ZIP_BYTES = 15 * 1024 * 1024;
const UNNAMED = "proyek-impor";

export function readProjectArchive(bytes: Uint8Array, fileName: string): ArchiveResult {
  try {
    return { ok: true, archive: read(bytes, fileName) };
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return { ok: false, message: error.message };
  }
}

function read(bytes: Uint8Array, fileName: string): ProjectArchive {
  if (bytes.length === 0) throw new Refusal("Arsip ZIP kosong.");
  if (bytes.length > MAX_PROJECT_ZIP_BYTES) {
    throw new Refusal(`Arsip melebihi batas ${formatBytes(MAX_PROJECT_ZIP_BYTES)}.`);
  }
  const directory = bacaDirektoriZip(bytes);
  if (!directory.ok) throw new Refusal(`ZIP proyek tidak dapat dibaca: ${directory.pesan}.`);
  const choice = judge(directory.entri);
  checkTotal(choice);
  const texts = new Map<string, string>();
  const skipped = [...choice.skipped];
  for (const [path, entry] of choice.files) {
    const text = decodeUtf8Strict(unpack(bytes, path, entry));
    if (text === null) skipped.push({ path, reason: "bukan teks UTF-8" });
    else texts.set(path, text.replace(/^\ufeff/, ""));
  }
  checkNotEmpty(texts, skipped);
  const top = sharedTopFolder([
    ...texts.keys(),
    ...choice.dirs.map((path) => `${path}/`),
    ...skipped.map(({ path }) => path),
  ]);
  const inside = (path: string) => path.slice(top.length);
  return {
    name: toProjectName(fileName.replace(/\.zip$/i, "")) ?? UNNAMED,
    files: Object.fromEntries([...texts].map(([path, text]) => [inside(path), text])),
    dirs: choice.dirs.map(inside).filter(Boolean).sort(compareTexts),
    skipped: skipped.map(({ path, reason }) => ({ path: inside(path), reason })),
  };
}

function judge(entries: readonly EntriZip[]): ChosenEntries {
  try {
    return chooseEntries(entries);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    throw new Refusal(`ZIP proyek tidak dapat dibaca: ${error.message}`);
  }
}

function unpack(bytes: Uint8Array, path: string, entry: EntriZip): Uint8Array {
  const content = ekstrak(bytes, entry);
  if (content !== null && isiCocok(entry, content)) return content;
  throw new Refusal(
    `ZIP proyek rusak: isi ${path} tidak cocok dengan CRC/ukuran di direktori ZIP. Buat atau unduh ulang arsipnya.`,
  );
}

/**
 * Of a project that was zipped together with its folder: that folder and "/", else nothing. One that has pictures or
 * empty folders beside its only folder with texts was not.
 */
function sharedTopFolder(paths: readonly string[]): string {
  const [first] = paths;
  const top = first.slice(0, first.indexOf("/") + 1);
  return paths.every((path) => path.startsWith(top)) ? top : "";
}
