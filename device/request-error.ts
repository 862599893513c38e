/**
 * Why a request failed: a short code for programs and a sentence for the user. What the operating
 * system reports is put into words here, once for every kind of request.
 */

import { basename, dirname } from "node:path";
import { type FoundFile, TEMPORARY_PREFIX } from "../src/platform/device-protocol.ts";
import { reasonOf } from "../src/platform/failure.ts";

export class RequestError extends Error {
  override name = "RequestError";
  readonly code: string;
  /** Of a refused change. */
  readonly found: FoundFile | undefined;

  constructor(code: string, message: string, found?: FoundFile) {
    super(message);
    this.code = code;
    this.found = found;
  }
}

const SYSTEM_FAILURES: Record<string, string> = {
  EACCES: "izin ditolak",
  EADDRINUSE: "sudah dipakai program lain",
  EBUSY: "sedang dipakai program lain",
  EDQUOT: "jatah ruang penyimpanan habis",
  EEXIST: "sudah ada",
  EFBIG: "melewati batas ukuran berkas di perangkat ini",
  EINVAL: "tidak dapat dilakukan di sini",
  EIO: "penyimpanan gagal dibaca atau ditulis",
  EISDIR: "adalah folder",
  ELOOP: "tautan simbolik berputar",
  EMFILE: "terlalu banyak berkas terbuka",
  ENAMETOOLONG: "namanya terlalu panjang",
  ENOENT: "tidak ditemukan",
  ENOSPC: "ruang penyimpanan perangkat habis",
  ENOTDIR: "bukan folder",
  ENOTEMPTY: "folder tidak kosong",
  EPERM: "izin ditolak",
  EROFS: "penyimpanan hanya dapat dibaca",
  ERR_SOCKET_BAD_PORT: "harus bilangan dari 0 sampai 65535",
};

export function systemCode(error: unknown): string | null {
  return error instanceof Error && "code" in error && typeof error.code === "string"
    ? error.code
    : null;
}

/** Without a subject and a full stop. */
export function systemReason(error: unknown): string {
  return SYSTEM_FAILURES[systemCode(error) ?? ""] ?? reasonOf(error);
}

export function toRequestError(error: unknown): RequestError {
  if (error instanceof RequestError) return error;
  const code = systemCode(error);
  if (code === null || SYSTEM_FAILURES[code] === undefined) {
    return new RequestError("FAILED", reasonOf(error));
  }
  const subject = subjectOf(error);
  return new RequestError(code, `${subject === "" ? "" : `${subject}: `}${systemReason(error)}.`);
}

/**
 * What the failure is about. Of a temporary file the user knows nothing: it is about the file whose
 * place it should take, or the folder that does not take it.
 */
function subjectOf(error: unknown): string {
  const { path, dest }: { path?: unknown; dest?: unknown } = Object(error);
  if (typeof path !== "string") return "";
  if (!basename(path).startsWith(TEMPORARY_PREFIX)) return basename(path);
  return basename(typeof dest === "string" ? dest : dirname(path));
}
