/** The one script of a page: the client runtime, then the page's client blocks. */
import { readFileSync } from "node:fs";
import { join } from "node:path";

const BERKAS_RUNTIME = join(__dirname, "..", "klien", "runtime.js");

export function rakitSkrip(blok: readonly { js: string }[]): string {
  const bagian = [readFileSync(BERKAS_RUNTIME, "utf8"), ...blok.map(({ js }) => js)];
  return `(function() {'use strict';\n${bagian.join("\n")}\n})();`;
}
