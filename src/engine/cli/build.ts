/** `kwg build`. The other commands that work on files do without the compiler, and begin sooner. */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { bangunProyek, KesalahanBuild, KesalahanHalaman } from "../build/bangun.ts";
import { BERKAS_SERVER, FOLDER_DIST } from "../build/isi-dist.ts";
import { NODE_DENGAN_SQLITE } from "../info.ts";
import { cariAkarProyek, sebutAkar } from "../rute/akar-proyek.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { laporanGalat, laporanPeringatan } from "./galat-kompilator.ts";
import type { KodeKeluar, KonteksPerintah } from "./jawaban.ts";
import { denganLaporan, tanpaProyek } from "./penolakan-perintah.ts";

/** More than these nobody reads in a terminal. */
const MAKS_LAPORAN = 20;

export function jalankanBuild(konteks: KonteksPerintah): Bertahap<KodeKeluar> {
  return denganLaporan(() => bangun(konteks), konteks);
}

function* bangun(konteks: KonteksPerintah): Bertahap<KodeKeluar> {
  const root = cariAkarProyek(konteks.cwd);
  if (root === null) return tanpaProyek(konteks);
  konteks.keluar.teks(sebutAkar(root, konteks.cwd));
  const adaSitus = existsSync(join(root, FOLDER_DIST, BERKAS_SERVER));
  try {
    const { jumlahRute, basisData, adaData } = yield* bangunProyek(root, (temuan, berkas) =>
      konteks.galat.blok(laporanPeringatan(temuan, berkas)),
    );
    konteks.keluar.teks([`✓ dist/ dibangun: ${jumlahRute} rute.`]);
    if (basisData) {
      konteks.keluar.teks([
        `Server untuk situs ini membutuhkan Node.js ${NODE_DENGAN_SQLITE} atau lebih baru, karena situsnya memakai basis data.`,
      ]);
    }
    if (adaData) {
      konteks.keluar.teks([
        "Jangan menyalin dist/data ke server: isinya akan menggantikan data yang ada di sana.",
      ]);
    }
    if (adaSitus) {
      konteks.keluar.teks([
        "Bila situs ini sedang berjalan di perangkat ini, jalankan ulang agar memakai yang baru.",
      ]);
    }
    return 0;
  } catch (galat) {
    if (galat instanceof KesalahanBuild) laporkan([galat], konteks);
    else if (galat instanceof KesalahanHalaman) laporkan(galat.semua, konteks);
    else throw galat;
    return 1;
  }
}

function laporkan(semua: readonly KesalahanBuild[], { galat }: KonteksPerintah): void {
  // What is wrong with a library keeps each page from being built that uses it.
  const laporan = new Set(semua.map(({ cause, berkas }) => laporanGalat(cause, berkas).join("\n")));
  const tampak = [...laporan].slice(0, MAKS_LAPORAN);
  galat.blok(tampak.join("\n\n").split("\n"));
  const sisa = laporan.size - tampak.length;
  if (sisa > 0) galat.teks(["", `… dan ${sisa} kesalahan lain`]);
}
