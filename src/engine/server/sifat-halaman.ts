/** What a page's code shows about it before it runs. */
import type { IsiProgram } from "../eksekusi/tautan.ts";

export interface SifatHalaman {
  /** It can look at its request, or answer in its own way. */
  melihatPermintaan: boolean;
  /** It can change what is saved for its visitor. */
  mengubahSesi: boolean;
  /** It shows a form whose answer may have to do with what its visitor has sent before. */
  berformulir: boolean;
}

/** Raw JavaScript can also write a name with escapes. */
const PERMINTAAN = /permintaan|respons|\\u/;
const PENGUBAH_SESI = /simpanSesi|hapusSesi|\\u/;
const FORMULIR = /method\s*=\s*\\?["']?post/i;

export function bacaSifat({ kode, pustaka, komponen }: IsiProgram): SifatHalaman {
  const program = [kode, ...pustaka.map(({ skrip }) => skrip)];
  const markup = komponen.map((satu) => ("isi" in satu ? satu.isi : ""));
  return {
    melihatPermintaan: program.some((teks) => PERMINTAAN.test(teks)),
    mengubahSesi: program.some((teks) => PENGUBAH_SESI.test(teks)),
    berformulir: [...program, ...markup].some((teks) => FORMULIR.test(teks)),
  };
}
