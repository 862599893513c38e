// Prepares a fresh machine: the npm packages and, with "--peramban", Chromium for the tests.
// Does nothing when all is there, so that every npm command can call it.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { cariPeramban } from "./peramban.mjs";

const akar = fileURLToPath(new URL("..", import.meta.url));
const penanda = `${akar}node_modules/.kawung-siap`;

function jalankan(perintah, argumen) {
  const hasil = spawnSync(perintah, argumen, { cwd: akar, stdio: "inherit" });
  return hasil.status === 0;
}

function berhenti(pesan) {
  console.error(pesan);
  process.exit(1);
}

const [mayor, minor] = process.versions.node.split(".").map(Number);
if (mayor < 20 || (mayor === 20 && minor < 19)) {
  berhenti(
    `Kawung IDE membutuhkan Node.js 20.19 atau lebih baru; yang terpasang ${process.version}.`,
  );
}

const sidik = createHash("sha256")
  .update(readFileSync(`${akar}package-lock.json`))
  .update(process.version)
  .digest("hex");
if (!existsSync(penanda) || readFileSync(penanda, "utf8") !== sidik) {
  console.log("Memasang paket npm …");
  if (!jalankan("npm", ["ci", "--no-audit", "--no-fund"])) berhenti("Paket npm gagal dipasang.");
  writeFileSync(penanda, sidik);
}

if (process.argv.includes("--peramban") && !cariPeramban()) {
  const bisaApt = process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");
  if (bisaApt) {
    console.log("Memasang Chromium untuk pengujian …");
    jalankan("apt-get", ["update", "-qq"]);
    jalankan("apt-get", ["install", "-y", "-qq", "chromium"]);
  }
  if (!cariPeramban()) {
    berhenti(
      "Pengujian membutuhkan Chromium: pasang paket Debian «chromium», atau isi KAWUNG_CHROMIUM dengan jalur programnya.",
    );
  }
}
