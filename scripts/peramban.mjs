// Finds the browser for the tests: the one that the user names, else an installed Chrome, Chromium or
// Edge, else the one that Playwright has downloaded.
import { accessSync, constants, statSync } from "node:fs";
import { createRequire } from "node:module";
import { delimiter, join } from "node:path";

const NAMA_PROGRAM = [
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "chrome",
  "microsoft-edge",
  "microsoft-edge-stable",
];
/** Below the user's folder and that of the machine. */
const DI_MACOS = ["Google Chrome", "Chromium", "Microsoft Edge"].map(
  (nama) => `Applications/${nama}.app/Contents/MacOS/${nama}`,
);

/** The path of the browser's program, or null when there is none. */
export function cariPeramban(sistem = process.platform, env = process.env) {
  const dipilih = env.KAWUNG_CHROMIUM;
  if (dipilih) return bisaDijalankan(dipilih) ? dipilih : null;
  return tempatTerpasang(sistem, env).find(bisaDijalankan) ?? unduhanPlaywright();
}

/**
 * The same browser without all that only a window needs, which halves its work. Without it the whole one,
 * which alone has error pages and keeps pages for the way back.
 */
export function cariPerambanTanpaJendela(env = process.env) {
  const [ringan] = gabung(folderPath(env), ["chromium-headless-shell"]).filter(bisaDijalankan);
  return (!env.KAWUNG_CHROMIUM && ringan) || cariPeramban(process.platform, env);
}

function unduhanPlaywright() {
  try {
    const { chromium } = createRequire(import.meta.url)("playwright-core");
    const jalur = chromium.executablePath();
    return bisaDijalankan(jalur) ? jalur : null;
  } catch {
    // The packages are not installed yet, or Playwright has no browser for this system.
    return null;
  }
}

function tempatTerpasang(sistem, env) {
  const diPath = gabung(folderPath(env), NAMA_PROGRAM);
  return sistem === "darwin" ? [...gabung([env.HOME, "/"], DI_MACOS), ...diPath] : diPath;
}

const folderPath = (env) => (env.PATH ?? "").split(delimiter);

function gabung(folder, jalur) {
  return folder.filter(Boolean).flatMap((satu) => jalur.map((lain) => join(satu, lain)));
}

function bisaDijalankan(jalur) {
  try {
    accessSync(jalur, constants.X_OK);
    return statSync(jalur).isFile();
  } catch {
    return false;
  }
}
