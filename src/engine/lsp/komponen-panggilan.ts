/** Component imports of scripts, and the calls of the imported components. */
import type { Dokumen } from "./dokumen.ts";
import type { Diagnostik } from "./protokol.ts";
import type { OpsiProyek } from "./proyek.ts";

export function diagnostikImpor(_dokumen: Dokumen, _opsi: OpsiProyek): Diagnostik[] {
  return [];
}
