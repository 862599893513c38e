/** Completion in scripts. */
import type { Dokumen } from "./dokumen.ts";
import type { DaftarLengkapi, PosisiLsp } from "./protokol.ts";
import type { OpsiProyek } from "./proyek.ts";

export interface OpsiLengkapi extends OpsiProyek {
  /** The client takes snippets. */
  snippet?: boolean;
}

export function lengkapi(
  _dokumen: Dokumen,
  _posisi: PosisiLsp,
  _opsi: OpsiLengkapi = {},
): DaftarLengkapi {
  return { isIncomplete: false, items: [] };
}
