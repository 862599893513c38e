/**
 * The components of a page as its program calls them. A program can read no file, so it gets their
 * texts together with its own.
 */
import { KesalahanProgram, pesanGalat, type Suntingan } from "../kesalahan.ts";
import { KesalahanLoader, renderKomponen } from "./loader.ts";
import { type DefinisiKomponen, KesalahanKomponen, parseKomponen } from "./parser.ts";

/** `berkas` is the component's file when the line is one of its lines. */
export class KesalahanPemanggilKomponen extends KesalahanProgram {
  override readonly name = "KesalahanPemanggilKomponen";
  constructor(
    pesan: string,
    baris?: number,
    berkas?: string,
    kolom?: number,
    perbaikan?: readonly Suntingan[],
  ) {
    super(pesan, { berkas, baris, kolom, perbaikan });
  }
}

/** An imported component: its file's text, or why there is none. */
export type KomponenTerbaca = {
  nama: string;
  /** From the project root. */
  path: string;
} & ({ isi: string } | KomponenTakTerbaca);

interface KomponenTakTerbaca {
  galat: string;
  /** The component's file, when that is at fault and not the page that names it. */
  berkas?: string;
}

/** Takes the arguments and the slot's markup; gives the markup of the component. */
export type PerenderKomponen = (
  argumen: Readonly<Record<string, unknown>>,
  teksSlot: string,
) => string;

/** A server renders the same components for every visitor. */
const definisi = new WeakMap<KomponenTerbaca, DefinisiKomponen>();

export function galatBaca({ galat, berkas }: KomponenTakTerbaca): KesalahanPemanggilKomponen {
  return new KesalahanPemanggilKomponen(galat, undefined, berkas);
}

/** What is wrong with a component does no harm until it is used. */
export function buatPerender(komponen: KomponenTerbaca): PerenderKomponen {
  return (argumen, teksSlot) => {
    if ("galat" in komponen) throw galatBaca(komponen);
    const { nama, path, isi } = komponen;
    try {
      const def = definisi.get(komponen) ?? parseKomponen(isi);
      definisi.set(komponen, def);
      return renderKomponen(def, argumen, teksSlot);
    } catch (galat) {
      const awal = `Gagal merender komponen "${nama}"`;
      throw (galat instanceof KesalahanKomponen || galat instanceof KesalahanLoader) &&
        galat.baris !== undefined
        ? new KesalahanPemanggilKomponen(`${awal}: ${galat.teks}`, galat.baris, path)
        : new KesalahanPemanggilKomponen(`${awal}: ${pesanGalat(galat)}`);
    }
  };
}
