// The global names that client blocks may use without declaring them.

import { GLOBAL_KLIEN_DASAR } from "./global-peramban.ts";
import { JENIS, LINGKUNGAN, namaMenurut } from "./registri.ts";

/** Names to allow besides those of the reference browser. */
export const GLOBAL_KLIEN_TAMBAHAN: readonly string[] = Object.freeze([]);

/** The public functions of the client runtime. */
export const GLOBAL_KLIEN_RUNTIME: readonly string[] = Object.freeze(
  namaMenurut({ jenis: JENIS.RUNTIME_KLIEN }),
);

export const GLOBAL_SERVER_SAJA: readonly string[] = Object.freeze(
  namaMenurut({ jenis: JENIS.GLOBAL_HOST, lingkungan: LINGKUNGAN.SERVER }),
);

/** Every browser and runtime global of client code, in a set of the caller's own. */
export function semuaGlobalKlien(): Set<string> {
  const semua = new Set([...GLOBAL_KLIEN_DASAR, ...GLOBAL_KLIEN_TAMBAHAN, ...GLOBAL_KLIEN_RUNTIME]);
  for (const nama of GLOBAL_SERVER_SAJA) semua.delete(nama);
  return semua;
}
