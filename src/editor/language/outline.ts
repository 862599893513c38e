/** The names that a file declares and its foldable parts. Lines and columns count from 1. */
import { holdsWords, searchWords } from "../../workspace/model/text-fold.ts";
import { countOf, fieldOf, listOf, positionOf, textOf } from "./protocol-values.ts";

export interface OutlineSymbol {
  readonly name: string;
  readonly detail: string;
  /** The protocol's number, or 0 for one that it doesn't know. */
  readonly kind: number;
  readonly line: number;
  readonly column: number;
  readonly endColumn: number;
  /** Where all that belongs to the symbol ends. */
  readonly endLine: number;
  readonly depth: number;
}

export interface Outline {
  /** A symbol stands before those inside it. */
  readonly symbols: readonly OutlineSymbol[];
  readonly truncated: boolean;
}

export interface Fold {
  readonly startLine: number;
  readonly endLine: number;
}

export interface FoldList {
  readonly folds: readonly Fold[];
  readonly truncated: boolean;
}

export const MAX_DEPTH = 8;
export const MAX_SYMBOLS = 500;
const MAX_FOLDS = 500;
/** Of a name or detail, in UTF-16 units. */
const MAX_NAME = 200;

/** By the protocol's number. */
const KIND_LABELS: readonly (string | undefined)[] = [
  undefined,
  "berkas",
  "modul",
  "namespace",
  "paket",
  "kelas",
  "metode",
  "properti",
  "bidang",
  "konstruktor",
  "enum",
  "antarmuka",
  "fungsi",
  "variabel",
  "tetapan",
  "teks",
  "angka",
  "boolean",
  "array",
  "objek",
  "kunci",
  "null",
  "anggota enum",
  "struct",
  "peristiwa",
  "operator",
  "tipe",
];

export function symbolKindLabel(kind: number): string {
  return KIND_LABELS[kind] ?? "simbol";
}

export function outlineFrom(result: unknown): Outline {
  const symbols: OutlineSymbol[] = [];
  let truncated = false;
  const walk = (level: unknown, depth: number) => {
    const entries = listOf(level);
    if (depth > MAX_DEPTH) {
      truncated ||= entries.length > 0;
      return;
    }
    for (const entry of entries) {
      const name = textOf(fieldOf(entry, "name"));
      if (name === null || name.trim() === "") continue;
      if (symbols.length === MAX_SYMBOLS) {
        truncated = true;
        return;
      }
      symbols.push(symbolFrom(entry, name.slice(0, MAX_NAME), depth));
      walk(fieldOf(entry, "children"), depth + 1);
    }
  };
  walk(result, 0);
  return { symbols, truncated };
}

export function filterSymbols(
  symbols: readonly OutlineSymbol[],
  query: string,
): readonly OutlineSymbol[] {
  const words = searchWords(query);
  return symbols.filter(({ name, detail, kind }) =>
    holdsWords(`${name} ${detail} ${symbolKindLabel(kind)}`, words),
  );
}

/** The innermost symbol around the line, or -1. Of equally deep ones the last to start counts. */
export function currentSymbolIndex(symbols: readonly OutlineSymbol[], line: number): number {
  let best = -1;
  for (const [i, symbol] of symbols.entries()) {
    if (symbol.line > line || symbol.endLine < line) continue;
    const { depth, line: start } = symbols[best] ?? { depth: -1, line: 0 };
    if (symbol.depth > depth || (symbol.depth === depth && symbol.line >= start)) best = i;
  }
  return best;
}

export function foldingFrom(result: unknown): FoldList {
  const found = new Map<string, Fold>();
  let truncated = false;
  for (const range of listOf(result)) {
    const start = countOf(fieldOf(range, "startLine"));
    const end = countOf(fieldOf(range, "endLine"));
    if (start === null || end === null || end <= start) continue;
    const key = `${start} ${end}`;
    if (found.has(key)) continue;
    if (found.size === MAX_FOLDS) {
      truncated = true;
      break;
    }
    found.set(key, { startLine: start + 1, endLine: end + 1 });
  }
  const folds = [...found.values()].sort(
    (a, b) => a.startLine - b.startLine || a.endLine - b.endLine,
  );
  return { folds, truncated };
}

function symbolFrom(entry: unknown, name: string, depth: number): OutlineSymbol {
  const selected = fieldOf(entry, "selectionRange");
  const whole = fieldOf(entry, "range") ?? fieldOf(fieldOf(entry, "location"), "range");
  const [startLine, startCharacter] = positionOf(selected ?? whole, "start");
  const line = (startLine ?? 0) + 1;
  const column = (startCharacter ?? 0) + 1;
  const [selectedEndLine, selectedEnd] = positionOf(selected, "end");
  const hasEnd = selectedEndLine === line - 1 && selectedEnd !== null && selectedEnd >= column;
  const [endLine] = positionOf(whole, "end");
  const kind = countOf(fieldOf(entry, "kind")) ?? 0;
  return {
    name,
    detail: (textOf(fieldOf(entry, "detail")) ?? "").slice(0, MAX_NAME),
    kind: kind < KIND_LABELS.length ? kind : 0,
    line,
    column,
    endColumn: hasEnd ? selectedEnd + 1 : column + name.length,
    endLine: Math.max(line, (endLine ?? 0) + 1),
    depth,
  };
}
