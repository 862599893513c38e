/** JavaScript's reserved words: generated code could not declare them, so a Kawung name may not be one. */
export const KATA_CADANGAN_JS: ReadonlySet<string> = new Set([
  "break",
  "case",
  "catch",
  "class",
  "const",
  "continue",
  "debugger",
  "default",
  "delete",
  "do",
  "else",
  "enum",
  "export",
  "extends",
  "false",
  "finally",
  "for",
  "function",
  "if",
  "import",
  "in",
  "instanceof",
  "new",
  "null",
  "return",
  "super",
  "switch",
  "this",
  "throw",
  "true",
  "try",
  "typeof",
  "var",
  "void",
  "while",
  "with",
  "yield",
  "await",
  "let",
  "static",
  "implements",
  "interface",
  "package",
  "private",
  "protected",
  "public",
]);

/** What to suggest to someone who wrote the JavaScript word. The row of "var" is a phrase. */
export const PADANAN_KAWUNG: ReadonlyMap<string, string> = new Map([
  ["new", "baru"],
  ["typeof", "jenis_dari"],
  ["await", "tunggu"],
  ["instanceof", "instans_dari"],
  ["null", "kosong"],
  ["true", "benar"],
  ["false", "salah"],
  ["if", "jika"],
  ["else", "melainkan"],
  ["for", "untuk"],
  ["while", "selama"],
  ["do", "lakukan"],
  ["switch", "pilih"],
  ["case", "kasus"],
  ["default", "bawaan"],
  ["break", "berhenti"],
  ["continue", "lanjut"],
  ["throw", "lempar"],
  ["try", "coba"],
  ["catch", "tangkap"],
  ["finally", "akhirnya"],
  ["return", "kembalikan"],
  ["function", "fungsi"],
  ["const", "tetap"],
  ["let", "ubah"],
  ["var", "tetap atau ubah"],
]);

/** Reserved words that may still stand as a bare expression where a name is read. */
export const BOLEH_SEBAGAI_EKSPRESI_POLOS: ReadonlySet<string> = new Set([
  "null",
  "true",
  "false",
  "this",
]);

/** Names that strict mode refuses as declared names and as targets of an assignment. */
export const NAMA_TERBATAS_STRICT: ReadonlySet<string> = new Set(["eval", "arguments"]);

export function apakahKataCadanganJs(kata: string): boolean {
  return KATA_CADANGAN_JS.has(kata);
}

export function apakahNamaTerbatasStrict(kata: string): boolean {
  return NAMA_TERBATAS_STRICT.has(kata);
}

export function padananKawung(kataJs: string): string | null {
  return PADANAN_KAWUNG.get(kataJs) ?? null;
}
