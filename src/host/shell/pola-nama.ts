/** Words that a terminal reads as a pattern of names: `*`, `?` and `[…]`. */
import { getActiveVfs } from "../vfs.ts";
import type { Kata } from "./baris.ts";

/**
 * Whether a terminal would put the names of files in the word's place. Where no name fits it leaves the word alone, and
 * a question keeps its mark. A set of characters counts as any one.
 */
export function digantiNamaBerkas({ nilai, polos }: Kata, abs: (jalur: string) => string): boolean {
  const tanda = polos.search(/[*?]|\[[^/]+\]/);
  if (tanda < 0) return false;
  const awal = nilai.lastIndexOf("/", tanda) + 1;
  const [bagian] = polos.slice(awal).split("/");
  const pola = bagian.replace(/\[.[^\]]*\]|./gs, (satu, letak: number) => {
    if (satu === "*") return ".*";
    if (satu === "?" || satu.length > 1) return ".";
    return nilai[awal + letak].replace(/[\\^$.*+?()[\]{}|]/, "\\$&");
  });
  const cocok = new RegExp(`^${pola}$`, "s");
  try {
    return getActiveVfs()
      .realEntries(abs(nilai.slice(0, awal) || "."))
      .some(({ name }) => cocok.test(name) && (bagian.startsWith(".") || !name.startsWith(".")));
  } catch {
    return false;
  }
}
