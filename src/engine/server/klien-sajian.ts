/** The one script of a page: what client code calls, then the page's client blocks. */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { NASKAH_KLIEN } from "../bahasa/naskah-klien.ts";
import { sumberRealm } from "../bahasa/terjemah-galat.ts";
import type { BarisAsal, SkripBerpeta } from "../kompilasi/klien.ts";

export interface SkripHalaman {
  js: string;
  /** Where each line of `js` was written. */
  peta: readonly BarisAsal[];
}

const BERKAS_RUNTIME = join(__dirname, "..", "klien", "runtime.js");
/** In place of the browser's own, for everything in the script. */
const GLOBAL_HALAMAN = "var { fetch, setInterval, setTimeout } = __kwg;";

export function rakitSkrip(blok: readonly SkripBerpeta[]): SkripHalaman {
  const fungsi = readFileSync(BERKAS_RUNTIME, "utf8");
  const runtime = [fungsi, NASKAH_KLIEN, `${sumberRealm()};`, GLOBAL_HALAMAN].join("\n");
  const bagian = [runtime, ...blok.map(({ js }) => js)];
  const sebelum = new Array<number>(1 + runtime.split("\n").length).fill(0);
  return {
    js: `(function() {'use strict';\n${bagian.join("\n")}\n})();`,
    peta: [...sebelum, ...blok.flatMap(({ petaJs }) => petaJs), 0],
  };
}
