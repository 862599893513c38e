// One set-up at a time in this folder: whoever comes second waits, and finds the work done.
import { mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { hold } from "../device/holding.mjs";
import { AKAR } from "./langkah.mjs";

const FOLDER = join(AKAR, "dist");
const TANDA = "giliran.sock";

const BERJALAN = "Menunggu pemasangan lain yang sedang berjalan di folder ini …";
const TERHENTI =
  "Pemasangan itu terhenti, misalnya oleh Ctrl-Z. Ketik «fg» di terminalnya untuk melanjutkannya.";

/** `kerja` leaves the event loop free, by which others hear that it has not been stopped. */
export async function bergiliran(kerja) {
  mkdirSync(FOLDER, { recursive: true });
  const disebut = new Set();
  const sebut = (teks) => {
    if (!disebut.has(teks)) console.log(teks);
    disebut.add(teks);
  };
  const pegangan = await hold(
    FOLDER,
    TANDA,
    () => ({}),
    ({ isSilent }) => {
      sebut(BERJALAN);
      if (isSilent) sebut(TERHENTI);
    },
  );
  try {
    return await kerja();
  } finally {
    rmSync(join(FOLDER, TANDA), { force: true });
    pegangan.close();
  }
}
