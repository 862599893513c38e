/** Full-text search over the documents. */
import { docs } from "../documents.ts";
import { type Matcher, matcherOf, QUALITY, type Quality } from "./matching.ts";
import { parseQuery, type Query } from "./query.ts";
import {
  buildIndex,
  type Entry,
  FIELD_WEIGHTS,
  type Field,
  type SearchIndex,
} from "./search-index.ts";
import { makeSnippet, type Range, type Wanted } from "./snippet.ts";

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

/** What a term is worth in each field, by the field's id. */
type FieldValues = Float64Array;

const QUALITY_FACTORS: Record<Quality, number> = {
  [QUALITY.none]: 0,
  [QUALITY.inside]: 0.3,
  [QUALITY.related]: 0.5,
  [QUALITY.beginning]: 0.65,
  [QUALITY.whole]: 1,
};
/** A document's title and summary say less about one of its blocks. */
const DOCUMENT_FACTOR = 0.35;
const REPEAT_BONUS = 0.12;
const MAX_REPEATS = 3;
const PHRASE_BONUS = 1.6;
const WORDS_IN_ORDER_BONUS = 1.1;
const MIN_PHRASE_LENGTH = 3;
const DOCUMENT_BONUS = 6;
const TITLE_BONUS = 40;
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
  const wanted = query.terms.map((term): Wanted => {
    return term.symbol ? term.text : matcherOf(term, index);
  });
  const values = wanted.map((one) => {
    return typeof one === "string" ? symbolValues(index, one) : wordValues(index, one);
  });
  const phrase = phraseOf(index, query);
  const found: { entry: Entry; score: number }[] = [];
  for (const entry of index.entries) {
    const score = scoreOf(entry, values, phrase);
    if (score > 0) found.push({ entry, score });
  }
  // Sorting is stable, and the entries stand in the order of the documents.
  found.sort((a, b) => b.score - a.score);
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

/** Only the surest kind of match counts in a field. */
function wordValues({ fields, vocabulary, places }: SearchIndex, matcher: Matcher): FieldValues {
  const qualities = new Uint8Array(fields.length);
  const counts = new Uint32Array(fields.length);
  for (const [word, text] of vocabulary.entries()) {
    const { quality } = matcher(text);
    if (quality === QUALITY.none) continue;
    for (const field of places[word]) {
      if (quality > qualities[field]) {
        qualities[field] = quality;
        counts[field] = 0;
      }
      if (quality === qualities[field]) counts[field]++;
    }
  }
  return Float64Array.from(fields, ({ id, kind }) => {
    return counts[id] === 0 ? 0 : fieldValue(kind, qualities[id] as Quality, counts[id]);
  });
}

function symbolValues({ fields }: SearchIndex, symbol: string): FieldValues {
  return Float64Array.from(fields, ({ kind, folded }) => {
    const count = folded.includes(symbol) ? folded.split(symbol).length - 1 : 0;
    return count === 0 ? 0 : fieldValue(kind, QUALITY.whole, count);
  });
}

function fieldValue(kind: Field["kind"], quality: Quality, count: number): number {
  const repeats = 1 + Math.min(MAX_REPEATS, count - 1) * REPEAT_BONUS;
  return FIELD_WEIGHTS[kind] * QUALITY_FACTORS[quality] * repeats;
}

/** The terms in their order, as a text and as words of the vocabulary. */
interface Phrase {
  text: string;
  /** Null when one of the terms is no word of any document. */
  words: readonly number[] | null;
}

function phraseOf({ vocabulary }: SearchIndex, { terms, rawPhrase }: Query): Phrase {
  const words = terms.map(({ text, symbol }) => (symbol ? -1 : vocabulary.indexOf(text)));
  return { text: rawPhrase, words: words.includes(-1) ? null : words };
}

/** 0 for an entry that lacks a term, and for a block whose own text has none of them. */
function scoreOf(entry: Entry, values: readonly FieldValues[], phrase: Phrase): number {
  const { blockIndex, docFields, headingField, bodyField } = entry;
  const isDocument = blockIndex < 0;
  if (!isDocument && !values.some((value) => value[bodyField.id] > 0)) return 0;
  const documentFactor = isDocument ? 1 : DOCUMENT_FACTOR;
  const ownFields = isDocument ? [] : headingField ? [headingField, bodyField] : [bodyField];
  let score = 0;
  for (const value of values) {
    let best = 0;
    let sum = 0;
    const take = (one: number) => {
      best = Math.max(best, one);
      sum += one;
    };
    for (const field of docFields) take(value[field.id] * documentFactor);
    for (const field of ownFields) take(value[field.id]);
    if (best === 0) return 0;
    score += best + Math.min(0.15 * (sum - best), 0.5 * best);
  }
  if (values.length > 1) {
    const bonuses = [
      ...docFields.map((field) => phraseBonus(field, phrase) * documentFactor),
      ...ownFields.map((field) => phraseBonus(field, phrase)),
    ];
    score += Math.max(...bonuses);
  }
  if (!isDocument) return score;
  const [title] = docFields;
  const isTitle = phrase.words?.length === title.words.length && hasInOrder(title, phrase.words);
  return score + DOCUMENT_BONUS + (isTitle ? TITLE_BONUS : 0);
}

function phraseBonus(field: Field, { text, words }: Phrase): number {
  const asText = text.length >= MIN_PHRASE_LENGTH && field.folded.includes(text);
  const asWords = words !== null && hasInOrder(field, words);
  const factor = (asText ? PHRASE_BONUS : 0) + (asWords ? WORDS_IN_ORDER_BONUS : 0);
  return FIELD_WEIGHTS[field.kind] * factor;
}

/** Whether the words stand side by side in the field. */
function hasInOrder(field: Field, words: readonly number[]): boolean {
  return field.words.some((_, at) => words.every((word, i) => field.words[at + i] === word));
}
