// The npm packages of a folder, exactly those of its lock file.
import { createHash } from "node:crypto";
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { AKAR, jalankan, jalankanDiam, langkah, programNpm } from "./langkah.mjs";

const KUNCI = "package-lock.json";
/** npm prefers it to the other one. */
const KUNCI_BERALAMAT = "npm-shrinkwrap.json";
const DIBACA_NPM = ["package.json", KUNCI, ".npmrc"];
const PENANDA = "node_modules/.kawung-siap";
/** Where the packages from before stand aside while the new ones take their place. */
const PAKET_LAMA = "dist/paket-lama";
/** How npm tells that a registry has answered with a refusal. */
const DITOLAK = /\bE4\d\d\b/;
/** Of itself npm pauses for 70 seconds in all, for which a user without a connection would wait at each start. */
const COBA_LAGI = ["--fetch-retries=3", "--fetch-retry-mintimeout=1000", "--fetch-retry-factor=3"];

export function paketTerpasang(folder = AKAR) {
  const penanda = join(folder, PENANDA);
  return existsSync(penanda) && readFileSync(penanda, "utf8") === sidik(folder);
}

/** The next set-up installs them anew. */
export function lupakanPaket(folder = AKAR) {
  rmSync(join(folder, PENANDA), { force: true });
}

/** After a set-up that was killed while they stood aside. */
export function pulihkanPaket(folder = AKAR) {
  const [lama, paket] = [join(folder, PAKET_LAMA), join(folder, "node_modules")];
  if (!existsSync(paket) && existsSync(lama)) renameSync(lama, paket);
}

/** The packages from before stay until all new ones are there: without a connection the IDE goes on with them. */
export async function pasangPaket(folder = AKAR, judul = "Memasang paket npm") {
  const baru = join(folder, "dist", "paket-baru");
  const lama = join(folder, PAKET_LAMA);
  await langkah(judul, async () => {
    await Promise.all([baru, lama].map(hapus));
    mkdirSync(baru, { recursive: true });
    for (const nama of DIBACA_NPM) {
      if (existsSync(join(folder, nama))) copyFileSync(join(folder, nama), join(baru, nama));
    }
    await unduhPaket(baru);
    // When a phone's battery dies, half a library stays of what is not stored yet, and ends each start that loads it.
    await jalankan(["sync"]);
    writeFileSync(join(baru, PENANDA), sidik(folder));
    const paket = join(folder, "node_modules");
    if (existsSync(paket)) renameSync(paket, lama);
    renameSync(join(baru, "node_modules"), paket);
  }).finally(() => Promise.all([baru, lama].map(hapus)));
}

const hapus = (folder) => rm(folder, { recursive: true, force: true });

/** Another Node.js needs no other packages: what it can't load is built anew by itself (pustaka-native.mjs). */
function sidik(folder) {
  return createHash("sha256")
    .update(readFileSync(join(folder, KUNCI)))
    .digest("hex");
}

/**
 * The lock file names no addresses, since these depend on the registry. Without them npm first asks it for all versions
 * of each package, which takes as long as the packages themselves. So npm gets a lock file that names them.
 */
async function unduhPaket(folder) {
  const npm = [...programNpm(), "--prefix", folder];
  const perintah = [...npm, "ci", "--ignore-scripts", "--no-audit", "--no-fund", ...COBA_LAGI];
  const beralamat = join(folder, KUNCI_BERALAMAT);
  // npm may say more than the address, such as a warning.
  const { keluaran } = await jalankan([...npm, "config", "get", "registry"]);
  const [registri] = /^https?:\S+$/m.exec(keluaran) ?? [];
  if (registri) writeFileSync(beralamat, kunciBeralamat(folder, registri));
  try {
    await jalankanDiam(perintah);
  } catch (galat) {
    if (!registri || !DITOLAK.test(galat.message)) throw galat;
    // This registry keeps its packages elsewhere.
    rmSync(beralamat);
    await jalankanDiam(perintah);
  } finally {
    rmSync(beralamat, { force: true });
  }
}

function kunciBeralamat(folder, registri) {
  const kunci = JSON.parse(readFileSync(join(folder, KUNCI), "utf8"));
  for (const [tempat, paket] of Object.entries(kunci.packages)) {
    if (!paket.integrity) continue;
    const nama = paket.name ?? tempat.split("node_modules/").at(-1);
    const berkas = `${nama.split("/").at(-1)}-${paket.version}.tgz`;
    paket.resolved = `${registri.replace(/\/$/, "")}/${nama}/-/${berkas}`;
  }
  return JSON.stringify(kunci);
}
