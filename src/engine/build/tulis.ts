/**
 * Writes "dist". A site may be running there, with its database and its secrets: those are nobody's to
 * replace, so everything that a build brings along is exchanged by name and the rest stays.
 */
import { copyFileSync, existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { type Bertahap, HARUS_LANJUT } from "../util/bertahap.ts";
import { pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import { ditinggalkanProses, nomorProses } from "../util/kunci.ts";
import { susunCatatan } from "./catatan-build.ts";
import { FOLDER_DIST, PENANDA } from "./isi-dist.ts";
import { AWALAN_KERJA, gantiSitus } from "./pertukaran.ts";

export function* tulisDist(
  root: string,
  isi: ReadonlyMap<string, string>,
  salinan: ReadonlyMap<string, string>,
): Bertahap<void> {
  const tujuan = join(root, FOLDER_DIST);
  const pertama = !existsSync(tujuan);
  // In "dist" itself, which may lie on another disk.
  const baru = join(tujuan, `${AWALAN_KERJA}${nomorProses()}`);
  const folder = new Set([baru]);
  function* siapkan(rel: string): Bertahap<string> {
    const berkas = join(baru, rel);
    const tempat = dirname(berkas);
    if (!folder.has(tempat)) {
      mkdirSync(tempat, { recursive: true });
      folder.add(tempat);
      yield;
    }
    return berkas;
  }
  try {
    mkdirSync(tujuan, { recursive: true });
    const penanda = join(tujuan, PENANDA);
    // No build has written anything yet: all that lies there is somebody else's.
    if (!existsSync(penanda)) writeFileSync(penanda, "{}", "utf8");
    yield;
    yield* buangSisa(tujuan);
    mkdirSync(baru);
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
    const catatan = yield* susunCatatan(baru, [...isi.keys(), ...salinan.values()]);
    writeFileSync(join(baru, PENANDA), catatan, "utf8");
    yield* gantiSitus(tujuan, baru);
    yield HARUS_LANJUT;
  } finally {
    // The files of the old site, or what was written of a new one that failed.
    rmSync(baru, { recursive: true, force: true });
    if (pertama && existsSync(tujuan) && readdirSync(tujuan).length === 1) {
      rmSync(tujuan, { recursive: true });
    }
  }
}

/** What builds that were killed have left behind. Others may be at work. */
function* buangSisa(tujuan: string): Bertahap<void> {
  for (const nama of readdirSync(tujuan)) {
    if (!nama.startsWith(AWALAN_KERJA)) continue;
    if (!ditinggalkanProses(Number.parseInt(nama.slice(AWALAN_KERJA.length), 10))) continue;
    rmSync(join(tujuan, nama), { recursive: true, force: true });
    yield;
  }
}
