/** The modules of the built-in engine. Only `engine-registry.ts` loads them, once the editor is there. */
import { type ModulEngine, susunPeta } from "./engine-map.ts";

/**
 * Servers, network and databases need Node.js itself, and what begins a program's room, or the script of a
 * client block, changes the language there: none of these modules comes into the page.
 */
const BERKAS = {
  ...import.meta.glob<ModulEngine>(
    [
      "../engine/**/*.ts",
      "!../engine/{server,jaringan,basisdata,situs}/**",
      "!../engine/{eksekusi/masuk,bahasa/alat-klien}.ts",
    ],
    { eager: true },
  ),
  ...import.meta.glob<ModulEngine>("../engine/server/klien-sajian.ts", { eager: true }),
};
const AWALAN = "../engine/";
const AKHIRAN = ".ts";

export const PETA_BAWAAN = susunPeta(
  Object.entries(BERKAS).map(([berkas, modul]) => [
    berkas.slice(AWALAN.length, -AKHIRAN.length),
    () => modul,
  ]),
);
