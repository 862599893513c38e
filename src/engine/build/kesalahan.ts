/** Says which file of the project keeps it from being built. */
import { KesalahanKawung, pesanGalat } from "../kesalahan.ts";
import type { Bertahap } from "../util/bertahap.ts";

export class KesalahanBuild extends KesalahanKawung {
  override readonly name = "KesalahanBuild";
  declare berkas: string;
  override readonly cause: unknown;
  constructor(sebab: unknown, berkas: string) {
    super(pesanGalat(sebab), { berkas });
    this.cause = sebab;
  }
}

/** All pages that fail, so that their writer need not build again to hear of the next one. */
export class KesalahanHalaman extends Error {
  readonly semua: readonly KesalahanBuild[];
  constructor(semua: readonly KesalahanBuild[]) {
    super(`${semua.length} halaman gagal`);
    this.semua = semua;
  }
}

export function denganBerkas<T>(berkas: string, kerja: () => T): T {
  try {
    return kerja();
  } catch (galat) {
    throw sebutBerkas(berkas, galat);
  }
}

/** The same for work in steps. */
export function* langkahBerkas<T>(berkas: string, kerja: Bertahap<T>): Bertahap<T> {
  try {
    return yield* kerja;
  } catch (galat) {
    throw sebutBerkas(berkas, galat);
  }
}

function sebutBerkas(berkas: string, galat: unknown): KesalahanBuild {
  return galat instanceof KesalahanBuild ? galat : new KesalahanBuild(galat, berkas);
}
