/** The files of a project that its site needs as they are. */
import { existsSync, readdirSync, statSync } from "node:fs";
import { join, relative } from "node:path";
import { muatEnv } from "../konfigurasi/env.ts";
import { BERKAS_IZIN, bacaIzinJaringan } from "../konfigurasi/izin.ts";
import { BERKAS_RUTE } from "../rute/akar-proyek.ts";
import { jenisBerkasStatis } from "../rute/berkas-statis.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { bacaFileAmanDalamRoot, KesalahanJalur, pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import { daftarMigrasi } from "./berkas-migrasi.ts";
import { FOLDER_MIGRASI, FOLDER_STATIS, PENGATURAN } from "./isi-dist.ts";
import { denganBerkas, KesalahanBuild } from "./kesalahan.ts";

/** No site has so many files: its route file lies above the project, in somebody's home perhaps. */
const MAKS_DILIHAT = 100_000;

/** Place in the project → place in "dist". */
export function* berkasIkut(root: string): Bertahap<Map<string, string>> {
  const ikut = new Map<string, string>();
  // As the site will read them.
  denganBerkas(".env", () => muatEnv(root));
  denganBerkas(BERKAS_IZIN, () => bacaIzinJaringan(root, {}));
  const teks = PENGATURAN.filter((rel) => adalahBerkas(join(root, rel)));
  for (const nama of denganBerkas(FOLDER_MIGRASI, () => daftarMigrasi(root))) {
    teks.push(`${FOLDER_MIGRASI}/${nama}`);
  }
  for (const rel of teks) {
    // On the server nobody would see that a letter in it has got lost.
    denganBerkas(rel, () => bacaFileAmanDalamRoot(root, rel, { maksByte: Infinity }));
    ikut.set(rel, rel);
  }
  const akar = pastikanDiDalamRoot(root, ".");
  /** `lewat` are the real places of the folder and of those above it. */
  const folder = [{ awalan: "", lewat: [akar] }];
  let dilihat = 0;
  for (let kini = folder.pop(); kini !== undefined; kini = folder.pop()) {
    const { awalan, lewat } = kini;
    for (const nama of isiFolder(join(root, awalan))) {
      if (++dilihat > MAKS_DILIHAT) {
        throw new KesalahanBuild(
          `Foldernya, ${root}, berisi lebih dari ${MAKS_DILIHAT} berkas. Bila bukan itu proyek Anda, hapus rute.kwg di sana, lalu buat proyek dengan kwg init.`,
          BERKAS_RUTE,
        );
      }
      const rel = awalan + nama;
      const asli = bolehDilihat(isiFolderItu(rel)) ? tempatAsli(root, rel) : null;
      if (asli === null) continue;
      const relAsli = relative(akar, asli);
      const status = statSync(asli, { throwIfNoEntry: false });
      if (status?.isFile()) {
        if (bolehDilihat(rel) && bolehDilihat(relAsli)) ikut.set(rel, `${FOLDER_STATIS}/${rel}`);
      } else if (status?.isDirectory() && bolehDilihat(isiFolderItu(relAsli))) {
        // A link to a folder around itself would lead on and on.
        if (!lewat.includes(asli)) folder.push({ awalan: `${rel}/`, lewat: [...lewat, asli] });
      }
      yield;
    }
  }
  return ikut;
}

/** To copy a named pipe would take until somebody writes into it. */
function adalahBerkas(jalur: string): boolean {
  return statSync(jalur, { throwIfNoEntry: false })?.isFile() === true;
}

function bolehDilihat(rel: string): boolean {
  return jenisBerkasStatis(rel) !== null;
}

/** A name with a fitting end stands for whatever may lie in the folder. */
function isiFolderItu(rel: string): string {
  return `${rel}/a.css`;
}

/** Null for a link that leads out of the project, or nowhere. */
function tempatAsli(root: string, rel: string): string | null {
  try {
    return pastikanDiDalamRoot(root, rel);
  } catch (galat) {
    if (galat instanceof KesalahanJalur) return null;
    throw galat;
  }
}

function isiFolder(folder: string): string[] {
  return existsSync(folder) ? readdirSync(folder).sort() : [];
}
