/**
 * The project's files as language server, shell and programs see them. All of these need them at once, so they are kept
 * in memory, while the device has the files themselves. Only folders such as "node_modules" are folded: memory knows
 * that they are there, and asks the device for what is in them.
 *
 * Every change goes to the device first, and says what its author has seen in the file's place: its `base`. When somebody
 * else has been there since, the terminal or git, the device refuses and tells what it has found; memory takes that in,
 * and the author looks again.
 *
 * What changes files stands here, in two forms: programs and the shell wait until it is done, while the app goes on and
 * gets a promise. What only looks at them stands in `vfs-visible.ts`, on which this builds.
 */
import { isChanged, whileOthersAreFaster } from "../platform/device-error.ts";
import type { FoundFile } from "../platform/device-protocol.ts";
import { type Base, NO_FILE, signOfText } from "../platform/file-base.ts";
import type { FileChange } from "../platform/files.ts";
import { type FileCalls, type NodeFs, nodeFsOver } from "./node-fs.ts";
import { dirname, resolve } from "./shims/path.ts";
import type { Backend } from "./vfs-device.ts";
import {
  type Beside,
  type ChangedFile,
  changedFiles,
  contains,
  type DiskStatus,
  type FileNode,
  type FolderTexts,
  type ListedFile,
  newFile,
  type TreeNode,
  unreadFile,
  VfsError,
} from "./vfs-tree.ts";
import { VisibleFiles } from "./vfs-visible.ts";

export type { FolderEntry, NodeFs } from "./node-fs.ts";
export type { Backend } from "./vfs-device.ts";
export { type ChangedFile, type DiskStatus, type FolderTexts, VfsError } from "./vfs-tree.ts";

/**
 * Hears of all files that are not as they were, whoever changed them. With `isFileOnly` it is a single one that was
 * written, and no folder has come or gone with it.
 */
export type VfsListener = (changed: readonly ChangedFile[], isFileOnly: boolean) => void;

export class Vfs extends VisibleFiles implements FileCalls {
  /** For the engine's programs. */
  readonly fs: NodeFs;
  private readonly listeners = new Set<VfsListener>();
  /** Changes are counted, since the device's answers can come in another order. */
  private lastChange = 0;

  /** Outside of `home` there is nothing but what is mounted. */
  constructor(home = "/") {
    super(home);
    this.fs = nodeFsOver(() => this);
  }

  subscribe(listener: VfsListener): () => void {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  }

  setBackend(backend: Backend): void {
    this.device.connect(backend);
  }

  /** The engine's texts, in place of those that it had there. Nobody else can change them. */
  mount(point: string, contents: FolderTexts): void {
    this.tree.mount(resolve(point), contents);
  }

  /**
   * Takes the tree as the device lists it. A text that was read or written before stays only while
   * the device shows its file with the same size and time.
   */
  replaceTreeLazy(
    root: string,
    entries: readonly ListedFile[],
    folders: readonly string[],
    beside?: Beside,
  ): void {
    this.notify(this.tree.replace(resolve(root), entries, folders, beside));
  }

  // Changes for which the page waits, as programs and the shell expect.

  /** Creates or replaces a file, with the folders above it. */
  writeText(path: string, text: string, base = this.seen(path)): void {
    this.checkPlace(path);
    this.write(resolve(path), text, base);
  }

  /** The same where the folder must be there. */
  writeFile(path: string, text: string, exclusive: boolean): void {
    const absolute = resolve(path);
    if (exclusive && this.nodeAt(absolute)) throw new VfsError("EEXIST", absolute);
    this.tree.refuseMounted(absolute);
    this.checkParent(absolute, false);
    this.write(absolute, text, this.seen(absolute));
  }

  makeFolder(path: string, withParents: boolean): void {
    const absolute = resolve(path);
    const existing = this.nodeAt(absolute);
    if (existing) {
      if (withParents && existing.kind === "folder") return;
      throw new VfsError("EEXIST", absolute);
    }
    this.tree.refuseMounted(absolute);
    this.checkParent(absolute, withParents);
    this.device.makeFolder(absolute);
    this.tree.ensureFolder(absolute);
    this.notifyAbout(absolute, [], false);
  }

  remove(path: string, { recursive = true, force = false } = {}): void {
    const absolute = resolve(path);
    const node = this.nodeAt(absolute);
    if (!node) {
      if (force) return;
      throw new VfsError("ENOENT", absolute);
    }
    if (node.kind === "folder" && !recursive) throw new VfsError("EISDIR", absolute);
    this.tree.refuseMounted(absolute, true);
    this.device.remove(absolute);
    const gone = changedFiles(absolute, node, null);
    // The workspace root itself stays: emptying it is what removing it means.
    if (node.kind === "folder" && (absolute === "/" || this.device.isRoot(absolute))) {
      node.children.clear();
    } else {
      this.tree.remove(absolute);
    }
    this.notifyAbout(absolute, gone, false);
  }

  rename(from: string, to: string): void {
    const source = resolve(from);
    const target = resolve(to);
    const node = this.nodeAt(source);
    if (!node) throw new VfsError("ENOENT", source);
    if (source === target) return;
    this.tree.refuseMounted(source, true);
    this.tree.refuseMounted(target, true);
    if (contains(source, target)) {
      throw new Error(`Folder "${source}" tidak dapat dipindahkan ke dalam dirinya sendiri.`);
    }
    this.checkParent(target, false, source);
    const replaced = this.nodeAt(target);
    if (replaced?.kind === "folder") {
      if (node.kind === "file") throw new VfsError("EISDIR", target);
      if (this.entriesOf(target).length > 0) throw new VfsError("ENOTEMPTY", target);
    } else if (replaced && node.kind === "folder") {
      throw new VfsError("ENOTDIR", target);
    }
    const base = replaced ? this.seen(target) : undefined;
    this.ask(target, () => this.device.rename(source, target, base));
    this.move(node, source, target);
  }

  /** One file, in place of the one that is there. What lies on the device does not pass through memory. */
  copy(from: string, to: string): void {
    const source = resolve(from);
    const target = resolve(to);
    const file = this.fileAt(source);
    if (!this.device.holds(source) || !this.device.holds(target)) {
      this.writeFile(target, this.textOf(file, source), false);
      return;
    }
    if (source === target) return;
    const old = this.nodeAt(target);
    if (old?.kind === "folder") throw new VfsError("EISDIR", target);
    this.checkParent(target, false);
    const base = old ? this.seen(target) : undefined;
    const copied = unreadFile(this.ask(target, () => this.device.copy(source, target, base)));
    this.tree.place(target, copied);
    this.notifyAbout(target, changedFiles(target, old, copied));
  }

  // Changes while the page goes on.

  /**
   * Memory may show something else by now than when the author has looked, so he says what that was. It has the text
   * when the promise settles.
   */
  async saveText(path: string, text: string, base: Base): Promise<void> {
    const absolute = resolve(path);
    const isFileOnly = this.tree.hasParent(absolute);
    const changed = await this.saveQuietly(absolute, text, base);
    if (changed) this.notifyAbout(absolute, changed, isFileOnly);
  }

  /** Texts in place of whatever the files hold, with one notice for all of them. */
  putTexts(files: ReadonlyMap<string, string>): Promise<void> {
    return whileOthersAreFaster(() => this.saveTexts(files));
  }

  /**
   * Replaces a text by what `edit` makes of it. Without a file the text is null; what comes out as null, or as it was,
   * is not written. It is done once more on what others have written meanwhile.
   */
  editText(
    path: string,
    edit: (text: string | null) => string | null | Promise<string | null>,
  ): Promise<void> {
    return whileOthersAreFaster(async () => {
      const before = this.exists(path) ? await this.fetchText(path) : null;
      const after = await edit(before);
      if (after === null || after === before) return;
      await this.saveText(path, after, [before === null ? NO_FILE : signOfText(before)]);
    });
  }

  /** Texts of files on the device: all of them or none. */
  async replaceTexts(changes: readonly FileChange[]): Promise<void> {
    const files = changes.map((change) => {
      const path = resolve(change.path);
      return { change: { ...change, path }, old: this.tree.find(path) };
    });
    const number = ++this.lastChange;
    const statuses = await this.device.replace(files.map(({ change }) => change));
    for (const [i, { change, old }] of files.entries()) {
      const changed = this.takeIn(change.path, newFile(change.after, statuses[i], number), old);
      if (changed) this.notifyAbout(change.path, changed);
    }
  }

  /** Files and whole folders, but never the device's whole folder. */
  async removeAll(paths: readonly string[]): Promise<void> {
    const absolute = paths.map((path) => resolve(path));
    for (const path of absolute) this.tree.refuseMounted(path, true);
    await this.device.removeAll(absolute);
    const gone = absolute.flatMap((path) => changedFiles(path, this.tree.find(path), null));
    for (const path of absolute) this.tree.remove(path);
    if (!absolute.every((path) => this.tree.isInFolded(path))) this.notify(gone);
  }

  /** Somebody has had the device move a file or folder, and memory follows. */
  noteMove(from: string, to: string): void {
    const source = resolve(from);
    const node = this.tree.find(source);
    if (node) this.move(node, source, resolve(to));
  }

  // How they are made: the device first, then memory, so that one that fails changes nothing.

  private write(absolute: string, text: string, base: Base): void {
    const old = this.tree.find(absolute);
    if (old?.kind === "folder") throw new VfsError("EISDIR", absolute);
    const isFileOnly = this.tree.hasParent(absolute);
    const status = this.ask(absolute, () => this.device.write(absolute, text, base));
    const written = newFile(text, status, ++this.lastChange);
    this.notifyAbout(absolute, this.tree.put(absolute, written), isFileOnly);
  }

  /** What the device has found in the file's place, and refuses to change, memory has from then on. */
  private ask<Answer>(absolute: string, change: () => Answer): Answer {
    try {
      return change();
    } catch (error) {
      if (isChanged(error)) {
        this.noteFound(absolute, error.found, ++this.lastChange, this.tree.find(absolute));
      }
      throw error;
    }
  }

  /** When one fails, the others are there even so. */
  private async saveTexts(files: ReadonlyMap<string, string>): Promise<void> {
    const [only] = files;
    if (only && files.size === 1) return this.saveText(...only, this.seen(only[0]));
    const saves = Array.from(files, ([path, text]) =>
      this.saveQuietly(resolve(path), text, this.seen(path)),
    );
    const results = await Promise.allSettled(saves);
    this.notify(results.flatMap((one) => (one.status === "fulfilled" && one.value) || []));
    const failed = results.find(({ status }) => status === "rejected");
    if (failed?.status === "rejected") throw failed.reason;
  }

  /** Without telling anybody; gives what has changed, as `takeIn` does. */
  private async saveQuietly(
    absolute: string,
    text: string,
    base: Base,
  ): Promise<readonly ChangedFile[] | null> {
    this.checkPlace(absolute);
    const old = this.tree.find(absolute);
    if (old?.kind === "folder") throw new VfsError("EISDIR", absolute);
    const change = ++this.lastChange;
    let status: DiskStatus | undefined;
    try {
      status = await this.device.save(absolute, text, base);
    } catch (error) {
      if (isChanged(error)) this.noteFound(absolute, error.found, change, old);
      throw error;
    }
    return this.takeIn(absolute, newFile(text, status, change), old);
  }

  /**
   * The file has this text, unless one that was sent later has been faster: then it gives null. `old` is what memory had
   * when the text was sent.
   */
  private takeIn(
    absolute: string,
    file: FileNode,
    old: TreeNode | null,
  ): readonly ChangedFile[] | null {
    const isNews = isLater(file, this.tree.find(absolute), old);
    return isNews ? this.tree.put(absolute, file) : null;
  }

  /** Somebody else has left this in the file's place, so the device has refused a change. `old` as above. */
  private noteFound(
    absolute: string,
    found: FoundFile,
    change: number,
    old: TreeNode | null,
  ): void {
    const now = this.tree.find(absolute);
    if (now?.kind === "folder") return;
    if (found === null) {
      if (now === null || now !== old) return;
      this.tree.remove(absolute);
      this.notifyAbout(absolute, changedFiles(absolute, now, null), false);
      return;
    }
    const file = found.text === null ? unreadFile(found) : newFile(found.text, found, change);
    if (!isLater(file, now, old)) return;
    this.notifyAbout(absolute, this.tree.put(absolute, file));
  }

  private move(node: TreeNode, source: string, target: string): void {
    const replaced = this.tree.find(target);
    this.tree.move(node, source, target);
    this.notify([
      ...changedFiles(source, node, null),
      ...changedFiles(target, replaced, this.tree.find(target)),
    ]);
  }

  // What may stand where.

  /** Throws when no file may be made here, whatever it holds. */
  checkPlace(path: string): void {
    const absolute = resolve(path);
    this.tree.refuseMounted(absolute);
    this.checkParent(absolute, true);
  }

  /**
   * The nearest thing above the path must be a folder, and the parent itself unless `lenient`. A new name must differ from
   * all others by more than its capital letters; only a file that moves leaves its own.
   */
  private checkParent(absolute: string, lenient: boolean, leaving?: string): void {
    // A link that leads nowhere, or out of the app's folder, would be replaced.
    if (this.tree.isUnlisted(absolute) && !this.nodeAt(absolute)) {
      throw new VfsError("ELINK", absolute);
    }
    const twin = this.tree.twinOf(absolute);
    if (twin !== null && twin !== leaving) throw new VfsError("ETWIN", absolute);
    let parent = dirname(absolute);
    let node = this.nodeAt(parent);
    if (!node && !lenient) throw new VfsError("ENOENT", absolute);
    while (!node) {
      parent = dirname(parent);
      node = this.nodeAt(parent);
    }
    if (node.kind === "file") throw new VfsError("ENOTDIR", absolute);
  }

  // Who hears of it.

  /** Nobody lists what is in a folded folder, but a link may show it somewhere else. */
  private notifyAbout(absolute: string, changed: readonly ChangedFile[], isFileOnly = true): void {
    const isInFolded = this.tree.isInFolded(absolute);
    if (!isFileOnly && !isInFolded) {
      this.notify(changed);
      return;
    }
    // A file that has links is written under each of its names.
    for (const one of changed) {
      if (!isInFolded || !this.tree.isInFolded(one.path)) this.notify([one], true);
    }
  }

  private notify(changed: readonly ChangedFile[], isFileOnly = false): void {
    for (const listener of [...this.listeners]) listener(changed, isFileOnly);
  }
}

/**
 * Answers of the device can overtake each other. Whether `next` is what the file has now: memory has `now`, and had `old`
 * when the change was sent that has left `next`.
 */
function isLater(next: FileNode, now: TreeNode | null, old: TreeNode | null): boolean {
  if (now === old) return true;
  if (now?.kind !== "file") return false;
  // A file that the device has only listed belongs to no change here (its number is 0): then the time tells.
  if (now.change !== 0 && next.change !== 0) return now.change < next.change;
  return now.mtimeMs <= next.mtimeMs;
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
