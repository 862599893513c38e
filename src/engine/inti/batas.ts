import { KesalahanProgram } from "../kesalahan.ts";
import type { Bertahap } from "../util/bertahap.ts";

/** Any record of the syntax tree that names its kind. */
export interface SimpulAst {
  tipe: string;
  baris?: number;
  kolom?: number;
}

export interface UkuranAst {
  /** Depth of the deepest node, or of `pelanggar` when there is one. The root has depth 1. */
  kedalaman: number;
  /** The first node found below the limit, or null. */
  pelanggar: SimpulAst | null;
}

/** Frames of the parser's recursion. */
export const BATAS_FRAME_PARSER = 1200;
/** Html blocks within html blocks and template literals. */
export const BATAS_HTML_BERSARANG = 64;
/** Template literals within template literals and html blocks. */
export const BATAS_TEMPLATE_BERSARANG = 64;
/** Levels of nodes in a finished syntax tree, which the later stages walk by recursion. */
export const BATAS_KEDALAMAN_AST = 512;

/** A stage of the compiler ran out of stack. */
export class KesalahanBatasSumber extends KesalahanProgram {
  override name = "KesalahanBatasSumber";
}

export function apakahTumpukanHabis(galat: unknown): boolean {
  return galat instanceof Error && galat.name === "RangeError" && /call stack/i.test(galat.message);
}

/** Runs one stage of the compiler; exhaustion of the stack becomes an error that names the stage. */
export function lindungiTumpukan<T>(tahap: string, kerja: () => T): T {
  try {
    return kerja();
  } catch (galat) {
    throw sebutTahap(tahap, galat);
  }
}

/** The same for a stage in steps. */
export function* lindungiLangkah<T>(tahap: string, kerja: Bertahap<T>): Bertahap<T> {
  try {
    return yield* kerja;
  } catch (galat) {
    throw sebutTahap(tahap, galat);
  }
}

function sebutTahap(tahap: string, galat: unknown): unknown {
  if (!apakahTumpukanHabis(galat)) return galat;
  return new KesalahanBatasSumber(
    `Source terlalu bersarang atau terlalu panjang rantainya untuk diproses (tahap ${tahap}). Pecah ekspresi menjadi beberapa langkah (variabel perantara) atau kurangi tingkat bersarang.`,
  );
}

/**
 * Measures how deep a syntax tree nests, without recursion, since the tree may be deeper than the
 * stack allows. Lists and records without a kind add no level. Costs one visit of every record.
 */
export function ukurKedalamanAst(akar: object, batas = BATAS_KEDALAMAN_AST): UkuranAst {
  // Two stacks side by side instead of one of pairs: a pair per record would cost an allocation.
  const nilai: object[] = [akar];
  const tingkat: number[] = [1];
  let terdalam = 0;
  for (let kini = nilai.pop(); kini !== undefined; kini = nilai.pop()) {
    let kedalaman = tingkat.pop() ?? 1;
    if (Array.isArray(kini)) {
      for (let i = kini.length - 1; i >= 0; i--) {
        const unsur: unknown = kini[i];
        if (typeof unsur === "object" && unsur !== null) {
          nilai.push(unsur);
          tingkat.push(kedalaman);
        }
      }
      continue;
    }
    if (apakahSimpul(kini)) {
      if (kedalaman > batas) return { kedalaman, pelanggar: kini };
      if (kedalaman > terdalam) terdalam = kedalaman;
      kedalaman++;
    }
    for (const kunci in kini) {
      const isi: unknown = kini[kunci as keyof typeof kini];
      if (typeof isi === "object" && isi !== null) {
        nilai.push(isi);
        tingkat.push(kedalaman);
      }
    }
  }
  return { kedalaman: terdalam, pelanggar: null };
}

function apakahSimpul(nilai: object): nilai is SimpulAst {
  return "tipe" in nilai && typeof nilai.tipe === "string";
}
