/** A document as the reader shows it and the search reads it: blocks of text spans, no markup. */

export interface DocPage {
  /** Also the name of its source file, the target of links, and part of the names of its try files. */
  id: string;
  judul: string;
  ringkas: string;
  kategori: string;
  /** Other words under which people look for it. */
  dicari?: string;
  blok: DocBlock[];
}

export type DocBlock =
  | { k: "p"; s: DocSpan[] }
  /** 2 opens a section, 3 a subsection. `dicari`: other words under which people look for it. */
  | { k: "h"; l: 2 | 3; s: DocSpan[]; dicari?: string }
  | DocCode
  | { k: "ul" | "ol"; i: DocSpan[][] }
  /** The header row, then the rows; each cell is a list of spans. */
  | { k: "tbl"; h: DocSpan[][]; r: DocSpan[][][] }
  /** A remark set apart from the text. */
  | { k: "cat"; s: DocSpan[] };

export interface DocCode {
  k: "kode";
  /** The text, without a line break at its end. */
  x: string;
  /** What the text is: "" for Kawung, "Keluaran", "Galat", …, or the path of a project's file. */
  b: string;
  /** Only on Kawung: a whole program, one that is meant to fail, or a fragment. */
  run?: RunTag;
  /** Only on a project's file: lines to write below those that stand there. */
  tambah?: true;
}

export type RunTag = "jalan" | "galat" | "ilustratif";

export type DocSpan =
  /** Plain text, inline code, bold text. */
  | { t: "x" | "c" | "b"; x: string }
  /** A link to a document's id, or to "id#anchor" for one of its headings. */
  | { t: "a"; x: string; h: string };

export interface DocHeading {
  level: 2 | 3;
  text: string;
  anchor: string;
  /** In the document's `blok`. */
  blockIndex: number;
}

const ANCHOR_OF_SYMBOLS = "bagian";

export function spansText(spans: readonly DocSpan[]): string {
  return spans.map((span) => span.x).join("");
}

/** Empty for a text without a letter or digit of the plain alphabet. */
export function anchorOf(text: string): string {
  return text
    .toLowerCase()
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
}

/** Headings that would share an anchor are numbered from the second on. */
export function headingsOf({ blok }: Pick<DocPage, "blok">): DocHeading[] {
  const counts = new Map<string, number>();
  return blok.flatMap((block, blockIndex) => {
    if (block.k !== "h") return [];
    const text = spansText(block.s);
    const base = anchorOf(text) || ANCHOR_OF_SYMBOLS;
    const count = (counts.get(base) ?? 0) + 1;
    counts.set(base, count);
    const anchor = count === 1 ? base : `${base}-${count}`;
    return [{ level: block.l, text, anchor, blockIndex }];
  });
}
