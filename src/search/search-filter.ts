/** Which files a search leaves out, and what it says about them. */
import { utf8ByteLength } from "../platform/utf8.ts";

export interface FileRecord {
  /** Relative to the workspace. */
  path: string;
  text: string;
}

export interface SkippedFile {
  path: string;
  reason: "diabaikan" | "terlalu-besar" | "biner";
  /** For the user. */
  message: string;
}

export interface SearchFilter {
  /** Without a list, or with an empty one, every file is searched. */
  includeExtensions?: readonly string[];
  /** Besides `DEFAULT_IGNORED_DIRS`. */
  excludeDirs?: readonly string[];
  maxFileBytes?: number;
  /** For the preview of a replacement. */
  maxDiffLinesPerFile?: number;
}

export interface ResolvedFilter {
  /** In lower case, without dots; null: every file. */
  includeExtensions: ReadonlySet<string> | null;
  /** The names of each ignored folder's path. */
  ignoredDirSequences: readonly (readonly string[])[];
  maxFileBytes: number;
  maxDiffLinesPerFile: number;
}

export const DEFAULT_MAX_FILE_BYTES = 1_048_576;
export const DEFAULT_MAX_DIFF_LINES = 20;
export const DEFAULT_IGNORED_DIRS: readonly string[] = [".git", "node_modules", "dist"];

export function resolveFilter({
  includeExtensions = [],
  excludeDirs = [],
  maxFileBytes = DEFAULT_MAX_FILE_BYTES,
  maxDiffLinesPerFile = DEFAULT_MAX_DIFF_LINES,
}: SearchFilter = {}): ResolvedFilter {
  checkLimit("maxFileBytes", maxFileBytes);
  checkLimit("maxDiffLinesPerFile", maxDiffLinesPerFile);
  const extensions = includeExtensions
    .map((extension) => extension.trim().replace(/^\.+/, "").toLowerCase())
    .filter(Boolean);
  return {
    includeExtensions: extensions.length > 0 ? new Set(extensions) : null,
    ignoredDirSequences: [...DEFAULT_IGNORED_DIRS, ...excludeDirs]
      .map((dir) => pathSegments(dir.trim()))
      .filter((names) => names.length > 0),
    maxFileBytes,
    maxDiffLinesPerFile,
  };
}

/** Null for a file that is to be searched. */
export function classifyFile(
  { path, text }: FileRecord,
  { includeExtensions, ignoredDirSequences, maxFileBytes }: ResolvedFilter,
): SkippedFile | null {
  const folders = pathSegments(path).slice(0, -1);
  const ignored = ignoredDirSequences.find((names) => holdsSequence(folders, names));
  if (ignored) {
    const message = `Dilewati: berada di direktori terabaikan "${ignored.join("/")}".`;
    return { path, reason: "diabaikan", message };
  }
  const extension = extensionOf(path);
  if (includeExtensions && !includeExtensions.has(extension)) {
    const message =
      extension === ""
        ? "Dilewati: berkas tanpa ekstensi tidak termasuk filter ekstensi."
        : `Dilewati: ekstensi ".${extension}" tidak termasuk filter ekstensi.`;
    return { path, reason: "diabaikan", message };
  }
  // A unit takes one to three bytes, so most texts need no counting.
  if (text.length * 3 > maxFileBytes && utf8ByteLength(text) > maxFileBytes) {
    const message = `Dilewati: ukuran berkas melewati batas ${maxFileBytes} byte.`;
    return { path, reason: "terlalu-besar", message };
  }
  if (isBinaryText(text)) {
    const message = "Dilewati: berkas terdeteksi biner (mengandung byte NUL).";
    return { path, reason: "biner", message };
  }
  return null;
}

export function isBinaryText(text: string): boolean {
  return text.includes("\0");
}

/** Two texts under one path would contradict each other. `seen` joins several lists to one. */
export function assertUniquePaths(
  files: readonly FileRecord[],
  operation: string,
  seen = new Set<string>(),
): void {
  for (const { path } of files) {
    if (seen.has(path)) {
      throw new Error(
        `${operation}: path berkas duplikat "${path}". Setiap berkas hanya boleh muncul sekali.`,
      );
    }
    seen.add(path);
  }
}

function checkLimit(name: string, value: number): void {
  if (Number.isSafeInteger(value) && value >= 0) return;
  throw new TypeError(`filter.${name} harus bilangan bulat >= 0`);
}

function pathSegments(path: string): string[] {
  return path.split(/[/\\]+/).filter((name) => name !== "" && name !== ".");
}

/** "" without one: a dot at the beginning of a name starts none. */
function extensionOf(path: string): string {
  const name = pathSegments(path).at(-1) ?? "";
  const dot = name.lastIndexOf(".");
  return dot > 0 ? name.slice(dot + 1).toLowerCase() : "";
}

function holdsSequence(names: readonly string[], wanted: readonly string[]): boolean {
  return names.some((_, from) => wanted.every((name, i) => names[from + i] === name));
}
