/** What a workspace may hold, and the checks of paths and whole trees against it. */

import {
  MAX_NAME_BYTES,
  MAX_WORKSPACE_DEPTH,
  MAX_WORKSPACE_FILE_BYTES,
  pathFault,
} from "../../platform/file-limits.ts";
import { formatBytes } from "../../platform/numbers.ts";
import { utf8ByteLength } from "../../platform/utf8.ts";
import { foldersAbove } from "../model/path-name.ts";

/** A whole workspace in memory: texts by relative path, and relative folder paths. */
export interface WorkspaceImage {
  files: Readonly<Record<string, string>>;
  dirs: readonly string[];
}

export const MAX_WORKSPACE_FILES = 2000;
export const MAX_WORKSPACE_TOTAL_BYTES = 32 * 1024 * 1024;
/** Folders watched besides the root. */
export const MAX_WATCH_DIRS = 512;

/** Null when the relative path is valid, else the message for the user. */
export function validateRelPath(path: string): string | null {
  const fault = pathFault(path.split("/"));
  if (fault?.kind === "no-name" || /[\\\0]/.test(path)) return `Jalur tidak valid: ${path}`;
  if (fault?.kind === "too-deep") {
    return `Jalur terlalu dalam (batas ${MAX_WORKSPACE_DEPTH} tingkat): ${path}`;
  }
  if (fault?.kind === "too-long") {
    return `Nama terlalu panjang (batas ${MAX_NAME_BYTES} byte): ${fault.name}`;
  }
  return null;
}

/** A name that a scan found on disk and that no valid path could hold. */
export function isInvalidName(name: string): boolean {
  return validateRelPath(name) !== null;
}

/** Null when the image may become a workspace, else the message of its first fault. */
export function validateWorkspaceData({ files, dirs }: WorkspaceImage): string | null {
  const entries = Object.entries(files);
  if (entries.length > MAX_WORKSPACE_FILES) {
    return `Workspace berisi lebih dari ${MAX_WORKSPACE_FILES} berkas.`;
  }
  const seen = new Set<string>();
  const checkPath = (path: string): string | null => {
    const fault = validateRelPath(path);
    if (fault !== null) return fault;
    const lower = path.toLowerCase();
    if (seen.has(lower)) return `Jalur duplikat (tidak peka huruf): ${path}`;
    seen.add(lower);
    return null;
  };
  for (const path of dirs) {
    const fault = checkPath(path);
    if (fault !== null) return fault;
  }
  let total = 0;
  for (const [path, text] of entries) {
    const fault = checkPath(path) ?? validateText(path, text);
    if (fault !== null) return fault;
    total += utf8ByteLength(text);
    if (total > MAX_WORKSPACE_TOTAL_BYTES) {
      return `Workspace melewati batas total ${formatBytes(MAX_WORKSPACE_TOTAL_BYTES)}.`;
    }
  }
  return checkParents({ files, dirs });
}

/** Null when a file may have the text, else the message for the user. */
export function validateText(path: string, text: unknown): string | null {
  if (typeof text !== "string") return `Isi berkas tidak valid: ${path}`;
  // In UTF-8 a UTF-16 unit takes up to three bytes. This runs while the user types.
  const mayBeTooLarge = text.length * 3 > MAX_WORKSPACE_FILE_BYTES;
  return mayBeTooLarge && utf8ByteLength(text) > MAX_WORKSPACE_FILE_BYTES
    ? `Berkas ${path} melewati batas ${formatBytes(MAX_WORKSPACE_FILE_BYTES)} per berkas.`
    : null;
}

/** No file may be somebody's folder, and each folder has one spelling. */
function checkParents({ files, dirs }: WorkspaceImage): string | null {
  const fileNames = new Set(Object.keys(files).map((path) => path.toLowerCase()));
  const spellings = new Map<string, string>();
  const checkFolder = (folder: string, path: string): string | null => {
    const lower = folder.toLowerCase();
    if (fileNames.has(lower)) {
      return `${folder} adalah berkas, bukan folder, jadi ${path} tidak bisa berada di dalamnya.`;
    }
    const known = spellings.get(lower);
    if (known !== undefined && known !== folder) {
      return `Folder hanya berbeda huruf besar/kecil: ${known} dan ${folder}.`;
    }
    spellings.set(lower, folder);
    return null;
  };
  const folders = new Set(dirs);
  for (const path of [...dirs, ...Object.keys(files)]) {
    for (const folder of foldersAbove(path)) {
      const fault = checkFolder(folder, path);
      if (fault !== null) return fault;
    }
    const fault = folders.has(path) ? checkFolder(path, path) : null;
    if (fault !== null) return fault;
  }
  return null;
}
