/**
 * The project on the device: a real folder, so that the terminal, git and Node.js see the same files
 * as the editor. This is the only code that touches the folder for the IDE. Paths are relative to
 * the root. All operations fail with a message for the user.
 */

import { DeviceError } from "../../platform/device.ts";
import { askTwice } from "../../platform/device-channel.ts";
import {
  TEMPORARY_PREFIX,
  type TreeChild,
  type TreeFolder,
} from "../../platform/device-protocol.ts";
import { type Base, signOfText } from "../../platform/file-base.ts";
import { MAX_WORKSPACE_FILE_BYTES } from "../../platform/file-limits.ts";
import {
  type FileChange,
  FileHandle,
  type FileStatus,
  FolderHandle,
  MAX_READ_BYTES,
} from "../../platform/files.ts";
import { watchFolders } from "../../platform/folder-watch.ts";
import { decodeUtf8Strict } from "../../platform/utf8.ts";
import { UNNAMED_WORKSPACE } from "../model/app-constants.ts";
import { isHeavyDir } from "../model/heavy-dirs.ts";
import { baseName, parentPath } from "../model/path-name.ts";
import {
  commitFirstTree,
  commitStaging,
  commitTree,
  createStaging,
  importTree,
  type PlanTotals,
  type Staging,
} from "./disk-commit.ts";
import {
  confirmed,
  DiskLayout,
  safeDeleteTree,
  succeeds,
  type WorkspaceMeta,
} from "./disk-layout.ts";
import { recoverInterrupted } from "./disk-recovery.ts";
import {
  buildDiskIndex,
  buildFingerprints,
  type DiskIndex,
  type Fingerprints,
  fetchFolders,
  type IndexEntry,
  sameFingerprints,
} from "./disk-scan.ts";
import { KnownDisk } from "./known-disk.ts";
import { uriToFsPath } from "./native-files.ts";
import {
  MAX_WATCH_DIRS,
  validateRelPath,
  validateText,
  type WorkspaceImage,
} from "./workspace-limits.ts";

export type DiskFileState =
  { kind: "missing" } | { kind: "binary"; size: number } | { kind: "text"; text: string };

export interface NamedImage {
  data: WorkspaceImage;
  name: string;
}

export interface LoadedWorkspace {
  index: DiskIndex;
  name: string;
  source: "migrated" | "seed" | "disk";
  /** For the console. */
  notes: string[];
}

export class DiskWorkspace {
  private readonly layout: DiskLayout;
  private readonly known = new KnownDisk();
  /** Of files and folders, on its way: whoever asked for it takes it in before anybody else. */
  private change: Promise<void> = Promise.resolve();
  private tree = "";

  constructor(base?: FolderHandle) {
    this.layout = new DiskLayout(base);
  }

  get base(): FolderHandle {
    return this.layout.base;
  }

  get root(): FolderHandle {
    return this.layout.root;
  }

  /** Tells the tree that is the root from all others, whatever their names: the id that it was made with. */
  get treeId(): string {
    return this.tree;
  }

  /** The root as other programs on the device name it. */
  get rootPath(): string | null {
    return uriToFsPath(this.root.uri);
  }

  /** A text with one code unit per byte stands for a binary file; null when there is no file. */
  readTextForVfs(path: string): string | null {
    const bytes = this.readBytesForVfs(path);
    return bytes && (decodeUtf8Strict(bytes) ?? textOfBytes(bytes));
  }

  readBytesForVfs(path: string): Uint8Array<ArrayBuffer> | null {
    const read = this.readUpTo(path, MAX_READ_BYTES);
    if (read === null || read instanceof Uint8Array) return read;
    const megabytes = Math.round(read.size / 1048576);
    throw new Error(
      `Berkas ${path} (${megabytes} MB) terlalu besar untuk dimuat engine ke memori; gunakan Terminal sistem/Node untuk berkas sebesar itu.`,
    );
  }

  /** All that is in one folder, also of those that scans don't enter; null when it is gone. */
  listFolder(path: string): readonly TreeChild[] | null {
    const folder = this.dirAt(path);
    try {
      const [own] = folder.tree({ closed: [], depth: 1 });
      if (own?.error !== undefined) throw new Error(own.error);
      return own?.children ?? null;
    } catch (error) {
      if (folder.exists) throw error;
      return null;
    }
  }

  readFileState(path: string): DiskFileState {
    const read = this.readUpTo(path, MAX_WORKSPACE_FILE_BYTES);
    if (read === null) return { kind: "missing" };
    if (!(read instanceof Uint8Array)) return { kind: "binary", size: read.size };
    const text = decodeUtf8Strict(read);
    return text === null ? { kind: "binary", size: read.length } : { kind: "text", text };
  }

  /** Null when there is no file. */
  fingerprint(path: string): FileStatus | null {
    return this.fileAt(path).status();
  }

  /**
   * Texts of many files in one request, while the page goes on. Fails, and changes none of them, when one
   * has another text than `before` or cannot be written.
   */
  async replaceTexts(changes: readonly FileChange[]): Promise<FileStatus[]> {
    for (const { path, after } of changes) checkFile(path, after);
    const statuses = await this.root.replaceTexts(changes);
    for (const [i, { path }] of changes.entries()) {
      const status = statuses[i];
      if (status) this.known.addFile(path, status);
    }
    return statuses;
  }

  /**
   * Returns the file's new fingerprint. What does not fit the base stays, and this fails with the code "CHANGED".
   */
  writeFile(path: string, text: string, base: Base): FileStatus {
    checkFile(path, text);
    const status = this.writeBelowRoot(this.fileAt(path), text, base);
    this.known.addFile(path, status);
    return status;
  }

  /** Like `writeFile`, while the page goes on. Asks again when the answer is lost: then the file may have the text. */
  async saveFile(path: string, text: string, base: Base): Promise<FileStatus> {
    checkFile(path, text);
    let expected = base;
    const status = await askTwice(() => {
      const terms = { inside: this.root.path, base: expected };
      expected = [...base, signOfText(text)];
      return this.fileAt(path).save(text, terms);
    });
    this.known.addFile(path, status);
    return status;
  }

  mkdir(path: string): void {
    checkPath(path);
    this.layout.ensureRoot();
    this.dirAt(path).create();
    this.known.addFolder(path);
  }

  /** Missing is no error. A link is removed itself, never what it points to. */
  deletePath(path: string): void {
    checkPath(path);
    safeDeleteTree(this.fileAt(path));
    this.known.remove(path);
  }

  /** The same for many at once, without blocking the page. */
  async deletePaths(paths: readonly string[]): Promise<void> {
    for (const path of paths) checkPath(path);
    await askTwice(() => this.root.deleteAll(paths));
    for (const path of paths) this.known.remove(path);
  }

  /**
   * Copies one file. Returns the fingerprint of the copy. Only when it fails do further requests ask why:
   * a build copies files by the hundred.
   */
  copyPath(from: string, to: string, base?: Base): FileStatus {
    checkPath(from);
    checkPath(to);
    const source = this.fileAt(from);
    const target = this.fileAt(to);
    let status: FileStatus;
    try {
      status = source.copy(target, base);
    } catch (error) {
      if (error instanceof DeviceError && error.found !== undefined) throw error;
      if (!source.exists) throw new Error(`Berkas tidak ditemukan: ${from}`);
      if (target.exists || this.dirAt(to).exists) throw new Error(`${to} sudah ada.`);
      throw error;
    }
    this.known.addFile(to, status);
    return status;
  }

  /** A folder moves to a free place only; a file may replace a file that fits the base. */
  renamePath(from: string, to: string, base?: Base): void {
    checkPath(from);
    checkPath(to);
    const folder = this.dirAt(from);
    const file = this.fileAt(from);
    const isFolder = folder.exists;
    if (!isFolder && !file.exists) throw new Error(`Berkas tidak ditemukan: ${from}`);
    const target = this.fileAt(to);
    target.parent.create();
    if (isFolder) folder.move(this.dirAt(to));
    else file.move(target, base);
    // Whole subtrees may have moved in or out of what scans enter.
    this.known.forget();
  }

  /** Moves a file or folder to a free place, while the page goes on. */
  moveSoon(from: string, to: string): Promise<void> {
    checkPath(from);
    checkPath(to);
    return this.changing(async () => {
      const folder = parentPath(to);
      if (folder !== "") await this.root.make(folder);
      await confirmed(() => this.root.moveInside(from, to), "ENOENT");
    });
  }

  /** Copies a file to a free place, while the page goes on. */
  copySoon(from: string, to: string): Promise<void> {
    checkPath(from);
    checkPath(to);
    return this.changing(() => confirmed(() => this.root.copyInside(from, to), "EEXIST"));
  }

  /** Missing is no error. A link is removed itself, never what it points to. */
  deleteSoon(path: string): Promise<void> {
    checkPath(path);
    return this.changing(() => askTwice(() => this.root.deleteAll([path])));
  }

  makeFolderSoon(path: string): Promise<void> {
    checkPath(path);
    return this.changing(() => askTwice(() => this.root.make(path)));
  }

  clearContents(): void {
    this.layout.ensureRoot();
    this.root.clear();
    this.known.replace(new Map());
  }

  async clearAll(): Promise<void> {
    await this.layout.clearAll();
    this.known.forget();
  }

  /** Of the root without what is in heavy folders, the index is what `fetchChanges` compares with. */
  async scanIndex(
    folder: FolderHandle = this.root,
    { collapseHeavy = false } = {},
  ): Promise<DiskIndex> {
    const folders = await fetchFolders(folder, collapseHeavy);
    if (folder === this.root && collapseHeavy) this.known.replace(buildFingerprints(folders));
    return buildDiskIndex(folders, collapseHeavy);
  }

  async treeFingerprints(): Promise<Fingerprints> {
    const exists = await this.root.fetchExists();
    return buildFingerprints(exists ? await fetchFolders(this.root, true) : []);
  }

  /** The next look at the root takes everything in, whether it has changed or not. */
  forgetIndex(): void {
    this.known.forget();
  }

  /**
   * What the root holds when somebody else has changed it since its last index, else null. The page goes on
   * meanwhile; a listing that it has overtaken is asked for again.
   */
  async fetchChanges(): Promise<DiskIndex | null> {
    for (;;) {
      await this.change;
      const { revision } = this.known;
      const folders = await this.fetchRoot();
      if (revision !== this.known.revision) continue;
      const fingerprints = buildFingerprints(folders);
      if (this.known.matches(fingerprints)) return null;
      this.known.replace(fingerprints);
      return buildDiskIndex(folders, true);
    }
  }

  /** A project folder that is not there is no empty project. */
  private async fetchRoot(): Promise<TreeFolder[]> {
    try {
      return await fetchFolders(this.root, true);
    } catch (error) {
      if (await this.root.fetchExists()) throw error;
      throw new Error("folder proyek tidak ada.");
    }
  }

  /** Anything was written, made, moved or deleted since the fingerprints were taken. */
  async hasChangedSince(fingerprints: Fingerprints): Promise<boolean> {
    return !sameFingerprints(fingerprints, await this.treeFingerprints());
  }

  /** The callback is only a sign to look again. */
  watch(onChange: () => void, dirs: readonly string[] = []): { remove: () => void } {
    const light = dirs.filter((path) => path !== "" && !isHeavyDir(path));
    const watched = light.length <= MAX_WATCH_DIRS ? light : [];
    return watchFolders([this.root, ...watched.map((path) => this.dirAt(path))], onChange);
  }

  /** For a tree that is yet to be made. */
  createTreeId(): string {
    return this.layout.createId();
  }

  createStaging(): Promise<Staging> {
    return createStaging(this.layout);
  }

  /** What is left of it when the app ends goes at the next start. */
  async discardStaging(staging: FolderHandle): Promise<void> {
    if (await staging.fetchExists().catch(() => false)) staging.discard();
  }

  /** Replaces the workspace with the image; returns notes for the user. */
  commitTree(
    image: WorkspaceImage,
    name: string,
    id: string = this.createTreeId(),
  ): Promise<string[]> {
    return this.replacing(id, () => commitTree(this.layout, image, name, id));
  }

  /**
   * Replaces the workspace with a staging folder that holds what the plan says. `beforeSwap` may throw to keep the
   * old one.
   */
  commitStaging(
    staging: FolderHandle,
    id: string,
    name: string,
    plan: PlanTotals,
    beforeSwap?: () => void,
  ): Promise<string[]> {
    return this.replacing(id, () =>
      commitStaging(this.layout, { staging, id }, name, plan, beforeSwap),
    );
  }

  /** Adds a project as a new folder at the top of the workspace. */
  importTree(
    name: string,
    files: Readonly<Record<string, string>>,
    dirs?: readonly string[],
  ): Promise<void> {
    return this.changing(() => importTree(this.layout, name, files, dirs));
  }

  /**
   * An ordinary start, in a few requests for which the page does not wait. Null when there is
   * something to bring back, to mend or to make first, which `fetchFirst` or `loadOrInitialize` does.
   */
  async fetchWhole(): Promise<LoadedWorkspace | null> {
    try {
      const meta = await this.layout.fetchMeta();
      if (meta === null) return null;
      const [isWhole, folders] = await Promise.all([
        this.layout.fetchIsWhole(),
        fetchFolders(this.root, true),
      ]);
      const index = buildDiskIndex(folders, true);
      if (!isWhole || index.entries.some(isCutOff)) return null;
      this.layout.continueAfter([meta.generation]);
      this.tree = meta.generation;
      this.known.replace(buildFingerprints(folders));
      return { index, name: meta.namaWorkspace, source: "disk", notes: [] };
    } catch {
      return null;
    }
  }

  /** The first start of all, in the same way. Null when something stands there already, or on a failure. */
  async fetchFirst({ data, name }: NamedImage): Promise<LoadedWorkspace | null> {
    try {
      if (await this.base.fetchExists()) return null;
      await commitFirstTree(this.layout, data, name);
      const loaded = await this.fetchWhole();
      return loaded && { ...loaded, source: "seed" };
    } catch {
      return null;
    }
  }

  /** Start-up: recovers, then takes what is on disk, else the legacy image, else the seed. */
  async loadOrInitialize({
    legacy,
    seed,
  }: {
    legacy: NamedImage | null;
    seed: NamedImage;
  }): Promise<LoadedWorkspace> {
    const { notes, unnamed } = recoverInterrupted(this.layout);
    let name: string;
    let source: LoadedWorkspace["source"] = "disk";
    if (await this.root.fetchExists()) {
      const { namaWorkspace, generation } = unnamed ?? this.loadMeta(notes);
      this.tree = generation;
      name = namaWorkspace;
    } else {
      const first = legacy ?? seed;
      this.tree = this.createTreeId();
      await commitTree(this.layout, first.data, first.name, this.tree);
      name = first.name;
      source = legacy ? "migrated" : "seed";
    }
    return { index: await this.firstIndex(), name, source, notes };
  }

  private async replacing(id: string, swap: () => Promise<string[]>): Promise<string[]> {
    const notes = await this.changing(swap);
    this.tree = id;
    return notes;
  }

  /** The next listing is made after the work, and taken in whatever it shows. */
  private changing<Result>(work: () => Promise<Result>): Promise<Result> {
    this.known.forget();
    const prepared = async () => {
      // What the host makes would bring its folder along, see `ensureRoot`.
      await this.layout.prepareRoot();
      return work();
    };
    const done = prepared().finally(() => this.known.forget());
    this.change = done.then(
      () => {},
      () => {},
    );
    return done;
  }

  /** Without what writes that were cut off have left. */
  private async firstIndex(): Promise<DiskIndex> {
    const index = await this.scanIndex(this.root, { collapseHeavy: true });
    const leftovers = index.entries.filter(isCutOff);
    if (leftovers.length === 0) return index;
    for (const { path } of leftovers) await succeeds(() => this.root.deleteAll([path]));
    return this.scanIndex(this.root, { collapseHeavy: true });
  }

  private loadMeta(notes: string[]): WorkspaceMeta {
    const { meta, corrupt } = this.layout.readMeta();
    if (meta !== null) return meta;
    if (corrupt) {
      this.layout.backupMetaCorrupt();
      notes.push("Meta workspace rusak; salinannya disimpan di backups/ dan meta ditulis ulang.");
    }
    return this.layout.writeMeta(UNNAMED_WORKSPACE);
  }

  /**
   * The bytes, the status of a file that is larger than the limit, or null without a file. Only when
   * reading fails does a second request ask why: the engine reads whole projects file by file.
   */
  private readUpTo(path: string, limit: number): Uint8Array<ArrayBuffer> | FileStatus | null {
    const file = this.fileAt(path);
    try {
      return file.bytes(limit);
    } catch (error) {
      const status = file.status();
      if (status === null || status.size > limit) return status;
      throw error;
    }
  }

  /** A missing root is looked after first, see `ensureRoot`. */
  private writeBelowRoot(file: FileHandle, text: string, base: Base): FileStatus {
    const terms = { inside: this.root.path, base };
    try {
      return file.write(text, terms);
    } catch (error) {
      if (!(error instanceof DeviceError) || error.code !== "ENOENT") throw error;
      this.layout.ensureRoot();
      return file.write(text, terms);
    }
  }

  private dirAt(path: string): FolderHandle {
    return path === "" ? this.root : new FolderHandle(this.root, ...path.split("/"));
  }

  private fileAt(path: string): FileHandle {
    return new FileHandle(this.root, ...path.split("/"));
  }
}

function isCutOff({ path }: IndexEntry): boolean {
  return baseName(path).startsWith(TEMPORARY_PREFIX);
}

function checkFile(path: string, text: string): void {
  checkPath(path);
  const fault = validateText(path, text);
  if (fault !== null) throw new Error(fault);
}

function checkPath(path: string): void {
  const fault = validateRelPath(path);
  if (fault !== null) throw new Error(fault);
}

function textOfBytes(bytes: Uint8Array): string {
  let text = "";
  for (let start = 0; start < bytes.length; start += 8192) {
    text += String.fromCharCode(...bytes.subarray(start, start + 8192));
  }
  return text;
}
