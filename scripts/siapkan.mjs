// Prepares a fresh machine: the npm packages and, with "--peramban", Chromium for the tests.
// Does nothing when all is there, so that every npm command can call it.
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, statfsSync } from "node:fs";
import { join } from "node:path";
import { bergiliran } from "./giliran.mjs";
import { AKAR, berhenti } from "./langkah.mjs";
import { paketTerpasang, pasangPaket } from "./paket-npm.mjs";
import { cariPeramban } from "./peramban.mjs";
import { lengkapiPustaka, pustakaLengkap } from "./pustaka-native.mjs";

const PAKET = join(AKAR, "node_modules");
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

async function siapkanPaket() {
  if (paketTerpasang()) return;
  const { bavail, bsize } = statfsSync(AKAR);
  const sisa = Math.floor((bavail * bsize) / 1024 ** 2);
  if (!existsSync(PAKET) && sisa < RUANG_MB) {
    throw new Error(
      `Pemasangan membutuhkan sekitar ${RUANG_MB} MB ruang kosong; di sini tersisa ${sisa} MB.`,
    );
  }
  await pasangPaket();
}

if (!paketTerpasang() || !pustakaLengkap()) {
  await bergiliran(async () => {
    await siapkanPaket();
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
