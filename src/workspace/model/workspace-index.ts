/**
 * An immutable index of a file tree: an entry for each file and folder, ordered children and counts.
 * The root folder is the path "". Texts are ordered by code unit.
 */
import { HEAVY_DIR_NAMES } from "./heavy-dirs.ts";
import { classifyPath, type PathClass } from "./path-class.ts";
import { baseName, foldersAbove, parentPath } from "./path-name.ts";
import { compareTexts } from "./text-order.ts";

export interface EntryDescription {
  path: string;
  kind: "file" | "dir";
  /** Bytes. */
  size?: number | null;
  /** Milliseconds. */
  mtime?: number;
}

/**
 * Entries are frozen one by one when the index is built, so the same object can be handed to many
 * readers and kept for a later comparison.
 */
export interface IndexEntry {
  readonly path: string;
  readonly name: string;
  /**
   * Empty for an entry at the top level, since the root has no entry of its own.
   */
  readonly parent: string;
  /** Number of segments. */
  readonly depth: number;
  readonly kind: "file" | "dir";
  /**
   * Bytes; 0 when the description gave null or nothing, and for an implicit folder.
   */
  readonly size: number;
  readonly class: PathClass;
  readonly inHeavyDir: boolean;
  /** No description named this folder; something in it needed it. */
  readonly implicit: boolean;
  readonly mtime?: number;
  /** On heavy folders: all files at any depth below. */
  readonly collapsed?: Readonly<Collapsed>;
}

interface Collapsed {
  fileCount: number;
  totalBytes: number;
}

/**
 * Text, binary and other files add up to `fileCount`. The heavy counts are parts of `fileCount`
 * and `totalBytes`, not additions to them.
 */
export interface IndexSummary {
  readonly entryCount: number;
  readonly fileCount: number;
  readonly dirCount: number;
  readonly heavyDirCount: number;
  readonly totalBytes: number;
  /** Files inside heavy folders. */
  readonly heavyFileCount: number;
  readonly heavyBytes: number;
  readonly textFileCount: number;
  readonly binaryFileCount: number;
  readonly otherFileCount: number;
  readonly maxDepth: number;
}

export interface WorkspaceIndex {
  /** An ancestor always precedes its descendants. */
  readonly entries: ReadonlyMap<string, IndexEntry>;
  /** Paths of the children by folder; an empty folder has no list, the root always has one. */
  readonly children: ReadonlyMap<string, readonly string[]>;
  readonly summary: IndexSummary;
}

export interface IndexDifference {
  added: IndexEntry[];
  removed: IndexEntry[];
  changed: { path: string; before: IndexEntry; after: IndexEntry }[];
}

/**
 * Thrown for a bad path, kind, size or time, and when one path would have to be file and folder at
 * once.
 */
export class WorkspaceIndexError extends Error {
  override name = "WorkspaceIndexError";
}

/** An entry while the index is being built. */
interface Draft {
  path: string;
  /**
   * Null at the top level. Otherwise the parent was put into the map before this draft, an order
   * on which the later passes rely.
   */
  parent: Draft | null;
  kind: "file" | "dir";
  size: number;
  implicit: boolean;
  mtime: number | undefined;
  /** The nearest heavy folder above. */
  heavyAncestor: Draft | null;
  /** Only on heavy folders. */
  collapsed: Collapsed | null;
}

export function validatePath(path: unknown): { ok: true } | { ok: false; reason: string } {
  const reason = faultOfPath(path);
  return reason === null ? { ok: true } : { ok: false, reason };
}

export function assertValidPath(path: unknown): void {
  const reason = faultOfPath(path);
  if (reason === null) return;
  throw new WorkspaceIndexError(`path tidak valid ${JSON.stringify(path)}: ${reason}`);
}

/**
 * Descriptions may come in any order, as a folder first met through its contents is made at once
 * and completed when its own description arrives. One bad description throws and no index results.
 */
export function buildIndex(descriptions: readonly EntryDescription[]): WorkspaceIndex {
  const drafts = new Map<string, Draft>();
  for (const description of descriptions) addDescription(drafts, description);
  countCollapsed(drafts);

  const entries = new Map<string, IndexEntry>();
  // The root gets its list beforehand, so even an index without entries has one.
  const siblings = new Map<string, IndexEntry[]>([["", []]]);
  for (const draft of drafts.values()) {
    // The parent's entry is already there because drafts keep their order of insertion, ancestors
    // first. At the top level the lookup of "" finds nothing, and `toEntry` takes that as the
    // root.
    const entry = toEntry(draft, entries.get(draft.parent?.path ?? ""));
    entries.set(entry.path, entry);
    const list = siblings.get(entry.parent);
    if (list) list.push(entry);
    else siblings.set(entry.parent, [entry]);
  }
  const children = new Map<string, readonly string[]>();
  for (const [folder, list] of siblings) {
    children.set(folder, Object.freeze(list.sort(compareSiblings).map(({ path }) => path)));
  }
  return Object.freeze({ entries, children, summary: summarize(entries.values()) });
}

export function getEntry(index: WorkspaceIndex, path: string): IndexEntry | null {
  return index.entries.get(path) ?? null;
}

/** What is in a heavy folder stays hidden unless asked for. */
export function childrenOf(
  index: WorkspaceIndex,
  folder = "",
  { expandHeavy = false }: { expandHeavy?: boolean } = {},
): IndexEntry[] {
  // The root has no entry to look up. For other folders a malformed path throws, while an unknown
  // path or a file gives an empty list.
  if (folder !== "") {
    assertValidPath(folder);
    const entry = index.entries.get(folder);
    if (entry?.kind !== "dir" || (entry.class === "heavy-dir" && !expandHeavy)) return [];
  }
  const paths = index.children.get(folder) ?? [];
  return paths.flatMap((path) => index.entries.get(path) ?? []);
}

export function summarizeIndex(index: WorkspaceIndex): IndexSummary {
  return index.summary;
}

/**
 * Entries are matched by path alone, so a moved file shows up as one removed and one added.
 */
export function diffIndex(before: WorkspaceIndex, after: WorkspaceIndex): IndexDifference {
  const difference: IndexDifference = { added: [], removed: [], changed: [] };
  for (const entry of after.entries.values()) {
    const old = before.entries.get(entry.path);
    if (!old) difference.added.push(entry);
    else if (differs(old, entry)) {
      difference.changed.push({ path: entry.path, before: old, after: entry });
    }
  }
  for (const entry of before.entries.values()) {
    if (!after.entries.has(entry.path)) difference.removed.push(entry);
  }
  // The maps follow the order of the descriptions; sorting makes the result independent of it.
  for (const list of [difference.added, difference.removed, difference.changed]) {
    list.sort((a, b) => compareTexts(a.path, b.path));
  }
  return difference;
}

function faultOfPath(path: unknown): string | null {
  if (typeof path !== "string" || path === "") return "path kosong";
  // Only the first forbidden character decides the message: a backslash gets its own hint, any
  // control character the general one.
  const forbidden = /[\x00-\x1f\x7f\\]/.exec(path);
  if (forbidden?.[0] === "\\") return "backslash tidak diizinkan, gunakan '/'";
  if (forbidden) return "path mengandung karakter kontrol/NUL";
  // Has to come before the segment check, which would report the leading slash as an empty
  // segment.
  if (path.startsWith("/")) return "path absolut tidak diizinkan";
  // One letter and a colon at the start are enough: "c:x" is refused, "src/c:x" is not.
  if (/^[A-Za-z]:/.test(path)) return "path absolut (drive) tidak diizinkan";
  // Finds the first segment made of nothing, one dot or two dots. "a//b" and "a/" yield "",
  // "a/../b" yields "..", while ".env" and "..." pass, because the lookahead wants a slash or the
  // end right after the dots.
  const fault = /(?:^|\/)(\.{0,2})(?=\/|$)/.exec(path);
  switch (fault?.[1]) {
    case "":
      return "segmen path kosong";
    case "..":
      return "traversal '..' tidak diizinkan";
    case ".":
      return "segmen '.' tidak diizinkan";
  }
  return null;
}

function addDescription(drafts: Map<string, Draft>, description: EntryDescription): void {
  const { path, kind, mtime } = description;
  const size = description.size ?? 0;
  assertValidPath(path);
  // Checked at run time as well, since descriptions may come from data that the compiler never
  // saw.
  if (kind !== "file" && kind !== "dir") fail("kind tidak valid untuk", path, String(kind));
  if (!isCount(size)) fail("size tidak valid untuk", path, String(size));
  if (mtime !== undefined && !isCount(mtime)) {
    fail("mtime tidak valid untuk", path, String(mtime));
  }
  // Runs before the path itself is added, which keeps every ancestor ahead of its descendants in
  // the map.
  const parent = ensureFolder(drafts, path);
  const known = drafts.get(path);
  if (!known) {
    addDraft(drafts, { path, parent, kind, size, implicit: false, mtime });
    return;
  }
  if (known.kind !== kind) fail("konflik kind pada", path, `${known.kind} vs ${kind}`);
  // A repeated description wins, but an unknown time doesn't erase a known one: size 10 and time
  // 5, followed by a description with neither, leave size 0 and time 5.
  known.size = size;
  known.mtime = mtime ?? known.mtime;
  known.implicit = false;
}

/** The folder that holds the path, made with its own folders where they are missing. */
function ensureFolder(drafts: Map<string, Draft>, path: string): Draft | null {
  // Shortcut for the usual case: a known parent folder already has its own ancestors.
  const direct = drafts.get(parentPath(path));
  if (direct?.kind === "dir") return direct;
  let folder: Draft | null = null;
  for (const ancestor of foldersAbove(path)) {
    const known = drafts.get(ancestor);
    if (known?.kind === "file") {
      throw new WorkspaceIndexError(
        `berkas ${JSON.stringify(ancestor)} tidak bisa menjadi leluhur ${JSON.stringify(path)}`,
      );
    }
    // Each folder becomes the parent of the next. For "a/b/c.txt" in an empty map, "a" is made
    // without a parent, then "a/b" below it, both implicit.
    folder =
      known ??
      addDraft(drafts, {
        path: ancestor,
        parent: folder,
        kind: "dir",
        size: 0,
        implicit: true,
        mtime: undefined,
      });
  }
  return folder;
}

function addDraft(
  drafts: Map<string, Draft>,
  description: Omit<Draft, "heavyAncestor" | "collapsed">,
): Draft {
  const { path, parent, kind } = description;
  // A file that bears such a name is not heavy.
  const isHeavy = kind === "dir" && HEAVY_DIR_NAMES.has(baseName(path));
  const draft: Draft = {
    ...description,
    heavyAncestor: parent?.collapsed ? parent : (parent?.heavyAncestor ?? null),
    collapsed: isHeavy ? { fileCount: 0, totalBytes: 0 } : null,
  };
  drafts.set(path, draft);
  return draft;
}

/** From the last to the first: a heavy folder is complete when it counts for the one above it. */
function countCollapsed(drafts: ReadonlyMap<string, Draft>): void {
  for (const { kind, size, collapsed, heavyAncestor } of [...drafts.values()].reverse()) {
    const above = heavyAncestor?.collapsed;
    if (!above) continue;
    // A file counts only for its nearest heavy folder, which later passes its sum upwards. With 2
    // files of 30 bytes in an inner heavy folder and one of 10 beside it, the outer one gets 3
    // files and 40 bytes. Ordinary folders add nothing.
    above.fileCount += kind === "file" ? 1 : (collapsed?.fileCount ?? 0);
    above.totalBytes += kind === "file" ? size : (collapsed?.totalBytes ?? 0);
  }
}

function toEntry(draft: Draft, parent: IndexEntry | undefined): IndexEntry {
  const { path, kind, size, implicit, mtime, heavyAncestor, collapsed } = draft;
  // `mtime` and `collapsed` are left out altogether when there is nothing to tell. Depth starts at
  // 1 for the top level.
  return Object.freeze({
    path,
    name: baseName(path),
    parent: parent?.path ?? "",
    depth: (parent?.depth ?? 0) + 1,
    kind,
    size,
    class: classifyPath(path, kind),
    inHeavyDir: heavyAncestor !== null,
    implicit,
    ...(mtime !== undefined && { mtime }),
    ...(collapsed && { collapsed: Object.freeze(collapsed) }),
  });
}

function summarize(entries: Iterable<IndexEntry>): IndexSummary {
  const summary = {
    entryCount: 0,
    fileCount: 0,
    dirCount: 0,
    heavyDirCount: 0,
    totalBytes: 0,
    heavyFileCount: 0,
    heavyBytes: 0,
    textFileCount: 0,
    binaryFileCount: 0,
    otherFileCount: 0,
    maxDepth: 0,
  };
  for (const entry of entries) {
    summary.entryCount++;
    summary.maxDepth = Math.max(summary.maxDepth, entry.depth);
    if (entry.kind === "dir") {
      summary.dirCount++;
      if (entry.class === "heavy-dir") summary.heavyDirCount++;
      // A folder's own size stays out of the totals, though its depth has counted.
      continue;
    }
    summary.fileCount++;
    summary.totalBytes += entry.size;
    if (entry.class === "text") summary.textFileCount++;
    else if (entry.class === "binary") summary.binaryFileCount++;
    else summary.otherFileCount++;
    if (entry.inHeavyDir) {
      summary.heavyFileCount++;
      summary.heavyBytes += entry.size;
    }
  }
  return Object.freeze(summary);
}

/** Folders first. */
function compareSiblings(a: IndexEntry, b: IndexEntry): number {
  if (a.kind !== b.kind) return a.kind === "dir" ? -1 : 1;
  return compareTexts(a.name, b.name);
}

/** A time that only one side knows is no difference. */
function differs(before: IndexEntry, after: IndexEntry): boolean {
  // Contents aren't compared: a rewrite of equal length shows only through its time.
  if (before.kind !== after.kind || before.size !== after.size) return true;
  const areTimesKnown = before.mtime !== undefined && after.mtime !== undefined;
  return areTimesKnown && before.mtime !== after.mtime;
}

/**
 * Fractions pass, as times may have them; NaN, infinities and negative numbers don't.
 */
function isCount(value: unknown): boolean {
  return typeof value === "number" && Number.isFinite(value) && value >= 0;
}

function fail(what: string, path: string, value: string): never {
  throw new WorkspaceIndexError(`${what} ${JSON.stringify(path)}: ${value}`);
}
