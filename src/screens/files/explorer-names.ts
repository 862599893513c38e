/** How the file list searches names and orders them: "bab2" comes before "bab10". */
import { foldText, holdsWords, searchWords } from "../../workspace/model/text-fold.ts";
import { compareTexts } from "../../workspace/model/text-order.ts";

export { foldText as foldExplorerText } from "../../workspace/model/text-fold.ts";

/** A name cut into runs of digits and what stands between them: made once for many comparisons. */
export interface NameKey {
  name: string;
  parts: readonly string[];
}

/** Each word of the query must occur somewhere; an empty query matches everything. */
export function matchesExplorerQuery(text: string, query: string): boolean {
  return holdsWords(text, searchWords(query));
}

export function compareExplorerNames(a: string, b: string): number {
  return compareNameKeys(nameKey(a), nameKey(b));
}

export function nameKey(name: string): NameKey {
  return { name, parts: foldText(name).match(/[0-9]+|[^0-9]+/g) ?? [] };
}

/** Names that are equal but for case and accents still have an order; only the same name gives 0. */
export function compareNameKeys(a: NameKey, b: NameKey): number {
  const length = Math.min(a.parts.length, b.parts.length);
  for (let i = 0; i < length; i++) {
    const order = compareParts(a.parts[i] ?? "", b.parts[i] ?? "");
    if (order !== 0) return order;
  }
  return a.parts.length - b.parts.length || compareTexts(a.name, b.name);
}

function compareParts(a: string, b: string): number {
  if (a === b) return 0;
  if (!startsWithDigit(a) || !startsWithDigit(b)) return compareTexts(a, b);
  const [left, right] = [Number(a), Number(b)];
  if (left !== right) return left < right ? -1 : 1;
  return a.length - b.length;
}

function startsWithDigit(part: string): boolean {
  const code = part.charCodeAt(0);
  return code >= 48 && code <= 57;
}
