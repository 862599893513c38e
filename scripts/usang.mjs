// Which parts of the build are older than what they are made from.
import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import { AKAR } from "./langkah.mjs";

/** Part of scripts/bangun.mjs → the file that is there once it is built, and its sources. */
export const BAGIAN = {
  engine: ["dist/engine/package.json", ["src/engine", "src/engine-texts", "tsconfig.engine.json"]],
  app: ["dist/app/index.html", ["src", "index.html", "vite.config.ts"]],
  device: [
    "dist/device/keeper.js",
    ["device", "src/platform", "src/engine", "vite.device.config.ts"],
  ],
};
const BERSAMA = ["package.json", "package-lock.json", "scripts"];

export function bagianUsang(nama = Object.keys(BAGIAN)) {
  return nama.filter((bagian) => {
    const [hasil, sumber] = BAGIAN[bagian];
    const dibangun = statSync(join(AKAR, hasil), { throwIfNoEntry: false })?.mtimeMs ?? 0;
    return [...sumber, ...BERSAMA].some((jalur) => waktuTerbaru(join(AKAR, jalur)) > dibangun);
  });
}

/** Also that of the folders themselves, which change when a file in them goes away. */
function waktuTerbaru(jalur) {
  const status = statSync(jalur, { throwIfNoEntry: false });
  if (!status) return 0;
  const isi = status.isDirectory() ? readdirSync(jalur) : [];
  return Math.max(status.mtimeMs, ...isi.map((nama) => waktuTerbaru(join(jalur, nama))));
}
