/**
 * What a running program calls, as members of `__kwg`, in place of JavaScript's own functions where these answer
 * wrongly and in silence: to texts from a form, to days that don't exist, to a map as JSON. Pages carry this module
 * too, so it and what it imports keep to what old browsers know.
 */
import { bacaAngka } from "./baca-angka.ts";

export { uraiBulat, uraiDesimal } from "./baca-angka.ts";
export { bacaWaktu } from "./baca-tanggal.ts";
export { keJson } from "./ke-json.ts";
export { argumenLokal } from "./opsi-lokal.ts";

type Hitungan = (...angka: number[]) => number;
type HitunganTerbaca = (...nilai: unknown[]) => number;

/** They take as many numbers as they get. */
const SEBANYAKNYA = new Set(["max", "min", "hypot"]);

/** The functions of `Math`, each for numbers and for texts that plainly are some. */
export const hitung: Readonly<Record<string, HitunganTerbaca>> = Object.freeze(susunHitungan());

function susunHitungan(): Record<string, HitunganTerbaca> {
  const hasil: Record<string, HitunganTerbaca> = Object.create(null);
  for (const nama of Object.getOwnPropertyNames(Math)) {
    const asli: unknown = Reflect.get(Math, nama);
    if (typeof asli !== "function" || nama === "random") continue;
    hasil[nama] = terbaca(asli as Hitungan, SEBANYAKNYA.has(nama));
  }
  return hasil;
}

/** Programs calculate in their innermost loops, so one or two numbers go through without any list. */
function terbaca(asli: Hitungan, sebanyaknya: boolean): HitunganTerbaca {
  if (asli.length === 1) return (nilai) => asli(bacaAngka(nilai));
  if (!sebanyaknya) return (a, b) => asli(bacaAngka(a), bacaAngka(b));
  return (...nilai) => {
    for (let i = 0; i < nilai.length; i++) {
      if (typeof nilai[i] !== "number") nilai[i] = bacaAngka(nilai[i]);
    }
    return asli(...(nilai as number[]));
  };
}
