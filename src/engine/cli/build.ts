/** `kwg build`. The other commands that work on files do without the compiler, and begin sooner. */
import { bangunProyek, KesalahanBuild } from "../build/bangun.ts";
import { NODE_DENGAN_SQLITE } from "../info.ts";
import { cariAkarProyek } from "../rute/akar-proyek.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { laporanGalat, laporanPeringatan } from "./galat-kompilator.ts";
import type { KodeKeluar, KonteksPerintah } from "./jawaban.ts";
import { denganLaporan, tanpaProyek } from "./penolakan-perintah.ts";

export function jalankanBuild(konteks: KonteksPerintah): Bertahap<KodeKeluar> {
  return denganLaporan(() => bangun(konteks), konteks);
}

function* bangun(konteks: KonteksPerintah): Bertahap<KodeKeluar> {
  const root = cariAkarProyek(konteks.cwd);
  if (root === null) return tanpaProyek(konteks);
  try {
    const { jumlahRute, basisData } = yield* bangunProyek(root, (temuan, berkas) =>
      konteks.galat.blok(laporanPeringatan(temuan, berkas)),
    );
    konteks.keluar.teks([`✓ dist/ dibangun: ${jumlahRute} rute.`]);
    if (basisData) {
      konteks.keluar.teks([
        `Server untuk situs ini membutuhkan Node.js ${NODE_DENGAN_SQLITE} atau lebih baru, karena situsnya memakai basis data.`,
      ]);
    }
    return 0;
  } catch (galat) {
    if (!(galat instanceof KesalahanBuild)) throw galat;
    konteks.galat.blok(laporanGalat(galat.cause, galat.berkas));
    return 1;
  }
}
