/** Makes one sheet of a stylesheet and what it imports, with its SVG pictures inside. */
import { type AssetReader, dataUri, fragmentOf, resolvePath } from "./assets.ts";

interface OpenSheet {
  css: string;
  path: string;
  /** So far it is written. */
  at: number;
  /** Behind the last ";" there is no import. */
  lastSemicolon: number;
  /** Closes the blocks of its import's conditions. */
  closing: string;
}

interface SheetReference {
  start: number;
  end: number;
  target: string;
  /** Null for a picture, else what stands behind the import's address. */
  conditions: string | null;
}

const QUOTED = `"([^"\\n]*)"|'([^'\\n]*)'`;
const URL_TOKEN = `url\\((?:\\s*"([^"\\n]*)"\\s*|\\s*'([^'\\n]*)'\\s*|([^"'()]*))\\)`;
const PICTURE = new RegExp(URL_TOKEN, "iy");
const IMPORT = new RegExp(`@import\\s+(?:${URL_TOKEN}|${QUOTED}|([^"'()\\s;]+))([^;]*);`, "iy");
const NEXT = /\/\*[\s\S]*?(?:\*\/|$)|@import\s|url\(/gi;
const LAYER =
  /^layer(?:\(([^)]*)\)|\s+(?!(?:all|print|screen|speech|not|only)\b)([\w-]+))?(?=\s|$)/i;

/**
 * Every sheet comes in once, so sheets may import each other. An import that is not in the workspace
 * vanishes.
 */
export function flattenStylesheet(css: string, path: string, read: AssetReader): string {
  const visited = new Set([path]);
  const written: string[] = [];
  const sheets = [openSheet(css, path, "")];
  for (let sheet = sheets.at(-1); sheet; sheet = sheets.at(-1)) {
    const reference = findReference(sheet);
    written.push(sheet.css.slice(sheet.at, reference?.start));
    if (!reference) {
      written.push(sheet.closing);
      sheets.pop();
      continue;
    }
    const { start, end, target, conditions } = reference;
    sheet.at = end;
    const targetPath = resolvePath(sheet.path, target.trim());
    if (conditions === null) {
      const picture = pictureUrl(target, targetPath, read);
      written.push(picture ?? sheet.css.slice(start, end));
      continue;
    }
    if (targetPath === null || visited.has(targetPath) || !/\.css$/i.test(targetPath)) continue;
    const imported = read(targetPath);
    if (imported === null) continue;
    visited.add(targetPath);
    const blocks = conditionBlocks(conditions);
    written.push(...blocks.map((block) => `${block} {\n`));
    sheets.push(openSheet(imported, targetPath, "\n}".repeat(blocks.length)));
  }
  return written.join("");
}

function openSheet(css: string, path: string, closing: string): OpenSheet {
  return { css, path, at: 0, lastSemicolon: css.lastIndexOf(";"), closing };
}

/** The next import or url() outside comments. */
function findReference({ css, at, lastSemicolon }: OpenSheet): SheetReference | null {
  NEXT.lastIndex = at;
  for (let next = NEXT.exec(css); next; next = NEXT.exec(css)) {
    const start = next.index;
    const isImport = next[0].startsWith("@");
    if (next[0].startsWith("/*") || (isImport && start > lastSemicolon)) continue;
    const pattern = isImport ? IMPORT : PICTURE;
    pattern.lastIndex = start;
    const match = pattern.exec(css);
    if (!match) continue;
    const groups = match.slice(1);
    const conditions = isImport ? (groups.pop() ?? "") : null;
    const target = groups.find((group) => group !== undefined) ?? "";
    return { start, end: pattern.lastIndex, target, conditions };
  }
  return null;
}

/** Null when the reference is no SVG file of the workspace. */
function pictureUrl(reference: string, path: string | null, read: AssetReader): string | null {
  if (path === null || !/\.svg$/i.test(path)) return null;
  const svg = read(path);
  if (svg === null) return "url(data:,)";
  return `url("${dataUri("image/svg+xml", svg)}${fragmentOf(reference.trim())}")`;
}

/** The blocks around an imported sheet, the outermost first: layer, supports, media. */
function conditionBlocks(conditions: string): string[] {
  const blocks: string[] = [];
  let rest = conditions.trim();
  const layer = LAYER.exec(rest);
  if (layer) {
    blocks.push(`@layer ${layer[1] ?? layer[2] ?? ""}`.trim());
    rest = rest.slice(layer[0].length).trim();
  }
  const supports = /^supports\s*\(/i.exec(rest);
  const close = supports ? matchingParenthesis(rest, supports[0].length) : -1;
  if (supports && close >= 0) {
    blocks.push(`@supports (${rest.slice(supports[0].length, close)})`);
    rest = rest.slice(close + 1).trim();
  }
  if (rest !== "") blocks.push(`@media ${rest}`);
  return blocks;
}

/** Closes the one before `from`; -1 when nothing does. */
function matchingParenthesis(text: string, from: number): number {
  let depth = 1;
  for (let i = from; i < text.length; i++) {
    if (text[i] === "(") depth++;
    else if (text[i] === ")" && --depth === 0) return i;
  }
  return -1;
}
