// Prepares a fresh machine: the npm packages and, with "--peramban", Chromium for the tests.
// Does nothing when all is there, so that every npm command can call it.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, rmSync, statfsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { bergiliran } from "./giliran.mjs";
import { AKAR, berhenti, jalankan, jalankanDiam, langkah, programNpm } from "./langkah.mjs";
import { cariPeramban } from "./peramban.mjs";
import { lengkapiPustaka, pustakaLengkap } from "./pustaka-native.mjs";

const KUNCI = join(AKAR, "package-lock.json");
/** npm prefers it to the other one. */
const KUNCI_BERALAMAT = join(AKAR, "npm-shrinkwrap.json");
const PAKET = join(AKAR, "node_modules");
const PENANDA = join(PAKET, ".kawung-siap");
/** Packages, what npm keeps while it unpacks them, and what is built from them. */
const RUANG_MB = 550;
/** In a path the bundler takes them for the end of a file's name. */
const TIDAK_DIDUKUNG = /[#?]/;

const [mayor, minor] = process.versions.node.split(".").map(Number);
if (mayor < 20 || (mayor === 20 && minor < 19)) {
  berhenti(
    `Kawung IDE membutuhkan Node.js 20.19 atau lebih baru; yang terpasang ${process.version}.`,
  );
}
const [aneh] = TIDAK_DIDUKUNG.exec(AKAR) ?? [];
if (aneh) {
  berhenti(`Kawung IDE tidak dapat dibangun di folder yang namanya memuat "${aneh}": ${AKAR}`);
}

const sidik = createHash("sha256")
  .update(readFileSync(KUNCI))
  .update(process.version)
  .digest("hex");
const terpasang = () => existsSync(PENANDA) && readFileSync(PENANDA, "utf8") === sidik;

async function pasangPaket() {
  if (terpasang()) return;
  const { bavail, bsize } = statfsSync(AKAR);
  const sisa = Math.floor((bavail * bsize) / 1024 ** 2);
  if (!existsSync(PAKET) && sisa < RUANG_MB) {
    throw new Error(
      `Pemasangan membutuhkan sekitar ${RUANG_MB} MB ruang kosong; di sini tersisa ${sisa} MB.`,
    );
  }
  rmSync(PENANDA, { force: true });
  await langkah("Memasang paket npm", unduhPaket);
  writeFileSync(PENANDA, sidik);
}

/**
 * The lock file names no addresses, since these depend on the registry. Without them npm first asks it for all versions
 * of each package, which takes as long as the packages themselves. So npm gets a lock file that names them.
 */
async function unduhPaket() {
  const npm = programNpm();
  const perintah = [...npm, "ci", "--ignore-scripts", "--no-audit", "--no-fund"];
  const { keluaran: registri } = await jalankan([...npm, "config", "get", "registry"]);
  writeFileSync(KUNCI_BERALAMAT, kunciBeralamat(registri.trim()));
  try {
    await jalankanDiam(perintah);
  } catch (galat) {
    if (!galat.message.includes("404")) throw galat;
    // This registry keeps its packages elsewhere.
    rmSync(KUNCI_BERALAMAT);
    await jalankanDiam(perintah);
  } finally {
    rmSync(KUNCI_BERALAMAT, { force: true });
  }
}

function kunciBeralamat(registri) {
  const kunci = JSON.parse(readFileSync(KUNCI, "utf8"));
  for (const [tempat, paket] of Object.entries(kunci.packages)) {
    if (!paket.integrity) continue;
    const nama = paket.name ?? tempat.split("node_modules/").at(-1);
    const berkas = `${nama.split("/").at(-1)}-${paket.version}.tgz`;
    paket.resolved = new URL(`${nama}/-/${berkas}`, registri).href;
  }
  return JSON.stringify(kunci);
}

if (!terpasang() || !pustakaLengkap()) {
  await bergiliran(async () => {
    await pasangPaket();
    await lengkapiPustaka();
  }).catch((galat) => berhenti(`Kawung IDE belum dapat dipasang. ${galat.message}`));
}

// Whoever sets the variable has begun this already, and goes on meanwhile.
if (process.argv.includes("--peramban") && !process.env.PERAMBAN_MENYUSUL) {
  await bergiliran(pasangPeramban);
}

function pasangPeramban() {
  if (cariPeramban()) return;
  console.log("Memasang Chromium untuk pengujian …");
  for (const [program, ...argumen] of caraMemasangPeramban()) {
    const env = { PLAYWRIGHT_DOWNLOAD_CONNECTION_TIMEOUT: "10000", ...process.env };
    spawnSync(program, argumen, { stdio: "inherit", env });
    if (cariPeramban()) return;
  }
  berhenti(
    "Pengujian membutuhkan Chrome, Chromium, atau Edge: pasang salah satunya, atau isi KAWUNG_CHROMIUM dengan jalur programnya.",
  );
}

function caraMemasangPeramban() {
  const unduh = [process.execPath, join(PAKET, "playwright-core/cli.js"), "install", "chromium"];
  if (process.getuid?.() !== 0 || !existsSync("/usr/bin/apt-get")) return [unduh];
  // What it recommends serves a desktop, but for the font.
  const terpilih = ["--no-install-recommends", "fonts-liberation", "chromium"];
  const pasang = ["apt-get", "install", "-y", "-qq", ...terpilih];
  const dariSistem = [["apt-get", "update", "-qq"], [...pasang, "chromium-headless-shell"], pasang];
  // Debian's own is there sooner. Elsewhere the package of that name may hold no browser.
  const adalahDebian = /^ID=debian$/m.test(readFileSync("/etc/os-release", "utf8"));
  return adalahDebian ? [...dariSistem, unduh] : [[...unduh, "--with-deps"], ...dariSistem];
}
