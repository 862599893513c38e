// Engine modules find the texts that ship with them from their own folder, as built. Where the
// sources are run or bundled directly, other paths take the place of that folder.
import { dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";
import { runnerImport } from "vite";

const akar = fileURLToPath(new URL("..", import.meta.url));
const TEKS = join(akar, "src/engine-texts");

/** For tests and measurements, which read the texts where they are written. */
export function letakEngine() {
  return gantiDirname((jalur, kode) => {
    const folder = dirname(jalur);
    // A module looks for the template from one folder higher than for the other texts, and the server of
    // built sites is no text that anybody has written.
    const tempat =
      folder === "build"
        ? join(akar, "dist/engine/src/build")
        : join(TEKS, folder === "scaffold" ? "src/scaffold" : folder);
    return kode.replaceAll("__dirname", JSON.stringify(tempat));
  });
}

/** For the app, which treats the modules of an engine package the same way. */
export function letakEngineApp() {
  let tambalan;
  return gantiDirname(async (jalur, kode) => {
    tambalan ??= runnerImport(join(akar, "src/host/engine-patches.ts"), { configFile: false });
    const { module } = await tambalan;
    const hasil = module.tambalModul(jalur, kode);
    if (!hasil.includes("__dirname")) return hasil;
    throw new Error(`Di aplikasi tidak ada __dirname: tambahkan ${jalur} ke TAMBALAN.`);
  });
}

/** A plugin for Vite and Vitest. `ganti` gets the module's path below the engine's sources. */
function gantiDirname(ganti) {
  return {
    name: "letak-engine",
    enforce: "pre",
    async transform(kode, id) {
      const rel = relative(join(akar, "src/engine"), id.split("?")[0]);
      if (rel.startsWith("..") || !kode.includes("__dirname")) return null;
      return { code: await ganti(rel.replace(/\.ts$/, ""), kode), map: null };
    },
  };
}
