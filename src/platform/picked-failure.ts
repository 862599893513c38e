/**
 * Why a folder or file that the user has chosen could not be used. Browsers say it in English and for
 * developers; here it stands in words for the user, by the error's name.
 */
import { reasonOf } from "./failure.ts";

const REASONS = new Map([
  ["NotAllowedError", "Browser tidak mendapat izin untuk folder atau berkas itu"],
  ["SecurityError", "Browser tidak mengizinkan folder atau berkas itu dipakai"],
  ["NotFoundError", "Folder atau berkas itu sudah tidak ada"],
  ["NotReadableError", "Folder atau berkas itu tidak dapat dibaca"],
  ["InvalidStateError", "Folder atau berkas itu berubah selagi dipakai"],
  ["NoModificationAllowedError", "Berkas itu sedang dipakai aplikasi lain"],
  ["TypeMismatchError", "Ada folder di tempat sebuah berkas, atau sebaliknya"],
  ["QuotaExceededError", "Ruang penyimpanan penuh"],
]);
const UNKNOWN = "Browser gagal memakai folder atau berkas itu";

/** Without the point at its end, so that it can stand inside another sentence. */
export function pickedFailure(error: unknown): string {
  if (error instanceof DOMException) return REASONS.get(error.name) ?? UNKNOWN;
  return reasonOf(error).replace(/\.$/, "");
}
