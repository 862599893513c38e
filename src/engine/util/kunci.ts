/** Lets one program at a time change what several may want to change: whoever makes the lock's file has it. */
import { rmSync, statSync, writeFileSync } from "node:fs";
import { kodeSistem } from "../kesalahan.ts";

/** Others hold it for moments only. */
const BATAS_TUNGGU_MS = 2000;
/** A lock this old was left behind by a program that was ended. */
const USANG_MS = 10_000;

/** Gives the function that releases it. `saatSibuk` says why nobody could wait any longer. */
export function ambilKunci(berkas: string, saatSibuk: () => Error): () => void {
  const tenggat = Date.now() + BATAS_TUNGGU_MS;
  for (;;) {
    try {
      writeFileSync(berkas, "", { encoding: "utf8", flag: "wx" });
      return () => rmSync(berkas, { force: true });
    } catch (galat) {
      if (kodeSistem(galat) !== "EEXIST") throw galat;
    }
    const dibuat = statSync(berkas, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
    if (Date.now() - dibuat > USANG_MS) rmSync(berkas, { force: true });
    else if (Date.now() > tenggat) throw saatSibuk();
    else tidur(15 + Math.floor(Math.random() * 20));
  }
}

function tidur(ms: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);
}
