// `npm start`: sets up what is missing, builds what is older than its sources, and runs the device
// host, which prints the address to open.
import { readdirSync, rmSync, statSync } from "node:fs";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { parseArgs } from "node:util";
import { bergiliran } from "./giliran.mjs";
import { AKAR, berhenti, jalankanDiam, langkah } from "./langkah.mjs";

const HOST = "dist/device/keeper.js";
const BERSAMA = ["package-lock.json", "scripts"];

/** Per part of scripts/bangun.mjs: what it is to users, the file that is there once it is built, its sources. */
const BAGIAN = {
  engine: [
    "bahasa Kawung",
    "dist/engine/bin/kwg.js",
    ["src/engine", "src/engine-texts", "tsconfig.engine.json"],
  ],
  app: ["aplikasi", "dist/app/index.html", ["src", "index.html", "vite.config.ts"]],
  device: [
    "program perangkat",
    HOST,
    ["device", "src/platform", "src/engine", "vite.device.config.ts"],
  ],
};

const BANTUAN = `Menjalankan Kawung IDE dan mencetak alamat yang dibuka di peramban.

  npm start
  npm start -- --port 8000       port alamatnya (KAWUNG_PORT); tanpa ini port yang kosong
  npm start -- --data <folder>   tempat proyek dan setelan (KAWUNG_DATA)`;

function bacaPilihan() {
  try {
    const { values } = parseArgs({
      options: {
        help: { type: "boolean", short: "h" },
        port: { type: "string" },
        data: { type: "string" },
      },
    });
    return values;
  } catch {
    return berhenti(`Pilihan tidak dikenal: ${process.argv.slice(2).join(" ")}\n\n${BANTUAN}`);
  }
}

/** Also that of the folders themselves, which change when a file in them goes away. */
function waktuTerbaru(jalur) {
  const status = statSync(jalur, { throwIfNoEntry: false });
  if (!status) return 0;
  const isi = status.isDirectory() ? readdirSync(jalur) : [];
  return Math.max(status.mtimeMs, ...isi.map((nama) => waktuTerbaru(join(jalur, nama))));
}

function perluDibangun([, hasil, sumber]) {
  const dibangun = statSync(join(AKAR, hasil), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return [...sumber, ...BERSAMA].some((jalur) => waktuTerbaru(join(AKAR, jalur)) > dibangun);
}

const naskah = (nama) => [process.execPath, join(AKAR, "scripts", nama)];
const usang = () => Object.keys(BAGIAN).filter((nama) => perluDibangun(BAGIAN[nama]));

async function bangun() {
  for (const nama of usang()) {
    const [judul, hasil] = BAGIAN[nama];
    try {
      await langkah(`Membangun ${judul}`, () => jalankanDiam([...naskah("bangun.mjs"), nama]));
    } catch (galat) {
      // The next start begins anew: with packages that may be damaged, and without half a result.
      rmSync(join(AKAR, "node_modules", ".kawung-siap"), { force: true });
      rmSync(join(AKAR, hasil), { force: true });
      throw galat;
    }
  }
}

const { help, port, data } = bacaPilihan();
if (help) {
  console.log(BANTUAN);
  process.exit();
}
if (port !== undefined) process.env.KAWUNG_PORT = port;
// npm runs this in the project's folder; what the user wrote is meant from where he stands.
if (data !== undefined) process.env.KAWUNG_DATA = resolve(process.env.INIT_CWD ?? ".", data);

await import("./siapkan.mjs");
if (usang().length > 0) {
  await bergiliran(bangun).catch((galat) =>
    berhenti(`Kawung IDE belum dapat dijalankan. ${galat.message}`),
  );
}
await import(pathToFileURL(join(AKAR, HOST)).href);
