/** New files of a project. An existing file is never overwritten. */
import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { basename, dirname } from "node:path";
import { KesalahanKawung, kodeSistem } from "../kesalahan.ts";
import { kembarHuruf } from "../util/huruf-kembar.ts";
import { pastikanDiDalamRoot } from "../util/jalur-aman.ts";

export class KesalahanScaffold extends KesalahanKawung {
  override readonly name = "KesalahanScaffold";
}

/** Gives what takes the file away again, with the folders that were made for it. */
export function buatBerkas(root: string, jalur: string, isi: string): () => void {
  const berkas = pastikanDiDalamRoot(root, jalur, { untuk: "Berkas" });
  const folderBaru = folderHilang(dirname(berkas));
  tolakKembar(folderBaru.at(-1) ?? berkas);
  let dibuat = false;
  const urungkan = (): void => {
    if (dibuat) rmSync(berkas, { force: true });
    for (const folder of folderBaru) {
      // Another command may have found its place there.
      if (existsSync(folder) && readdirSync(folder).length === 0) {
        rmSync(folder, { recursive: true });
      }
    }
  };
  try {
    mkdirSync(dirname(berkas), { recursive: true });
    // Whoever fails on a full disk knows then whether the file is his own.
    writeFileSync(berkas, "", { encoding: "utf8", flag: "wx" });
    dibuat = true;
    if (isi !== "") writeFileSync(berkas, isi, "utf8");
    return urungkan;
  } catch (galat) {
    urungkan();
    if (kodeSistem(galat) !== "EEXIST") throw galat;
    throw new KesalahanScaffold(`${jalur} sudah ada; tidak ditimpa.`);
  }
}

/** The folders that are missing on the way to this one, innermost first. */
function folderHilang(folder: string): string[] {
  return existsSync(folder) ? [] : [folder, ...folderHilang(dirname(folder))];
}

/** An archive, and many a disk, has room for only one of two names that differ in letter case. */
function tolakKembar(baru: string): void {
  if (existsSync(baru)) return;
  const kembar = kembarHuruf(basename(baru), readdirSync(dirname(baru)));
  if (kembar === undefined) return;
  throw new KesalahanScaffold(
    `${basename(baru)} hanya beda huruf besar/kecil dari ${kembar}, yang sudah ada. Pilih nama lain.`,
  );
}
