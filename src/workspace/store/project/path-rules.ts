/**
 * Which places a file or folder may take: its project must survive file systems that ignore letter
 * case, and archives, and nothing that the editor doesn't show may be touched by it. Each rule gives
 * its message for the user, or null.
 */

import { MAX_NAME_BYTES, MAX_WORKSPACE_DEPTH, pathFault } from "../../../platform/file-limits.ts";
import { isHeavyDir } from "../../model/heavy-dirs.ts";
import { classifyPath } from "../../model/path-class.ts";
import { baseName, foldersAbove } from "../../model/path-name.ts";
import { getState } from "../state.ts";
import { isEditorFile } from "./file-list.ts";
import { absPath, currentProject, relativePath } from "./project.ts";

/** The engine's own folder. */
const RESERVED = "__kwg__";

export function validateOpPath(path: string): string | null {
  const segments = path.split("/");
  const fault = pathFault(segments);
  const isInvalid =
    /^[\s/\\]|\\/.test(path) || path.startsWith(RESERVED) || fault?.kind === "no-name";
  if (isInvalid) return "Nama tidak valid (tanpa spasi di awal, '..', atau segmen kosong).";
  if (fault?.kind === "too-deep") {
    return `Jalur terlalu dalam (batas ${MAX_WORKSPACE_DEPTH} tingkat).`;
  }
  for (const segment of segments) {
    if (/[\x00-\x1f\x7f]/.test(segment)) {
      return `Nama mengandung karakter kontrol yang tidak bisa dipakai: ${JSON.stringify(segment)}.`;
    }
    if (/[ .]$/.test(segment)) {
      return `Segmen nama tidak boleh berakhiran spasi atau titik: "${segment}".`;
    }
  }
  if (fault?.kind === "too-long") {
    return `Nama terlalu panjang (batas ${MAX_NAME_BYTES} byte per segmen): ${fault.name.slice(0, 40)}…`;
  }
  return null;
}

/** `except` is the place that the file or folder leaves. */
export function reasonTaken(path: string, except?: string): string | null {
  return (
    skippedCollision(path, except) ??
    caseCollision(path, except) ??
    parentFile(path) ??
    openQuestion(path, except)
  );
}

/** Every path that is known to be there, also of what the editor doesn't open, and of what only it still has. */
export function knownPlaces(): string[] {
  const { files, dirs, skippedFiles, externalConflicts } = getState();
  return [...files, ...dirs, ...skippedFiles.map(({ path }) => path), ...externalConflicts.keys()];
}

/** The file may be gone, but not what its user has typed into it. */
export function openQuestion(path: string, except?: string): string | null {
  const open = [...getState().externalConflicts.keys()].find(
    (other) => isAtOrBelow(other, path) && !(except !== undefined && isAtOrBelow(other, except)),
  );
  return open === undefined
    ? null
    : `${open} masih punya tulisan Anda yang belum dipilih versinya. Selesaikan konfliknya dulu.`;
}

export function skippedCollision(path: string, except?: string): string | null {
  const lower = path.toLowerCase();
  const entry = getState().skippedFiles.find((skipped) => {
    const other = skipped.path.toLowerCase();
    const isLeaving = except !== undefined && isAtOrBelow(skipped.path, except);
    return !isLeaving && (isAtOrBelow(other, lower) || isAtOrBelow(lower, other));
  });
  if (!entry) return null;
  return `${path} bertabrakan dengan berkas di disk yang tidak dibuka editor: ${entry.path} (${entry.reason}). Berkas itu tidak ditimpa.`;
}

/**
 * The editor does not look into folders of some names. People give their own ones such a name, too: "target",
 * "build". Only a file may have it.
 */
export function reasonHidden(path: string, isFolder: boolean): string | null {
  const folders = [...foldersAbove(path), ...(isFolder ? [path] : [])];
  const hidden = folders.find(isHeavyDir);
  if (hidden === undefined) return null;
  return `Isi folder bernama "${baseName(hidden)}" tidak ditampilkan editor. Pilih nama lain.`;
}

/** Whoever calls his notes "catatan" would find them neither in the list nor in a tab when he comes back. */
export function reasonNoText(path: string): string | null {
  if (classifyPath(path) === "text") return null;
  return `Editor tidak dapat membuka berkas bernama ${baseName(path)}. Beri akhiran .indo untuk program, atau .txt untuk catatan.`;
}

/** The console and `kwg` are refused by the same rule, wherever they make a name. */
function caseCollision(path: string, except?: string): string | null {
  const twin = currentProject()?.memory.twinOf(absPath(path));
  const known = twin ? relativePath(twin) : except;
  if (known === except) return null;
  return `${path} bertabrakan dengan ${known} yang sudah ada (nama hanya beda huruf besar/kecil). Pilih nama lain agar proyek tetap bisa diekspor/diimpor utuh.`;
}

function parentFile(path: string): string | null {
  const { skippedFiles } = getState();
  const file = [...foldersAbove(path)].find(
    (prefix) => isEditorFile(prefix) || skippedFiles.some((skipped) => skipped.path === prefix),
  );
  if (file === undefined) return null;
  return `${file} adalah berkas, bukan folder, jadi ${path} tidak bisa dibuat di dalamnya.`;
}

export function isAtOrBelow(path: string, folder: string): boolean {
  return path === folder || path.startsWith(`${folder}/`);
}
