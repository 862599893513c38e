/**
 * Plans the replacement of all matches, with a preview. Nothing is written here: a plan holds each
 * file's old and new text, so that whoever writes can see whether a file has changed since.
 */
import { MAX_WORKSPACE_FILE_BYTES } from "../platform/file-limits.ts";
import { formatBytes } from "../platform/numbers.ts";
import { replacementFor } from "./replacement.ts";
import {
  assertUniquePaths,
  classifyFile,
  type FileRecord,
  resolveFilter,
  type SearchFilter,
  type SkippedFile,
} from "./search-filter.ts";
import { compileOrThrow, type SearchOptions } from "./search-query.ts";
import {
  beforeReturn,
  endOfLine,
  excerptStart,
  type RawMatch,
  scanMatches,
} from "./search-text.ts";

export interface TextChange {
  path: string;
  before: string;
  after: string;
  /** Replaced matches. */
  count: number;
}

/** Neighbouring changed lines; several are joined by line breaks. */
export interface DiffBlock {
  /** Of the first line, counted from 1. */
  line: number;
  before: string;
  after: string;
}

export interface PlannedFile extends TextChange {
  diffPreview: DiffBlock[];
  /** The preview leaves blocks out. */
  diffTruncated: boolean;
  /** Blocks in the whole file. */
  totalDiffLines: number;
}

export interface ReplacePlan {
  perFile: PlannedFile[];
  totalCount: number;
  changedFileCount: number;
  skipped: SkippedFile[];
  options: Required<SearchOptions>;
  replacement: string;
}

export type CheckedPlan =
  { ok: true; changes: TextChange[] } | { ok: false; path: string; error: string };

/** The whole lines of a block, and the first and last of the matches on them. */
interface Span {
  start: number;
  /** Where the last line's break stands. */
  end: number;
  firstMatch: number;
  lastMatch: number;
}

const DIFF_TEXT_MAX_LENGTH = 240;

export function planReplaceAll(
  files: readonly FileRecord[],
  given: SearchOptions,
  replacement: string,
  filter?: SearchFilter,
): ReplacePlan {
  const { regex, options } = compileOrThrow(given);
  assertUniquePaths(files, "planReplaceAll");
  const resolved = resolveFilter(filter);
  const perFile: PlannedFile[] = [];
  const skipped: SkippedFile[] = [];
  for (const file of files) {
    const skip = classifyFile(file, resolved);
    if (skip) {
      skipped.push(skip);
      continue;
    }
    const matches = scanMatches(file.text, regex);
    if (matches.length === 0) continue;
    const inserted = insertedTexts(file, matches, replacement, options);
    perFile.push(planFile(file, matches, inserted, resolved.maxDiffLinesPerFile));
  }
  return {
    perFile,
    totalCount: perFile.reduce((sum, { count }) => sum + count, 0),
    changedFileCount: perFile.length,
    skipped,
    options,
    replacement,
  };
}

/** One plan of two that were made with the same options, for different files. */
export function joinPlans(first: ReplacePlan, second: ReplacePlan): ReplacePlan {
  return {
    ...first,
    perFile: [...first.perFile, ...second.perFile],
    totalCount: first.totalCount + second.totalCount,
    changedFileCount: first.changedFileCount + second.changedFileCount,
    skipped: [...first.skipped, ...second.skipped],
  };
}

/** The plan's changes, or why they no longer fit what the files hold now. */
export function applyPlan(plan: ReplacePlan, current: readonly FileRecord[]): CheckedPlan {
  const texts = new Map<string, string>();
  for (const { path, text } of current) {
    if (texts.has(path)) {
      const error = `Penerapan dibatalkan: path "${path}" duplikat pada isi berkas saat ini. Tidak ada berkas yang diubah.`;
      return { ok: false, path, error };
    }
    texts.set(path, text);
  }
  for (const { path, before } of plan.perFile) {
    const text = texts.get(path);
    if (text === before) continue;
    const error =
      text === undefined
        ? `Penerapan dibatalkan: berkas "${path}" tidak ditemukan lagi. Tidak ada berkas yang diubah.`
        : `Penerapan dibatalkan: berkas "${path}" sudah berubah sejak pratinjau dibuat. Tidak ada berkas yang diubah; buat pratinjau ulang.`;
    return { ok: false, path, error };
  }
  const changes = plan.perFile.map(({ path, before, after, count }) => ({
    path,
    before,
    after,
    count,
  }));
  return { ok: true, changes };
}

/** The plan that takes this one back. */
export function invertReplacePlan(plan: ReplacePlan): ReplacePlan {
  const swap = <T extends { before: string; after: string }>(item: T): T => ({
    ...item,
    before: item.after,
    after: item.before,
  });
  const perFile = plan.perFile.map((file) => ({
    ...swap(file),
    diffPreview: file.diffPreview.map(swap),
  }));
  return { ...plan, perFile };
}

function insertedTexts(
  { path, text }: FileRecord,
  matches: readonly RawMatch[],
  replacement: string,
  options: SearchOptions,
): string[] {
  let length = text.length;
  return matches.map((match) => {
    const inserted = replacementFor(match, text, replacement, options);
    length += inserted.length - match.text.length;
    // "$'" alone can make a file grow without end.
    if (length <= MAX_WORKSPACE_FILE_BYTES) return inserted;
    throw new Error(
      `Penggantian membuat "${path}" melewati batas ${formatBytes(MAX_WORKSPACE_FILE_BYTES)} per berkas. Persingkat teks pengganti.`,
    );
  });
}

function planFile(
  { path, text }: FileRecord,
  matches: readonly RawMatch[],
  inserted: readonly string[],
  maxBlocks: number,
): PlannedFile {
  const parts: string[] = [];
  let end = 0;
  matches.forEach((match, i) => {
    parts.push(text.slice(end, match.start), inserted[i] ?? "");
    end = match.end;
  });
  parts.push(text.slice(end));
  const after = parts.join("");
  const spans = findSpans(text, matches);
  const diffPreview = previewSpans(text, after, spans.slice(0, maxBlocks), matches, inserted);
  return {
    path,
    count: matches.length,
    before: text,
    after,
    diffPreview,
    diffTruncated: spans.length > diffPreview.length,
    totalDiffLines: spans.length,
  };
}

function findSpans(text: string, matches: readonly RawMatch[]): Span[] {
  const spans: Span[] = [];
  matches.forEach(({ start, end }, i) => {
    const last = spans.at(-1);
    if (last && start <= last.end) {
      if (end > last.end) last.end = endOfLine(text, end);
      last.lastMatch = i;
      return;
    }
    const lineStart = start === 0 ? 0 : text.lastIndexOf("\n", start - 1) + 1;
    spans.push({ start: lineStart, end: endOfLine(text, end), firstMatch: i, lastMatch: i });
  });
  return spans;
}

function previewSpans(
  before: string,
  after: string,
  spans: readonly Span[],
  matches: readonly RawMatch[],
  inserted: readonly string[],
): DiffBlock[] {
  let line = 1;
  let counted = 0;
  /** How far the matches so far have moved what follows them. */
  let shift = 0;
  return spans.map(({ start, end, firstMatch, lastMatch }) => {
    for (; counted < start; counted = endOfLine(before, counted) + 1) line++;
    // Both begin near the first match, or a long line would look the same before and after.
    const from = excerptStart(start, matches[firstMatch]?.start ?? start);
    const newStart = from + shift;
    for (let i = firstMatch; i <= lastMatch; i++) {
      shift += (inserted[i]?.length ?? 0) - (matches[i]?.text.length ?? 0);
    }
    return {
      line,
      before: (from > start ? "…" : "") + previewLines(before, from, end),
      after: (from > start ? "…" : "") + previewLines(after, newStart, end + shift),
    };
  });
}

function previewLines(text: string, start: number, end: number): string {
  const stop = beforeReturn(text, start, end);
  if (stop - start <= DIFF_TEXT_MAX_LENGTH) return text.slice(start, stop);
  return `${text.slice(start, start + DIFF_TEXT_MAX_LENGTH)}…`;
}
