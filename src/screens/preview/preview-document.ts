/**
 * Turns a page, or a CSS or JavaScript file, into one document that loads nothing: its stylesheets,
 * scripts and SVG pictures stand in it as data URIs, under a policy that forbids everything else.
 */
import {
  type AssetReader,
  dataUri,
  dataUriBase64,
  fragmentOf,
  limitReader,
  readReferences,
  resolveAttribute,
} from "./assets.ts";
import { withoutFrames } from "./frameless.ts";
import {
  attributeValue,
  endOfDoctype,
  escapeAttribute,
  type MarkupTag,
  removeAttributes,
  scanTags,
} from "./markup.ts";
import { HANDLERS_ATTRIBUTE, LINES_ATTRIBUTE } from "./page-errors.ts";
import { flattenStylesheet } from "./stylesheet.ts";

const POLICY =
  "default-src 'none'; img-src data: blob:; media-src data: blob:; style-src 'unsafe-inline' data:; script-src 'unsafe-inline' data:; font-src data:; connect-src 'none'; frame-src 'none'; object-src 'none'; form-action 'none'; base-uri 'none'";
/** What a page's client blocks were made into. */
export interface ClientScript {
  js: string;
  peta: readonly WrittenPlace[];
}

/** A line of the page's own file, 0 for none, or a line of a library. */
type WrittenPlace = number | { berkas: string; baris: number };

const CHARSET = '<meta charset="utf-8">';

/** An attribute wherever it stands, in a script's text too. Its value ends on its line. */
const SOURCE = /\b((?:src|poster)\s*=\s*)(?:"([^"\r\n]*)"|'([^'\r\n]*)')/gi;
const SOURCE_SET = /\b((?:imagesrcset|srcset)\s*=\s*)(?:"([^"]*)"|'([^']*)')/gi;

/**
 * `path` is the previewed file, `language` its display name and `width` the page's in CSS pixels.
 * Never fails: what cannot be had is left out.
 */
export function buildPreviewDocument(
  path: string,
  language: string,
  html: string,
  width: number,
  reader: AssetReader,
): string {
  const read = limitReader(reader);
  // A byte-order mark would count as text, and the browser would ignore the doctype behind it.
  const text = html.replace(/^\ufeff/, "");
  const page = wrapSource(path, language, text, read);
  // Last: what has gone from between two pieces of a text may have kept them from being a tag.
  const inlined = withoutFrames(inlinePictures(inlineElements(page, path, read), path, read));
  const policy = `<meta http-equiv="Content-Security-Policy" content="${POLICY}">`;
  return prependToHead(addViewport(inlined, width), policy);
}

/**
 * Puts elements where the browser reads them first, as the beginning of the head. A policy counts
 * nowhere else, and scripts of whoever shows the page must come before the policy. A line break in
 * them moves the lines that the page's errors name.
 */
export function prependToHead(html: string, elements: string): string {
  return insert(html, endOfDoctype(html) ?? 0, elements);
}

/**
 * The script runs once the page is read. The attributes hold lines of the page's own file, which the
 * errors of the script and of the page's `handlers` can name.
 */
export function injectClientScript(
  html: string,
  script?: ClientScript | null,
  handlers = "",
): string {
  if (!script && !handlers) return html;
  let place = html.length;
  for (const { kind, name, start } of scanTags(html)) {
    if (kind === "end" && name === "body") place = start;
  }
  const attributes = [
    handlers && `${HANDLERS_ATTRIBUTE}="${handlers}"`,
    script && `defer ${LINES_ATTRIBUTE}="${script.peta.map(writtenPlace).join()}"`,
    script && `src="${dataUriBase64("text/javascript", script.js)}"`,
  ];
  const element = `<script ${attributes.filter(Boolean).join(" ")}></script>`;
  return html.slice(0, place) + element + html.slice(place);
}

/** "7", or "pustaka%2Fsapa.indo:7" for a line of a library. */
function writtenPlace(place: WrittenPlace): string {
  if (typeof place === "number") return String(place);
  return `${encodeURIComponent(place.berkas)}:${place.baris}`;
}

function wrapSource(path: string, language: string, text: string, read: AssetReader): string {
  switch (language) {
    case "CSS":
      return `<!doctype html>
<html lang="id">
<head>${CHARSET}${stylesheetElement(null, dataUri("text/css", flattenStylesheet(text, path, read)))}</head>
<body><main><h1>Pratinjau CSS</h1><p>Ubah berkas CSS untuk melihat hasilnya di sini.</p><button>Tombol</button></main></body>
</html>`;
    case "JavaScript":
      return `<!doctype html>
<html lang="id">
<head>${CHARSET}</head>
<body><main id="app"><h1>Pratinjau JavaScript</h1></main><script src="${dataUri("text/javascript", text)}"></script></body>
</html>`;
    default:
      return text;
  }
}

/** Puts stylesheets and scripts in, and takes out what the document's own head replaces. */
function inlineElements(html: string, path: string, read: AssetReader): string {
  const written: string[] = [];
  let at = 0;
  const replace = (start: number, end: number, element: string) => {
    // Errors of the scripts below name their lines, which must stay those of the user's file.
    const lostLines = countLineFeeds(html.slice(start, end)) - countLineFeeds(element);
    written.push(html.slice(at, start), element, "\n".repeat(Math.max(0, lostLines)));
    at = end;
  };
  let script: MarkupTag | null = null;
  for (const tag of scanTags(html)) {
    if (script) {
      replace(script.start, tag.end, inlineScript(script.attributes, path, read));
      script = null;
    } else if (tag.kind === "start") {
      const { name, attributes, start, end } = tag;
      if (name === "base" || (name === "meta" && isReplacedMeta(attributes))) {
        replace(start, end, "");
      } else if (name === "link") {
        const link = inlineLink(attributes, path, read);
        if (link !== null) replace(start, end, link);
      } else if (name === "script" && attributeValue(attributes, "src")) {
        script = tag;
      }
    }
  }
  written.push(html.slice(at));
  return written.join("");
}

function isReplacedMeta(attributes: string): boolean {
  const header = attributeValue(attributes, "http-equiv")?.trim();
  const name = attributeValue(attributes, "name")?.trim();
  return (
    /^content-security-policy(?:-report-only)?$/i.test(header ?? "") ||
    /^viewport$/i.test(name ?? "")
  );
}

/** "" takes the element out, null leaves it as it is. */
function inlineLink(attributes: string, path: string, read: AssetReader): string | null {
  const relation = attributeValue(attributes, "rel")?.trim().toLowerCase() ?? "";
  if (!relation.split(/\s+/).includes("stylesheet")) return /^icon\b/.test(relation) ? "" : null;
  const href = attributeValue(attributes, "href");
  if (!href) return "";
  const media = attributeValue(attributes, "media");
  if (/^data:text\/css[;,]/i.test(href)) return stylesheetElement(media, readReferences(href));
  const file = resolveAttribute(path, href);
  const css = file !== null && /\.css$/i.test(file) ? read(file) : null;
  if (file === null || css === null) return "";
  return stylesheetElement(media, dataUri("text/css", flattenStylesheet(css, file, read)));
}

/** Not as a link: no such element comes into a previewed page, see `frameless.ts`. */
function stylesheetElement(media: string | null, address: string): string {
  const condition = media === null ? "" : ` media="${escapeAttribute(media)}"`;
  const quoted = address.replace(/["\\<\s]/g, encodeURIComponent);
  return `<style${condition}>@import "${quoted}";</style>`;
}

function inlineScript(attributes: string, path: string, read: AssetReader): string {
  const source = attributeValue(attributes, "src") ?? "";
  const kept = removeAttributes(attributes, ["src", "integrity", "crossorigin", "referrerpolicy"]);
  if (/^data:(?:text|application)\/javascript[;,]/i.test(source)) {
    return `<script${kept} src="${escapeAttribute(source)}"></script>`;
  }
  const file = resolveAttribute(path, source);
  const script = file !== null && /\.m?js$/i.test(file) ? read(file) : null;
  if (script === null) return "";
  return `<script${kept} src="${dataUri("text/javascript", script)}"></script>`;
}

function inlinePictures(html: string, path: string, read: AssetReader): string {
  return html
    .replace(SOURCE, (written: string, start: string, double?: string, single?: string) => {
      const reference = double ?? single ?? "";
      const uri = pictureUri(reference, path, read, dataUri);
      if (uri === null) return written;
      const quote = double === undefined ? "'" : '"';
      // The value may stand in a script's text, between quotes of either kind.
      return `${start}${quote}${uri.replaceAll("'", "%27")}${quote}`;
    })
    .replace(SOURCE_SET, (written: string, start: string, double?: string, single?: string) => {
      const set = double ?? single ?? "";
      if (/data:/i.test(set)) return written;
      const inlined = inlineSourceSet(set, path, read);
      if (inlined === null) return written;
      const quote = double === undefined ? "'" : '"';
      const lostLines = "\n".repeat(countLineFeeds(set) - countLineFeeds(inlined));
      return `${start}${quote}${escapeAttribute(inlined)}${quote}${lostLines}`;
    });
}

/** Null when the set names no SVG file of the workspace. */
function inlineSourceSet(set: string, path: string, read: AssetReader): string | null {
  let hasPicture = false;
  const candidates = set.split(",").map((candidate) => {
    const [reference = "", ...descriptors] = candidate.trim().split(/\s+/);
    const uri = pictureUri(reference, path, read, dataUriBase64);
    if (uri === null) return candidate.trim();
    hasPicture = true;
    return [uri, ...descriptors].join(" ");
  });
  return hasPicture ? candidates.join(", ") : null;
}

/** Null when the reference is no SVG file of the workspace. */
function pictureUri(
  reference: string,
  path: string,
  read: AssetReader,
  encode: (mediaType: string, text: string) => string,
): string | null {
  const file = resolveAttribute(path, reference);
  if (file === null || !/\.svg$/i.test(file)) return null;
  const svg = read(file);
  return svg === null ? "data:," : encode("image/svg+xml", svg) + fragmentOf(reference);
}

function addViewport(html: string, width: number): string {
  const viewport = `<meta name="viewport" content="width=${width}, initial-scale=1, maximum-scale=1">`;
  let root: MarkupTag | null = null;
  for (const tag of scanTags(html)) {
    if (tag.kind === "end") continue;
    if (tag.name === "head") return insert(html, tag.end, viewport);
    if (tag.name === "html") root ??= tag;
  }
  const head = `<head>${CHARSET}${viewport}</head>`;
  if (root) return insert(html, root.end, head);
  // On one line, so that the page's lines keep their numbers.
  return `<!doctype html><html>${head}<body>${html}</body></html>`;
}

function countLineFeeds(text: string): number {
  return text.split("\n").length - 1;
}

function insert(text: string, at: number, addition: string): string {
  return text.slice(0, at) + addition + text.slice(at);
}
