// One set-up at a time in this folder: whoever comes second waits, and finds the work done.
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { AKAR } from "./langkah.mjs";

const TANDA = join(AKAR, "dist", ".giliran");
const JEDA_MS = 200;
const BARU_MS = 5000;

export async function bergiliran(kerja) {
  mkdirSync(join(AKAR, "dist"), { recursive: true });
  let memberiTahu = () => {
    console.log("Menunggu pemasangan lain yang sedang berjalan di folder ini …");
    memberiTahu = () => {};
  };
  while (!ambil()) {
    if (ditinggalkan()) {
      rmSync(TANDA, { force: true });
      continue;
    }
    memberiTahu();
    await new Promise((lanjut) => setTimeout(lanjut, JEDA_MS));
  }
  const lepas = () => rmSync(TANDA, { force: true });
  process.once("exit", lepas);
  try {
    return await kerja();
  } finally {
    process.off("exit", lepas);
    lepas();
  }
}

/** True for the only one who has made the file. */
function ambil() {
  try {
    writeFileSync(TANDA, String(process.pid), { flag: "wx" });
    return true;
  } catch (galat) {
    if (galat.code === "EEXIST") return false;
    throw galat;
  }
}

/** A set-up that was killed leaves its sign. */
function ditinggalkan() {
  try {
    const pid = Number(readFileSync(TANDA, "utf8"));
    // Whoever has just made the file is about to write into it.
    if (pid === 0) return Date.now() - statSync(TANDA).mtimeMs > BARU_MS;
    process.kill(pid, 0);
    return false;
  } catch (galat) {
    return galat.code === "ESRCH";
  }
}
