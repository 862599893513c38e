/**
 * Finds the tags of an HTML text where a browser finds them: not in comments, in attribute values or
 * in the text of scripts. Whoever rewrites a page must not turn its text into markup.
 */

export interface MarkupTag {
  kind: "start" | "end";
  /** In lower case. */
  name: string;
  start: number;
  /** Behind the ">". */
  end: number;
  /** What stands between the name and the ">", as written. */
  attributes: string;
}

interface Attribute {
  name: string;
  /** As written, without its quotes; null when there is no "=". */
  value: string | null;
  end: number;
}

const DOCTYPE = "<!doctype";
const BLANK = /[\t\n\f\r ]*/y;
const TAG_START = /<(\/?)([a-z][^\t\n\f\r />]*)/iy;
const TAG_END = /[\t\n\f\r /]*>/y;
const ATTRIBUTE_START =
  /[\t\n\f\r /]*([^\t\n\f\r />][^\t\n\f\r />=]*)(?:[\t\n\f\r ]*=[\t\n\f\r ]*(["']?))?/y;
const BARE_VALUE = /[^\t\n\f\r >]*/y;
const COMMENT_END = /--!?>/g;

/** Elements that hold text and no tags, each with the beginning of its end tag. */
const TEXT_ELEMENTS = new Map(
  ["script", "style", "title", "textarea", "xmp", "noembed", "noframes", "noscript"].map((name) => [
    name,
    new RegExp(`</${name}[\\t\\n\\f\\r />]`, "gi"),
  ]),
);

/**
 * In order of the text. The tag after the start of a script or another text element is its end.
 * Stops where an unclosed tag, comment or text element swallows the rest.
 */
export function* scanTags(html: string): Generator<MarkupTag> {
  let at = html.indexOf("<");
  while (at >= 0) {
    TAG_START.lastIndex = at;
    const match = TAG_START.exec(html);
    if (match) {
      const tag = readTag(html, match);
      if (!tag) return;
      yield tag;
      at = tag.kind === "start" ? endOfText(html, tag) : tag.end;
    } else {
      at = endOfOther(html, at);
    }
    at = html.indexOf("<", at);
  }
}

/** Behind the doctype that opens the document, or null when anything but comments comes first. */
export function endOfDoctype(html: string): number | null {
  let at = 0;
  for (;;) {
    BLANK.lastIndex = at;
    BLANK.test(html);
    at = BLANK.lastIndex;
    if (!html.startsWith("<!--", at)) break;
    at = endOfOther(html, at);
  }
  const isDoctype = html.slice(at, at + DOCTYPE.length).toLowerCase() === DOCTYPE;
  const end = html.indexOf(">", at);
  return isDoctype && end >= 0 ? end + 1 : null;
}

/** The first attribute of this name as written, "" without a value, null without the attribute. */
export function attributeValue(attributes: string, name: string): string | null {
  for (const attribute of scanAttributes(attributes)) {
    if (attribute.name.toLowerCase() === name) return attribute.value ?? "";
  }
  return null;
}

/** The other attributes, in their order. */
export function removeAttributes(attributes: string, names: readonly string[]): string {
  let kept = "";
  for (const { name, value } of scanAttributes(attributes)) {
    if (names.includes(name.toLowerCase())) continue;
    kept += value === null ? ` ${name}` : ` ${name}="${escapeAttribute(value)}"`;
  }
  return kept;
}

/** For a value between double quotes. Character references in it stay what they are. */
export function escapeAttribute(value: string): string {
  return value
    .replace(/&(?!#?\w+;)/g, "&amp;")
    .replaceAll('"', "&quot;")
    .replaceAll("<", "&lt;");
}

/** Null for a tag without an end. */
function readTag(html: string, match: RegExpExecArray): MarkupTag | null {
  const [opening, slash, name = ""] = match;
  const attributesStart = match.index + opening.length;
  let attributesEnd = attributesStart;
  for (const { end } of scanAttributes(html, attributesStart)) attributesEnd = end;
  TAG_END.lastIndex = attributesEnd;
  if (!TAG_END.test(html)) return null;
  return {
    kind: slash ? "end" : "start",
    name: name.toLowerCase(),
    start: match.index,
    end: TAG_END.lastIndex,
    attributes: html.slice(attributesStart, TAG_END.lastIndex - 1),
  };
}

function* scanAttributes(text: string, start = 0): Generator<Attribute> {
  let attribute = readAttribute(text, start);
  while (attribute) {
    yield attribute;
    attribute = readAttribute(text, attribute.end);
  }
}

function readAttribute(text: string, start: number): Attribute | null {
  ATTRIBUTE_START.lastIndex = start;
  const match = ATTRIBUTE_START.exec(text);
  if (!match) return null;
  const [, name = "", quote] = match;
  const valueStart = ATTRIBUTE_START.lastIndex;
  if (quote === undefined) return { name, value: null, end: valueStart };
  if (quote === "") {
    BARE_VALUE.lastIndex = valueStart;
    BARE_VALUE.test(text);
    const end = BARE_VALUE.lastIndex;
    return { name, value: text.slice(valueStart, end), end };
  }
  const close = text.indexOf(quote, valueStart);
  const valueEnd = close < 0 ? text.length : close;
  return { name, value: text.slice(valueStart, valueEnd), end: valueEnd + 1 };
}

/** Where the text of a text element ends; of every other element the end of its start tag. */
function endOfText(html: string, { name, attributes, end }: MarkupTag): number {
  const endTag = TEXT_ELEMENTS.get(name);
  // Pictures inside a page write empty elements like that.
  if (!endTag || (name !== "script" && attributes.endsWith("/"))) return end;
  endTag.lastIndex = end;
  return endTag.exec(html)?.index ?? html.length;
}

/** Behind a comment, or whatever else begins with this "<" and is no tag. */
function endOfOther(html: string, start: number): number {
  if (!html.startsWith("<!--", start)) {
    if (!/[!?/]/.test(html.charAt(start + 1))) return start + 1;
    const end = html.indexOf(">", start);
    return end < 0 ? html.length : end + 1;
  }
  if (html.startsWith(">", start + 4)) return start + 5;
  if (html.startsWith("->", start + 4)) return start + 6;
  COMMENT_END.lastIndex = start + 4;
  return COMMENT_END.test(html) ? COMMENT_END.lastIndex : html.length;
}
