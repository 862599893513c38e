// `npm start`: sets up what is missing, builds what is older than its sources, and runs the device
// host, which prints the address to open.
import { spawnSync } from "node:child_process";
import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";

const akar = fileURLToPath(new URL("..", import.meta.url));
const HOST = "dist/device/main.js";
const BERSAMA = ["package-lock.json", "scripts"];

/** Per part of scripts/bangun.mjs: the file that is there once it is built, and its sources. */
const BAGIAN = {
  engine: ["dist/engine/bin/kwg.js", ["src/engine", "src/engine-texts", "tsconfig.engine.json"]],
  app: ["dist/app/index.html", ["src", "index.html", "vite.config.ts"]],
  device: [HOST, ["device", "src/platform", "src/engine", "vite.device.config.ts"]],
};

/** Also that of the folders themselves, which change when a file in them goes away. */
function waktuTerbaru(jalur) {
  const status = statSync(jalur, { throwIfNoEntry: false });
  if (!status) return 0;
  const isi = status.isDirectory() ? readdirSync(jalur) : [];
  return Math.max(status.mtimeMs, ...isi.map((nama) => waktuTerbaru(join(jalur, nama))));
}

function perluDibangun([hasil, sumber]) {
  const dibangun = statSync(join(akar, hasil), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return [...sumber, ...BERSAMA].some((jalur) => waktuTerbaru(join(akar, jalur)) > dibangun);
}

function jalankan(naskah, ...argumen) {
  const { status } = spawnSync(process.execPath, [join(akar, "scripts", naskah), ...argumen], {
    cwd: akar,
    stdio: "inherit",
  });
  if (status !== 0) process.exit(status ?? 1);
}

jalankan("siapkan.mjs");
const usang = Object.keys(BAGIAN).filter((nama) => perluDibangun(BAGIAN[nama]));
if (usang.length > 0) {
  console.log(`Membangun: ${usang.join(", ")} …`);
  jalankan("bangun.mjs", ...usang);
}
await import(pathToFileURL(join(akar, HOST)).href);
