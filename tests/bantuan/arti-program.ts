import { KesalahanProgram } from "../../src/engine/kesalahan.ts";
import { kompilasiTeks } from "../../src/engine/kompilasi/kompilator.ts";

/** The code that a text becomes, whatever its layout; null when it has an error. */
export function arti(teks: string): string | null {
  try {
    const { badanJs, klien } = kompilasiTeks(teks, { peran: "berkas" });
    return [badanJs, ...klien.map((blok) => blok.badanJs)].join().replace(/\s+/g, "");
  } catch (galat) {
    if (galat instanceof KesalahanProgram) return null;
    throw galat;
  }
}
