/** One page of a site with all that belongs to it, checked as far as that can be done without running it. */
import { join } from "node:path";
import type { Temuan } from "../analisis/index.ts";
import { type HasilTautan, tautkanProgram } from "../eksekusi/tautan.ts";
import { galatNamaKomponen } from "../kompilasi/kompilator.ts";
import { periksaKomponen } from "../komponen/loader.ts";
import { parseKomponen } from "../komponen/parser.ts";
import { periksaTarget } from "../rute/target.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { denganBerkas } from "./kesalahan.ts";

export function* bangunHalaman(
  root: string,
  target: string,
  onPeringatan: (temuan: Temuan) => void,
): Bertahap<HasilTautan> {
  periksaTarget(target);
  const hasil = yield* tautkanProgram(join(root, target), root, { onPeringatan });
  const [galatNama] = galatNamaKomponen(hasil);
  if (galatNama) throw galatNama;
  for (const komponen of hasil.program.komponen) {
    if ("galat" in komponen) throw new Error(komponen.galat);
    denganBerkas(komponen.path, () => periksaKomponen(parseKomponen(komponen.isi)));
  }
  return hasil;
}
