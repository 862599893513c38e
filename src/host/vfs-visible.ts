/**
 * What is to be seen in the file system in memory: the tree, and behind it the device, which is asked for whatever
 * memory does not have yet. `vfs.ts` changes it.
 */
import { FOLDER_BESAR } from "../engine/util/folder-besar.ts";
import type { ReadText } from "../platform/device-protocol.ts";
import { type Base, NO_FILE, signOfStatus, WHATEVER } from "../platform/file-base.ts";
import { utf8ByteLength } from "../platform/utf8.ts";
import type { FileStatus, FolderEntry } from "./node-fs.ts";
import { dirname, join, resolve } from "./shims/path.ts";
import { DeviceFolder } from "./vfs-device.ts";
import {
  type FileNode,
  FileTree,
  type FolderTexts,
  lastName,
  sorted,
  type TreeNode,
  VfsError,
} from "./vfs-tree.ts";

const FILE_MODE = 0o644;

export class VisibleFiles {
  protected readonly device = new DeviceFolder();
  protected readonly tree: FileTree;

  /** Outside of `home` there is nothing but what is mounted. */
  constructor(home: string) {
    this.tree = new FileTree(
      home,
      (folder) => this.device.holds(folder) && FOLDER_BESAR.has(lastName(folder)),
    );
  }

  listFiles(root: string): string[] {
    return this.tree.list(resolve(root), "file");
  }

  listDirs(root: string): string[] {
    return this.tree.list(resolve(root), "folder");
  }

  snapshotTree(root: string): { files: FolderTexts; dirs: string[] } {
    const files: FolderTexts = {};
    for (const relative of this.listFiles(root)) {
      files[relative] = this.readText(join(resolve(root), relative));
    }
    return { files, dirs: this.listDirs(root) };
  }

  /** Whoever keeps something by path keeps it under this one: of a link, the path of the file that it leads to. */
  mainName(path: string): string {
    return this.tree.mainName(resolve(path));
  }

  /** The path with each link on the way followed. */
  realPath(path: string): string {
    return this.tree.realPath(resolve(path));
  }

  /** Whatever is there but for its capital letters has the name already, see `FileTree`. */
  twinOf(path: string): string | null {
    return this.tree.twinOf(resolve(path));
  }

  exists(path: string): boolean {
    return this.nodeAt(resolve(path)) !== null;
  }

  readText(path: string): string {
    const absolute = resolve(path);
    return this.textOf(this.fileAt(absolute), absolute);
  }

  /** The text when it is in memory; null when it would have to be read first, or without a file. */
  loadedText(path: string): string | null {
    const node = this.tree.find(resolve(path));
    return node?.kind === "file" ? node.text : null;
  }

  /** Whether it is a text; null when nobody has looked yet, or without a file. */
  isText(path: string): boolean | null {
    const node = this.tree.find(resolve(path));
    return node?.kind === "file" ? node.isText : null;
  }

  /**
   * Reads texts ahead in one request, so that whoever asks for them next need not wait for the device. What cannot
   * be read stays unread.
   */
  async prepareTexts(paths: readonly string[]): Promise<void> {
    const unread = new Map<string, FileNode>();
    for (const path of paths) {
      const absolute = resolve(path);
      const node = this.tree.find(absolute);
      if (node?.kind === "file" && node.isText === null) unread.set(absolute, node);
    }
    if (unread.size === 0) return;
    const texts = await this.device.texts([...unread.keys()]);
    // A file that moves meanwhile takes its node along, and one that changes gets another.
    for (const [i, node] of [...unread.values()].entries()) {
      const read = texts[i] ?? {};
      if ("text" in read) node.text ??= read.text;
      if (!("error" in read)) node.isText = "text" in read;
    }
  }

  /** The same while the page goes on. Memory does not keep it. */
  async fetchText(path: string): Promise<string> {
    const known = this.loadedText(path);
    if (known !== null && this.isText(path)) return known;
    const [read = { error: "tidak ada jawaban" }] = await this.texts([path]);
    if ("text" in read) return read.text;
    throw new Error("error" in read ? read.error : `${lastName(path)}: bukan berkas teks UTF-8.`);
  }

  readBytes(path: string): Uint8Array {
    const absolute = resolve(path);
    const file = this.fileAt(absolute);
    if (!file.fromBackend || !this.device.holds(absolute)) {
      return new TextEncoder().encode(file.text ?? "");
    }
    const bytes = this.device.readBytes(absolute);
    if (!bytes) throw new VfsError("ENOENT", absolute);
    return bytes;
  }

  /**
   * Texts of many files in the given order. Memory keeps none of them, and nothing but the caller
   * waits.
   */
  async texts(paths: readonly string[]): Promise<ReadText[]> {
    const places = paths.map((one) => resolve(one));
    const known = places.map((one) => this.textInMemory(one));
    const toRead = places.filter((_, i) => known[i] === null);
    const read = toRead.length > 0 ? await this.device.texts(toRead) : [];
    const queue = read[Symbol.iterator]();
    return known.map((one) => one ?? queue.next().value ?? { error: "tidak ada jawaban" });
  }

  /** What memory shows in the file's place: the base of whoever has looked here. */
  seen(path: string): Base {
    const absolute = resolve(path);
    const node = this.tree.find(absolute);
    if (node?.kind === "file") {
      return [signOfStatus({ size: this.sizeOf(node, absolute), mtime: node.mtimeMs })];
    }
    // Memory shows nothing of what is in a folded folder, which tools fill.
    return [this.tree.isInFolded(absolute) ? WHATEVER : NO_FILE];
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
    if (node.folded || this.tree.hidesSome(absolute)) return this.realEntries(absolute);
    const size = (name: string, child: TreeNode) =>
      child.kind === "file" ? this.sizeOf(child, join(absolute, name)) : 0;
    return sorted(node).map(([name, child]) => ({
      name,
      get size() {
        return size(name, child);
      },
      isFile: () => child.kind === "file",
      isDirectory: () => child.kind === "folder",
      // Whoever goes through the whole project passes over them, or finds everything in the file twice.
      isSymbolicLink: () => this.mainName(join(absolute, name)) !== join(absolute, name),
    }));
  }

  /** Like `entriesOf`, as the device has it at this moment. */
  realEntries(path: string): FolderEntry[] {
    const absolute = resolve(path);
    return this.device.entriesOf(absolute) ?? this.entriesOf(absolute);
  }

  /** What has this name in its folder: of a link the link itself, also when it leads nowhere. */
  entryAt(path: string): FolderEntry | null {
    const absolute = resolve(path);
    if (!this.exists(dirname(absolute))) return null;
    const entries = this.realEntries(dirname(absolute));
    return entries.find(({ name }) => name === lastName(absolute)) ?? null;
  }

  protected textOf(file: FileNode, absolute: string): string {
    if (file.text === null) {
      const text = this.device.read(absolute) ?? null;
      if (text === null) throw new VfsError("ENOENT", absolute);
      file.text = text;
      if (isSurelyText(text)) file.isText = true;
    }
    return file.text;
  }

  /** Null for what the device has to tell. */
  protected textInMemory(absolute: string): ReadText | null {
    const node = this.tree.find(absolute);
    if (node?.kind === "file" && node.text !== null && !node.fromBackend) {
      return node.isText ? { text: node.text } : { binary: true };
    }
    return this.device.holds(absolute) ? null : { error: new VfsError("ENOENT", absolute).message };
  }

  protected sizeOf(file: FileNode, absolute: string): number {
    file.size ??= utf8ByteLength(this.textOf(file, absolute));
    return file.size;
  }

  protected fileAt(absolute: string): FileNode {
    const node = this.nodeAt(absolute);
    if (!node) throw new VfsError("ENOENT", absolute);
    if (node.kind === "folder") throw new VfsError("EISDIR", absolute);
    return node;
  }

  protected nodeAt(absolute: string): TreeNode | null {
    const node = this.tree.find(absolute);
    if (node || !this.tree.isInFolded(absolute)) return node;
    return this.device.nodeAt(absolute);
  }
}

/** A file that is no text comes with one unit per byte, which can be ruled out for most. */
function isSurelyText(text: string): boolean {
  if (text.includes("\0")) return false;
  return /[\u0100-\uffff]/.test(text) || !/[\x80-\xff]/.test(text);
}
