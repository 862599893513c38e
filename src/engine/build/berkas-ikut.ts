/** The files of a project that its site needs as they are. */
import { existsSync, readdirSync, statSync } from "node:fs";
import { join, relative } from "node:path";
import { jenisBerkasStatis } from "../rute/berkas-statis.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { KesalahanJalur, pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import { FOLDER_MIGRASI, FOLDER_STATIS } from "./isi-dist.ts";

/** Settings that are meant for everybody. What is secret stands in ".env.local", and stays at home. */
const PENGATURAN = [".env.contoh", ".env", "jaringan.izin"];

/** Place in the project → place in "dist". */
export function* berkasIkut(root: string): Bertahap<Map<string, string>> {
  const ikut = new Map<string, string>();
  for (const rel of PENGATURAN) if (existsSync(join(root, rel))) ikut.set(rel, rel);
  for (const nama of isiFolder(join(root, FOLDER_MIGRASI))) {
    const rel = `${FOLDER_MIGRASI}/${nama}`;
    if (nama.endsWith(".sql")) ikut.set(rel, rel);
  }
  const folder = [""];
  for (let awalan = folder.pop(); awalan !== undefined; awalan = folder.pop()) {
    for (const nama of isiFolder(join(root, awalan))) {
      const rel = awalan + nama;
      // A name with a fitting end stands for what may lie in the folder.
      if (jenisBerkasStatis(`${rel}/a.css`) === null) continue;
      const status = statSync(join(root, rel), { throwIfNoEntry: false });
      if (status?.isDirectory()) folder.push(`${rel}/`);
      else if (status && bolehDilihat(root, rel)) ikut.set(rel, `${FOLDER_STATIS}/${rel}`);
    }
    yield;
  }
  return ikut;
}

/** By its own name, and by that of the file to which it may only be a link. */
function bolehDilihat(root: string, rel: string): boolean {
  try {
    const asli = relative(pastikanDiDalamRoot(root, "."), pastikanDiDalamRoot(root, rel));
    return jenisBerkasStatis(rel) !== null && jenisBerkasStatis(asli) !== null;
  } catch (galat) {
    if (galat instanceof KesalahanJalur) return false;
    throw galat;
  }
}

function isiFolder(folder: string): string[] {
  return existsSync(folder) ? readdirSync(folder).sort() : [];
}
