/** The words that Kawung writes in place of JavaScript's symbol operators. Loose equality has none. */
export const OPERATOR_KATA: ReadonlyMap<string, string> = new Map([
  ["dan", "&&"],
  ["atau", "||"],
  ["sama_dengan", "==="],
  ["beda_dengan", "!=="],
  ["instans_dari", "instanceof"],
  ["bit_dan", "&"],
  ["bit_atau", "|"],
  ["bit_xor", "^"],
  ["bit_bukan", "~"],
  ["geser_kiri", "<<"],
  ["geser_kanan", ">>"],
  ["geser_kanan_tanpa_tanda", ">>>"],
  ["bila_kosong", "??"],
]);

/** Precedence by the JavaScript text of a binary operator; a higher level binds tighter. */
export const PRESEDENSI_BINER: ReadonlyMap<string, number> = new Map([
  ["??", 1],
  ["||", 2],
  ["&&", 3],
  ["|", 4],
  ["^", 5],
  ["&", 6],
  ["===", 7],
  ["!==", 7],
  ["<", 8],
  [">", 8],
  ["<=", 8],
  [">=", 8],
  ["instanceof", 8],
  ["in", 8],
  ["<<", 9],
  [">>", 9],
  [">>>", 9],
  ["+", 10],
  ["-", 10],
  ["*", 11],
  ["/", 11],
  ["%", 11],
  ["**", 12],
]);

export const PRESEDENSI_UNARY = 13;

/** Also the level of a yield expression. */
export const PRESEDENSI_KONDISIONAL = 0;

// The compiler reads the tables. These are for tests, and for programs that load the engine's modules.

export function apakahOperatorKata(kata: string): boolean {
  return OPERATOR_KATA.has(kata);
}

export function terjemahkanOperatorKata(kata: string): string {
  const js = OPERATOR_KATA.get(kata);
  if (js === undefined) throw new Error(`"${kata}" bukan operator kata Kawung yang dikenal.`);
  return js;
}
