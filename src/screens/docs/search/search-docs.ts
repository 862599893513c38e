/** Full-text search over the documents. */
import { docs } from "../documents.ts";
import type { Range } from "./fold.ts";
import { matcherOf } from "./matching.ts";
import { parseQuery, type Query } from "./query.ts";
import { phraseOf, scoreOf, weighTerms } from "./score.ts";
import { buildIndex, type Entry, type SearchIndex } from "./search-index.ts";
import { makeSnippet, type Wanted } from "./snippet.ts";

export interface Hit {
  docId: string;
  docTitle: string;
  category: string;
  /** Index into the document's `blok`; -1 for the document itself. */
  blockIndex: number;
  /** The section, or the document's title. */
  heading: string;
  snippet: string;
  /** Ranges of the snippet to emphasise. */
  matches: Range[];
  score: number;
}

export interface SearchResult {
  /** The best ones. */
  hits: Hit[];
  /** How many there are in all. */
  total: number;
}

const DEFAULT_LIMIT = 30;
const NOTHING: SearchResult = { hits: [], total: 0 };

const building = buildIndex(docs);
let built: SearchIndex | null = null;

/** Takes the next step towards the index; true when it is ready. A search takes all that are left. */
export function prepareSearch(): boolean {
  if (!built) {
    const { done, value } = building.next();
    if (done) built = value;
  }
  return built !== null;
}

export function searchDocs(query: string, limit = DEFAULT_LIMIT): SearchResult {
  while (!prepareSearch());
  return built ? searchIndex(built, parseQuery(query), limit) : NOTHING;
}

export function searchIndex(index: SearchIndex, query: Query, limit: number): SearchResult {
  if (query.terms.length === 0) return NOTHING;
  const isAlone = query.terms.length === 1;
  const wanted = query.terms.map((term): Wanted => {
    return term.symbol ? term.text : matcherOf(term, index, isAlone);
  });
  const found = findEntries(index, query, wanted);
  const hits = found.slice(0, Math.max(0, limit)).map(({ entry, score }) => ({
    docId: entry.doc.id,
    docTitle: entry.doc.judul,
    category: entry.doc.kategori,
    blockIndex: entry.blockIndex,
    heading: entry.heading,
    ...makeSnippet(entry.bodyField.text, wanted),
    score,
  }));
  return { hits, total: found.length };
}

interface Found {
  entry: Entry;
  score: number;
}

/** The best first, equal ones in the order of the documents. */
function findEntries(index: SearchIndex, query: Query, wanted: readonly Wanted[]): Found[] {
  const terms = weighTerms(index, query, wanted);
  const phrase = phraseOf(index, query);
  const found = index.entries
    .map((entry) => ({ entry, score: scoreOf(entry, terms, phrase) }))
    .filter(({ score }) => score > 0);
  return eachSectionOnce(found.sort((a, b) => b.score - a.score));
}

/** Three blocks of one section are one answer: the others follow behind the last section. */
function eachSectionOnce(found: readonly Found[]): Found[] {
  const best = new Map<string, Found>();
  for (const one of found) {
    const { doc, heading } = one.entry;
    const section = `${doc.id}\n${heading}`;
    if (!best.has(section)) best.set(section, one);
  }
  const answers = new Set(best.values());
  return [...answers, ...found.filter((one) => !answers.has(one))];
}
