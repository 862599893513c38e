/**
 * File operations of the native module that never follow a symbolic link. Projects hold links, since
 * terminals work in the same folders. Every answer is plain: null or false when the module is missing.
 */
import { findNativeModule } from "../../platform/native.ts";

export type EntryKind = "symlink" | "dir" | "file" | "missing" | "other";

/** A child of a folder that the system has granted. `size` is -1 when it is unknown. */
export interface FolderChild {
  name: string;
  uri: string;
  isDirectory: boolean;
  size: number;
}

interface NativeFiles {
  lstatKind(path: string): unknown;
  deleteTreeNoFollow(path: string): unknown;
  scanSafChildren?(uri: string): Promise<unknown>;
}

const KINDS: readonly unknown[] = ["symlink", "dir", "file", "missing", "other"];

let found: NativeFiles | null | undefined;

function nativeFs(): NativeFiles | null {
  if (found !== undefined) return found;
  try {
    const module: Partial<NativeFiles> | null = findNativeModule("SystemTerminal");
    found = hasFiles(module) ? module : null;
  } catch {
    found = null;
  }
  return found;
}

function hasFiles(module: Partial<NativeFiles> | null): module is NativeFiles {
  return typeof module?.lstatKind === "function" && typeof module.deleteTreeNoFollow === "function";
}

/** The path of a "file://" address, without a trailing "/"; null for any other address. */
export function uriToFsPath(uri: string): string | null {
  if (!uri.startsWith("file://")) return null;
  try {
    const path = decodeURIComponent(uri.slice("file://".length));
    return path.startsWith("/") ? path.replace(/\/+$/, "") || "/" : null;
  } catch {
    return null;
  }
}

export function lstatKind(uri: string): EntryKind | null {
  const path = uriToFsPath(uri);
  if (path === null) return null;
  try {
    const kind = nativeFs()?.lstatKind(path);
    return isKind(kind) ? kind : null;
  } catch {
    return null;
  }
}

function isKind(kind: unknown): kind is EntryKind {
  return KINDS.includes(kind);
}

export function isSymlink(uri: string): boolean {
  return lstatKind(uri) === "symlink";
}

/** True when the entry and all below it are gone. */
export function deleteTreeNoFollow(uri: string): boolean {
  const path = uriToFsPath(uri);
  if (path === null) return false;
  try {
    return nativeFs()?.deleteTreeNoFollow(path) === true;
  } catch {
    return false;
  }
}

/** Null when the device has no such listing. */
export async function scanSafChildren(folderUri: string): Promise<FolderChild[] | null> {
  const children = await nativeFs()?.scanSafChildren?.(folderUri);
  if (children === undefined) return null;
  if (!Array.isArray(children)) throw new Error("Hasil pindai folder tidak valid.");
  return children.map(readChild);
}

function readChild(child: unknown): FolderChild {
  const { name, uri, isDirectory, size }: Partial<Record<string, unknown>> = Object(child);
  if (typeof name !== "string" || typeof uri !== "string" || typeof isDirectory !== "boolean") {
    throw new Error("Hasil pindai folder tidak valid.");
  }
  const known = typeof size === "number" && Number.isFinite(size);
  return { name, uri, isDirectory, size: known ? size : -1 };
}
