/** Places in the project's files that the language server names: definitions and references. */
import { uriToPath, WORKSPACE_ROOT } from "../../host/engine-facade.ts";
import { holdsWords, searchWords } from "../../workspace/model/text-fold.ts";
import {
  fieldOf,
  type LineSpan,
  lineSpanOf,
  listOf,
  positionOf,
  textOf,
} from "./protocol-values.ts";

/** `path` is the workspace's; an `endColumn` equal to `column` marks a place without length. */
export interface RelLocation extends LineSpan {
  readonly path: string;
}

/** A place and its line, as it was when the place was found. */
export interface ShownLocation extends RelLocation {
  readonly lineText: string;
}

export interface ReferenceList<Item = RelLocation> {
  readonly items: readonly Item[];
  /** There are more than were taken. */
  readonly truncated: boolean;
  /** Places that are not in the workspace. */
  readonly outside: number;
}

export interface ReferenceGroup<Item> {
  readonly path: string;
  readonly items: readonly Item[];
}

export const MAX_REFERENCES = 500;
export const MAX_DEFINITIONS = 100;

/** Null for what lies outside of the workspace. */
export function relPathFromUri(uri: string): string | null {
  const root = `${WORKSPACE_ROOT}/`;
  try {
    const path = uriToPath(uri);
    if (!path.startsWith(root) || path.length === root.length) return null;
    const relative = path.slice(root.length);
    return relative.split("/").includes("..") ? null : relative;
  } catch {
    return null;
  }
}

/** Each place once, by file and line. */
export function referencesFrom(locations: unknown, max = MAX_REFERENCES): ReferenceList {
  const found = new Map<string, RelLocation>();
  let outside = 0;
  let truncated = false;
  for (const location of listOf(locations)) {
    const uri = textOf(fieldOf(location, "uri"));
    if (uri === null) continue;
    const path = relPathFromUri(uri);
    if (path === null) {
      outside++;
      continue;
    }
    const item = locationIn(path, fieldOf(location, "range"));
    if (!item) continue;
    const key = JSON.stringify(item);
    if (found.has(key)) continue;
    if (found.size === max) {
      truncated = true;
      break;
    }
    found.set(key, item);
  }
  const { compare } = new Intl.Collator();
  const items = [...found.values()].sort(
    (a, b) => compare(a.path, b.path) || a.line - b.line || a.column - b.column,
  );
  return { items, truncated, outside };
}

/** Takes one location, several, or links to them. */
export function definitionsFrom(result: unknown): ReferenceList {
  const list = Array.isArray(result) ? result : result ? [result] : [];
  const locations = list.map((entry) => {
    const uri = fieldOf(entry, "targetUri");
    if (typeof uri !== "string") return entry;
    return { uri, range: fieldOf(entry, "targetSelectionRange") ?? fieldOf(entry, "targetRange") };
  });
  return referencesFrom(locations, MAX_DEFINITIONS);
}

/** `read` gives a file's text; it is asked once for each file. */
export function withLines(
  { items, ...rest }: ReferenceList,
  read: (path: string) => string,
): ReferenceList<ShownLocation> {
  const lines = new Map(
    [...new Set(items.map(({ path }) => path))].map((path) => [path, read(path).split("\n")]),
  );
  const lineOf = ({ path, line }: RelLocation) => lines.get(path)?.[line - 1]?.trim() ?? "";
  return { items: items.map((item) => ({ ...item, lineText: lineOf(item) })), ...rest };
}

/** Neighbours of one file, as a list sorted by file has them. */
export function groupReferences<Item extends RelLocation>(
  items: readonly Item[],
): ReferenceGroup<Item>[] {
  const groups: { path: string; items: Item[] }[] = [];
  for (const item of items) {
    const last = groups.at(-1);
    if (last?.path === item.path) last.items.push(item);
    else groups.push({ path: item.path, items: [item] });
  }
  return groups;
}

export function filterReferences<Item extends RelLocation>(
  items: readonly Item[],
  query: string,
): readonly Item[] {
  const words = searchWords(query);
  return items.filter(({ path }) => holdsWords(path, words));
}

function locationIn(path: string, range: unknown): RelLocation | null {
  const [line, character] = positionOf(range, "start");
  if (line === null || character === null) return null;
  const column = character + 1;
  return {
    path,
    line: line + 1,
    column,
    endColumn: lineSpanOf(range)?.endColumn ?? column,
  };
}
