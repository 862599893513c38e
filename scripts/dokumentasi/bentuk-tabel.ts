/** A reference table before a document says what its names mean. */
export interface Tabel {
  /** Headers of the columns before the meaning. */
  kolom: string[];
  baris: Baris[];
}

export interface Baris {
  /** By which a document gives the meaning. */
  nama: string;
  /** Code, one for each column. */
  sel: string[];
  /** Where the engine itself says it. */
  arti?: string;
}

export const KAWUNG_JS = ["Kawung", "JavaScript"];

export function padanan(pasangan: Iterable<readonly [string, string]>): Tabel {
  const baris = Array.from(pasangan, ([nama, js]) => ({ nama, sel: [nama, js] }));
  return { kolom: KAWUNG_JS, baris };
}
