/** Lets one program at a time change what several may want to change: whoever makes the lock's file has it. */
import { readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { kodeSistem } from "../kesalahan.ts";

/** Others hold it for moments only. */
const BATAS_TUNGGU_MS = 2000;
/** A lock this old was left behind, whoever has the number of its owner by now. */
const USANG_MS = 10_000;
/** By then whoever still lives has written his number into his lock, unless the disk is full. */
const TANPA_NOMOR_MS = 1000;

/** Only slept on, never written to. A page may not sleep, and there nothing else can hold the lock. */
const tidur = "document" in globalThis ? null : new Int32Array(new SharedArrayBuffer(4));

/** Gives the function that releases it. `saatSibuk` says why nobody could wait any longer. */
export function ambilKunci(berkas: string, saatSibuk: () => Error): () => void {
  const tenggat = Date.now() + BATAS_TUNGGU_MS;
  for (;;) {
    try {
      writeFileSync(berkas, "", { encoding: "utf8", flag: "wx" });
      catatPemilik(berkas);
      return () => rmSync(berkas, { force: true });
    } catch (galat) {
      if (kodeSistem(galat) !== "EEXIST") throw galat;
    }
    if (ditinggalkan(berkas)) {
      rmSync(berkas, { force: true });
      continue;
    }
    if (Date.now() > tenggat) throw saatSibuk();
    if (tidur) Atomics.wait(tidur, 0, 0, 15 + Math.floor(Math.random() * 20));
  }
}

/** The number of this process; 0 in a page, which has none. */
export function nomorProses(): number {
  return globalThis.process?.pid ?? 0;
}

/** Also true where nobody can tell. */
function prosesHidup(nomor: number): boolean {
  try {
    process.kill(nomor, 0);
    return true;
  } catch (galat) {
    return kodeSistem(galat) !== "ESRCH";
  }
}

/** Whether nobody works any more on what a process with this number has begun earlier. */
export function ditinggalkanProses(nomor: number): boolean {
  return nomor === nomorProses() || !prosesHidup(nomor);
}

function catatPemilik(berkas: string): void {
  try {
    writeFileSync(berkas, String(nomorProses()), "utf8");
  } catch {
    // On a full disk an empty file is a lock as well.
  }
}

function ditinggalkan(berkas: string): boolean {
  const status = statSync(berkas, { throwIfNoEntry: false });
  if (!status) return false;
  const umur = Date.now() - status.mtimeMs;
  if (umur > USANG_MS) return true;
  try {
    const pemilik = readFileSync(berkas, "utf8");
    return pemilik === "" ? umur > TANPA_NOMOR_MS : !prosesHidup(Number(pemilik));
  } catch {
    // Released at this moment.
    return false;
  }
}
