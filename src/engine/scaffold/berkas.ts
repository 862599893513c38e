/** New files of a project. An existing file is never overwritten. */
import { mkdirSync, renameSync, statSync, unlinkSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { KesalahanKawung, kodeSistem } from "../kesalahan.ts";
import { BERKAS_RUTE } from "../rute/akar-proyek.ts";
import { PencocokRute } from "../rute/matcher.ts";
import { parseRuteDariSource } from "../rute/parser.ts";
import { teksRute } from "../rute/saran.ts";
import { bacaFileAmanDalamRoot, pastikanDiDalamRoot } from "../util/jalur-aman.ts";

export class KesalahanScaffold extends KesalahanKawung {
  override readonly name = "KesalahanScaffold";
}

/** Another tool may be adding its route at this moment. */
const BATAS_KUNCI_MS = 2000;
/** A lock this old was left behind by a tool that was killed. */
const KUNCI_USANG_MS = 10_000;

/** Only slept on, never written to. A page may not sleep, and there nothing else can hold the lock. */
const tidur = "document" in globalThis ? null : new Int32Array(new SharedArrayBuffer(4));

export function buatBerkas(root: string, jalur: string, isi: string): void {
  const berkas = pastikanDiDalamRoot(root, jalur, { untuk: "Berkas" });
  mkdirSync(dirname(berkas), { recursive: true });
  try {
    writeFileSync(berkas, isi, { encoding: "utf8", flag: "wx" });
  } catch (galat) {
    if (kodeSistem(galat) !== "EEXIST") throw galat;
    throw new KesalahanScaffold(`${jalur} sudah ada; tidak ditimpa.`);
  }
}

/** Adds the route of a page at the end of the route file, unless its address is taken. */
export function tambahRute(root: string, path: string, target: string): void {
  const berkas = join(root, BERKAS_RUTE);
  const lepasKunci = ambilKunci(`${berkas}.kunci`);
  try {
    const lama = bacaFileAmanDalamRoot(root, BERKAS_RUTE).isi;
    // First alone, so that an error names a line that the user's file has.
    parseRuteDariSource(lama);
    const pemisah = lama === "" || lama.endsWith("\n") ? "" : "\n";
    const baru = `${lama}${pemisah}${teksRute({ metode: "GET", path, target })}\n`;
    new PencocokRute(parseRuteDariSource(baru));
    const sementara = `${berkas}.baru`;
    writeFileSync(sementara, baru, "utf8");
    renameSync(sementara, berkas);
  } finally {
    lepasKunci();
  }
}

function ambilKunci(kunci: string): () => void {
  const tenggat = Date.now() + BATAS_KUNCI_MS;
  for (;;) {
    try {
      writeFileSync(kunci, "", { encoding: "utf8", flag: "wx" });
      return () => unlinkSync(kunci);
    } catch (galat) {
      if (kodeSistem(galat) !== "EEXIST") throw galat;
    }
    const lama = statSync(kunci, { throwIfNoEntry: false });
    if (lama && Date.now() - lama.mtimeMs > KUNCI_USANG_MS) {
      unlinkSync(kunci);
      continue;
    }
    if (Date.now() > tenggat) {
      throw new KesalahanScaffold(`${BERKAS_RUTE} sedang diubah perintah lain; coba lagi.`);
    }
    if (tidur) Atomics.wait(tidur, 0, 0, 15 + Math.floor(Math.random() * 20));
  }
}
