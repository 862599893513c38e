/**
 * The in-memory file system on which the engine works inside the app. Everything below the
 * backend's root goes to the device before a changing call returns, and is read from there on
 * first use. There are no symbolic links and no permissions.
 *
 * Folders such as "node_modules" stay folded there: memory holds nothing of what is in them, and every
 * question about it goes to the device.
 */
import { FOLDER_BESAR } from "../engine/util/folder-besar.ts";
import type { ReadText, TreeChild } from "../platform/device-protocol.ts";
import type { FileChange } from "../platform/files.ts";
import { utf8ByteLength } from "../platform/utf8.ts";
import {
  type FileCalls,
  type FileStatus,
  type FolderEntry,
  type NodeFs,
  nodeFsOver,
} from "./node-fs.ts";
import { dirname, join, resolve } from "./shims/path.ts";
import {
  contains,
  type DiskStatus,
  type FileNode,
  type FolderNode,
  findFrom,
  lastName,
  newFile,
  newFolder,
  segments,
  sorted,
  type TreeNode,
  unreadFile,
  VfsError,
  walk,
} from "./vfs-tree.ts";

export type { NodeFs } from "./node-fs.ts";
export { type DiskStatus, VfsError } from "./vfs-tree.ts";

/** Relative path → text. */
export type FolderTexts = Record<string, string>;

/** Where the files below `root` really are. Paths are relative to `root`; "." is all of it. */
export interface Backend {
  root: string;
  /**
   * Gives the size and time under which the next listing will show the file. `known` are those of the file
   * that is to be replaced, or null when there is none: with the code "CHANGED" it refuses to write over
   * whatever else is there.
   */
  write(path: string, text: string, known?: Known): DiskStatus;
  /** The same while the page goes on. */
  save(path: string, text: string, known?: Known): Promise<DiskStatus>;
  /** All of them or none; files with other texts than they should have are refused. */
  replace(changes: readonly FileChange[]): Promise<readonly DiskStatus[]>;
  mkdir(path: string): void;
  remove(path: string): void;
  /** Files and whole folders in one request, for which nobody has to wait. */
  removeAll(paths: readonly string[]): Promise<void>;
  /** Whatever is at the new place is in the way, unless a file may replace a file. */
  rename(from: string, to: string, replace: boolean): void;
  /** One file of any content, to a place where nothing is yet. */
  copy(from: string, to: string): DiskStatus;
  /** One unit per byte when the file is no text; null when it is gone. */
  read(path: string): string | null;
  readBytes(path: string): Uint8Array | null;
  /** All that is really in one folder; null when it is gone. */
  list(path: string): readonly TreeChild[] | null;
  /** Many files in one request, for which nobody has to wait. */
  texts(paths: readonly string[]): Promise<readonly ReadText[]>;
}

/** What is in a file's place, as far as memory knows; undefined where it keeps nothing. */
export type Known = DiskStatus | null | undefined;

export interface ListedFile extends DiskStatus {
  path: string;
}

/** Hears the file that was written, or null when folders or several files may have come or gone. */
export type VfsListener = (path: string | null) => void;

const FILE_MODE = 0o644;

export class Vfs implements FileCalls {
  readonly fs: NodeFs;
  private readonly root: FolderNode = newFolder();
  private readonly mountPoints = new Set<string>();
  private readonly listeners = new Set<VfsListener>();
  private backend: Backend | null = null;

  constructor() {
    this.fs = nodeFsOver(() => this);
  }

  subscribe(listener: VfsListener): () => void {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  }

  setBackend(backend: Backend): void {
    this.backend = { ...backend, root: resolve(backend.root) };
  }

  /** The engine's texts, in place of those that it had there. Nobody else can change them. */
  mount(point: string, contents: FolderTexts): void {
    const target = resolve(point);
    this.mountPoints.add(target);
    this.ensureFolder(target).children.clear();
    for (const [relative, text] of Object.entries(contents)) {
      const path = resolve(target, relative);
      this.ensureFolder(dirname(path)).children.set(lastName(path), newFile(text));
    }
  }

  // Whole trees.

  listFiles(root: string): string[] {
    return this.list(root, "file");
  }

  listDirs(root: string): string[] {
    return this.list(root, "folder");
  }

  snapshotTree(root: string): { files: FolderTexts; dirs: string[] } {
    const files: FolderTexts = {};
    for (const relative of this.listFiles(root)) {
      files[relative] = this.readText(join(resolve(root), relative));
    }
    return { files, dirs: this.listDirs(root) };
  }

  /**
   * Takes the tree as the device lists it. A text that was read or written before stays only while
   * the device shows its file with the same size and time.
   */
  replaceTreeLazy(root: string, entries: readonly ListedFile[], folders: readonly string[]): void {
    const target = resolve(root);
    const top = this.ensureFolder(target);
    const old: FolderNode = { ...top };
    top.children = new Map();
    for (const relative of folders) this.ensureFolder(resolve(target, relative));
    for (const one of entries) {
      const { path, size, mtime } = one;
      const before = findFrom(old, path.split("/"));
      const same = before?.kind === "file" && before.size === size && before.mtimeMs === mtime;
      this.place(resolve(target, path), same ? before : unreadFile(one));
    }
    this.notify();
  }

  // Single files and folders.

  exists(path: string): boolean {
    return this.nodeAt(resolve(path)) !== null;
  }

  readText(path: string): string {
    const absolute = resolve(path);
    return this.textOf(this.fileAt(absolute), absolute);
  }

  /** The text when it is in memory; null when it would have to be read first, or without a file. */
  loadedText(path: string): string | null {
    const node = this.find(resolve(path));
    return node?.kind === "file" ? node.text : null;
  }

  /** Reads a text ahead, so that whoever asks for it next need not wait for the device. */
  async prepareText(path: string): Promise<void> {
    const node = this.find(resolve(path));
    if (node?.kind !== "file" || node.text !== null) return;
    const [read] = await this.texts([path]);
    if ("text" in read) node.text ??= read.text;
  }

  readBytes(path: string): Uint8Array {
    const absolute = resolve(path);
    const file = this.fileAt(absolute);
    const relative = this.onDevice(absolute);
    if (!file.fromBackend || relative === null) return new TextEncoder().encode(file.text ?? "");
    const bytes = this.backend?.readBytes(relative);
    if (!bytes) throw new VfsError("ENOENT", absolute);
    return bytes;
  }

  /**
   * Texts of many files in the given order. Memory keeps none of them, and nothing but the caller
   * waits.
   */
  async texts(paths: readonly string[]): Promise<ReadText[]> {
    const result = paths.map((one) => this.textInMemory(resolve(one)));
    const toRead = result.flatMap((one, i) =>
      one === null ? (this.onDevice(resolve(paths[i])) ?? []) : [],
    );
    const read = toRead.length > 0 ? await this.backend?.texts(toRead) : [];
    const queue = (read ?? [])[Symbol.iterator]();
    return result.map((one) => one ?? queue.next().value ?? { error: "tidak ada jawaban" });
  }

  /**
   * Creates or replaces a file, with the folders above it. What memory does not know is never replaced:
   * another program has written it. Whoever has looked at the device himself says what he saw.
   */
  writeText(path: string, text: string, known?: Known): void {
    const absolute = resolve(path);
    this.refuseReadOnly(absolute);
    this.checkParent(absolute, true);
    this.write(absolute, text, known);
  }

  /** The same, but nobody waits for the device: memory has the text when the promise settles. */
  async saveText(path: string, text: string, known?: Known): Promise<void> {
    const absolute = resolve(path);
    const isInKnownFolder = this.parentFolder(absolute) !== null;
    if (await this.saveQuietly(absolute, text, known)) {
      this.notifyAbout(absolute, isInKnownFolder ? absolute : null);
    }
  }

  /** Many files together, with one notice for all of them. When one fails, the others are there even so. */
  async saveTexts(files: ReadonlyMap<string, string>): Promise<void> {
    const saves = Array.from(files, ([path, text]) => this.saveQuietly(resolve(path), text));
    const failed = (await Promise.allSettled(saves)).find(({ status }) => status === "rejected");
    this.notify();
    if (failed?.status === "rejected") throw failed.reason;
  }

  /** Texts of files on the device: all of them or none. Nobody but the caller waits. */
  async replaceTexts(changes: readonly FileChange[]): Promise<void> {
    const files = changes.map(({ path, before, after }) => {
      const absolute = resolve(path);
      const relative = this.onDevice(absolute);
      if (relative === null) throw new VfsError("ENOENT", absolute);
      return { absolute, old: this.find(absolute), change: { path: relative, before, after } };
    });
    const statuses = (await this.backend?.replace(files.map(({ change }) => change))) ?? [];
    for (const [i, { absolute, old, change }] of files.entries()) {
      // Whoever has changed the file meanwhile knows better what it holds.
      if (this.find(absolute) !== old) continue;
      this.place(absolute, newFile(change.after, statuses[i]));
      this.notifyAbout(absolute, absolute);
    }
  }

  /** False when memory has another text by now. */
  private async saveQuietly(
    absolute: string,
    text: string,
    known = this.known(absolute),
  ): Promise<boolean> {
    this.refuseReadOnly(absolute);
    this.checkParent(absolute, true);
    const old = this.find(absolute);
    if (old?.kind === "folder") throw new VfsError("EISDIR", absolute);
    const relative = this.onDevice(absolute);
    const status = relative === null ? undefined : await this.backend?.save(relative, text, known);
    // Whoever has changed the file meanwhile knows better what it holds.
    if (this.find(absolute) !== old) return false;
    this.place(absolute, newFile(text, status));
    return true;
  }

  /** What a new text of the file may replace. */
  known(path: string): Known {
    const absolute = resolve(path);
    if (this.onDevice(absolute) === null) return undefined;
    const node = this.find(absolute);
    if (!node) return this.isInFolded(absolute) ? undefined : null;
    return node.kind === "file"
      ? { size: this.sizeOf(node, absolute), mtime: node.mtimeMs }
      : undefined;
  }

  /** @internal for the facade: like `writeText`, but the parent must be there. */
  writeFile(path: string, text: string, exclusive: boolean): void {
    const absolute = resolve(path);
    if (exclusive && this.nodeAt(absolute)) throw new VfsError("EEXIST", absolute);
    this.refuseReadOnly(absolute);
    this.checkParent(absolute, false);
    this.write(absolute, text);
  }

  makeFolder(path: string, withParents: boolean): void {
    const absolute = resolve(path);
    const existing = this.nodeAt(absolute);
    if (existing) {
      if (withParents && existing.kind === "folder") return;
      throw new VfsError("EEXIST", absolute);
    }
    this.refuseReadOnly(absolute);
    this.checkParent(absolute, withParents);
    const relative = this.onDevice(absolute);
    if (relative !== null) this.backend?.mkdir(relative);
    this.ensureFolder(absolute);
    this.notifyAbout(absolute);
  }

  remove(path: string, { recursive = true, force = false } = {}): void {
    const absolute = resolve(path);
    const node = this.nodeAt(absolute);
    if (!node) {
      if (force) return;
      throw new VfsError("ENOENT", absolute);
    }
    if (node.kind === "folder" && !recursive) throw new VfsError("EISDIR", absolute);
    this.refuseReadOnly(absolute, true);
    if (this.backend && contains(absolute, this.backend.root)) {
      this.backend.remove(".");
    } else {
      const relative = this.onDevice(absolute);
      if (relative !== null) this.backend?.remove(relative);
    }
    // The workspace root itself stays: emptying it is what removing it means.
    if (node.kind === "folder" && (absolute === "/" || absolute === this.backend?.root)) {
      node.children.clear();
    } else {
      this.parentFolder(absolute)?.children.delete(lastName(absolute));
    }
    this.notifyAbout(absolute);
  }

  /** Files and whole folders, but never the backend's root. Keeps only the caller waiting. */
  async removeAll(paths: readonly string[]): Promise<void> {
    const absolute = paths.map((path) => resolve(path));
    for (const path of absolute) this.refuseReadOnly(path, true);
    const onDevice = absolute.flatMap((path) => this.onDevice(path) ?? []);
    if (onDevice.length > 0) await this.backend?.removeAll(onDevice);
    for (const path of absolute) this.parentFolder(path)?.children.delete(lastName(path));
    if (!absolute.every((path) => this.isInFolded(path))) this.notify();
  }

  rename(from: string, to: string): void {
    const source = resolve(from);
    const target = resolve(to);
    const node = this.nodeAt(source);
    if (!node) throw new VfsError("ENOENT", source);
    if (source === target) return;
    this.refuseReadOnly(source, true);
    this.refuseReadOnly(target, true);
    if (contains(source, target)) {
      throw new Error(`Folder "${source}" tidak dapat dipindahkan ke dalam dirinya sendiri.`);
    }
    this.checkParent(target, false);
    const replaced = this.nodeAt(target);
    if (replaced?.kind === "folder") {
      if (node.kind === "file") throw new VfsError("EISDIR", target);
      if (this.entriesOf(target).length > 0) throw new VfsError("ENOTEMPTY", target);
    } else if (replaced && node.kind === "folder") {
      throw new VfsError("ENOTDIR", target);
    }
    this.renameOnDevice(source, target, replaced !== null);
    this.moveNode(node, source, target);
  }

  /** Somebody has had the device move a file or folder, and memory follows. */
  noteMove(from: string, to: string): void {
    const source = resolve(from);
    const node = this.find(source);
    if (node) this.moveNode(node, source, resolve(to));
  }

  private moveNode(node: TreeNode, source: string, target: string): void {
    this.parentFolder(source)?.children.delete(lastName(source));
    const folding = node.kind === "folder" && this.isFolded(target);
    this.place(target, folding ? newFolder(true) : node);
    this.notify();
  }

  /** One file, in place of the one that is there. What lies on the device does not pass through memory. */
  copy(from: string, to: string): void {
    const source = resolve(from);
    const target = resolve(to);
    const file = this.fileAt(source);
    const sourceOnDevice = this.onDevice(source);
    const targetOnDevice = this.onDevice(target);
    if (!this.backend || sourceOnDevice === null || targetOnDevice === null) {
      this.writeFile(target, this.textOf(file, source), false);
      return;
    }
    if (source === target) return;
    const old = this.nodeAt(target);
    if (old?.kind === "folder") throw new VfsError("EISDIR", target);
    this.checkParent(target, false);
    if (old) this.backend.remove(targetOnDevice);
    this.place(target, unreadFile(this.backend.copy(sourceOnDevice, targetOnDevice)));
    this.notifyAbout(target, target);
  }

  status(path: string): FileStatus | null {
    const absolute = resolve(path);
    const node = this.nodeAt(absolute);
    if (!node) return null;
    const folder = node.kind === "folder";
    return {
      size: folder ? 0 : this.sizeOf(node, absolute),
      mtimeMs: node.mtimeMs,
      mode: FILE_MODE,
      isFile: () => !folder,
      isDirectory: () => folder,
      isSymbolicLink: () => false,
    };
  }

  entriesOf(path: string): FolderEntry[] {
    const absolute = resolve(path);
    const node = this.nodeAt(absolute);
    if (!node) throw new VfsError("ENOENT", absolute);
    if (node.kind === "file") throw new VfsError("ENOTDIR", absolute);
    if (node.folded) return this.realEntries(absolute);
    const size = (name: string, child: TreeNode) =>
      child.kind === "file" ? this.sizeOf(child, join(absolute, name)) : 0;
    return sorted(node).map(([name, child]) => ({
      name,
      get size() {
        return size(name, child);
      },
      isFile: () => child.kind === "file",
      isDirectory: () => child.kind === "folder",
      isSymbolicLink: () => false,
    }));
  }

  /** Like `entriesOf`, with all that a listing of the project leaves out: links, names like twins. */
  realEntries(path: string): FolderEntry[] {
    const absolute = resolve(path);
    if (!this.backend || !contains(this.backend.root, absolute)) return this.entriesOf(absolute);
    const contents = this.backend.list(this.onDevice(absolute) ?? ".");
    if (!contents) throw new VfsError("ENOENT", absolute);
    return contents
      .map(({ name, kind, size }) => ({
        name,
        size,
        isFile: () => kind === "file",
        isDirectory: () => kind === "dir",
        isSymbolicLink: () => kind !== "file" && kind !== "dir",
      }))
      .sort((a, b) => (a.name < b.name ? -1 : 1));
  }

  // Backend first, memory second: a write that fails changes nothing.

  private write(absolute: string, text: string, known = this.known(absolute)): void {
    const old = this.find(absolute);
    if (old?.kind === "folder") throw new VfsError("EISDIR", absolute);
    const isInKnownFolder = this.parentFolder(absolute) !== null;
    const relative = this.onDevice(absolute);
    const status = relative === null ? undefined : this.backend?.write(relative, text, known);
    this.place(absolute, newFile(text, status));
    this.notifyAbout(absolute, isInKnownFolder ? absolute : null);
  }

  private renameOnDevice(source: string, target: string, replace: boolean): void {
    if (!this.backend) return;
    const { root } = this.backend;
    if (contains(source, root) || contains(target, root)) {
      throw new Error("Folder workspace tidak dapat dipindahkan atau ditimpa.");
    }
    const from = this.onDevice(source);
    const to = this.onDevice(target);
    if ((from === null) !== (to === null)) {
      throw new Error("Berkas tidak dapat dipindahkan ke luar atau ke dalam folder workspace.");
    }
    if (from !== null && to !== null) this.backend.rename(from, to, replace);
  }

  private textOf(file: FileNode, absolute: string): string {
    if (file.text !== null) return file.text;
    const relative = this.onDevice(absolute);
    const text = relative === null ? null : (this.backend?.read(relative) ?? null);
    if (text === null) throw new VfsError("ENOENT", absolute);
    file.text = text;
    return text;
  }

  /** Null for what the device has to tell. */
  private textInMemory(absolute: string): ReadText | null {
    const node = this.find(absolute);
    if (node?.kind === "file" && node.text !== null && !node.fromBackend) {
      return node.text.includes("\0") ? { binary: true } : { text: node.text };
    }
    return this.onDevice(absolute) === null
      ? { error: new VfsError("ENOENT", absolute).message }
      : null;
  }

  private sizeOf(file: FileNode, absolute: string): number {
    file.size ??= utf8ByteLength(this.textOf(file, absolute));
    return file.size;
  }

  private fileAt(absolute: string): FileNode {
    const node = this.nodeAt(absolute);
    if (!node) throw new VfsError("ENOENT", absolute);
    if (node.kind === "folder") throw new VfsError("EISDIR", absolute);
    return node;
  }

  private nodeAt(absolute: string): TreeNode | null {
    return this.find(absolute) ?? this.findInFolded(absolute);
  }

  private find(absolute: string): TreeNode | null {
    return findFrom(this.root, segments(absolute));
  }

  private findInFolded(absolute: string): TreeNode | null {
    if (!this.isInFolded(absolute)) return null;
    const contents = this.backend?.list(this.onDevice(dirname(absolute)) ?? ".");
    const entry = contents?.find(({ name }) => name === lastName(absolute));
    if (entry?.kind === "dir" || entry?.kind === "symlink") return newFolder(true);
    return entry?.kind === "file" ? unreadFile(entry) : null;
  }

  private isInFolded(absolute: string): boolean {
    let node: TreeNode | undefined = this.root;
    for (const name of segments(dirname(absolute))) {
      if (node?.kind !== "folder") return false;
      if (node.folded) return true;
      node = node.children.get(name);
    }
    return node?.kind === "folder" && node.folded;
  }

  private parentFolder(absolute: string): FolderNode | null {
    const parent = this.find(dirname(absolute));
    return parent?.kind === "folder" ? parent : null;
  }

  /** Stops at a folded folder, which holds nothing. */
  private ensureFolder(absolute: string): FolderNode {
    let folder = this.root;
    let path = "";
    for (const name of segments(absolute)) {
      if (folder.folded) break;
      path += `/${name}`;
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

  private place(absolute: string, node: TreeNode): void {
    const parent = this.ensureFolder(dirname(absolute));
    if (!parent.folded) parent.children.set(lastName(absolute), node);
  }

  private isFolded(folder: string): boolean {
    return this.onDevice(folder) !== null && FOLDER_BESAR.has(lastName(folder));
  }

  /** The nearest thing above the path must be a folder, and the parent itself unless `lenient`. */
  private checkParent(absolute: string, lenient: boolean): void {
    let parent = dirname(absolute);
    let node = this.nodeAt(parent);
    if (!node && !lenient) throw new VfsError("ENOENT", absolute);
    while (!node) {
      parent = dirname(parent);
      node = this.nodeAt(parent);
    }
    if (node.kind === "file") throw new VfsError("ENOTDIR", absolute);
  }

  private refuseReadOnly(absolute: string, withContent = false): void {
    for (const point of this.mountPoints) {
      if (contains(point, absolute) || (withContent && contains(absolute, point))) {
        throw new VfsError("EROFS", absolute);
      }
    }
  }

  /** The path below the backend's root, or null outside it and for the root itself. */
  private onDevice(absolute: string): string | null {
    if (!this.backend || !absolute.startsWith(`${this.backend.root}/`)) return null;
    return absolute.slice(this.backend.root.length + 1);
  }

  private list(root: string, kind: TreeNode["kind"]): string[] {
    const folder = this.find(resolve(root));
    const result: string[] = [];
    if (folder?.kind !== "folder") return result;
    walk(folder, "", (relative, node) => {
      if (node.kind === kind) result.push(relative);
    });
    return result.sort();
  }

  /** Of what is in a folded folder nobody has a list that could have become wrong. */
  private notifyAbout(absolute: string, path: string | null = null): void {
    if (!this.isInFolded(absolute)) this.notify(path);
  }

  private notify(path: string | null = null): void {
    for (const listener of [...this.listeners]) listener(path);
  }
}

let active: Vfs | null = null;

/** The facade over whichever instance is active at the time of a call. */
export const fsProxy: NodeFs = nodeFsOver(getActiveVfs);

export function setActiveVfs(vfs: Vfs): void {
  active = vfs;
}

export function getActiveVfs(): Vfs {
  active ??= new Vfs();
  return active;
}
