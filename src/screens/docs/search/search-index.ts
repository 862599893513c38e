/**
 * All words of all documents with the places where they stand. A search looks its terms up among the
 * words, of which there are few, and never reads the texts.
 */
import { type DocBlock, type DocPage, type DocSpan, spansText } from "../document.ts";
import { fold, tokensOf } from "./fold.ts";
import { rootCandidates } from "./root-words.ts";

/** Where a text stands decides how much it says about its place. */
export const FIELD_WEIGHTS = {
  judul: 50,
  kategori: 46,
  id: 44,
  heading: 40,
  dicari: 40,
  ringkas: 34,
  isi: 20,
  kode: 17,
  /** What an example prints. */
  hasil: 9,
  /** A list that only tells where to read on. */
  tautan: 9,
} as const;
export type FieldKind = keyof typeof FIELD_WEIGHTS;

export interface Field {
  /** Index among all fields. */
  id: number;
  kind: FieldKind;
  text: string;
  folded: string;
  /** The text's words in order, as indices into the vocabulary. */
  words: number[];
}

/** One for each document and one for each of its blocks: the places that a search can lead to. */
export interface Entry {
  doc: DocPage;
  /** -1 for the document itself. */
  blockIndex: number;
  /** The section's, or the document's title. */
  heading: string;
  docFields: readonly Field[];
  headingField: Field | null;
  /** Only on a heading that has other words. */
  soughtField: Field | null;
  bodyField: Field;
}

export interface SearchIndex {
  entries: Entry[];
  fields: Field[];
  vocabulary: string[];
  /** By word: the fields that hold it, one for each time. */
  places: number[][];
  /** Root → the words that may be built around it. */
  roots: Map<string, number[]>;
}

/** Takes in one document at each step, so that no step holds up the screen. */
export function* buildIndex(docs: readonly DocPage[]): Generator<void, SearchIndex> {
  const index: SearchIndex = {
    entries: [],
    fields: [],
    vocabulary: [],
    places: [],
    roots: new Map(),
  };
  const words = new Map<string, number>();
  const addField = (kind: FieldKind, text: string): Field => {
    const folded = fold(text);
    const field: Field = { id: index.fields.length, kind, text, folded, words: [] };
    for (const token of tokensOf(folded)) {
      let word = words.get(token.text);
      if (word === undefined) {
        word = index.vocabulary.push(token.text) - 1;
        words.set(token.text, word);
        index.places.push([]);
        for (const root of rootCandidates(token.text)) {
          const built = index.roots.get(root);
          if (built) built.push(word);
          else index.roots.set(root, [word]);
        }
      }
      field.words.push(word);
      index.places[word].push(field.id);
    }
    index.fields.push(field);
    return field;
  };
  for (const doc of docs) {
    addDocument(doc, index.entries, addField);
    yield;
  }
  return index;
}

function addDocument(
  doc: DocPage,
  entries: Entry[],
  addField: (kind: FieldKind, text: string) => Field,
): void {
  const summary = addField("ringkas", doc.ringkas);
  const docFields = [
    addField("judul", doc.judul),
    addField("kategori", doc.kategori),
    summary,
    addField("id", doc.id),
    ...(doc.dicari ? [addField("dicari", doc.dicari)] : []),
  ];
  let heading = doc.judul;
  let headingField: Field | null = null;
  const shared = { doc, docFields };
  entries.push({
    ...shared,
    blockIndex: -1,
    heading,
    headingField,
    soughtField: null,
    bodyField: summary,
  });
  for (const [blockIndex, block] of doc.blok.entries()) {
    if (block.k === "h") {
      heading = spansText(block.s);
      headingField = heading === doc.judul ? null : addField("heading", heading);
    }
    const bodyField = addField(bodyKind(block), bodyText(block));
    const soughtField = block.k === "h" && block.dicari ? addField("dicari", block.dicari) : null;
    entries.push({ ...shared, blockIndex, heading, headingField, soughtField, bodyField });
  }
}

function bodyKind(block: DocBlock): FieldKind {
  if (block.k === "h") return "heading";
  if (block.k === "ul" && block.i.every((item) => item.some(({ t }) => t === "a"))) return "tautan";
  if (block.k !== "kode") return "isi";
  return block.b === "Keluaran" || block.b === "Galat" ? "hasil" : "kode";
}

function bodyText(block: DocBlock): string {
  switch (block.k) {
    case "kode":
      return block.x;
    case "ul":
    case "ol":
      return joined(block.i);
    case "tbl":
      return joined([...block.h, ...block.r.flat()]);
    default:
      return spansText(block.s);
  }
}

function joined(parts: readonly DocSpan[][]): string {
  return parts.map(spansText).join(" ");
}
