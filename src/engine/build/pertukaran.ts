/**
 * Puts a new site in the place of the one in "dist". Whoever starts or asks for the site at any moment gets
 * the whole old one or the whole new one, also when the build is killed on the way: the new site waits in a
 * folder of "dist", and takes its place when its server program does. Whoever comes next moves the rest.
 */
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { type Bertahap, HARUS_LANJUT, sekaligus } from "../util/bertahap.ts";
import { ambilKunci, nomorProses } from "../util/kunci.ts";
import { bacaCatatan, kembalikanMilikLain, milikLain } from "./catatan-build.ts";
import {
  BERKAS_MANIFEST,
  BERKAS_SERVER,
  FOLDER_DIST,
  FOLDER_GANTI,
  FOLDER_MIGRASI,
  FOLDER_PROGRAM,
  FOLDER_STATIS,
  PENANDA,
  PENGATURAN,
} from "./isi-dist.ts";
import { KesalahanBuild } from "./kesalahan.ts";

/** Begins the names of folders that belong to one process, whose number follows. */
export const AWALAN_KERJA = ".kwg-kerja-";
const KUNCI = ".kwg-kunci";
/** In the folder that waits: the names of all that the new site has, and a place for what it replaces. */
const DAFTAR = "daftar.json";
const LAMA = "lama";

/** Files that people change there as well, also by installing a package. */
const BERSAMA = ["package.json", ...PENGATURAN];
const FOLDER_BUILD = new Set([FOLDER_PROGRAM, FOLDER_STATIS, FOLDER_MIGRASI, "__kwg"]);
/** All that a build may have written, now or earlier. The first one decides which site is there. */
const MILIK_BUILD = [BERKAS_SERVER, BERKAS_MANIFEST, ...BERSAMA, ...FOLDER_BUILD];

/** `baru` lies in `dist`. What it holds afterwards nobody needs any more. */
export function* gantiSitus(dist: string, baru: string): Bertahap<void> {
  writeFileSync(join(baru, DAFTAR), JSON.stringify(readdirSync(baru)), "utf8");
  mkdirSync(join(baru, LAMA));
  const lepas = kunci(dist);
  try {
    yield* akhiriYangTerputus(dist);
    yield* jagaMilikLain(dist, baru);
    renameSync(baru, join(dist, FOLDER_GANTI));
    yield* pindahkan(dist);
    renameSync(join(dist, FOLDER_GANTI), baru);
  } finally {
    lepas();
  }
}

/** Reads the site in `dist` as a whole: once more when a build has exchanged it meanwhile. */
export function bacaUtuh<Isi>(dist: string, baca: () => Isi): Isi {
  for (;;) {
    // In this order: an exchange that has begun before is seen by the next step, one that begins later here.
    const lama = tandaSitus(dist);
    lanjutkanPertukaran(dist);
    try {
      const isi = baca();
      if (tandaSitus(dist) === lama) return isi;
    } catch (galat) {
      if (tandaSitus(dist) === lama) throw galat;
    }
  }
}

/** Another site has another server program. */
function tandaSitus(dist: string): string {
  const status = statSync(join(dist, BERKAS_SERVER), { throwIfNoEntry: false });
  return `${status?.ino} ${status?.mtimeMs}`;
}

function lanjutkanPertukaran(dist: string): void {
  if (!existsSync(join(dist, FOLDER_GANTI))) return;
  const lepas = kunci(dist);
  try {
    sekaligus(akhiriYangTerputus(dist));
  } finally {
    lepas();
  }
}

function* akhiriYangTerputus(dist: string): Bertahap<void> {
  const ganti = join(dist, FOLDER_GANTI);
  if (!existsSync(ganti)) return;
  if (!existsSync(join(ganti, BERKAS_SERVER))) yield* pindahkan(dist);
  // Half removed, it would look like a site that is on its way.
  const sisa = join(dist, `${AWALAN_KERJA}${nomorProses()}-sisa`);
  rmSync(sisa, { recursive: true, force: true });
  renameSync(ganti, sisa);
  rmSync(sisa, { recursive: true, force: true });
}

/** Nothing but names change, so that it takes moments, and needs no room on a full disk. */
function* pindahkan(dist: string): Bertahap<void> {
  const ganti = join(dist, FOLDER_GANTI);
  const isi: string[] = JSON.parse(readFileSync(join(ganti, DAFTAR), "utf8"));
  const tertulis = bacaCatatan(dist);
  for (const nama of MILIK_BUILD) {
    const [asal, tempat] = [join(ganti, nama), join(dist, nama)];
    const baru = isi.includes(nama);
    if (baru && !existsSync(asal)) continue;
    const bersama = BERSAMA.includes(nama) && existsSync(tempat);
    if (bersama && milikLain(tertulis ?? {}, nama, tempat)) continue;
    // A file replaces another one in a single step, a folder needs a free place.
    const menghalangi = !baru || FOLDER_BUILD.has(nama);
    if (menghalangi && existsSync(tempat)) renameSync(tempat, join(ganti, LAMA, nama));
    if (baru) renameSync(asal, tempat);
    yield HARUS_LANJUT;
  }
  // The last step: what the site before has left is still told apart by its own list.
  const catatan = join(ganti, PENANDA);
  if (!existsSync(catatan)) return;
  if (tertulis) yield* kembalikanMilikLain(tertulis, join(ganti, LAMA), dist);
  renameSync(catatan, join(dist, PENANDA));
}

/** What somebody has set or put on the server is not to be replaced by what holds for everybody. */
function* jagaMilikLain(dist: string, baru: string): Bertahap<void> {
  const tertulis = bacaCatatan(dist);
  // Where nobody knows who has written what, most of it comes from a build, but for settings.
  const dijaga = tertulis ? Object.keys(bacaCatatan(baru) ?? {}) : PENGATURAN;
  for (const rel of dijaga) {
    const asal = asalDiProyek(rel);
    const tempat = join(dist, rel);
    if (asal === null || !existsSync(tempat) || !existsSync(join(baru, rel))) continue;
    yield;
    if (!milikLain(tertulis ?? {}, rel, tempat) || samaIsinya(tempat, join(baru, rel))) continue;
    const rahasia = rel.startsWith(".env") ? `, atau ke ${FOLDER_DIST}/.env.local` : "";
    throw new KesalahanBuild(
      `Berkas ini tidak ditulis oleh kwg build, dan ${asal} proyek ini akan menggantikannya. Pindahkan isinya ke ${asal} itu${rahasia}, lalu hapus berkas ini.`,
      `${FOLDER_DIST}/${rel}`,
    );
  }
}

/** The project's file that a build copies there. Null for what it makes itself. */
function asalDiProyek(rel: string): string | null {
  if (rel.startsWith(`${FOLDER_STATIS}/`)) return rel.slice(FOLDER_STATIS.length + 1);
  return PENGATURAN.includes(rel) || rel.startsWith(`${FOLDER_MIGRASI}/`) ? rel : null;
}

function samaIsinya(satu: string, lain: string): boolean {
  return readFileSync(satu).equals(readFileSync(lain));
}

function kunci(dist: string): () => void {
  return ambilKunci(
    join(dist, KUNCI),
    () => new KesalahanBuild("dist/ sedang diganti perintah lain; coba lagi.", FOLDER_DIST),
  );
}
