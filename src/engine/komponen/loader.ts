/** Renders a component: its parameters are escaped for the place where they stand. */
import { buatRuntime } from "../bahasa/runtime-html.ts";
import { analisisKonteksHtml, KesalahanKonteksHtml } from "../inti/konteks-html.ts";
import { cariTitikSisip, type DefinisiKomponen } from "./parser.ts";

export class KesalahanLoader extends Error {
  override readonly name = "KesalahanLoader";
  readonly baris: number | undefined;
  constructor(pesan: string, baris?: number) {
    super(baris === undefined ? pesan : `${pesan} (baris ${baris})`);
    this.baris = baris;
  }
}

/** `teksSlot` is finished markup and goes in as it is. */
export function renderKomponen(
  def: DefinisiKomponen,
  argumen: Readonly<Record<string, string>>,
  teksSlot: string,
): string {
  const kurang = def.parameter.filter((nama) => !Object.hasOwn(argumen, nama));
  if (kurang.length > 0) {
    const [pertama, ...sisanya] = kurang;
    const lain = sisanya.length > 0 ? ` (argumen lain yang kurang: ${sisanya.join(", ")})` : "";
    throw new KesalahanLoader(
      `Komponen "${def.nama}" butuh argumen "${pertama}" yang tidak diberikan${lain}`,
    );
  }
  const { html } = buatRuntime();
  const statis: string[] = [];
  const nilai: unknown[] = [];
  const markup: boolean[] = [];
  /** Where each insertion ends: the line of a refused one is counted up to there. */
  const letak: number[] = [];
  let salin = 0;
  for (const titik of cariTitikSisip(def.badan)) {
    if (titik.jenis === "slot" && !titik.pertama) continue;
    if (titik.jenis === "param" && !def.parameter.includes(titik.nama)) {
      throw new KesalahanLoader(
        `Komponen "${def.nama}" memakai "{{ ${titik.nama} }}" tetapi "${titik.nama}" bukan parameter yang dideklarasikan`,
        barisDi(def, titik.offset),
      );
    }
    statis.push(def.badan.slice(salin, titik.offset));
    nilai.push(titik.jenis === "slot" ? html([teksSlot], []) : argumen[titik.nama]);
    markup.push(titik.jenis === "slot");
    letak.push(titik.offset);
    salin = titik.offset + titik.panjang;
  }
  statis.push(def.badan.slice(salin));
  return String(html(statis, nilai, konteks(def, statis, markup, letak)));
}

function konteks(
  def: DefinisiKomponen,
  statis: readonly string[],
  markup: readonly boolean[],
  letak: readonly number[],
) {
  const bagian = statis.flatMap((nilai, i) => {
    const teks = { tipe: "teks" as const, nilai };
    return i < markup.length ? [teks, { tipe: "ekspresi" as const, markup: markup[i] }] : [teks];
  });
  try {
    return analisisKonteksHtml(bagian);
  } catch (galat) {
    if (!(galat instanceof KesalahanKonteksHtml)) throw galat;
    // Texts and insertions take turns, so insertion n is part 2n + 1.
    const indeks = galat.indeksBagian;
    const offset = indeks === null ? def.badan.length : letak[(indeks - 1) / 2];
    throw new KesalahanLoader(galat.message, barisDi(def, offset));
  }
}

/** The line in the component's file, from 1. */
function barisDi(def: DefinisiKomponen, offset: number): number {
  return def.barisBadan + def.badan.slice(0, offset).split("\n").length - 1;
}
