/** Quick fixes for the diagnostics of scripts. */
import type { Dokumen } from "./dokumen.ts";
import type { AksiKode } from "./protokol.ts";

/** `range` and `context` are as the client sent them. */
export function aksiKode(_dokumen: Dokumen, _range: unknown, _context: unknown): AksiKode[] {
  return [];
}
