/** Finds files and folders by a few typed characters. */
import { compareTexts } from "./text-order.ts";
import type { IndexEntry, WorkspaceIndex } from "./workspace-index.ts";

export interface SearchHit {
  entry: IndexEntry;
  score: number;
}

const DEFAULT_LIMIT = 50;

/** Best first. What is inside heavy folders is only found when asked for. */
export function searchIndex(
  index: WorkspaceIndex,
  query: string,
  limit = DEFAULT_LIMIT,
  { includeHeavy = false }: { includeHeavy?: boolean } = {},
): SearchHit[] {
  const wanted = query.trim().toLowerCase();
  if (wanted === "" || !(limit > 0)) return [];
  const hits: SearchHit[] = [];
  for (const entry of index.entries.values()) {
    if (entry.inHeavyDir && !includeHeavy) continue;
    const score = scoreEntry(entry, wanted);
    if (score > 0) hits.push({ entry, score });
  }
  return hits.sort(compareHits).slice(0, Math.floor(limit));
}

/** `query` is in lower case. Not above 0: no hit. */
function scoreEntry(entry: IndexEntry, query: string): number {
  const name = entry.name.toLowerCase();
  if (name === query) return 1000;
  if (name.startsWith(query)) return 800 - (name.length - query.length);
  const inName = name.indexOf(query);
  if (inName >= 0) return 600 - inName;
  const path = entry.path.toLowerCase();
  const inPath = path.indexOf(query);
  if (inPath >= 0) return 400 - inPath;
  const scattered = scoreSubsequence(name, query);
  return scattered > 0 ? scattered + 50 : scoreSubsequence(path, query);
}

/**
 * The query's characters in order, each at its first possible place: 200 less 2 for each character
 * skipped between them and 1 for each before them, but at least 1. -1 when one is missing.
 */
function scoreSubsequence(text: string, query: string): number {
  const first = text.indexOf(query.charAt(0));
  let last = first - 1;
  for (let i = 0; i < query.length; i++) {
    last = text.indexOf(query.charAt(i), last + 1);
    if (last < 0) return -1;
  }
  const skipped = last - first + 1 - query.length;
  return Math.max(1, 200 - 2 * skipped - first);
}

function compareHits(a: SearchHit, b: SearchHit): number {
  return (
    b.score - a.score ||
    a.entry.path.length - b.entry.path.length ||
    compareTexts(a.entry.path, b.entry.path)
  );
}
