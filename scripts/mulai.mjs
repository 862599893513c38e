// `npm start`: sets up what is missing, builds what is older than its sources, and runs the device
// host, which prints the address to open.
//
// An update never takes the IDE away. While a host of another version runs, nothing is touched. New packages take the
// place of the old ones when all are there. Hosts run from a copy of their build (versi.mjs), and the last copy runs
// again where an update fails.
import { existsSync } from "node:fs";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { parseArgs } from "node:util";
import { dataFolder, findHolder, HOST_SIGN } from "../device/holding.mjs";
import { bergiliran } from "./giliran.mjs";
import { AKAR, berhenti, jalankanDiam, langkah, sebabDari } from "./langkah.mjs";
import { lupakanPaket, paketTerpasang } from "./paket-npm.mjs";
import { siapkan } from "./persiapan.mjs";
import { bagianUsang } from "./usang.mjs";
import { adalahVersiIni, bangunanUtuh, pakaiVersi, salinVersi, versiTerakhir } from "./versi.mjs";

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
      // The packages may be damaged, unless it was the phone that had no room or memory left.
      if (!galat.cause) lupakanPaket();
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

await periksaYangBerjalan();
const versi = await perbarui();
await pakaiVersi(versi);
await import(pathToFileURL(join(versi, "device", "keeper.js")).href);

/** Whoever has the IDE open goes on with it; another version begins when that one has ended. */
async function periksaYangBerjalan() {
  const folder = resolve(dataFolder(process.env));
  const berjalan = existsSync(folder) ? await findHolder(folder, HOST_SIGN) : null;
  if (berjalan === null) return;
  if (berjalan.isSilent) {
    berhenti(
      "Kawung IDE sudah berjalan, tetapi sedang terhenti, misalnya oleh Ctrl-Z. Ketik «fg» di terminalnya untuk melanjutkannya.",
    );
  }
  const { address, programs } = berjalan;
  const terbaru = paketTerpasang() && bagianUsang().length === 0;
  // It also has no address while it comes up or ends: the new host waits for that.
  if (address === null || (terbaru && adalahVersiIni(String(programs)))) return;
  console.log(
    `Kawung IDE masih berjalan dengan versi sebelumnya${address ? `:\n\n  ${address}\n` : "."}`,
  );
  console.log(
    "Untuk memakai versi yang baru, hentikan dulu dengan Ctrl-C di terminal tempat ia berjalan, lalu jalankan npm start lagi.",
  );
  process.exit();
}

/** Gives the folder of the version that runs now. */
async function perbarui() {
  let sebelumnya = versiTerakhir();
  try {
    // Nothing is built in its place before there is a copy.
    sebelumnya ??= await salinVersi();
    await siapkan();
    if (bagianUsang().length > 0) await bergiliran(bangun);
  } catch (galat) {
    sebelumnya ??= bangunanUtuh();
    const sebab = sebabDari(galat.message) ?? galat.message;
    if (sebelumnya === null) berhenti(`Kawung IDE belum dapat dijalankan. ${sebab}`);
    console.error(`Pembaruan belum terpasang. ${sebab}`);
    console.error("Kawung IDE dijalankan dengan versi sebelumnya.");
    return sebelumnya;
  }
  // Where there is no room for a copy, the build itself runs.
  return salinVersi().catch(bangunanUtuh);
}
