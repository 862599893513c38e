/** Says which file of the project keeps it from being built. */
import { KesalahanKawung, pesanGalat } from "../kesalahan.ts";

export class KesalahanBuild extends KesalahanKawung {
  override readonly name = "KesalahanBuild";
  declare berkas: string;
  override readonly cause: unknown;
  constructor(sebab: unknown, berkas: string) {
    super(pesanGalat(sebab), { berkas });
    this.cause = sebab;
  }
}

export function denganBerkas<T>(berkas: string, kerja: () => T): T {
  try {
    return kerja();
  } catch (galat) {
    if (galat instanceof KesalahanBuild) throw galat;
    throw new KesalahanBuild(galat, berkas);
  }
}
