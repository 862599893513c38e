/** What comes back from the formatter. */
import { baseName } from "./path-name.ts";

export type FormatCheck =
  { ok: true; text: string; changed: boolean } | { ok: false; message: string };

const MAX_FORMATTED_CHARS = 8 * 1024 * 1024;

export function isFormattablePath(path: string): boolean {
  return /\.indo$/i.test(path) || baseName(path).toLowerCase() === "rute.kwg";
}

/** An installed engine may answer with anything; a text that vanishes is no result. */
export function normalizeFormatResult(result: unknown, before: string): FormatCheck {
  const text: unknown = Object(result).teks;
  if (typeof text !== "string") {
    return {
      ok: false,
      message: "Pemformat engine mengembalikan hasil tidak valid; berkas tidak diubah.",
    };
  }
  if (text.length > MAX_FORMATTED_CHARS) {
    return { ok: false, message: "Hasil pemformat terlalu besar; berkas tidak diubah." };
  }
  if (before.trim() !== "" && text.trim() === "") {
    return {
      ok: false,
      message: "Pemformat mengembalikan teks kosong untuk berkas berisi; berkas tidak diubah.",
    };
  }
  return { ok: true, text, changed: text !== before };
}
