/** Compiles and links the libraries that server code of a project imports. */
import type { ImporPustaka } from "../komponen/pustaka.ts";
import { bacaPustaka } from "./berkas-pustaka.ts";
import { kompilasiTeks, type OpsiKompilasi } from "./kompilator.ts";
import { type PustakaTertaut, rakitPustaka } from "./penaut-pustaka.ts";

export function rakitPustakaProyek(
  daftarPustaka: readonly ImporPustaka[],
  opsi: { root: string; berkasProgram: string } & Pick<OpsiKompilasi, "ketat" | "terbit" | "detak">,
): PustakaTertaut[] {
  // What remains in `lain` applies to every library, so they are all compiled with the same
  // settings as one another.
  const { root, berkasProgram, ...lain } = opsi;
  return rakitPustaka(daftarPustaka, {
    berkasProgram,
    kompilasi(rel) {
      const hasil = kompilasiTeks(bacaPustaka(root, rel).isi, { peran: "pustaka", ...lain });
      // The linker wants the code under `terkompilasi` and the import lists beside it; one result
      // serves as both.
      return { ...hasil, terkompilasi: hasil };
    },
  });
}
