/** What the operating system says about files, and the IDE of its own, in words for whoever uses them. */
import { kodeSistem } from "../kesalahan.ts";

const ARTI = new Map<unknown, string>([
  ["EACCES", "izin ditolak"],
  ["EPERM", "izin ditolak"],
  ["EROFS", "hanya dapat dibaca"],
  ["ENOSPC", "penyimpanan penuh"],
  ["EDQUOT", "penyimpanan penuh"],
  ["EIO", "penyimpanan gagal membaca atau menulis"],
  ["ENAMETOOLONG", "nama berkas terlalu panjang"],
  ["ENOENT", "tidak ditemukan"],
  ["EEXIST", "sudah ada"],
  ["EISDIR", "ini folder, bukan berkas"],
  ["ENOTDIR", "sebagian jalurnya berkas, bukan folder"],
  ["ENOTEMPTY", "folder tidak kosong"],
  ["ELOOP", "tautannya berputar"],
  ["EMFILE", "terlalu banyak berkas terbuka"],
  ["ENFILE", "terlalu banyak berkas terbuka"],
  ["EOUTSIDE", "di luar folder proyek; yang ditulis di sana hilang bersama aplikasi"],
  ["ETWIN", "hanya beda huruf besar/kecil dari nama yang sudah ada; pilih nama lain"],
  ["ELINK", "tautan ini tidak dapat diikuti di sini; pakai Terminal sistem"],
]);

/** Without the file's name; null for what the system has not said. */
export function artiSistem(galat: unknown): string | null {
  return ARTI.get(kodeSistem(galat)) ?? null;
}

/** A whole sentence. */
export function pesanSistem(galat: unknown): string | null {
  const arti = artiSistem(galat);
  if (arti === null || !(galat instanceof Error)) return null;
  if ("syscall" in galat && galat.syscall === "uv_cwd") {
    return "Folder ini sudah dihapus. Pindah dulu ke folder lain.";
  }
  const berkas = "path" in galat && typeof galat.path === "string" ? `${galat.path}: ` : "";
  return `${berkas}${berkas === "" ? arti[0].toUpperCase() : arti[0]}${arti.slice(1)}.`;
}
