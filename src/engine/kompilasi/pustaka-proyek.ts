/** Compiles and links the libraries that server code of a project imports. */
import type { ImporPustaka } from "../komponen/pustaka.ts";
import { bacaPustaka } from "./berkas-pustaka.ts";
import { kompilasiTeks } from "./kompilator.ts";
import { type PustakaTertaut, rakitPustaka } from "./penaut-pustaka.ts";

export function rakitPustakaProyek(
  daftarPustaka: readonly ImporPustaka[],
  opsi: { root: string; berkasProgram: string; ketat?: boolean; detak?: boolean },
): PustakaTertaut[] {
  const { root, berkasProgram, ketat, detak } = opsi;
  return rakitPustaka(daftarPustaka, {
    berkasProgram,
    kompilasi(rel) {
      const hasil = kompilasiTeks(bacaPustaka(root, rel).isi, { peran: "pustaka", ketat, detak });
      return { ...hasil, terkompilasi: hasil };
    },
  });
}
