/** What a hover shows: a line of code and, when there is one, a sentence about it. */
import type { Hover, RentangLsp } from "../protokol.ts";

export function isiHover(kode: string, keterangan: string, range: RentangLsp): Hover {
  const blok = `\`\`\`kawung\n${kode}\n\`\`\``;
  const value = keterangan === "" ? blok : `${blok}\n\n${keterangan}`;
  return { contents: { kind: "markdown", value }, range };
}
