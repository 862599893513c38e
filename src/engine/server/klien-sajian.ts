/** The one script of a page: what client code calls, then the page's client blocks. */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { NASKAH_PEMBACA } from "../bahasa/naskah-pembaca.ts";

export interface SkripHalaman {
  js: string;
  /** The page's own line (from 1) of each line of `js`, or 0 where it has none. */
  peta: readonly number[];
}

const BERKAS_RUNTIME = join(__dirname, "..", "klien", "runtime.js");

export function rakitSkrip(
  blok: readonly { js: string; petaJs: readonly number[] }[],
): SkripHalaman {
  const runtime = NASKAH_PEMBACA + readFileSync(BERKAS_RUNTIME, "utf8");
  const bagian = [runtime, ...blok.map(({ js }) => js)];
  const sebelum = new Array<number>(1 + runtime.split("\n").length).fill(0);
  return {
    js: `(function() {'use strict';\n${bagian.join("\n")}\n})();`,
    peta: [...sebelum, ...blok.flatMap(({ petaJs }) => petaJs), 0],
  };
}
