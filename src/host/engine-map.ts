/** Modules of an engine by their engine path: the file's path below the engine's sources, without its ending. */
export type ModulEngine = Readonly<Record<string, unknown>>;
export type PemuatModul = () => ModulEngine;
export type PetaModul = ReadonlyMap<string, PemuatModul>;

/** A package also holds what only Node.js can run, and scripts for pages. The app loads none of them. */
const DI_LUAR_HALAMAN =
  /^(?:server$|server\/(?!klien-sajian$)|jaringan\/|basisdata\/|situs\/|klien\/|eksekusi\/masuk$|bahasa\/alat-klien$)/;
const INDEKS = "/index";

/** A folder's index also answers to the folder's own name. */
export function susunPeta(semua: readonly [jalur: string, muat: PemuatModul][]): PetaModul {
  const modul = semua.filter(([jalur]) => !DI_LUAR_HALAMAN.test(jalur));
  const indeks = modul.filter(([jalur]) => jalur.endsWith(INDEKS));
  return new Map([
    ...modul,
    ...indeks.map(([jalur, muat]) => [jalur.slice(0, -INDEKS.length), muat] as const),
  ]);
}
