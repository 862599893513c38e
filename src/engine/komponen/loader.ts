/** Renders a component: its parameters are escaped for the place where they stand. */
import { buatRuntime } from "../bahasa/runtime-html.ts";
import {
  analisisKonteksHtml,
  KesalahanKonteksHtml,
  type KonteksHtml,
} from "../inti/konteks-html.ts";
import { KesalahanKawung } from "../kesalahan.ts";
import { cariTitikSisip, type DefinisiKomponen } from "./parser.ts";

export class KesalahanLoader extends KesalahanKawung {
  override readonly name = "KesalahanLoader";
  constructor(pesan: string, baris?: number) {
    super(pesan, { baris });
  }
}

/** A component's body cut at its insertions: a text, an insertion, a text, … and a last text. */
interface Kerangka {
  statis: string[];
  /** The parameter of each insertion; null stands for the caller's markup. */
  sisipan: (string | null)[];
  konteks: KonteksHtml[];
}

const { html } = buatRuntime();
/** A page may render one component a thousand times, and its body never changes. */
const kerangkaJadi = new WeakMap<DefinisiKomponen, Kerangka>();

/** `teksSlot` is finished markup and goes in as it is. */
export function renderKomponen(
  def: DefinisiKomponen,
  argumen: Readonly<Record<string, unknown>>,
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
  const { statis, sisipan, konteks } = periksaKomponen(def);
  const nilai = sisipan.map((nama) => (nama === null ? html([teksSlot], []) : argumen[nama]));
  return String(html(statis, nilai, konteks));
}

/** Throws for a body that could not be rendered with any arguments. */
export function periksaKomponen(def: DefinisiKomponen): Kerangka {
  let kerangka = kerangkaJadi.get(def);
  if (!kerangka) {
    kerangka = susunKerangka(def);
    kerangkaJadi.set(def, kerangka);
  }
  return kerangka;
}

function susunKerangka(def: DefinisiKomponen): Kerangka {
  const parameter = new Set(def.parameter);
  const statis: string[] = [];
  const sisipan: Kerangka["sisipan"] = [];
  /** Where each static part and each insertion begins, in turns. */
  const letak: number[] = [];
  let salin = 0;
  for (const titik of cariTitikSisip(def.badan)) {
    if (titik.jenis === "slot" && !titik.pertama) continue;
    if (titik.jenis === "param" && !parameter.has(titik.nama)) {
      throw new KesalahanLoader(
        `Komponen "${def.nama}" memakai "{{ ${titik.nama} }}" tetapi "${titik.nama}" bukan parameter yang dideklarasikan`,
        barisDi(def, titik.offset),
      );
    }
    statis.push(def.badan.slice(salin, titik.offset));
    sisipan.push(titik.jenis === "slot" ? null : titik.nama);
    letak.push(salin, titik.offset);
    salin = titik.offset + titik.panjang;
  }
  statis.push(def.badan.slice(salin));
  letak.push(salin);
  return { statis, sisipan, konteks: bacaKonteks(def, statis, sisipan, letak) };
}

function bacaKonteks(
  def: DefinisiKomponen,
  statis: readonly string[],
  sisipan: Kerangka["sisipan"],
  letak: readonly number[],
): KonteksHtml[] {
  const bagian = statis.flatMap((nilai, i) => {
    const teks = { tipe: "teks" as const, nilai };
    const ekspresi = { tipe: "ekspresi" as const, markup: sisipan[i] === null };
    return i < sisipan.length ? [teks, ekspresi] : [teks];
  });
  try {
    return analisisKonteksHtml(bagian);
  } catch (galat) {
    if (!(galat instanceof KesalahanKonteksHtml)) throw galat;
    throw new KesalahanLoader(
      galat.message,
      barisDi(def, letak[galat.indeksBagian] + galat.offset),
    );
  }
}

/** The line in the component's file, from 1. */
function barisDi(def: DefinisiKomponen, offset: number): number {
  return def.barisBadan + def.badan.slice(0, offset).split("\n").length - 1;
}
