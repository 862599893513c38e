/** Headings, paragraphs, links and the like of files that are not shown as a web page. */

export interface PreviewItem {
  type: "h1" | "h2" | "h3" | "p" | "button" | "link" | "li";
  text: string;
}

export interface TextPreview {
  items: PreviewItem[];
  /** What the user should know, for instance why there are no items. */
  note?: string;
}

/** Values of a page's literal declarations, by name. */
export type Bindings = ReadonlyMap<string, string>;

export interface PreviewedFile {
  /** Without folders. */
  name: string;
  /** The language's display name. */
  language: string;
}

/** Items drawn; the model itself holds all of them. */
export const MAX_PREVIEW_ITEMS = 200;

const ITEM_TYPES = new Map<string, PreviewItem["type"]>([
  ["h1", "h1"],
  ["h2", "h2"],
  ["h3", "h3"],
  ["p", "p"],
  ["button", "button"],
  ["a", "link"],
  ["li", "li"],
]);
const HEADINGS = ["h1", "h2", "h3"] as const;
const NO_BINDINGS: Bindings = new Map();

export function buildPreviewModel({ name, language }: PreviewedFile, text: string): TextPreview {
  if (language === "Markdown") return { items: itemsFromMarkdown(text) };
  if (language !== "Kawung") {
    return { items: [], note: `Berkas ${language} tidak memiliki tampilan visual.` };
  }
  if (name === "rute.kwg") {
    return {
      items: [],
      note: "rute.kwg tidak punya tampilan sendiri. Buka halaman .indo, lalu ketuk tautan rutenya di Pratinjau.",
    };
  }
  if (name.endsWith(".kwg")) {
    const items = itemsFromMarkup(text, NO_BINDINGS);
    const hasItems = items.length > 0;
    return {
      items,
      note: hasItems
        ? "Komponen: parameter dan <slot /> diisi oleh halaman .indo pemakainya."
        : "Komponen tidak memiliki markup yang terbaca.",
    };
  }
  const bindings = literalBindings(text);
  const items = extractHtmlBlocks(text).flatMap((block) => itemsFromMarkup(block, bindings));
  if (items.length > 0) return { items };
  return { items, note: "Tidak ada blok html { } dengan elemen yang dapat ditampilkan." };
}

/** Elements inside a found one belong to its text. */
export function itemsFromMarkup(markup: string, bindings: Bindings): PreviewItem[] {
  const items: PreviewItem[] = [];
  // Behind the last ">" no tag can end. Stopping there keeps many unfinished tags cheap.
  const text = markup.slice(0, markup.lastIndexOf(">") + 1);
  const startTag = /<(h[1-3]|p|button|a|li)\b[^>]*>/gi;
  /** Elements without a further end tag. */
  const unclosed = new Set<string>();
  for (let match = startTag.exec(text); match; match = startTag.exec(text)) {
    const name = (match[1] ?? "").toLowerCase();
    const type = ITEM_TYPES.get(name);
    if (!type || unclosed.has(name)) continue;
    const endTag = new RegExp(`</${name}\\s*>`, "gi");
    endTag.lastIndex = startTag.lastIndex;
    const end = endTag.exec(text);
    if (!end) {
      unclosed.add(name);
      continue;
    }
    const content = readText(text.slice(startTag.lastIndex, end.index), bindings);
    if (content !== "") items.push({ type, text: content });
    startTag.lastIndex = endTag.lastIndex;
  }
  return items;
}

/** The texts between the braces of "html { }". A block that never closes takes the rest. */
export function extractHtmlBlocks(text: string): string[] {
  const blocks: string[] = [];
  const opening = /(?<!\w)html\s*\{/g;
  while (opening.test(text)) {
    const start = opening.lastIndex;
    const end = closingBrace(text, start);
    blocks.push(text.slice(start, end));
    opening.lastIndex = end;
  }
  return blocks;
}

/** Of declarations with a text or a number. Escapes in texts stay as written. */
export function literalBindings(text: string): Bindings {
  const bindings = new Map<string, string>();
  const declaration =
    /\b(?:tetap|ubah)\s+([A-Za-z_]\w*)\s*=\s*(?:"([^"\r\n]*)"|'([^'\r\n]*)'|(-?\d+(?:\.\d+)?))\s*;/g;
  for (const [, name, double, single, number] of text.matchAll(declaration)) {
    const value = double ?? single ?? number;
    if (name !== undefined && value !== undefined) bindings.set(name, value);
  }
  return bindings;
}

function readText(markup: string, bindings: Bindings): string {
  return stripTags(markup)
    .replaceAll("&lt;", "<")
    .replaceAll("&gt;", ">")
    .replaceAll("&amp;", "&")
    .replace(/\s+/g, " ")
    .trim()
    .replace(
      /\{\{ ?([A-Za-z_]\w*) ?\}\}/g,
      (written, name: string) => bindings.get(name) ?? written,
    );
}

function stripTags(markup: string): string {
  const lastEnd = markup.lastIndexOf(">") + 1;
  return markup.slice(0, lastEnd).replace(/<[^>]*>/g, " ") + markup.slice(lastEnd);
}

/** Every brace counts, also in texts and comments. */
function closingBrace(text: string, start: number): number {
  let depth = 1;
  for (let i = start; i < text.length; i++) {
    if (text[i] === "{") depth++;
    else if (text[i] === "}" && --depth === 0) return i;
  }
  return text.length;
}

function itemsFromMarkdown(text: string): PreviewItem[] {
  return text.split(/\r?\n/).flatMap(readMarkdownLine);
}

function readMarkdownLine(line: string): PreviewItem[] {
  if (line.trim() === "") return [];
  const heading = /^(#{1,3})\s+(?=\S)/.exec(line);
  const type = HEADINGS[(heading?.[1]?.length ?? 0) - 1];
  if (heading && type) return [{ type, text: line.slice(heading[0].length).trim() }];
  const bullet = /^[-*]\s+/.exec(line);
  const plain = line.slice(bullet?.[0].length ?? 0).replaceAll("`", "");
  return [bullet ? { type: "li", text: plain } : { type: "p", text: plain.trim() }];
}
