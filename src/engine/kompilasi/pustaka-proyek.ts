/** Compiles and links the libraries that server code of a project imports. */
import type { ImporPustaka } from "../komponen/pustaka.ts";
import { bacaPustaka } from "./berkas-pustaka.ts";
import { kompilasiTeks, type OpsiKompilasi } from "./kompilator.ts";
import { type PustakaTertaut, rakitPustaka } from "./penaut-pustaka.ts";

export function rakitPustakaProyek(
  daftarPustaka: readonly ImporPustaka[],
  opsi: Pick<OpsiKompilasi, "ketat" | "detak" | "onPeringatan"> & {
    root: string;
    berkasProgram: string;
  },
): PustakaTertaut[] {
  const { root, berkasProgram, ...opsiKompilasi } = opsi;
  return rakitPustaka(daftarPustaka, {
    berkasProgram,
    kompilasi(rel) {
      const { isi } = bacaPustaka(root, rel);
      const hasil = kompilasiTeks(isi, { ...opsiKompilasi, peran: "pustaka" });
      return { ...hasil, terkompilasi: hasil };
    },
  });
}
