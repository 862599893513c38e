/**
 * Tells open pages that the project has changed. A page knows the state from which it was made, so it
 * also finds out about what happened while it slept.
 */
import { type FSWatcher, readdirSync, statSync, watch } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { join } from "node:path";
import { FOLDER_BESAR } from "../util/folder-besar.ts";

/** Programs save a file in several steps, and a project's files in one go. */
const JEDA_KUMPUL_MS = 50;
const FOLDER_DATA = "data";
/** A system gives all its programs only so many watches; a project has some dozens of folders. */
const MAKS_FOLDER = 1000;

export class Pantauan {
  /** Rises with each change, and differs from that of an earlier server. */
  keadaan = Date.now();
  private readonly akar: string;
  private readonly saatTerlaluBanyak: () => void;
  private terlaluBanyak = false;
  private readonly folder = new Map<string, { pemantau: FSWatcher; inode: number }>();
  private readonly pendengar = new Set<ServerResponse>();
  private jeda: ReturnType<typeof setTimeout> | undefined;

  /** `saatTerlaluBanyak` is called once, when some of the project's folders are not watched. */
  constructor(akar: string, saatTerlaluBanyak: () => void) {
    this.akar = akar;
    this.saatTerlaluBanyak = saatTerlaluBanyak;
    this.pantau();
  }

  /** Keeps the answer open and writes a line into it at each change. */
  dengarkan(permintaan: IncomingMessage, tujuan: ServerResponse): void {
    tujuan.writeHead(200, { "content-type": "text/event-stream", "cache-control": "no-store" });
    tujuan.write(this.kabar());
    this.pendengar.add(tujuan);
    permintaan.on("close", () => this.pendengar.delete(tujuan));
  }

  private kabar(): string {
    return `data: ${this.keadaan}\n\n`;
  }

  private berubah(): void {
    clearTimeout(this.jeda);
    this.jeda = setTimeout(() => {
      this.keadaan++;
      this.pantau();
      for (const satu of this.pendengar) satu.write(this.kabar());
    }, JEDA_KUMPUL_MS);
  }

  /** Also what has come since the last time, the upper folders first. One that cannot be watched is left out. */
  private pantau(): void {
    const semua = [this.akar];
    // The list grows while it is read.
    for (const folder of semua) {
      try {
        this.pantauSatu(folder);
        for (const entri of readdirSync(folder, { withFileTypes: true })) {
          if (entri.isDirectory() && dipantau(entri.name)) semua.push(join(folder, entri.name));
        }
      } catch {
        // Gone in the meantime, or beyond the system's limit.
      }
      if (semua.length <= MAKS_FOLDER) continue;
      semua.length = MAKS_FOLDER;
      if (!this.terlaluBanyak) this.saatTerlaluBanyak();
      this.terlaluBanyak = true;
    }
    const ada = new Set(semua);
    for (const [folder, { pemantau }] of this.folder) {
      if (ada.has(folder)) continue;
      pemantau.close();
      this.folder.delete(folder);
    }
  }

  private pantauSatu(folder: string): void {
    const inode = statSync(folder).ino;
    const lama = this.folder.get(folder);
    if (lama?.inode === inode) return;
    lama?.pemantau.close();
    // The server alone keeps the process going: one that cannot begin must end.
    const pemantau = watch(folder, { persistent: false }, (_peristiwa, nama) => {
      if (nama === null || dipantau(nama)) this.berubah();
    });
    pemantau.on("error", () => pemantau.close());
    this.folder.set(folder, { pemantau, inode });
  }
}

/** Databases change with every visitor, and tools write in hidden and large folders of their own. */
function dipantau(nama: string): boolean {
  if (nama.startsWith(".")) return nama.startsWith(".env");
  return nama !== FOLDER_DATA && !FOLDER_BESAR.has(nama);
}
