/** The keywords of Kawung, in the order in which completion lists show them, with their JavaScript text. */
export const KATA_KUNCI: ReadonlyMap<string, string> = new Map([
  ["tetap", "const"],
  ["ubah", "let"],
  ["fungsi", "function"],
  ["jika", "if"],
  ["atau_jika", "else if"],
  ["melainkan", "else"],
  ["kembalikan", "return"],
  ["untuk", "for"],
  ["selama", "while"],
  ["berhenti", "break"],
  ["lanjut", "continue"],
  ["lempar", "throw"],
  ["coba", "try"],
  ["tangkap", "catch"],
  ["akhirnya", "finally"],
  ["awakutu", "debugger"],
  ["jenis_dari", "typeof"],
  ["baru", "new"],
  ["asinkron", "async"],
  ["tunggu", "await"],
]);

export const KATA_KUNCI_LITERAL: ReadonlyMap<string, string> = new Map([
  ["benar", "true"],
  ["salah", "false"],
]);

/** "void 0" rather than "undefined", which a program could shadow. */
export const KATA_KUNCI_KOSONG: ReadonlyMap<string, string> = new Map([
  ["kosong", "null"],
  ["tak_terdefinisi", "void 0"],
]);

export function apakahKataKunci(kata: string): boolean {
  return KATA_KUNCI.has(kata);
}

export function apakahKataKunciLiteral(kata: string): boolean {
  return KATA_KUNCI_LITERAL.has(kata);
}

export function apakahKataKunciKosong(kata: string): boolean {
  return KATA_KUNCI_KOSONG.has(kata);
}

// The compiler reads the tables. These are for tests, and for programs that load the engine's modules.

export function terjemahkanKataKunci(kata: string): string {
  const js = KATA_KUNCI.get(kata);
  if (js === undefined) throw new Error(`"${kata}" bukan kata kunci Kawung yang dikenal.`);
  return js;
}

export function terjemahkanKataKunciLiteral(kata: string): string {
  const js = KATA_KUNCI_LITERAL.get(kata);
  if (js === undefined) throw new Error(`"${kata}" bukan literal boolean Kawung yang dikenal.`);
  return js;
}

export function terjemahkanKataKunciKosong(kata: string): string {
  const js = KATA_KUNCI_KOSONG.get(kata);
  if (js === undefined) {
    throw new Error(`"${kata}" bukan literal nilai-kosong Kawung yang dikenal.`);
  }
  return js;
}
