/**
 * Writes "dist". A site may be running there with its visitors' data, so a build replaces only what a build has written.
 * The new site lies beside the old one until it is complete: whatever goes wrong before that, the old one stays.
 */
import { createHash } from "node:crypto";
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import type { Bertahap } from "../util/bertahap.ts";
import { pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import { ambilKunci } from "../util/kunci.ts";
import {
  BERKAS_MANIFEST,
  BERKAS_PAKET,
  BERKAS_SERVER,
  FOLDER_DIST,
  FOLDER_MIGRASI,
  FOLDER_PROGRAM,
  FOLDER_STATIS,
  PENANDA,
  PENGATURAN,
} from "./isi-dist.ts";
import { KesalahanBuild } from "./kesalahan.ts";

/** Of what only stands in "dist" while a build is at work. */
const AWALAN_KERJA = ".kwg-";
/** In "dist" itself, which may lie on another disk. The number of its process follows. */
const AWALAN_BARU = `${AWALAN_KERJA}baru-`;
const KUNCI = `${AWALAN_KERJA}kunci`;
const FOLDER_LAMA = "lama";
/** All that a build may write. */
const MILIK_BUILD = [
  BERKAS_SERVER,
  BERKAS_MANIFEST,
  BERKAS_PAKET,
  ...PENGATURAN,
  FOLDER_PROGRAM,
  FOLDER_STATIS,
  FOLDER_MIGRASI,
  "__kwg",
];

/** `isi` are texts by their place in "dist", `salinan` the places there of the project's own files. */
export function* tulisDist(
  root: string,
  isi: ReadonlyMap<string, string>,
  salinan: ReadonlyMap<string, string>,
): Bertahap<void> {
  const dist = join(root, FOLDER_DIST);
  const baru = join(dist, `${AWALAN_BARU}${globalThis.process?.pid}`);
  const tempatBaru = (rel: string) => {
    mkdirSync(dirname(join(baru, rel)), { recursive: true });
    return join(baru, rel);
  };
  mkdirSync(dist, { recursive: true });
  buangSisa(dist);
  mkdirSync(baru);
  try {
    for (const [rel, teks] of isi) {
      writeFileSync(tempatBaru(rel), teks, "utf8");
      yield;
    }
    for (const [asal, rel] of salinan) {
      copyFileSync(pastikanDiDalamRoot(root, asal), tempatBaru(rel));
      yield;
    }
    gantiSitus(dist, baru);
  } finally {
    rmSync(baru, { recursive: true, force: true });
    if (readdirSync(dist).length === 0) rmSync(dist, { recursive: true });
  }
}

/** What builds have left that were killed. Others may be at work. */
function buangSisa(dist: string): void {
  for (const nama of readdirSync(dist)) {
    if (!nama.startsWith(AWALAN_BARU) || bekerja(Number(nama.slice(AWALAN_BARU.length)))) continue;
    rmSync(join(dist, nama), { recursive: true, force: true });
  }
}

function bekerja(proses: number): boolean {
  try {
    return proses !== process.pid && process.kill(proses, 0);
  } catch {
    return false;
  }
}

function gantiSitus(dist: string, baru: string): void {
  const isiBaru = readdirSync(baru);
  const penanda = join(baru, PENANDA);
  writeFileSync(penanda, isiBaru.map((nama) => catatan(baru, nama)).join("\n"), "utf8");
  mkdirSync(join(baru, FOLDER_LAMA));
  // From here on only names change, which takes a moment and needs no room on a full disk.
  const lepas = ambilKunci(
    join(dist, KUNCI),
    () => new KesalahanBuild("kwg build lain sedang bekerja di sini; coba lagi.", FOLDER_DIST),
  );
  try {
    const isiLama = milikBuild(dist);
    const asing = isiBaru.find((nama) => !isiLama.includes(nama) && existsSync(join(dist, nama)));
    if (asing !== undefined) {
      throw new KesalahanBuild(
        `Di sini ada yang tidak ditulis oleh kwg build, dan ${asing} yang baru akan menggantikannya. Pindahkan dulu isinya, lalu hapus yang di sini; kata sandi ditulis di ${FOLDER_DIST}/.env.local.`,
        `${FOLDER_DIST}/${asing}`,
      );
    }
    renameSync(penanda, join(dist, PENANDA));
    for (const nama of new Set([...isiLama, ...isiBaru])) {
      const tempat = join(dist, nama);
      if (isiLama.includes(nama)) renameSync(tempat, join(baru, FOLDER_LAMA, nama));
      if (isiBaru.includes(nama)) renameSync(join(baru, nama), tempat);
    }
  } finally {
    lepas();
  }
}

/** What the marker says of something that a build has written: its name, and behind that of a setting the sum of its text. */
function catatan(folder: string, nama: string): string {
  if (!PENGATURAN.includes(nama)) return nama;
  const isi = readFileSync(join(folder, nama));
  return `${nama} ${createHash("sha256").update(isi).digest("hex")}`;
}

/**
 * The names of what the last build has written, without the settings that somebody has changed since. The version before
 * noted all paths, in quotes, and even older builds kept no list.
 */
function milikBuild(dist: string): readonly string[] {
  const penanda = join(dist, PENANDA);
  if (!existsSync(penanda)) return [];
  const tertulis = readFileSync(penanda, "utf8")
    .split(/[\n"]/)
    .map((rel) => rel.split("/", 1)[0]);
  // The list may have come with somebody else's project, and shall not lead out of the folder.
  const ada = MILIK_BUILD.filter((nama) => existsSync(join(dist, nama)));
  if (!tertulis.includes(BERKAS_SERVER)) return ada;
  return ada.filter((nama) => [nama, catatan(dist, nama)].some((satu) => tertulis.includes(satu)));
}

/** Whether somebody else has made the folder, for something of his own. */
export function distMilikLain(dist: string): boolean {
  if (!existsSync(dist) || existsSync(join(dist, PENANDA))) return false;
  return readdirSync(dist).some((nama) => !nama.startsWith(AWALAN_KERJA));
}
