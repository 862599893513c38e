// The npm packages of a folder, exactly those of its lock file.
import { createHash } from "node:crypto";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { AKAR, jalankan, jalankanDiam, langkah, programNpm } from "./langkah.mjs";

const KUNCI = "package-lock.json";
/** npm prefers it to the other one. */
const KUNCI_BERALAMAT = "npm-shrinkwrap.json";
const PENANDA = "node_modules/.kawung-siap";

export function paketTerpasang(folder = AKAR) {
  const penanda = join(folder, PENANDA);
  return existsSync(penanda) && readFileSync(penanda, "utf8") === sidik(folder);
}

export async function pasangPaket(folder = AKAR, judul = "Memasang paket npm") {
  rmSync(join(folder, PENANDA), { force: true });
  await langkah(judul, () => unduhPaket(folder));
  writeFileSync(join(folder, PENANDA), sidik(folder));
}

function sidik(folder) {
  const kunci = readFileSync(join(folder, KUNCI));
  return createHash("sha256").update(kunci).update(process.version).digest("hex");
}

/**
 * The lock file names no addresses, since these depend on the registry. Without them npm first asks it for all versions
 * of each package, which takes as long as the packages themselves. So npm gets a lock file that names them.
 */
async function unduhPaket(folder) {
  const npm = [...programNpm(), "--prefix", folder];
  const perintah = [...npm, "ci", "--ignore-scripts", "--no-audit", "--no-fund"];
  const { keluaran: registri } = await jalankan([...npm, "config", "get", "registry"]);
  const beralamat = join(folder, KUNCI_BERALAMAT);
  writeFileSync(beralamat, kunciBeralamat(folder, registri.trim()));
  try {
    await jalankanDiam(perintah);
  } catch (galat) {
    if (!galat.message.includes("404")) throw galat;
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
    paket.resolved = new URL(`${nama}/-/${berkas}`, registri).href;
  }
  return JSON.stringify(kunci);
}
