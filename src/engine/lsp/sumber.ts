/** Makes a script ready for the editor's analysis. */
import { praProsesBertahap, type SumberPraProses } from "../kompilasi/pra-proses.ts";
import type { BlokJsAsli } from "../komponen/js-asli.ts";
import type { ImporKomponen } from "../komponen/pemanggil.ts";
import type { ImporPustaka } from "../komponen/pustaka.ts";
import type { ZonaMentah } from "../komponen/zona-mentah.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";

/** Line n of `bersih` stands for line n of the text. */
export interface SumberSiap {
  /** Without imports, raw JavaScript and client blocks. */
  bersih: string;
  /** The local names of the component imports. */
  impor: string[];
  daftarImport: ImporKomponen[];
  /** Also those inside client blocks; empty when one of them is faulty. */
  daftarPustaka: ImporPustaka[];
  /** `baris` counts from 1, `akhir` from 0. */
  blokJs: Omit<BlokJsAsli, "placeholder">[];
  /** Both count from 0. */
  blokKlien: { baris: number; akhir: number }[];
  zona: ZonaMentah;
  /** The same as the compiler sees it; null where a faulty library import would stop it. */
  praProses: SumberPraProses | null;
}

/** Null when one of the compiler's passes refuses the text. */
export function siapkanSumber(teks: string): SumberSiap | null {
  return sekaligus(siapkanBertahap(teks));
}

/** The same in steps, for long texts. */
export function* siapkanBertahap(teks: string): Bertahap<SumberSiap | null> {
  let pra: SumberPraProses;
  try {
    // An import that is being typed must not take the rest of the analysis with it.
    pra = yield* praProsesBertahap(teks, { lewatiPustakaRusak: true });
  } catch {
    return null;
  }
  return {
    bersih: pra.bersih,
    impor: pra.daftarImport.map(({ nama }) => nama),
    daftarImport: pra.daftarImport,
    daftarPustaka: pra.semuaPustaka,
    blokJs: pra.daftarBlokJs.map(({ baris, akhir, badan }) => ({ baris, akhir, badan })),
    blokKlien: pra.zona.blokKlien.map(({ baris, akhir }) => ({ baris, akhir })),
    zona: pra.zona,
    praProses: pra.pustakaRusak ? null : pra,
  };
}
