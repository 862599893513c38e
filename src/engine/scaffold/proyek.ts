/** New projects from the template that ships with the engine. */
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { FOLDER_BESAR } from "../util/folder-besar.ts";
import { buatBerkas } from "./berkas.ts";

const FOLDER_TEMPLATE = join(__dirname, "..", "..", "template-proyek");
const POLA_NAMA = /^[A-Za-z0-9](?:[A-Za-z0-9._-]{0,46}[A-Za-z0-9_-])?$/;
/** Device names of other systems, to which a project may be copied. */
const NAMA_PERANGKAT = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])$/i;

/** Why a project may not have this name, or null. */
export function periksaNamaProyek(nama: string): string | null {
  if (!POLA_NAMA.test(nama)) {
    return "Nama proyek terdiri atas 1 sampai 48 huruf, angka, titik, garis bawah, atau tanda hubung, dan dimulai dengan huruf atau angka.";
  }
  // The IDE does not list the files of such a folder: the project would stay unseen.
  if (NAMA_PERANGKAT.test(nama) || FOLDER_BESAR.has(nama)) {
    return `Nama "${nama}" dicadangkan; pilih nama lain.`;
  }
  return null;
}

/** Whether a new project may take this folder: an empty one may have been made for it. */
export function adaTempat(folder: string): boolean {
  const status = statSync(folder, { throwIfNoEntry: false });
  return !status || (status.isDirectory() && readdirSync(folder).length === 0);
}

/** Writes the template's files that are missing, and names them. All of them or none. */
export function salinTemplate(tujuan: string): string[] {
  const dibuat = new Map<string, () => void>();
  try {
    for (const rel of berkasTemplate(FOLDER_TEMPLATE, "")) {
      if (existsSync(join(tujuan, rel))) continue;
      const isi = readFileSync(join(FOLDER_TEMPLATE, rel), "utf8");
      dibuat.set(rel, buatBerkas(tujuan, rel, isi));
    }
    return [...dibuat.keys()];
  } catch (galat) {
    for (const urungkan of [...dibuat.values()].reverse()) urungkan();
    throw galat;
  }
}

function berkasTemplate(folder: string, awalan: string): string[] {
  return readdirSync(folder, { withFileTypes: true })
    .sort((a, b) => (a.name < b.name ? -1 : 1))
    .flatMap((entri) =>
      entri.isDirectory()
        ? berkasTemplate(join(folder, entri.name), `${awalan}${entri.name}/`)
        : [awalan + entri.name],
    );
}
