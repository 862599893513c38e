/**
 * What comes back from the formatter, and where a caret belongs in a text that was replaced under it.
 * Offsets count UTF-16 units.
 */

import { diffRange } from "./changed-range.ts";
import { baseName } from "./path-name.ts";

export interface TextSelection {
  readonly start: number;
  readonly end: number;
}

export type FormatCheck =
  { ok: true; text: string; changed: boolean } | { ok: false; message: string };

type Bias = "forward" | "backward";

const MAX_FORMATTED_CHARS = 8 * 1024 * 1024;

export function isFormattablePath(path: string): boolean {
  return /\.indo$/i.test(path) || baseName(path).toLowerCase() === "rute.kwg";
}

/** An installed engine may answer with anything; a text that vanishes is no result. */
export function normalizeFormatResult(result: unknown, before: string): FormatCheck {
  const text: unknown = Object(result).teks;
  if (typeof text !== "string") {
    return {
      ok: false,
      message: "Pemformat engine mengembalikan hasil tidak valid; berkas tidak diubah.",
    };
  }
  if (text.length > MAX_FORMATTED_CHARS) {
    return { ok: false, message: "Hasil pemformat terlalu besar; berkas tidak diubah." };
  }
  if (before.trim() !== "" && text.trim() === "") {
    return {
      ok: false,
      message: "Pemformat mengembalikan teks kosong untuk berkas berisi; berkas tidak diubah.",
    };
  }
  return { ok: true, text, changed: text !== before };
}

/** The end of a selection stays at the word that it covers, its start at the next one. */
export function mapSelectionThroughEdit(
  before: string,
  after: string,
  { start, end }: TextSelection,
): TextSelection {
  const a = mapOffsetThroughEdit(before, after, start);
  const b = start === end ? a : mapOffsetThroughEdit(before, after, end, "backward");
  return { start: Math.min(a, b), end: Math.max(a, b) };
}

export function mapOffsetThroughEdit(
  before: string,
  after: string,
  offset: number,
  bias: Bias = "forward",
): number {
  const from = Math.min(Math.max(0, offset), before.length);
  if (before === after) return from;
  return withoutBlanks(before) === withoutBlanks(after)
    ? mapAmongBlanks(before, after, from, bias)
    : mapAroundChange(before, after, from);
}

/** Outside the change a caret keeps its distance to the nearer end of the text, inside its share. */
function mapAroundChange(before: string, after: string, offset: number): number {
  const { a, b, ins } = diffRange(before, after);
  if (offset <= a) return offset;
  if (offset >= b) return after.length - (before.length - offset);
  return a + Math.round(((offset - a) / (b - a)) * ins);
}

/** Only blanks differ, as a formatter leaves it: the caret stays between the same two characters. */
function mapAmongBlanks(before: string, after: string, offset: number, bias: Bias): number {
  const left = before.slice(0, offset);
  const solidBefore = withoutBlanks(left).length;
  const blanksBefore = left.length - left.trimEnd().length;
  const [gapStart, gapEnd] = gapAfter(after, solidBefore);
  const isBeforeSolid = offset < before.length && !isBlank(before, offset);
  if (!isBeforeSolid) return gapStart + Math.min(blanksBefore, gapEnd - gapStart);
  return bias === "backward" && offset > 0 && blanksBefore === 0 ? gapStart : gapEnd;
}

/** The blanks between the n-th character that is none and the next. */
function gapAfter(text: string, n: number): [number, number] {
  let start = 0;
  for (let solid = 0; solid < n; start++) if (!isBlank(text, start)) solid++;
  let end = start;
  while (end < text.length && isBlank(text, end)) end++;
  return [start, end];
}

function isBlank(text: string, at: number): boolean {
  return text.charAt(at).trim() === "";
}

function withoutBlanks(text: string): string {
  return text.replace(/\s+/g, "");
}
