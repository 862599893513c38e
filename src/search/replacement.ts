/** The text that takes a match's place. */
import { compileOrThrow, type SearchOptions } from "./search-query.ts";
import { type RawMatch, toRawMatch } from "./search-text.ts";

export interface ReplaceOneResult {
  /** The whole new text. */
  text: string;
  /** Where the inserted text stands in it. */
  start: number;
  end: number;
  insertedText: string;
}

export const STALE_MATCH_MESSAGE =
  "Hasil pencarian sudah tidak sesuai dengan isi berkas (berkas berubah sejak pencarian). Cari ulang sebelum mengganti.";

/** Throws when the match is no longer what stands in the text. */
export function replaceOne(
  text: string,
  match: { start: number; end: number; text?: string },
  replacement: string,
  given: SearchOptions,
): ReplaceOneResult {
  const { regex, options } = compileOrThrow(given);
  const { start, end } = match;
  const isInside =
    Number.isInteger(start) &&
    Number.isInteger(end) &&
    0 <= start &&
    start <= end &&
    end <= text.length;
  if (!isInside || (match.text !== undefined && text.slice(start, end) !== match.text)) {
    throw new Error(STALE_MATCH_MESSAGE);
  }
  // Found anew where it stands: the text around it decides about whole words, and its groups are needed.
  const here = new RegExp(regex.source, regex.flags.replace("g", "y"));
  here.lastIndex = start;
  const found = here.exec(text);
  if (!found || found[0].length !== end - start) throw new Error(STALE_MATCH_MESSAGE);
  const insertedText = replacementFor(toRawMatch(found), text, replacement, options);
  return {
    text: text.slice(0, start) + insertedText + text.slice(end),
    start,
    end: start + insertedText.length,
    insertedText,
  };
}

export function replacementFor(
  match: RawMatch,
  text: string,
  replacement: string,
  { regex, preserveCase }: Pick<SearchOptions, "regex" | "preserveCase">,
): string {
  const inserted = regex ? expandReplacement(replacement, match, text) : replacement;
  return preserveCase ? applyPreserveCase(match.text, inserted) : inserted;
}

/** Puts groups and surroundings of the match in place of their "$" references. */
function expandReplacement(replacement: string, match: RawMatch, text: string): string {
  let expanded = "";
  let copied = 0;
  for (;;) {
    const at = replacement.indexOf("$", copied);
    if (at < 0) return expanded + replacement.slice(copied);
    const reference = readReference(replacement, at + 1, match, text);
    expanded += replacement.slice(copied, at) + (reference?.value ?? "$");
    copied = reference?.end ?? at + 1;
  }
}

/** What follows a "$"; null when that is an ordinary dollar sign. */
function readReference(
  replacement: string,
  at: number,
  { text: matched, start, end, groups, namedGroups }: RawMatch,
  text: string,
): { value: string; end: number } | null {
  switch (replacement[at]) {
    case "$":
      return { value: "$", end: at + 1 };
    case "&":
      return { value: matched, end: at + 1 };
    case "`":
      return { value: text.slice(0, start), end: at + 1 };
    case "'":
      return { value: text.slice(end), end: at + 1 };
    case "<": {
      const close = replacement.indexOf(">", at);
      const name = replacement.slice(at + 1, close);
      if (close < 0 || !namedGroups || !Object.hasOwn(namedGroups, name)) return null;
      return { value: namedGroups[name] ?? "", end: close + 1 };
    }
  }
  // "$12" is the twelfth group, or the first and a "2".
  const [digits = ""] = /^[1-9]\d?/.exec(replacement.slice(at, at + 2)) ?? [];
  for (let length = digits.length; length > 0; length--) {
    const number = Number(digits.slice(0, length));
    if (number <= groups.length) return { value: groups[number - 1] ?? "", end: at + length };
  }
  return null;
}

/** "FOO" makes "bar" to "BAR", "Foo" makes it to "Bar"; from "fooBar" nothing is to be learned. */
export function applyPreserveCase(matched: string, replacement: string): string {
  const cases = [...matched].filter(isCased);
  if (cases.length === 0) return replacement;
  if (cases.every(isUpper)) return replacement.toUpperCase();
  if (!cases.some(isUpper)) return replacement.toLowerCase();
  const words = matched.split(/\P{L}+/u).map((word) => [...word].filter(isCased));
  const isTitle = words.every(
    ([first, ...rest]) => !first || (isUpper(first) && !rest.some(isUpper)),
  );
  if (!isTitle) return replacement;
  const characters = [...replacement];
  const first = characters.findIndex(isCased);
  return characters.map((c, i) => (i === first ? c.toUpperCase() : c)).join("");
}

function isCased(character: string): boolean {
  return character.toUpperCase() !== character.toLowerCase();
}

function isUpper(character: string): boolean {
  return character === character.toUpperCase();
}
