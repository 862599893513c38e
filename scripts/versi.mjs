// What hosts run from: a copy of the build. The next build changes nothing for them, and where an update fails, the
// version before it still runs.
import { cpSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";
import { isHeld, listen } from "../device/holding.mjs";
import { bergiliran } from "./giliran.mjs";
import { AKAR } from "./langkah.mjs";
import { simpanFolder } from "./simpan-folder.mjs";
import { BAGIAN } from "./usang.mjs";

const BANGUNAN = join(AKAR, "dist");
const TEMPAT = join(BANGUNAN, "versi");
const AKHIRAN_TANDA = ".sock";

/** Gives the folder with the copy of what is built now, or null when a part is missing. */
export async function salinVersi() {
  const nama = namaVersi();
  if (nama === null) return null;
  const folder = join(TEMPAT, nama);
  if (!existsSync(folder)) await bergiliran(() => salin(folder));
  // Else somebody has built meanwhile.
  return nama === namaVersi() ? folder : salinVersi();
}

/** The folder of the build itself, or null when a part is missing. */
export function bangunanUtuh() {
  return namaVersi() && BANGUNAN;
}

/** The copy from which somebody has run last, or null. A build that was broken off changes nothing in it. */
export function versiTerakhir() {
  if (!existsSync(TEMPAT)) return null;
  const folder = readdirSync(TEMPAT).map((nama) => join(TEMPAT, nama));
  const waktu = (satu) => statSync(satu).mtimeMs;
  return folder.toSorted((a, b) => waktu(b) - waktu(a))[0] ?? null;
}

/** Keeps the folder for as long as this process lives, and removes the copies from which nobody runs. */
export async function pakaiVersi(folder) {
  const tanda = `${process.pid}${AKHIRAN_TANDA}`;
  rmSync(join(folder, tanda), { force: true });
  (await listen(folder, tanda, () => ""))?.unref();
  for (const nama of existsSync(TEMPAT) ? readdirSync(TEMPAT) : []) {
    const lain = join(TEMPAT, nama);
    if (lain !== folder && !(await dipakai(lain))) rmSync(lain, { recursive: true, force: true });
  }
}

/** Whether a host with its programs in that folder runs what is built now. */
export function adalahVersiIni(program) {
  return [BANGUNAN, join(TEMPAT, String(namaVersi()))].includes(join(program, ".."));
}

function salin(folder) {
  if (existsSync(folder)) return;
  const sementara = join(BANGUNAN, ".versi");
  const hapus = () => rmSync(sementara, { recursive: true, force: true });
  hapus();
  try {
    for (const bagian of Object.keys(BAGIAN)) {
      cpSync(join(BANGUNAN, bagian), join(sementara, bagian), { recursive: true });
    }
    mkdirSync(TEMPAT, { recursive: true });
    simpanFolder(sementara);
    renameSync(sementara, folder);
  } finally {
    hapus();
  }
}

async function dipakai(folder) {
  const tanda = readdirSync(folder).filter((nama) => nama.endsWith(AKHIRAN_TANDA));
  const jawaban = await Promise.all(tanda.map((nama) => isHeld(folder, nama)));
  return jawaban.includes(true);
}

/** Another one after each build. */
function namaVersi() {
  const waktu = Object.values(BAGIAN).map(([hasil]) => {
    const status = statSync(join(AKAR, hasil), { throwIfNoEntry: false });
    return status && Math.trunc(status.mtimeMs).toString(36);
  });
  return waktu.includes(undefined) ? null : waktu.join("-");
}
