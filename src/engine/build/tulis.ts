/**
 * Writes "dist". A site may be running there, with its database and its secrets: those are nobody's to
 * replace, so everything that a build brings along is exchanged by name and the rest stays.
 */
import { copyFileSync, existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { kodeSistem } from "../kesalahan.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import {
  BERKAS_MANIFEST,
  BERKAS_SERVER,
  FOLDER_DIST,
  FOLDER_MIGRASI,
  FOLDER_PROGRAM,
  FOLDER_STATIS,
  PENANDA,
} from "./isi-dist.ts";

/** All that a build may have written, now or earlier. */
const MILIK_BUILD = [
  ...[BERKAS_MANIFEST, BERKAS_SERVER, "package.json", FOLDER_PROGRAM, FOLDER_STATIS, "__kwg"],
  ...[FOLDER_MIGRASI, ".env.contoh", ".env", "jaringan.izin", "CATATAN-LISENSI.txt"],
];

/** Gives the files that could not be copied: the app's own console knows only texts. */
export function* tulisDist(
  root: string,
  isi: ReadonlyMap<string, string>,
  salinan: ReadonlyMap<string, string>,
): Bertahap<string[]> {
  const tujuan = join(root, FOLDER_DIST);
  const sementara = `${tujuan}.baru`;
  const dilewati: string[] = [];
  const siapkan = (rel: string): string => {
    const berkas = join(sementara, rel);
    mkdirSync(dirname(berkas), { recursive: true });
    return berkas;
  };
  rmSync(sementara, { recursive: true, force: true });
  try {
    for (const [rel, teks] of isi) {
      writeFileSync(siapkan(rel), teks, "utf8");
      yield;
    }
    for (const [asal, rel] of salinan) {
      if (!salin(pastikanDiDalamRoot(root, asal), siapkan(rel))) dilewati.push(asal);
      yield;
    }
    mkdirSync(tujuan, { recursive: true });
    writeFileSync(join(tujuan, PENANDA), "", "utf8");
    for (const nama of MILIK_BUILD) rmSync(join(tujuan, nama), { recursive: true, force: true });
    for (const nama of MILIK_BUILD) {
      if (existsSync(join(sementara, nama))) renameSync(join(sementara, nama), join(tujuan, nama));
    }
  } finally {
    // Left over from a failure, or from a build that was stopped.
    rmSync(sementara, { recursive: true, force: true });
  }
  return dilewati;
}

function salin(asal: string, tujuan: string): boolean {
  try {
    copyFileSync(asal, tujuan);
    return true;
  } catch (galat) {
    if (kodeSistem(galat) === "ENOTSUP") return false;
    throw galat;
  }
}
