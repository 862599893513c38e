/** What is searched: literal text or a regular expression, and how letters and words count. */
import { reasonOf } from "../platform/failure.ts";
import { dangerousPatternError } from "./pattern-guard.ts";

export interface SearchOptions {
  query: string;
  caseSensitive?: boolean;
  wholeWord?: boolean;
  regex?: boolean;
  /** For replacements only: they take over the case of what they replace. */
  preserveCase?: boolean;
}

export type CompiledSearch =
  { ok: true; regex: RegExp; options: Required<SearchOptions> } | { ok: false; error: string };

export const MAX_QUERY_LENGTH = 1000;

/**
 * An anchor stands at the end of a whole line, never between the two characters of a CR LF. The first line begins
 * behind the byte-order mark.
 */
const LINE_START = "(?:(?<![^\\n])|(?<=^\\ufeff))";
const LINE_END = "(?=\\r\\n|(?<!\\r)\\n|(?![^]))";
/** An escaped character or a class is taken whole: a "^" or "$" in it is no anchor. */
const ANCHOR_OR_OTHER = /\\.|\[(?:\\.|[^\]\\])*\]|[\^$]/gsu;

export function compileSearch(given: SearchOptions): CompiledSearch {
  const options = {
    query: given.query,
    caseSensitive: given.caseSensitive === true,
    wholeWord: given.wholeWord === true,
    regex: given.regex === true,
    preserveCase: given.preserveCase === true,
  };
  const { query } = options;
  if (query === "") return fail("Kata pencarian tidak boleh kosong. Ketik teks yang ingin dicari.");
  if (query.length > MAX_QUERY_LENGTH) {
    return fail(
      `Kata pencarian terlalu panjang (${query.length} karakter, maksimal ${MAX_QUERY_LENGTH}). Persingkat pencarian.`,
    );
  }
  const flags = options.caseSensitive ? "gu" : "giu";
  if (options.regex) {
    // Alone first: whatever is put around it could make a broken pattern valid.
    const error = syntaxError(query, flags) ?? dangerousPatternError(query);
    if (error !== null) return fail(error);
  }
  const source = options.regex ? anchorAtLines(query) : escapeRegExpLiteral(query);
  const bounded = options.wholeWord
    ? `(?<![\\p{L}\\p{N}_])(?:${source})(?![\\p{L}\\p{N}_])`
    : source;
  return { ok: true, regex: new RegExp(bounded, flags), options };
}

/** ASCII text that stands in every file with a match, letter case aside; undefined when that cannot be told. */
export function certainPart({ query, regex }: SearchOptions): string | undefined {
  if (regex) return undefined;
  const parts = query.split(/[^\x20-\x7e]+/);
  return (
    parts.reduce((longest, part) => (part.length > longest.length ? part : longest)) || undefined
  );
}

export function escapeRegExpLiteral(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
}

/** For searches that begin only when their query is known to be sound. */
export function compileOrThrow(given: SearchOptions): CompiledSearch & { ok: true } {
  const compiled = compileSearch(given);
  if (!compiled.ok) throw new Error(compiled.error);
  return compiled;
}

function fail(error: string): CompiledSearch {
  return { ok: false, error };
}

function syntaxError(pattern: string, flags: string): string | null {
  try {
    new RegExp(pattern, flags);
    return null;
  } catch (error) {
    return `Pola regex tidak valid: ${reasonOf(error)}. Periksa tanda kurung, kurung siku, dan escape (\\\\) pada pola.`;
  }
}

function anchorAtLines(pattern: string): string {
  return pattern.replace(ANCHOR_OR_OTHER, (part) =>
    part === "^" ? LINE_START : part === "$" ? LINE_END : part,
  );
}
