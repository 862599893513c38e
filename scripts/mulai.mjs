// `npm start`: sets up what is missing, builds what is older than its sources, and runs the device
// host, which prints the address to open.
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { parseArgs } from "node:util";
import { bergiliran } from "./giliran.mjs";
import { AKAR, berhenti, jalankanDiam, langkah } from "./langkah.mjs";
import { lupakanPaket } from "./paket-npm.mjs";
import { bagianUsang, lupakanHasil } from "./usang.mjs";

const HOST = "dist/device/keeper.js";

/** Part of scripts/bangun.mjs → what it is to users. */
const JUDUL = { engine: "bahasa Kawung", app: "aplikasi", device: "program perangkat" };

const BANTUAN = `Menjalankan Kawung IDE dan mencetak alamat yang dibuka di browser.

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

const naskah = (nama) => [process.execPath, join(AKAR, "scripts", nama)];

async function bangun() {
  for (const nama of bagianUsang()) {
    try {
      await langkah(`Membangun ${JUDUL[nama]}`, () =>
        jalankanDiam([...naskah("bangun.mjs"), nama]),
      );
    } catch (galat) {
      // The next start begins anew: with packages that may be damaged, and without half a result.
      lupakanPaket();
      lupakanHasil(nama);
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
if (bagianUsang().length > 0) {
  await bergiliran(bangun).catch((galat) =>
    berhenti(`Kawung IDE belum dapat dijalankan. ${galat.message}`),
  );
}
await import(pathToFileURL(join(AKAR, HOST)).href);
