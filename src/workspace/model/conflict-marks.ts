/** The marks that a conflict of git has left, for files that the language server doesn't check. */

import { daftarKonflik } from "../../engine/inti/tanda-konflik.ts";
import type { Diagnostik } from "../../engine/lsp/protokol.ts";

const MARK_LENGTH = 7;

export function conflictMarks(text: string): Diagnostik[] {
  return daftarKonflik(text).map(({ teks, name, baris = 1 }) => ({
    range: {
      start: { line: baris - 1, character: 0 },
      end: { line: baris - 1, character: MARK_LENGTH },
    },
    severity: 1,
    code: name,
    source: "kawung",
    message: teks,
  }));
}
