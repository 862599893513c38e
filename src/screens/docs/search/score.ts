/** How well a place in the documents answers a query. */
import { type Matcher, QUALITY, type Quality } from "./matching.ts";
import type { Query } from "./query.ts";
import { type Entry, FIELD_WEIGHTS, type Field, type SearchIndex } from "./search-index.ts";
import type { Wanted } from "./snippet.ts";

/** What a term is worth in each field, by the field's id. */
type FieldValues = Float64Array;

export interface WeighedTerm {
  values: FieldValues;
  /** An answer should have it; else it only counts where it is met. */
  needed: boolean;
  /** How much it tells about what is asked; 1 for the word that tells most. */
  weight: number;
}

export interface Phrase {
  /** What each field is worth for holding the terms as they were typed, or as words side by side. */
  values: FieldValues;
  /** The terms as words of the vocabulary; -1 for one that is none. */
  words: readonly number[];
}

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
/** Of a term that an answer may do without. */
const SIDE_WEIGHT = 0.25;
const DOCUMENT_BONUS = 6;
const TITLE_BONUS = 40;

/** In "hapus isi keranjang" the basket tells most: it is met in few places, and much has an "isi". */
export function weighTerms(
  index: SearchIndex,
  { terms }: Query,
  wanted: readonly Wanted[],
): WeighedTerm[] {
  const fieldCount = index.fields.length;
  const found = wanted.map((one, i) => {
    const values = typeof one === "string" ? symbolValues(index, one) : wordValues(index, one);
    const places = values.filter((value) => value > 0).length;
    const rarity = places === 0 ? 0 : Math.log(1 + fieldCount / places);
    return { values, rarity, needed: !terms[i].joins };
  });
  const rarest = Math.max(...found.map(({ needed, rarity }) => (needed ? rarity : 0)));
  return found.map(({ values, rarity, needed }) => {
    return { values, needed, weight: needed ? rarity / rarest : SIDE_WEIGHT };
  });
}

/** Only the surest kind of match counts in a field. */
function wordValues({ fields, vocabulary, places }: SearchIndex, matcher: Matcher): FieldValues {
  const qualities = new Uint8Array(fields.length);
  const counts = new Uint32Array(fields.length);
  for (let word = 0; word < vocabulary.length; word++) {
    const { quality } = matcher(vocabulary[word]);
    if (quality === QUALITY.none) continue;
    for (const field of places[word]) {
      if (quality > qualities[field]) {
        qualities[field] = quality;
        counts[field] = 0;
      }
      if (quality === qualities[field]) counts[field]++;
    }
  }
  const values = new Float64Array(fields.length);
  for (const { id, kind } of fields) {
    if (counts[id] > 0) values[id] = fieldValue(kind, qualities[id] as Quality, counts[id]);
  }
  return values;
}

function symbolValues({ fields }: SearchIndex, symbol: string): FieldValues {
  const values = new Float64Array(fields.length);
  for (const { id, kind, folded } of fields) {
    if (!folded.includes(symbol)) continue;
    values[id] = fieldValue(kind, QUALITY.whole, folded.split(symbol).length - 1);
  }
  return values;
}

function fieldValue(kind: Field["kind"], quality: Quality, count: number): number {
  const repeats = 1 + Math.min(MAX_REPEATS, count - 1) * REPEAT_BONUS;
  return FIELD_WEIGHTS[kind] * QUALITY_FACTORS[quality] * repeats;
}

/** 0 for an entry without any needed term, or for a block whose own text has none of them. */
export function scoreOf(entry: Entry, terms: readonly WeighedTerm[], phrase: Phrase): number {
  const { blockIndex, docFields, headingField, soughtField, bodyField } = entry;
  const isDocument = blockIndex < 0;
  const documentFactor = isDocument ? 1 : DOCUMENT_FACTOR;
  let score = 0;
  let needs = 0;
  let met = 0;
  let isAnswer = false;
  for (const { values, needed, weight } of terms) {
    const heading = headingField === null ? 0 : values[headingField.id];
    const sought = soughtField === null ? 0 : values[soughtField.id];
    const body = isDocument ? 0 : Math.max(values[bodyField.id], sought);
    let best = Math.max(heading, body);
    let sum = heading + body;
    for (const { id } of docFields) {
      const one = values[id] * documentFactor;
      best = Math.max(best, one);
      sum += one;
    }
    if (needed) {
      needs += weight;
      if (best > 0) met += weight;
      if ((isDocument ? best : body) > 0) isAnswer = true;
    }
    score += (best + Math.min(0.15 * (sum - best), 0.5 * best)) * weight;
  }
  if (!isAnswer) return 0;
  const inDocument = Math.max(...docFields.map(({ id }) => phrase.values[id])) * documentFactor;
  const inHeading = headingField === null ? 0 : phrase.values[headingField.id];
  const inSought = soughtField === null ? 0 : phrase.values[soughtField.id];
  const inBody = isDocument ? 0 : phrase.values[bodyField.id];
  score += Math.max(inDocument, inHeading, inSought, inBody);
  // Who asks how to sort names is hardly served by a place that only sorts, or only has names.
  const completeness = Math.sqrt(met / needs);
  if (!isDocument) return score * completeness;
  const [title] = docFields;
  const isTitle =
    title.words.length === phrase.words.length &&
    title.words.every((word, i) => word === phrase.words[i]);
  return (score + DOCUMENT_BONUS + (isTitle ? TITLE_BONUS : 0)) * completeness;
}

/** The terms in their order. */
export function phraseOf({ fields, vocabulary }: SearchIndex, query: Query): Phrase {
  const { terms, rawPhrase } = query;
  const values = new Float64Array(fields.length);
  const words = terms.map(({ text, symbol }) => (symbol ? -1 : vocabulary.indexOf(text)));
  if (terms.length > 1) {
    const areWords = !words.includes(-1);
    for (const { id, kind, folded, words: own } of fields) {
      const asText = rawPhrase.length >= MIN_PHRASE_LENGTH && folded.includes(rawPhrase);
      const inOrder = areWords && hasInOrder(own, words);
      const factor = (asText ? PHRASE_BONUS : 0) + (inOrder ? WORDS_IN_ORDER_BONUS : 0);
      values[id] = FIELD_WEIGHTS[kind] * factor;
    }
  }
  return { values, words };
}

/** Whether the words stand side by side among the field's. */
function hasInOrder(fieldWords: readonly number[], words: readonly number[]): boolean {
  for (let at = fieldWords.indexOf(words[0]); at >= 0; at = fieldWords.indexOf(words[0], at + 1)) {
    if (words.every((word, i) => fieldWords[at + i] === word)) return true;
  }
  return false;
}
