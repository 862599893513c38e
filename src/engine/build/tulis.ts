/**
 * Writes "dist". A site may be running there, with its database and its secrets: those are nobody's to
 * replace, so everything that a build brings along is exchanged by name and the rest stays.
 */
import { copyFileSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { type Bertahap, HARUS_LANJUT } from "../util/bertahap.ts";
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

export function* tulisDist(
  root: string,
  isi: ReadonlyMap<string, string>,
  salinan: ReadonlyMap<string, string>,
): Bertahap<void> {
  const tujuan = join(root, FOLDER_DIST);
  const sementara = `${tujuan}.baru`;
  const folder = new Set([sementara]);
  function* siapkan(rel: string): Bertahap<string> {
    const berkas = join(sementara, rel);
    const tempat = dirname(berkas);
    if (!folder.has(tempat)) {
      mkdirSync(tempat, { recursive: true });
      folder.add(tempat);
      yield;
    }
    return berkas;
  }
  rmSync(sementara, { recursive: true, force: true });
  try {
    mkdirSync(sementara, { recursive: true });
    yield;
    for (const [rel, teks] of isi) {
      writeFileSync(yield* siapkan(rel), teks, "utf8");
      yield;
    }
    for (const [asal, rel] of salinan) {
      const tempat = yield* siapkan(rel);
      copyFileSync(pastikanDiDalamRoot(root, asal), tempat);
      yield;
    }
    mkdirSync(tujuan, { recursive: true });
    yield;
    writeFileSync(join(tujuan, PENANDA), "", "utf8");
    yield;
    for (const nama of milikBuild(tujuan)) {
      rmSync(join(tujuan, nama), { recursive: true, force: true });
      yield HARUS_LANJUT;
    }
    for (const nama of milikBuild(sementara)) {
      renameSync(join(sementara, nama), join(tujuan, nama));
      yield HARUS_LANJUT;
    }
  } finally {
    // Left over from a failure, or from a build that was stopped.
    rmSync(sementara, { recursive: true, force: true });
  }
}

function milikBuild(folder: string): string[] {
  return readdirSync(folder).filter((nama) => MILIK_BUILD.includes(nama));
}
