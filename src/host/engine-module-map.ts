/**
 * The modules of the built-in engine by their engine path: the file's path below the engine's
 * source folder, without its ending.
 */

export type ModulEngine = Readonly<Record<string, unknown>>;
export type PemuatModul = () => ModulEngine;
export type PetaModul = ReadonlyMap<string, PemuatModul>;

/**
 * Servers, network and databases need Node.js itself, and where a program's room begins belongs into
 * that room: none of these modules comes into the page.
 */
const BERKAS = {
  ...import.meta.glob<ModulEngine>(
    [
      "../engine/**/*.ts",
      "!../engine/{server,jaringan,basisdata,situs}/**",
      "!../engine/eksekusi/masuk.ts",
    ],
    { eager: true },
  ),
  ...import.meta.glob<ModulEngine>("../engine/server/klien-sajian.ts", { eager: true }),
};
/** The same for an engine package, in which the scripts of its pages stand beside the modules. */
const DI_LUAR_HALAMAN =
  /^(?:server$|server\/(?!klien-sajian$)|jaringan\/|basisdata\/|situs\/|klien\/|eksekusi\/masuk$)/;
const AWALAN = "../engine/";
const AKHIRAN = ".ts";
const INDEKS = "/index";

export const PETA_BAWAAN = susunPeta(
  Object.entries(BERKAS).map(([berkas, modul]) => [
    berkas.slice(AWALAN.length, -AKHIRAN.length),
    () => modul,
  ]),
);

/** A folder's index also answers to the folder's own name. */
export function susunPeta(semua: readonly [jalur: string, muat: PemuatModul][]): PetaModul {
  const modul = semua.filter(([jalur]) => !DI_LUAR_HALAMAN.test(jalur));
  const indeks = modul.filter(([jalur]) => jalur.endsWith(INDEKS));
  return new Map([
    ...modul,
    ...indeks.map(([jalur, muat]) => [jalur.slice(0, -INDEKS.length), muat] as const),
  ]);
}
