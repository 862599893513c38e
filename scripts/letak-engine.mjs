// Engine modules find the texts that ship with them from their own folder, as built. Where the
// sources are run or bundled directly, `__dirname` therefore names another place.
import { dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";

const akar = fileURLToPath(new URL("..", import.meta.url));

/** For tests and measurements, which read the texts where they are written. */
export function letakEngine() {
  return gantiDirname(letakDi(join(akar, "src/engine-texts")));
}

/** For the app, which mounts each text folder directly below "/__kwg__". */
export function letakEngineApp() {
  return gantiDirname(letakDi("/__kwg__"));
}

/** A module looks for the template from one folder higher than for the other texts. */
function letakDi(teks) {
  return (folder) => (folder === "scaffold" ? `${teks}/src/scaffold` : `${teks}/${folder}`);
}

/** A plugin for Vite and Vitest. `letak` gets the module's folder below the engine's sources. */
function gantiDirname(letak) {
  return {
    name: "letak-engine",
    enforce: "pre",
    transform(kode, id) {
      const rel = relative(join(akar, "src/engine"), id.split("?")[0]);
      if (rel.startsWith("..") || !kode.includes("__dirname")) return null;
      const folder = JSON.stringify(letak(dirname(rel)));
      return { code: kode.replaceAll("__dirname", folder), map: null };
    },
  };
}
