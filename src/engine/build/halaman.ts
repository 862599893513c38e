/** One page of a site with all that belongs to it, checked as far as that can be done without running it. */
import { join } from "node:path";
import type { Temuan } from "../analisis/index.ts";
import { type HasilTautan, tautkanProgram } from "../eksekusi/tautan.ts";
import { galatNamaKomponen } from "../kompilasi/kompilator.ts";
import { pesanArgumenKurang } from "../kompilasi/panggilan-komponen.ts";
import { periksaKomponen } from "../komponen/loader.ts";
import { type DefinisiKomponen, parseKomponen } from "../komponen/parser.ts";
import { galatBaca, KesalahanPemanggilKomponen } from "../komponen/perender.ts";
import { periksaTarget } from "../rute/target.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { denganBerkas } from "./kesalahan.ts";

/**
 * Works in order, since each check builds on the one before: link the page, check component names,
 * parse the components, then hold each call against the definitions gathered. The first fault is
 * thrown and ends the page; otherwise the linked result goes back unchanged.
 */
export function* bangunHalaman(
  root: string,
  target: string,
  onPeringatan: (temuan: Temuan) => void,
): Bertahap<HasilTautan> {
  periksaTarget(target);
  const hasil = yield* tautkanProgram(join(root, target), root, { terbit: true, onPeringatan });
  const [galatNama] = galatNamaKomponen(hasil);
  if (galatNama) throw galatNama;
  const definisi = new Map<string, DefinisiKomponen>();
  for (const komponen of hasil.program.komponen) {
    // An entry with "galat" has to be stopped here, before its content is taken out and parsed.
    if ("galat" in komponen) throw galatBaca(komponen);
    const { nama, path, isi } = komponen;
    // Ties an error to the component's own path, because the caller wraps the whole page under its
    // target.
    denganBerkas(path, () => {
      const satu = parseKomponen(isi);
      periksaKomponen(satu);
      definisi.set(nama, satu);
    });
  }
  for (const panggilan of hasil.panggilanKomponen) {
    const { nama, baris, kolom } = panggilan.pemanggil;
    const komponen = definisi.get(nama);
    // A call whose name has no definition gives undefined here and is passed over.
    const salah = komponen && pesanArgumenKurang(panggilan, komponen);
    if (salah) throw new KesalahanPemanggilKomponen(salah, baris, undefined, kolom);
  }
  return hasil;
}
