import { foldText } from "../../workspace/model/text-fold.ts";
import { clampOffset, isWordCharacter, lineStartAt } from "../text/text-selection.ts";

/** The fields that the editor uses of a language server's completion item. */
export type CompletionItem = {
  readonly label: string;
  readonly kind?: number;
  readonly detail?: string;
  readonly sortText?: string;
  readonly filterText?: string;
  readonly insertText?: string;
  /** 2 marks a snippet body. */
  readonly insertTextFormat?: number;
  readonly textEdit?: { readonly range?: CompletionRange; readonly newText?: string };
};

/** Lines and characters count from 0, characters in UTF-16 units. */
export type CompletionRange = {
  readonly start: { readonly line: number; readonly character: number };
  readonly end: { readonly line: number; readonly character: number };
};

export type RankedCompletions = {
  /** Best first. */
  readonly items: readonly CompletionItem[];
  /** How many matched, before the list was cut. */
  readonly total: number;
};

/** What a chosen item puts in place of `from` to `to`; `snippet` says that `text` is a snippet body. */
export type CompletionReplacement = {
  readonly from: number;
  readonly to: number;
  readonly text: string;
  readonly snippet: boolean;
};

type Candidate = { readonly item: CompletionItem; readonly tier: number; readonly order: string };

export const COMPLETION_LIMIT = 24;
const MAX_COMPLETION_LABEL = 200;
const MAX_COMPLETION_INSERT = 4000;
const COMPLETION_PREFIX_SCAN = 128;
const SNIPPET_FORMAT = 2;

/** By the protocol's number of the item's kind. */
export const COMPLETION_KIND_LABEL: Readonly<Record<number, string | undefined>> = {
  1: "teks",
  2: "metode",
  3: "fungsi",
  4: "konstruktor",
  5: "bidang",
  6: "variabel",
  7: "kelas",
  8: "antarmuka",
  9: "modul",
  10: "properti",
  11: "satuan",
  12: "nilai",
  13: "enum",
  14: "kata kunci",
  15: "snippet",
  16: "warna",
  17: "berkas",
  18: "rujukan",
  19: "folder",
  20: "anggota enum",
  21: "tetapan",
  22: "struktur",
  23: "kejadian",
  24: "operator",
  25: "parameter tipe",
};

/** To make one takes longer than to sort with it. */
const { compare } = new Intl.Collator();

const IMPORT_WORD = /(?:^|[^\p{L}\p{N}_$])(?:pakai|ekspor)(?![A-Za-z0-9_])/u;
const ENDS_IN_IMPORT_WORD = /(?:^|[^\p{L}\p{N}_$])(?:pakai|ekspor)$/u;
const ENDS_IN_FROM = /(?:^|[^A-Za-z0-9_])dari$/;
const NUMBER_START = /^\p{N}/u;
const WORD_SEPARATOR = /[/:_.-]/;

/** The identifier characters directly before the offset. */
export function completionPrefix(text: string, offset: number): string {
  const end = clampOffset(text, offset);
  let start = end;
  while (start > 0 && end - start < COMPLETION_PREFIX_SCAN) {
    const size = isSurrogatePair(text, start - 2) ? 2 : 1;
    if (!isWordCharacter(text.slice(start - size, start))) break;
    start -= size;
  }
  return text.slice(start, end);
}

/** Whether the caret stands where a completion could be wanted. */
export function shouldRequestCompletion(text: string, caret: number): boolean {
  const offset = clampOffset(text, caret);
  const prefix = completionPrefix(text, offset);
  if (prefix !== "") return !NUMBER_START.test(prefix);
  const head = text.slice(lineStartAt(text, offset), offset);
  switch (text[offset - 1]) {
    case ".":
      return !NUMBER_START.test(completionPrefix(text, offset - 1));
    case "#":
      return text[offset - 2] === ".";
    case '"':
    case "'":
    case "/":
    case ":":
      return endsInModulePath(head);
    case "{":
    case ",":
      return endsInImportedNames(head);
    default:
      return false;
  }
}

/** Drops what doesn't match the query, repeats, or stands there already; puts the best matches first. */
export function rankCompletions(
  items: readonly (CompletionItem | null | undefined)[],
  query: string,
  limit = COMPLETION_LIMIT,
): RankedCompletions {
  const foldedQuery = foldText(query);
  const seen = new Set<string>();
  const candidates: Candidate[] = [];
  for (const item of items) {
    if (!isUsable(item) || isTyped(item, query)) continue;
    const tier = matchTier(item, foldedQuery);
    if (tier === null) continue;
    const key = JSON.stringify([item.label, item.kind ?? "", editText(item) ?? ""]);
    if (seen.has(key)) continue;
    seen.add(key);
    candidates.push({ item, tier, order: item.sortText ?? item.label });
  }
  candidates.sort(
    (one, other) =>
      one.tier - other.tier ||
      compare(one.order, other.order) ||
      one.item.label.length - other.item.label.length ||
      compare(one.item.label, other.item.label),
  );
  return {
    items: candidates.slice(0, Math.max(0, limit)).map(({ item }) => item),
    total: candidates.length,
  };
}

/** `line` and `column` are the caret's, from 1. A range of the item that reaches past it is ignored. */
export function completionEdit(
  item: CompletionItem,
  text: string,
  caret: number,
  line: number,
  column: number,
): CompletionReplacement {
  const at = clampOffset(text, caret);
  const from = at - completionPrefix(text, at).length;
  const to = at + restOfWord(item.label, text, from, at);
  const replacement = {
    from,
    to,
    text: editText(item) ?? item.label,
    snippet: item.insertTextFormat === SNIPPET_FORMAT,
  };
  const range = item.textEdit?.range;
  if (!range || !isBeforeCaret(range, line - 1, column - 1)) return replacement;
  const lineStart = lineStartAt(text, at);
  const end = lineStart + range.end.character;
  if (end > at) return replacement;
  return { ...replacement, from: lineStart + range.start.character, to: end === at ? to : end };
}

/**
 * How much of what stands behind the caret is the end of the word that the item writes: whoever mends "totl" in its
 * middle wants one "total". Any other word there stays, also when an item of several words ends in the same one.
 */
function restOfWord(label: string, text: string, from: number, caret: number): number {
  if (from === caret) return 0;
  let end = caret;
  while (end < text.length && isWordCharacter(text[end])) end++;
  const rest = text.slice(caret, end);
  const isEnd = !label.includes(" ") && label.endsWith(rest);
  const isSameWord = isEnd || label.startsWith(text.slice(from, end));
  return isSameWord ? rest.length : 0;
}

/** Inside the quotes of: pakai … dari "…". */
function endsInModulePath(head: string): boolean {
  const quote = Math.max(head.lastIndexOf('"'), head.lastIndexOf("'"));
  if (quote < 0) return false;
  const clause = head.slice(0, quote).trimEnd();
  return (
    clause.length < quote &&
    ENDS_IN_FROM.test(clause.slice(-"_dari".length)) &&
    IMPORT_WORD.test(clause.slice(0, -"dari".length))
  );
}

/** Inside the braces of: pakai { … }. */
function endsInImportedNames(head: string): boolean {
  const brace = head.lastIndexOf("{");
  if (brace < 0 || head.includes("}", brace)) return false;
  return ENDS_IN_IMPORT_WORD.test(head.slice(0, brace).trimEnd());
}

function isUsable(item: CompletionItem | null | undefined): item is CompletionItem {
  if (!item || typeof item.label !== "string") return false;
  if (item.label.trim() === "" || item.label.length > MAX_COMPLETION_LABEL) return false;
  return (editText(item)?.length ?? 0) <= MAX_COMPLETION_INSERT;
}

/** To choose it would change nothing, while it took the place of the keys that come after a word. */
function isTyped(item: CompletionItem, query: string): boolean {
  return item.insertTextFormat !== SNIPPET_FORMAT && (editText(item) ?? item.label) === query;
}

function editText(item: CompletionItem): string | undefined {
  return item.textEdit?.newText ?? item.insertText;
}

/** From 0, equal, to 3, contained somewhere; `null` when the item does not match. */
function matchTier(item: CompletionItem, foldedQuery: string): number | null {
  if (foldedQuery === "") return 1;
  let best: number | null = null;
  for (const text of [item.filterText, item.label]) {
    if (!text) continue;
    const tier = textTier(foldText(text), foldedQuery);
    if (tier === 0) return 0;
    if (tier !== null && (best === null || tier < best)) best = tier;
  }
  return best;
}

function textTier(text: string, query: string): number | null {
  if (text === query) return 0;
  if (text.startsWith(query)) return 1;
  if (!text.includes(query)) return null;
  return text.split(WORD_SEPARATOR).some((word) => word.startsWith(query)) ? 2 : 3;
}

function isBeforeCaret({ start, end }: CompletionRange, line: number, character: number): boolean {
  return (
    [start.line, start.character, end.line, end.character].every(Number.isInteger) &&
    start.line === line &&
    end.line === line &&
    0 <= start.character &&
    start.character <= end.character &&
    end.character <= character
  );
}

function isSurrogatePair(text: string, at: number): boolean {
  return at >= 0 && (text.codePointAt(at) ?? 0) > 0xffff;
}
