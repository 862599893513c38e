/** A site goes on running when its folder is renamed or moved, and then finds neither its files nor its databases. */
import { existsSync } from "node:fs";
import { KesalahanServer } from "./pendengar.ts";

/** What to say of a failure: `galat`, unless the folder has gone. */
export function sebabGagal(galat: unknown, folder: string): unknown {
  return existsSync(folder) ? galat : folderHilang(folder);
}

export function folderHilang(folder: string): KesalahanServer {
  return new KesalahanServer(
    `Folder situs ini tidak ada lagi di ${folder}. Bila dipindahkan atau diganti namanya, hentikan situs ini, lalu jalankan lagi dari tempatnya yang baru.`,
  );
}
