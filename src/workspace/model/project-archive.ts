/**
 * Reads a project from a ZIP archive. Every entry is judged before anything is unpacked or written,
 * so an archive that is refused costs the workspace nothing. What is no text of a project is left out
 * and counted.
 */
import {
  bacaDirektoriZip,
  type EntriZip,
  ekstrak,
  isiCocok,
  kunciJalur,
  masalahEkstraksi,
} from "../../host/zip-directory.ts";
import {
  MAX_ARCHIVED_PATH_BYTES,
  MAX_NAME_BYTES,
  MAX_WORKSPACE_DEPTH,
} from "../../platform/file-limits.ts";
import { decodeUtf8Strict, utf8ByteLength } from "../../platform/utf8.ts";
import { isHeavyDir, isUnderHeavyDir } from "./heavy-dirs.ts";
import { classifyPath } from "./path-class.ts";
import { baseName, foldersAbove } from "./path-name.ts";
import { toProjectName } from "./project-name.ts";
import { compareTexts } from "./text-order.ts";

export interface ProjectArchive {
  /** Made of the archive's own name. */
  name: string;
  /** Texts by path. */
  files: Readonly<Record<string, string>>;
  dirs: readonly string[];
  ignoredCount: number;
}

export type ArchiveResult = { ok: true; archive: ProjectArchive } | { ok: false; message: string };

/** Why the archive is no project; the message is for the user. */
class Refusal extends Error {}

export const MAX_PROJECT_ZIP_BYTES = 15 * 1024 * 1024;
const MAX_ENTRIES = 2000;
const MAX_FILES = 500;
const MAX_FILE_BYTES = 1_000_000;
/** Of all entries, as the archive declares them. */
const MAX_DECLARED_BYTES = 24 * 1024 * 1024;
const MAX_TOTAL_BYTES = 4 * 1024 * 1024;
/** Characters of a path that a message shows. */
const SHOWN_PATH = 80;
const UNNAMED = "proyek-impor";

/** Names that a phone, a computer or the engine would read as something else. */
const UNSAFE_NAME =
  /^$|^__kwg__|[<>:|?*"\x00-\x1f\x7f-\x9f]|[. ]$|^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\.|$)/i;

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
  if (bytes.length > MAX_PROJECT_ZIP_BYTES) throw new Refusal("Arsip melebihi batas 15 MB.");
  const directory = bacaDirektoriZip(bytes);
  if (!directory.ok) throw new Refusal(`ZIP proyek tidak dapat dibaca: ${directory.pesan}.`);
  const { files, dirs, ignoredCount } = chooseEntries(directory.entri);
  if (files.size === 0) {
    const ignored = ` ${ignoredCount} entri lain diabaikan (biner/folder besar/tautan).`;
    throw new Refusal(
      `ZIP tidak berisi berkas teks proyek yang didukung.${ignoredCount > 0 ? ignored : ""}`,
    );
  }
  const contents = unpack(bytes, files);
  const top = sharedTopFolder([...files.keys()]);
  const texts = [...contents].map(([path, content]) => [
    path.slice(top.length),
    toText(path, content),
  ]);
  return {
    name: toProjectName(fileName.replace(/\.zip$/i, "")) ?? UNNAMED,
    files: Object.fromEntries(texts),
    dirs: dirs
      .filter((path) => path.startsWith(top))
      .map((path) => path.slice(top.length))
      .sort(compareTexts),
    ignoredCount,
  };
}

interface ChosenEntries {
  files: Map<string, EntriZip>;
  dirs: string[];
  ignoredCount: number;
}

function chooseEntries(entries: readonly EntriZip[]): ChosenEntries {
  const choice = new EntryChoice();
  try {
    if (entries.length > MAX_ENTRIES) throw new Refusal("Arsip berisi lebih dari 2.000 entri.");
    for (const entry of entries) choice.take(entry);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    throw new Refusal(`ZIP proyek tidak dapat dibaca: ${error.message}`);
  }
  return choice;
}

/** Entries by path, as phones see them: letter case and accents' spelling make no difference. */
class EntryChoice implements ChosenEntries {
  readonly files = new Map<string, EntriZip>();
  readonly dirs: string[] = [];
  ignoredCount = 0;
  private declaredBytes = 0;
  private readonly seen = new Set<string>();
  private readonly fileKeys = new Set<string>();
  /** How each folder is spelled, by its key. */
  private readonly folders = new Map<string, string>();

  take(entry: EntriZip): void {
    const { nama } = entry;
    const isFolder = nama.endsWith("/");
    const path = isFolder ? nama.slice(0, -1) : nama;
    // Of a name that nobody can read this would tell something else; such an entry is never taken out.
    if (entry.namaUtf8) refuseUnsafe(path);
    const key = kunciJalur(path);
    if (this.seen.has(key)) {
      throw new Refusal(`Entri ZIP duplikat atau berbeda huruf besar/kecil: ${nama}`);
    }
    this.seen.add(key);
    this.declaredBytes += entry.ukuranAsli;
    if (this.declaredBytes > MAX_DECLARED_BYTES) {
      throw new Refusal("Ukuran hasil ekstraksi ZIP melampaui batas keamanan 24 MB.");
    }
    if (isFolder) this.takeFolder(path, entry);
    else this.takeFile(path, entry);
  }

  private takeFolder(path: string, entry: EntriZip): void {
    if (isLitter(path)) return;
    if (entry.bukanBerkasBiasa || !entry.namaUtf8) {
      this.ignoredCount++;
      return;
    }
    this.claimFolders(`${path}/x`);
    this.dirs.push(path);
  }

  private takeFile(path: string, entry: EntriZip): void {
    if (isLitter(path) || entry.bukanBerkasBiasa || classifyPath(path) !== "text") {
      this.ignoredCount++;
      return;
    }
    const problem = masalahEkstraksi(entry);
    if (problem !== null) throw new Refusal(problem);
    if (entry.ukuranAsli > MAX_FILE_BYTES) {
      throw new Refusal(`Berkas ZIP melebihi batas 1 MB: ${path}`);
    }
    const key = kunciJalur(path);
    if (this.folders.has(key)) {
      throw new Refusal(
        `${path} dipakai sebagai folder oleh berkas lain dalam ZIP, jadi tidak bisa juga menjadi berkas.`,
      );
    }
    this.claimFolders(path);
    this.fileKeys.add(key);
    this.files.set(path, entry);
    if (this.files.size > MAX_FILES) {
      throw new Refusal("Arsip berisi lebih dari 500 berkas proyek.");
    }
  }

  /** Everything above the path is a folder, with one spelling. */
  private claimFolders(path: string): void {
    for (const folder of foldersAbove(path)) {
      const key = kunciJalur(folder);
      if (this.fileKeys.has(key)) {
        throw new Refusal(
          `${folder} adalah berkas, bukan folder, jadi ${path} tidak bisa berada di dalamnya.`,
        );
      }
      const known = this.folders.get(key) ?? folder;
      if (known !== folder) {
        throw new Refusal(
          `Folder ZIP hanya berbeda huruf besar/kecil: ${known} dan ${folder}. Samakan ejaannya agar proyek tetap bisa diekspor/diimpor utuh.`,
        );
      }
      this.folders.set(key, folder);
    }
  }
}

function refuseUnsafe(path: string): void {
  const segments = path.split("/");
  const shown = path.slice(0, SHOWN_PATH);
  if (segments.length > MAX_WORKSPACE_DEPTH) {
    throw new Refusal(
      `Jalur terlalu dalam (batas ${MAX_WORKSPACE_DEPTH} tingkat) dalam ZIP: ${shown}…`,
    );
  }
  if (utf8ByteLength(path) > MAX_ARCHIVED_PATH_BYTES) {
    throw new Refusal(
      `Jalur dalam ZIP terlalu panjang (batas ${MAX_ARCHIVED_PATH_BYTES} byte): ${shown}…`,
    );
  }
  const long = segments.find((segment) => utf8ByteLength(segment) > MAX_NAME_BYTES);
  if (long !== undefined) {
    throw new Refusal(
      `Nama dalam ZIP terlalu panjang (batas ${MAX_NAME_BYTES} byte): ${long.slice(0, SHOWN_PATH)}…`,
    );
  }
  if (path.includes("\\") || segments.some((segment) => UNSAFE_NAME.test(segment))) {
    throw new Refusal(`Jalur berbahaya atau tidak valid dalam ZIP: ${path}`);
  }
}

/** What operating systems add, and folders that the IDE does not list. */
function isLitter(path: string): boolean {
  const name = baseName(path);
  return (
    name === ".DS_Store" ||
    name.startsWith("._") ||
    path.split("/").includes("__MACOSX") ||
    isHeavyDir(path) ||
    isUnderHeavyDir(path)
  );
}

function unpack(bytes: Uint8Array, files: ReadonlyMap<string, EntriZip>): Map<string, Uint8Array> {
  const contents = new Map<string, Uint8Array>();
  let total = 0;
  for (const [path, entry] of files) {
    const content = ekstrak(bytes, entry);
    if (content === null || !isiCocok(entry, content)) {
      throw new Refusal(
        `ZIP proyek rusak: isi ${path} tidak cocok dengan CRC/ukuran di direktori ZIP. Buat atau unduh ulang arsipnya.`,
      );
    }
    contents.set(path, content);
    total += content.length;
    if (total > MAX_TOTAL_BYTES) {
      throw new Refusal("Ukuran total berkas proyek melampaui batas 4 MB.");
    }
  }
  return contents;
}

/** A project that was zipped together with its folder: that folder and "/", else nothing. */
function sharedTopFolder(paths: readonly string[]): string {
  const [first] = paths;
  const top = first.slice(0, first.indexOf("/") + 1);
  return paths.every((path) => path.startsWith(top)) ? top : "";
}

function toText(path: string, content: Uint8Array): string {
  const text = decodeUtf8Strict(content);
  if (text !== null) return text.replace(/^\ufeff/, "");
  throw new Refusal(
    content.includes(0)
      ? `Berkas mengandung byte NUL sehingga bukan teks proyek: ${path}`
      : `Berkas bukan teks UTF-8 yang valid: ${path}`,
  );
}
