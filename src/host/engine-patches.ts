/**
 * Engine modules find the texts that ship with them from their own folder. The app keeps these texts at
 * other places, and puts their paths into the modules: into the built-in engine's when the app is
 * built, into a package's when that is installed.
 */

/** Module → what stands there exactly once, in the source as in what is made of it, and what comes instead. */
export const TAMBALAN: Readonly<Record<string, readonly [asli: string, pengganti: string]>> = {
  "build/bangun": ['(__dirname, "..", "server.js")', '("/__kwg__/src/server.js")'],
  "komponen/pustaka-bawaan": ['(__dirname, "..", "pustaka-bawaan")', '("/__kwg__/pustaka-bawaan")'],
  "scaffold/proyek": ['(__dirname, "..", "..", "template-proyek")', '("/__kwg__/template-proyek")'],
  "server/klien-sajian": [
    '(__dirname, "..", "klien", "runtime.js")',
    '("/__kwg__/klien/runtime.js")',
  ],
};

/** A package calls itself by the version in its manifest, wherever its engine names one. */
const VERSI_MANIFES = '\nexports.VERSI = require("../package.json").version;\n';

export function tambalModulPaket(jalur: string, teks: string): string {
  return jalur === "info" ? teks + VERSI_MANIFES : tambalModul(jalur, teks);
}

/** Throws when the module is not as the app knows it. */
export function tambalModul(jalur: string, teks: string): string {
  if (!Object.hasOwn(TAMBALAN, jalur)) return teks;
  const [asli, pengganti] = TAMBALAN[jalur];
  const bagian = teks.split(asli);
  if (bagian.length === 2) return bagian.join(pengganti);
  throw new Error(
    `Tambalan IDE tidak cocok pada ${jalur}.js (ditemukan ${bagian.length - 1}x, seharusnya 1x): engine versi ini belum kompatibel dengan IDE.`,
  );
}
