/**
 * Which entries of an archive become a project: its texts. An archive that other systems or the engine could
 * read differently is refused, and what else it holds is left out by name.
 */
import { type EntriZip, kunciJalur, masalahEkstraksi } from "../../host/zip-directory.ts";
import {
  MAX_ARCHIVED_PATH_BYTES,
  MAX_NAME_BYTES,
  MAX_WORKSPACE_DEPTH,
  pathFault,
} from "../../platform/file-limits.ts";
import { formatBytes, formatCount } from "../../platform/numbers.ts";
import { utf8ByteLength } from "../../platform/utf8.ts";
import { isHiddenCopy } from "./export-copies.ts";
import { isHeavyDir, isUnderHeavyDir, NAMED_BY_TOOLS } from "./heavy-dirs.ts";
import { classifyPath } from "./path-class.ts";
import { baseName, foldersAbove } from "./path-name.ts";
import { type SkippedItem, skippedText } from "./skipped-item.ts";

/** Why the archive is no project; the message is for the user. */
export class Refusal extends Error {}

export interface ChosenEntries {
  /** By path, in the spelling that a keyboard gives. */
  files: ReadonlyMap<string, EntriZip>;
  dirs: readonly string[];
  /** Without what a computer has put in by itself. */
  skipped: readonly SkippedItem[];
}

const MAX_ENTRIES = 2000;
const MAX_FILES = 500;
const MAX_FILE_BYTES = 1_000_000;
/** Of all entries, as the archive declares them. */
const MAX_DECLARED_BYTES = 24 * 1024 * 1024;
const MAX_TOTAL_BYTES = 4 * 1024 * 1024;
/** Characters of a path that a message shows. */
const SHOWN_PATH = 80;

/** Names that a phone, a computer or the engine would read as something else. */
const UNSAFE_NAME =
  /^__kwg__|[<>:|?*"\x00-\x1f\x7f-\x9f]|[. ]$|^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\.|$)/i;
/** Files that computers put beside those of their users. */
const LITTER = /^(\.DS_Store|\._.*|Icon\r|Thumbs\.db|desktop\.ini)$/i;
/** With what SQLite puts beside one. */
const DATABASE = /\.(db|sqlite3?)(-(wal|shm|journal))?$/i;

/** Throws a `Refusal`. */
export function chooseEntries(entries: readonly EntriZip[]): ChosenEntries {
  const choice = new EntryChoice();
  if (entries.length > MAX_ENTRIES) {
    throw new Refusal(`Arsip berisi lebih dari ${formatCount(MAX_ENTRIES)} entri.`);
  }
  for (const entry of entries) choice.take(entry);
  return choice;
}

/** Why an archive with these entries would be refused; null when it would not. */
export function importFault(entries: readonly { path: string; size: number }[]): string | null {
  const usual = { namaUtf8: true, zip64: false, bukanBerkasBiasa: false, bendera: 0, metode: 0 };
  const notAsked = { crc: 0, ukuranKompresi: 0, letak: 0 };
  const planned = entries.map(({ path, size }) => {
    return { ...usual, ...notAsked, nama: path, ukuranAsli: size };
  });
  try {
    checkTotal(chooseEntries(planned));
    return null;
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return error.message;
  }
}

/** Throws a `Refusal` when the texts are too much for one project. */
export function checkTotal({ files }: ChosenEntries): void {
  let total = 0;
  for (const { ukuranAsli } of files.values()) total += ukuranAsli;
  if (total > MAX_TOTAL_BYTES) {
    throw new Refusal(
      `Ukuran total berkas proyek melampaui batas ${formatBytes(MAX_TOTAL_BYTES)}.`,
    );
  }
}

/** Throws a `Refusal` when no text is left. */
export function checkNotEmpty(
  texts: ReadonlyMap<string, unknown>,
  skipped: readonly SkippedItem[],
) {
  if (texts.size > 0) return;
  throw new Refusal(`ZIP tidak berisi berkas teks proyek yang didukung.${skippedText(skipped)}`);
}

/** Entries by path, as phones see them: letter case and accents' spelling make no difference. */
class EntryChoice implements ChosenEntries {
  readonly files = new Map<string, EntriZip>();
  readonly dirs: string[] = [];
  /** Why, by path. */
  private readonly left = new Map<string, string>();
  private declaredBytes = 0;
  private readonly seen = new Set<string>();
  private readonly fileKeys = new Set<string>();
  /** How each folder is spelled, by its key. */
  private readonly folders = new Map<string, string>();

  get skipped(): SkippedItem[] {
    return [...this.left].map(([path, reason]) => ({ path, reason }));
  }

  take(entry: EntriZip): void {
    const { nama } = entry;
    const isFolder = nama.endsWith("/");
    // Some computers write "é" as "e" and an accent, which no path that is typed would find.
    const path = (isFolder ? nama.slice(0, -1) : nama).normalize("NFC");
    if (isLitter(path)) return;
    // Of a name that nobody can read this would tell something else; such an entry is never taken out.
    const fault = entry.namaUtf8 ? archivedPathFault(path) : null;
    if (fault !== null) throw new Refusal(fault);
    const key = kunciJalur(path);
    if (this.seen.has(key)) {
      throw new Refusal(`Entri ZIP duplikat atau berbeda huruf besar/kecil: ${nama}`);
    }
    this.seen.add(key);
    this.declaredBytes += entry.ukuranAsli;
    if (this.declaredBytes > MAX_DECLARED_BYTES) {
      throw new Refusal(
        `Ukuran hasil ekstraksi ZIP melampaui batas keamanan ${formatBytes(MAX_DECLARED_BYTES)}.`,
      );
    }
    if (isFolder) this.takeFolder(path, entry);
    else this.takeFile(path, entry);
  }

  private takeFolder(path: string, entry: EntriZip): void {
    if (isHeavyDir(path) || isUnderHeavyDir(path)) return;
    if (entry.bukanBerkasBiasa || !entry.namaUtf8) {
      this.left.set(path, "nama tidak terbaca");
      return;
    }
    this.claimFolders(`${path}/x`);
    this.dirs.push(path);
  }

  private takeFile(path: string, entry: EntriZip): void {
    const left = leftOut(path, entry);
    if (left !== null) {
      this.left.set(left.path, left.reason);
      return;
    }
    const problem = masalahEkstraksi(entry);
    if (problem !== null) throw new Refusal(problem);
    if (entry.ukuranAsli > MAX_FILE_BYTES) {
      throw new Refusal(`Berkas ZIP melebihi batas ${MAX_FILE_BYTES / 1_000_000} MB: ${path}`);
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
      throw new Refusal(`Arsip berisi lebih dari ${formatCount(MAX_FILES)} berkas proyek.`);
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

/** Why an archive with this path is refused; null when it is not. */
function archivedPathFault(path: string): string | null {
  const segments = path.split("/");
  const fault = pathFault(segments);
  const shown = path.slice(0, SHOWN_PATH);
  if (fault?.kind === "too-deep") {
    return `Jalur terlalu dalam (batas ${MAX_WORKSPACE_DEPTH} tingkat) dalam ZIP: ${shown}…`;
  }
  if (utf8ByteLength(path) > MAX_ARCHIVED_PATH_BYTES) {
    return `Jalur dalam ZIP terlalu panjang (batas ${MAX_ARCHIVED_PATH_BYTES} byte): ${shown}…`;
  }
  if (fault?.kind === "too-long") {
    return `Nama dalam ZIP terlalu panjang (batas ${MAX_NAME_BYTES} byte): ${fault.name.slice(0, SHOWN_PATH)}…`;
  }
  if (fault) return `Jalur berbahaya atau tidak valid dalam ZIP: ${path}`;
  return path.includes("\\") || segments.some((segment) => UNSAFE_NAME.test(segment))
    ? `Nama tidak valid dalam ZIP: ${path}. Ganti namanya dulu, lalu buat lagi ZIP-nya.`
    : null;
}

function isLitter(path: string): boolean {
  if (LITTER.test(baseName(path))) return true;
  return path.split("/").some((name) => name === "__MACOSX" || isHiddenCopy(name));
}

/** The file, or the folder that is left out with all that it holds. */
function leftOut(path: string, { bukanBerkasBiasa }: EntriZip): SkippedItem | null {
  for (const folder of foldersAbove(path)) {
    if (isHeavyDir(folder)) return { path: folder, reason: NAMED_BY_TOOLS };
  }
  if (bukanBerkasBiasa) return { path, reason: "tautan tidak diikuti" };
  const kind = classifyPath(path);
  if (kind === "text") return null;
  if (DATABASE.test(path)) return { path, reason: "basis data" };
  // Nobody has looked into the file: one of an unknown kind may well be a text.
  return { path, reason: kind === "binary" ? "bukan teks" : "jenis berkas tidak didukung" };
}
