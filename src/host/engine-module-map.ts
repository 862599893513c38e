/**
 * The modules of the built-in engine by their engine path: the file's path below the engine's
 * source folder, without its ending.
 */

export type ModulEngine = Readonly<Record<string, unknown>>;
export type PetaModul = ReadonlyMap<string, () => ModulEngine>;

/**
 * Servers, network and databases need Node.js itself, and where a program's room begins belongs into
 * that room: none of these modules comes into the page.
 */
const BERKAS = {
  ...import.meta.glob<ModulEngine>(
    [
      "../engine/**/*.ts",
      "!../engine/{server,jaringan,basisdata}/**",
      "!../engine/eksekusi/masuk.ts",
    ],
    { eager: true },
  ),
  ...import.meta.glob<ModulEngine>("../engine/server/klien-sajian.ts", { eager: true }),
};
const AWALAN = "../engine/";
const AKHIRAN = ".ts";

export const PETA_BAWAAN: PetaModul = new Map(
  Object.entries(BERKAS).flatMap(([berkas, modul]) => {
    const jalur = berkas.slice(AWALAN.length, -AKHIRAN.length);
    const muat = () => modul;
    // A folder's index also answers to the folder's own name.
    return jalur.endsWith("/index")
      ? [[jalur, muat] as const, [jalur.slice(0, -"/index".length), muat] as const]
      : [[jalur, muat] as const];
  }),
);
