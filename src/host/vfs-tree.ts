/**
 * The tree of files and folders that the in-memory file system holds, and the errors that it raises.
 * Paths are absolute, without "." and "..".
 */

export type ErrorCode = "ENOENT" | "EISDIR" | "ENOTDIR" | "EEXIST" | "ENOTEMPTY" | "EROFS";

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
  /** In bytes; null when it has to be counted from the text. */
  size: number | null;
  mtimeMs: number;
}

export interface FolderNode {
  kind: "folder";
  children: Map<string, TreeNode>;
  mtimeMs: number;
  /** Only the device knows what is in it. */
  folded: boolean;
}

export type TreeNode = FileNode | FolderNode;

const MESSAGES: Record<ErrorCode, string> = {
  ENOENT: "berkas atau folder tidak ada",
  EISDIR: "ini folder, bukan berkas",
  ENOTDIR: "ini berkas, bukan folder",
  EEXIST: "sudah ada",
  ENOTEMPTY: "folder tidak kosong",
  EROFS: "hanya-baca (milik engine)",
};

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

export function newFolder(folded = false): FolderNode {
  return { kind: "folder", children: new Map(), mtimeMs: Date.now(), folded };
}

export function unreadFile({ size, mtime }: DiskStatus): FileNode {
  return { kind: "file", text: null, fromBackend: true, size, mtimeMs: mtime };
}

export function newFile(text: string, status?: DiskStatus): FileNode {
  return {
    kind: "file",
    text,
    fromBackend: false,
    size: status?.size ?? null,
    mtimeMs: status?.mtime ?? Date.now(),
  };
}

export function findFrom(root: FolderNode, names: readonly string[]): TreeNode | null {
  let node: TreeNode = root;
  for (const name of names) {
    const child: TreeNode | undefined =
      node.kind === "folder" ? node.children.get(name) : undefined;
    if (!child) return null;
    node = child;
  }
  return node;
}

export function segments(absolute: string): string[] {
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

export function walk(
  folder: FolderNode,
  prefix: string,
  visit: (relative: string, node: TreeNode) => void,
) {
  for (const [name, node] of sorted(folder)) {
    visit(prefix + name, node);
    if (node.kind === "folder") walk(node, `${prefix}${name}/`, visit);
  }
}
