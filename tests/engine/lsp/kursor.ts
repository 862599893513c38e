// Small documents in which "¦" marks the cursor.

import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import type { PosisiLsp } from "../../../src/engine/lsp/protokol.ts";

export const URI = "file:///proyek/halaman.indo";

export function denganKursor(teks: string, uri = URI): { dokumen: Dokumen; posisi: PosisiLsp } {
  const di = teks.indexOf("¦");
  if (di < 0) throw new Error(`Tidak ada kursor: ${teks}`);
  // The mark is cut out first, so its index is already the right offset: "ab¦c" becomes "abc" with
  // the cursor at 2. Just the first mark is removed.
  const dokumen = new Dokumen(uri, "kawung", 1, teks.slice(0, di) + teks.slice(di + 1));
  return { dokumen, posisi: dokumen.posisiDari(di) };
}
