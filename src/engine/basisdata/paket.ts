/** Packages that somebody has installed beside the program that runs, as everywhere on Node.js. */
import { realpathSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";

/** Throws when it is not there, or not made for this device. */
export function muatPaket(nama: string): unknown {
  const program = process.argv[1];
  const tempat = program === undefined ? join(process.cwd(), "program") : realpathSync(program);
  return createRequire(tempat)(nama);
}
