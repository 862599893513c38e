// Engine modules find the texts that ship with them from their own folder, as built. When tests
// and measurements run the sources, `__dirname` therefore names the module's place in dist/engine.
import { dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";

const akar = fileURLToPath(new URL("..", import.meta.url));

/** A plugin for Vite and Vitest. */
export function letakEngine() {
  return {
    name: "letak-engine",
    enforce: "pre",
    transform(kode, id) {
      const rel = relative(join(akar, "src/engine"), id.split("?")[0]);
      if (rel.startsWith("..") || !kode.includes("__dirname")) return null;
      const folder = join(akar, "dist/engine/src", dirname(rel));
      return { code: kode.replaceAll("__dirname", JSON.stringify(folder)), map: null };
    },
  };
}
