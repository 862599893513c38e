/** New files of a project. An existing file is never overwritten. */
import { mkdirSync, renameSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { KesalahanKawung, kodeSistem } from "../kesalahan.ts";
import { BERKAS_RUTE } from "../rute/akar-proyek.ts";
import { PencocokRute } from "../rute/matcher.ts";
import { parseRuteDariSource } from "../rute/parser.ts";
import { teksRute } from "../rute/saran.ts";
import { bacaFileAmanDalamRoot, pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import { ambilKunci } from "../util/kunci.ts";

export class KesalahanScaffold extends KesalahanKawung {
  override readonly name = "KesalahanScaffold";
}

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
  const lepasKunci = ambilKunci(
    `${berkas}.kunci`,
    () => new KesalahanScaffold(`${BERKAS_RUTE} sedang diubah perintah lain; coba lagi.`),
  );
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
