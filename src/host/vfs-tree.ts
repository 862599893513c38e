/**
 * The tree of files and folders in memory, and the errors that a file system over it raises. Paths are
 * absolute, without "." and "..".
 */
import { kembarHuruf } from "../engine/util/huruf-kembar.ts";
import { dirname, resolve } from "./shims/path.ts";

export type ErrorCode =
  | "ENOENT"
  | "EISDIR"
  | "ENOTDIR"
  | "EEXIST"
  | "ENOTEMPTY"
  | "EROFS"
  | "ELINK"
  | "ETWIN"
  | "EOUTSIDE";

export interface DiskStatus {
  /** In bytes. */
  size: number;
  mtime: number;
}

export interface FileNode {
  kind: "file";
  /** null until a lazily listed file is read. */
  text: string | null;
  /** The text came from the backend, so the bytes must come from there too. */
  fromBackend: boolean;
  /** Whether the bytes are a text; null until somebody has looked. */
  isText: boolean | null;
  /** In bytes; null when it has to be counted from the text. */
  size: number | null;
  mtimeMs: number;
  /** The number of the change that has left it so; 0 as the device has listed it. */
  change: number;
}

export interface FolderNode {
  kind: "folder";
  children: Map<string, TreeNode>;
  mtimeMs: number;
  /** Only the device knows what is in it. */
  folded: boolean;
}

export type TreeNode = FileNode | FolderNode;

/** A file that came, changed or went. The path is absolute. */
export interface ChangedFile {
  path: string;
  kind: "created" | "changed" | "deleted";
}

/** Relative path → text. */
export type FolderTexts = Record<string, string>;

export interface ListedFile extends DiskStatus {
  path: string;
  /** Of a link: the listed file that it leads to. */
  sameAs?: string;
}

/** What else the device has shown. The paths are relative. */
export interface Beside {
  /** On the device, but in no list: folders behind links, names that differ from a listed one in letter case only. */
  unlisted?: readonly string[];
  /** Links → what they lead to, whether they are listed or not. */
  links?: ReadonlyMap<string, string>;
}

const MESSAGES: Record<ErrorCode, string> = {
  ENOENT: "berkas atau folder tidak ada",
  EISDIR: "ini folder, bukan berkas",
  ENOTDIR: "ini berkas, bukan folder",
  EEXIST: "sudah ada",
  ENOTEMPTY: "folder tidak kosong",
  EROFS: "hanya-baca (milik engine)",
  ELINK: "tautan tidak dapat diikuti",
  ETWIN: "nama yang sama sudah ada dengan huruf besar/kecil lain",
  EOUTSIDE: "di luar folder proyek",
};

const NOTHING: ReadonlyMap<string, TreeNode> = new Map();

export class VfsError extends Error {
  readonly code: ErrorCode;
  readonly path: string;
  constructor(code: ErrorCode, path: string) {
    super(`${code}: ${MESSAGES[code]}, "${path}"`);
    this.name = "VfsError";
    this.code = code;
    this.path = path;
  }
}

export class FileTree {
  private readonly root = newFolder();
  private readonly mountPoints = new Set<string>();
  /**
   * Links → the files that they lead to. Both names have one node, and where they don't, somebody has put something
   * else in the place of one since the tree was listed.
   */
  private links: ReadonlyMap<string, string> = new Map();
  /** Where all links lead. */
  private targets: ReadonlyMap<string, string> = new Map();
  private unlisted: ReadonlySet<string> = new Set();
  private readonly home: string;
  private readonly isFolded: (folder: string) => boolean;

  /** Nothing may change outside of `home`. Of a folder for which `isFolded` holds the tree keeps nothing but the folder. */
  constructor(home: string, isFolded: (folder: string) => boolean) {
    this.home = home;
    this.isFolded = isFolded;
  }

  find(absolute: string): TreeNode | null {
    return findFrom(this.root, segments(absolute));
  }

  /** Whether it has the folder above the path. */
  hasParent(absolute: string): boolean {
    return this.parentFolder(absolute) !== null;
  }

  /** Whether the tree keeps nothing of what is there, since a folder above it is folded or it is in no list. */
  isInFolded(absolute: string): boolean {
    let node: TreeNode | undefined = this.root;
    let path = "";
    for (const name of segments(absolute)) {
      path += `/${name}`;
      if (node?.kind === "folder" && node.folded) return true;
      if (this.unlisted.has(path)) return true;
      node = node?.kind === "folder" ? node.children.get(name) : undefined;
    }
    return false;
  }

  /** Whether something is there that no list shows. */
  isUnlisted(absolute: string): boolean {
    return this.unlisted.has(absolute);
  }

  /** Whether only the device knows all that is in the folder. */
  hidesSome(folder: string): boolean {
    for (const path of this.unlisted) if (dirname(path) === folder) return true;
    return false;
  }

  /** The path with each link on the way followed, as far as they lead to places below the same root. */
  realPath(absolute: string): string {
    let place = "";
    for (const name of segments(absolute)) {
      place += `/${name}`;
      place = this.targets.get(place) ?? place;
    }
    return place || "/";
  }

  /**
   * What has the name already, but for its capital letters, of the first thing on the way that is not there yet. Many a
   * disk and every archive has room for only one of them, and so have the lists. Tools have rules of their own for what
   * is in their folders.
   */
  twinOf(absolute: string): string | null {
    let folder = this.root;
    let path = "";
    for (const name of segments(absolute)) {
      if (folder.folded || this.unlisted.has(`${path}/${name}`)) return null;
      const child = folder.children.get(name);
      if (!child) {
        const above = path || "/";
        const hidden = [...this.unlisted].filter((one) => dirname(one) === above).map(lastName);
        const twin = kembarHuruf(name, folder.children.keys()) ?? kembarHuruf(name, hidden);
        return twin === undefined ? null : `${path}/${twin}`;
      }
      if (child.kind === "file") return null;
      path += `/${name}`;
      folder = child;
    }
    return null;
  }

  /** Relative paths in the order of their code units. */
  list(root: string, kind: TreeNode["kind"]): string[] {
    const folder = this.find(root);
    const result: string[] = [];
    if (folder?.kind !== "folder") return result;
    walk(folder, "", (relative, node) => {
      if (node.kind === kind) result.push(relative);
    });
    return result.sort();
  }

  place(absolute: string, node: TreeNode): void {
    if (this.isInFolded(absolute)) return;
    this.ensureFolder(dirname(absolute)).children.set(lastName(absolute), node);
  }

  /** A new text for the file, under each of its names. Gives what has changed of all that the tree keeps. */
  put(absolute: string, file: FileNode): readonly ChangedFile[] {
    const main = this.mainName(absolute);
    const names = new Set([absolute, main]);
    for (const link of this.links.keys()) if (this.mainName(link) === main) names.add(link);
    return [...names].flatMap((name) => {
      if (this.isInFolded(name)) return [];
      const old = this.find(name);
      this.place(name, file);
      return changedFiles(name, old, file);
    });
  }

  /** Of a link to a file that the tree has: that file, also when a folder above it is the link. All others have one name. */
  mainName(absolute: string): string {
    const path = this.listedPath(absolute);
    const file = this.links.get(path);
    if (file === undefined) return path;
    const node = this.find(path);
    return node !== null && node === this.find(file) ? file : path;
  }

  /** Folders that are links are in no list, but what they lead to may be. */
  private listedPath(absolute: string): string {
    if (this.targets.size === 0 || !this.isInFolded(absolute)) return absolute;
    const listed = resolve(this.realPath(dirname(absolute)), lastName(absolute));
    return this.find(listed) ? listed : absolute;
  }

  remove(absolute: string): void {
    this.parentFolder(absolute)?.children.delete(lastName(absolute));
  }

  /** `node` is what was at the source; only the device may have known it. */
  move(node: TreeNode, source: string, target: string): void {
    this.remove(source);
    const folding = node.kind === "folder" && this.isFolded(target);
    this.place(target, folding ? newFolder(true) : node);
  }

  /** With the folders above it. Stops where the tree keeps nothing. */
  ensureFolder(absolute: string): FolderNode {
    let folder = this.root;
    let path = "";
    for (const name of segments(absolute)) {
      path += `/${name}`;
      if (folder.folded || this.unlisted.has(path)) break;
      let child = folder.children.get(name);
      if (!child) {
        child = newFolder(this.isFolded(path));
        folder.children.set(name, child);
      }
      if (child.kind === "file") throw new VfsError("ENOTDIR", absolute);
      folder = child;
    }
    return folder;
  }

  /**
   * A text that is in memory stays only while its file is listed with the same size and time. Gives the files
   * that are not as they were.
   */
  replace(
    root: string,
    files: readonly ListedFile[],
    folders: readonly string[],
    { unlisted = [], links: targets = new Map() }: Beside = {},
  ): readonly ChangedFile[] {
    const top = this.ensureFolder(root);
    const old: FolderNode = { ...top };
    const listed = new Set(folders);
    this.unlisted = new Set(
      unlisted.filter((path) => !listed.has(path)).map((path) => resolve(root, path)),
    );
    this.targets = new Map(
      Array.from(targets, ([link, target]) => [resolve(root, link), resolve(root, target)]),
    );
    top.children = new Map();
    for (const relative of folders) this.ensureFolder(resolve(root, relative));
    const links = new Map<string, string>();
    for (const one of files) {
      const { path, size, mtime, sameAs } = one;
      if (sameAs !== undefined) {
        links.set(resolve(root, path), resolve(root, sameAs));
        continue;
      }
      const before = findFrom(old, path.split("/"));
      const same = before?.kind === "file" && before.size === size && before.mtimeMs === mtime;
      this.place(resolve(root, path), same ? before : unreadFile(one));
    }
    for (const [link, file] of links) {
      const node = this.find(file);
      if (node) this.place(link, node);
    }
    this.links = links;
    return changedFiles(root, old, top);
  }

  /** Puts texts there that nobody can change, in place of those from before. */
  mount(point: string, contents: FolderTexts): void {
    this.mountPoints.add(point);
    this.ensureFolder(point).children.clear();
    for (const [relative, text] of Object.entries(contents)) {
      const path = resolve(point, relative);
      this.ensureFolder(dirname(path)).children.set(lastName(path), newFile(text));
    }
  }

  /** With its content, a folder may not hold such a text either. */
  refuseMounted(absolute: string, withContent = false): void {
    for (const point of this.mountPoints) {
      if (contains(point, absolute) || (withContent && contains(absolute, point))) {
        throw new VfsError("EROFS", absolute);
      }
    }
    if (!contains(this.home, absolute)) throw new VfsError("EOUTSIDE", absolute);
  }

  private parentFolder(absolute: string): FolderNode | null {
    const parent = this.find(dirname(absolute));
    return parent?.kind === "folder" ? parent : null;
  }
}

export function newFolder(folded = false): FolderNode {
  return { kind: "folder", children: new Map(), mtimeMs: Date.now(), folded };
}

export function unreadFile({ size, mtime }: DiskStatus): FileNode {
  const mtimeMs = mtime;
  return { kind: "file", text: null, fromBackend: true, isText: null, size, mtimeMs, change: 0 };
}

export function newFile(
  text: string,
  status?: DiskStatus,
  change = 0,
): FileNode & { text: string } {
  return {
    kind: "file",
    text,
    fromBackend: false,
    isText: !text.includes("\0"),
    size: status?.size ?? null,
    mtimeMs: status?.mtime ?? Date.now(),
    change,
  };
}

/** The files that are not as they were once `after` has taken the place of `before`. Of one that is, the node stays. */
export function changedFiles(
  path: string,
  before: TreeNode | null,
  after: TreeNode | null,
): ChangedFile[] {
  const changed: ChangedFile[] = [];
  collectChanges(path, before, after, changed);
  return changed;
}

function collectChanges(
  path: string,
  before: TreeNode | null,
  after: TreeNode | null,
  changed: ChangedFile[],
): void {
  if (before === after) return;
  if (after?.kind === "file") {
    changed.push({ path, kind: before?.kind === "file" ? "changed" : "created" });
  } else if (before?.kind === "file") changed.push({ path, kind: "deleted" });
  const old = childrenOf(before);
  const present = childrenOf(after);
  const prefix = path === "/" ? path : `${path}/`;
  for (const [name, child] of old) {
    if (!present.has(name)) collectChanges(prefix + name, child, null, changed);
  }
  for (const [name, child] of present) {
    collectChanges(prefix + name, old.get(name) ?? null, child, changed);
  }
}

function childrenOf(node: TreeNode | null): ReadonlyMap<string, TreeNode> {
  return node?.kind === "folder" ? node.children : NOTHING;
}

function findFrom(root: FolderNode, names: readonly string[]): TreeNode | null {
  let node: TreeNode = root;
  for (const name of names) {
    const child: TreeNode | undefined =
      node.kind === "folder" ? node.children.get(name) : undefined;
    if (!child) return null;
    node = child;
  }
  return node;
}

function segments(absolute: string): string[] {
  return absolute === "/" ? [] : absolute.slice(1).split("/");
}

export function lastName(absolute: string): string {
  return absolute.slice(absolute.lastIndexOf("/") + 1);
}

/** Whether `path` is `folder` or lies below it. */
export function contains(folder: string, path: string): boolean {
  return folder === "/" || path === folder || path.startsWith(`${folder}/`);
}

/** Children by code unit, the order in which the device lists them too. */
export function sorted(folder: FolderNode): [string, TreeNode][] {
  return [...folder.children].sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0));
}

function walk(
  folder: FolderNode,
  prefix: string,
  visit: (relative: string, node: TreeNode) => void,
) {
  for (const [name, node] of sorted(folder)) {
    visit(prefix + name, node);
    if (node.kind === "folder") walk(node, `${prefix}${name}/`, visit);
  }
}
