// The tests' browser: one that is there, or Chromium from wherever this machine gets it.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { bergiliran } from "./giliran.mjs";
import { AKAR } from "./langkah.mjs";
import { cariPeramban } from "./peramban.mjs";

const PAKET = join(AKAR, "node_modules");

/** One that is found while another process installs it is not whole yet. */
export const pasangPeramban = () => bergiliran(pasang);

async function pasang() {
  if (cariPeramban()) return;
  console.log("Memasang Chromium untuk pengujian …");
  for (const [program, ...argumen] of caraMemasang()) {
    const env = { PLAYWRIGHT_DOWNLOAD_CONNECTION_TIMEOUT: "10000", ...process.env };
    await once(spawn(program, argumen, { stdio: "inherit", env }), "close").catch(() => {});
    if (cariPeramban()) return;
  }
  throw new Error(
    "Pengujian membutuhkan Chrome, Chromium, atau Edge: pasang salah satunya, atau isi KAWUNG_CHROMIUM dengan jalur programnya.",
  );
}

function caraMemasang() {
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
