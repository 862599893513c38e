/** Searches many files: at once, or step by step with what has been found so far. */

import {
  assertUniquePaths,
  classifyFile,
  type FileRecord,
  resolveFilter,
  type SearchFilter,
  type SkippedFile,
} from "./search-filter.ts";
import { compileOrThrow, type SearchOptions } from "./search-query.ts";
import { locateMatches, type SearchMatch, scanMatches } from "./search-text.ts";

export interface FileMatches {
  path: string;
  count: number;
  /** In text order. */
  matches: readonly SearchMatch[];
}

export interface SearchResult {
  /** Only files with matches, in the order in which they were given. */
  perFile: FileMatches[];
  totalCount: number;
  skipped: SkippedFile[];
}

export interface SearchSnapshot extends SearchResult {
  /** Skipped ones included. */
  scannedFiles: number;
  /** As the caller has given it. */
  totalFiles?: number;
  done: boolean;
  cancelled: boolean;
  /** There are more matches than were wanted. */
  truncated: boolean;
}

export interface SearchStreamOptions {
  /** Files in one step. */
  chunkFiles?: number;
  maxMatches?: number;
  /** Lets the page draw and listen after each step. */
  yieldControl?: () => Promise<void>;
  signal?: AbortSignal;
  totalFiles?: number;
  /** Searches the files of one step, where the caller wants it to happen. */
  search?: (
    ...parameters: Parameters<typeof searchInFiles>
  ) => SearchResult | Promise<SearchResult>;
}

const CHUNK_FILES = 25;
const MAX_MATCHES = 10_000;

/** Stops as soon as it has `maxMatches`, also within a file. */
export function searchInFiles(
  files: readonly FileRecord[],
  options: SearchOptions,
  filter?: SearchFilter,
  maxMatches = Number.POSITIVE_INFINITY,
): SearchResult {
  const { regex } = compileOrThrow(options);
  assertUniquePaths(files, "searchInFiles");
  const resolved = resolveFilter(filter);
  const result: SearchResult = { perFile: [], totalCount: 0, skipped: [] };
  for (const file of files) {
    if (result.totalCount >= maxMatches) break;
    const skipped = classifyFile(file, resolved);
    if (skipped) {
      result.skipped.push(skipped);
      continue;
    }
    const found = scanMatches(file.text, regex, maxMatches - result.totalCount);
    if (found.length === 0) continue;
    const matches = locateMatches(file.text, found);
    result.perFile.push({ path: file.path, count: matches.length, matches });
    result.totalCount += matches.length;
  }
  return result;
}

/** Files one by one are searched `chunkFiles` at a time, files in a list together. */
type FileSource =
  Iterable<FileRecord> | AsyncIterable<FileRecord> | AsyncIterable<readonly FileRecord[]>;

/**
 * Takes the files a step at a time and gives what has been found after each. A snapshot stays as it is
 * while the search goes on; the last one is marked as done.
 */
export async function* searchInFilesStreaming(
  source: FileSource,
  options: SearchOptions,
  filter?: SearchFilter,
  {
    chunkFiles = CHUNK_FILES,
    maxMatches = MAX_MATCHES,
    yieldControl = nextTask,
    signal,
    totalFiles,
    search = searchInFiles,
  }: SearchStreamOptions = {},
): AsyncGenerator<SearchSnapshot> {
  compileOrThrow(options);
  resolveFilter(filter);
  const cap = Math.max(1, Math.floor(maxMatches));
  const seen = new Set<string>();
  let now: SearchSnapshot = {
    perFile: [],
    totalCount: 0,
    skipped: [],
    scannedFiles: 0,
    totalFiles,
    done: false,
    cancelled: false,
    truncated: false,
  };
  const steps = inSteps(source, Math.max(1, Math.floor(chunkFiles)));
  for await (const { files, isWhole } of steps) {
    if (signal?.aborted) break;
    assertUniquePaths(files, "searchInFilesStreaming", seen);
    try {
      // One match more than there is room for tells that there are more.
      const step = await search(files, options, filter, cap - now.totalCount + 1);
      now = addStep(now, files, step, cap);
    } catch (error) {
      if (signal?.aborted) break;
      throw error;
    }
    if (now.truncated) break;
    if (!isWhole) continue;
    yield now;
    await yieldControl();
  }
  yield { ...now, done: true, cancelled: !now.truncated && signal?.aborted === true };
}

/** What is left at the end makes a step that is not whole. */
async function* inSteps(
  source: FileSource,
  size: number,
): AsyncGenerator<{ files: readonly FileRecord[]; isWhole: boolean }> {
  let files: FileRecord[] = [];
  for await (const item of source) {
    if (!("path" in item)) {
      yield { files: item, isWhole: true };
      continue;
    }
    files.push(item);
    if (files.length < size) continue;
    yield { files, isWhole: true };
    files = [];
  }
  if (files.length > 0) yield { files, isWhole: false };
}

function addStep(
  before: SearchSnapshot,
  files: readonly FileRecord[],
  { perFile, totalCount, skipped }: SearchResult,
  cap: number,
): SearchSnapshot {
  const truncated = before.totalCount + totalCount > cap;
  const last = perFile.at(-1);
  const examined = truncated
    ? files.findIndex(({ path }) => path === last?.path) + 1
    : files.length;
  return {
    ...before,
    perFile: [...before.perFile, ...(truncated ? withoutLastMatch(perFile) : perFile)],
    totalCount: Math.min(cap, before.totalCount + totalCount),
    skipped: [...before.skipped, ...skipped],
    scannedFiles: before.scannedFiles + examined,
    truncated,
  };
}

function withoutLastMatch(perFile: readonly FileMatches[]): FileMatches[] {
  return perFile.flatMap((file, i) => {
    if (i < perFile.length - 1) return [file];
    const matches = file.matches.slice(0, -1);
    return matches.length > 0 ? [{ ...file, count: matches.length, matches }] : [];
  });
}

function nextTask(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
