/**
 * The app's private files, kept by the device host. Operations are synchronous, the page waits for
 * the answer, unless they give a promise. They fail with a message for the user.
 *
 * A handle names a place and says nothing about what is there. Paths are absolute, and the host
 * refuses those that lead out of the private folder.
 */
import {
  callDevice,
  callDeviceSync,
  DeviceError,
  deviceInformation,
  downloadFile,
  fetchBytes,
  nextChange,
  readBytesSync,
  uploadFile,
  uploadFiles,
} from "./device.ts";
import { requestDevice } from "./device-channel.ts";
import type {
  EntryStatus,
  FileStatus,
  ReadText,
  TreeChild,
  TreeFolder,
  TreeOptions,
  WriteTerms,
} from "./device-protocol.ts";
import { type Base, NO_FILE } from "./file-base.ts";
import { unpackFiles } from "./packed-files.ts";
import { decodeUtf8Strict, utf8ByteLength } from "./utf8.ts";

export type { FileStatus };

/** New content of a folder: paths are relative to it, `files` maps them to texts. */
export interface FolderContent {
  dirs: readonly string[];
  files: ReadonlyMap<string, string>;
}

/** `before` is the text that the file must still have. */
export interface FileChange {
  readonly path: string;
  readonly before: string;
  readonly after: string;
}

/** Larger files are for `send`, which doesn't keep the page waiting. */
export const MAX_READ_BYTES = 64 * 1024 * 1024;
/** So many characters of file texts go into one request. */
const BATCH_CHARACTERS = 2 * 1024 * 1024;

export class FolderHandle {
  readonly path: string;

  constructor(parent: FolderHandle | string, ...names: string[]) {
    this.path = [typeof parent === "string" ? parent : parent.path, ...names].join("/");
  }

  get name(): string {
    return lastName(this.path);
  }

  get uri(): string {
    return `file://${encodePath(this.path)}/`;
  }

  get exists(): boolean {
    return statusOf(this.path)?.kind === "dir";
  }

  /** The same without blocking the page. */
  async fetchExists(): Promise<boolean> {
    return (await callDevice("file.status", { path: this.path }))?.kind === "dir";
  }

  /** With missing parents; no error when it is there. */
  create(): void {
    callDeviceSync("file.makeFolder", { path: this.path });
  }

  /** Throws when the folder cannot be listed. */
  list(): (FolderHandle | FileHandle)[] {
    return childrenOf(this, this.tree({ closed: [], depth: 1 })).map(({ name, kind }) =>
      kind === "dir" || kind === "symlink"
        ? new FolderHandle(this, name)
        : new FileHandle(this, name),
    );
  }

  /** Of all that is in it. Rejects when the folder cannot be listed. */
  async fetchNames(): Promise<string[]> {
    const found = await this.fetchTree({ closed: [], depth: 1 });
    return childrenOf(this, found).map(({ name }) => name);
  }

  /** All folders of the tree with their children, in one request. The first is this folder. */
  tree(options: TreeOptions): TreeFolder[] {
    return callDeviceSync("file.tree", { path: this.path, ...options });
  }

  /** The same without blocking the page. */
  fetchTree(options: TreeOptions): Promise<TreeFolder[]> {
    return callDevice("file.tree", { path: this.path, ...options });
  }

  /** Reads many files below this folder; the answers stand in the order of the paths. */
  fetchTexts(paths: readonly string[]): Promise<ReadText[]> {
    return callDevice("file.texts", { path: this.path, names: paths });
  }

  /**
   * For a search through a whole project, with as little work for each file as can be. Null: no text, or
   * one that does not hold the ASCII text `holding`, letter case aside.
   */
  async searchTexts(paths: readonly string[], holding?: string): Promise<(string | null)[]> {
    const parameters = { path: this.path, names: paths, holding };
    const packed = await fetchBytes("file.holding", parameters);
    return unpackFiles(packed).map((bytes) => bytes && decodeUtf8Strict(bytes));
  }

  /** Texts of files below this folder: all are replaced, or none. Gives each file's new status. */
  replaceTexts(changes: readonly FileChange[]): Promise<FileStatus[]> {
    return callDevice("file.replaceTexts", { ...replacement(this, changes), ...nextChange() });
  }

  /** Writes new files into a folder that nobody uses yet, some at a time. Gives the size of each. */
  async fill({ dirs, files }: FolderContent): Promise<Map<string, number>> {
    const sizes = new Map<string, number>();
    let folders = dirs;
    let names: string[] = [];
    let texts: string[] = [];
    let characters = 0;
    const send = async () => {
      const parameters = { path: this.path, folders, names, texts };
      const written = await callDevice("file.fillFolder", parameters);
      names.forEach((name, index) => {
        sizes.set(name, written[index] ?? -1);
      });
      folders = [];
      names = [];
      texts = [];
      characters = 0;
    };
    for (const [name, text] of files) {
      if (characters > 0 && characters + text.length > BATCH_CHARACTERS) await send();
      names.push(name);
      texts.push(text);
      characters += text.length;
    }
    await send();
    return sizes;
  }

  /**
   * New files of any content below this folder, which nobody uses yet: paths are relative to it. They
   * travel in one request, and are only sure to outlive a loss of power after `flush`.
   */
  receive(files: ReadonlyMap<string, Blob>, signal?: AbortSignal): Promise<void> {
    return uploadFiles(this.path, files, signal);
  }

  /**
   * Contents of files below this folder, in the order of the paths, in one request and in one buffer.
   * Rejects when one of them cannot be read.
   */
  async send(paths: readonly string[]): Promise<Uint8Array<ArrayBuffer>[]> {
    const packed = await fetchBytes("file.contents", { path: this.path, names: paths });
    return unpackFiles(packed).flatMap((bytes) => bytes ?? []);
  }

  /** Resolves when everything below this folder is on disk. */
  async flush(): Promise<void> {
    await requestDevice("flushFolder", { path: this.path });
  }

  /** To a place where nothing is yet. */
  move(target: FolderHandle): void {
    callDeviceSync("file.move", { from: this.path, to: target.path });
  }

  /** The same without blocking the page. */
  async moveLater(target: FolderHandle): Promise<void> {
    await callDevice("file.move", { from: this.path, to: target.path });
  }

  /** Deletes everything in it, also what `list` leaves out. */
  clear(): void {
    callDeviceSync("file.clearFolder", { path: this.path });
  }

  /** With everything in it; missing is no failure. Links are removed themselves, never what they point to. */
  delete(): void {
    callDeviceSync("file.delete", { path: this.path });
  }

  /** Files and whole folders below this one, in one request that does not block the page. */
  async deleteAll(paths: readonly string[]): Promise<void> {
    await callDevice("file.deleteAll", { path: this.path, names: paths });
  }

  /** Makes a folder below this one, with missing parents, while the page goes on. */
  async make(name: string): Promise<void> {
    await callDevice("file.makeFolder", { path: `${this.path}/${name}` });
  }

  /**
   * Moves a file or folder below this one to a free place there, while the page goes on. Links below this folder go
   * on leading where they led.
   */
  async moveInside(from: string, to: string): Promise<void> {
    await callDevice("file.move", {
      from: `${this.path}/${from}`,
      to: `${this.path}/${to}`,
      project: this.path,
    });
  }

  /** Copies a file below this folder to a free place there, while the page goes on. */
  async copyInside(from: string, to: string): Promise<void> {
    await callDevice("file.copy", { from: `${this.path}/${from}`, to: `${this.path}/${to}` });
  }

  /** Like `delete`, while the page goes on. What cannot be deleted stays. */
  discard(): void {
    callDevice("file.delete", { path: this.path }).catch(() => null);
  }
}

export class FileHandle {
  readonly parent: FolderHandle;
  readonly name: string;

  constructor(parent: FolderHandle, ...names: string[]) {
    this.name = names[names.length - 1] ?? "";
    this.parent = names.length > 1 ? new FolderHandle(parent, ...names.slice(0, -1)) : parent;
  }

  get path(): string {
    return `${this.parent.path}/${this.name}`;
  }

  get uri(): string {
    return `file://${encodePath(this.path)}`;
  }

  get exists(): boolean {
    return this.status() !== null;
  }

  /** Null when there is no file. */
  status(): FileStatus | null {
    const status = statusOf(this.path);
    return status?.kind === "file" ? { size: status.size, mtime: status.mtime } : null;
  }

  /** Throws when there is no file, or one of more bytes than the limit. */
  bytes(limit = MAX_READ_BYTES): Uint8Array<ArrayBuffer> {
    return readBytesSync(this.path, limit);
  }

  /**
   * Replaces the file at once or not at all, and keeps its mode. The text goes into a temporary file
   * first, and only when that has the expected size, on disk, does it take this file's place.
   */
  write(text: string, terms: WriteTerms): FileStatus {
    const bytes = utf8ByteLength(text);
    const { path } = this;
    return callDeviceSync("file.write", { path, text, bytes, ...terms, ...nextChange() });
  }

  /** The same while the page goes on. */
  save(text: string, terms: WriteTerms): Promise<FileStatus> {
    return uploadFile(this.path, text, terms);
  }

  /** To a place where nothing is yet, or a file that fits the base. */
  move(target: FileHandle, base?: Base): void {
    callDeviceSync("file.move", { from: this.path, to: target.path, base });
  }

  /** The same; missing folders are made. */
  copy(target: FileHandle, base?: Base): FileStatus {
    return callDeviceSync("file.copy", { from: this.path, to: target.path, base });
  }

  /** Missing is no failure. A link is removed itself, never what it points to. */
  delete(): void {
    callDeviceSync("file.delete", { path: this.path });
  }

  /** For content of any size, from outside the app, in a folder that nobody uses yet. */
  async receive(content: Blob, signal?: AbortSignal): Promise<void> {
    await uploadFile(this.path, content, { base: [NO_FILE] }, signal);
  }

  send(): Promise<Blob> {
    return downloadFile(this.path);
  }
}

/** The app's private documents folder. */
export function documentsFolder(): FolderHandle {
  return new FolderHandle(deviceInformation().documents);
}

/** Free bytes where the private files lie. */
export function freeSpace(): Promise<number> {
  return callDevice("file.space");
}

/** Of the folder's own tree. Throws when it could not be listed. */
function childrenOf({ name }: FolderHandle, [own]: readonly TreeFolder[]): readonly TreeChild[] {
  if (own === undefined || own.error !== undefined) {
    throw new DeviceError("UNREADABLE", own?.error ?? `${name}: tidak dapat dibaca.`);
  }
  return own.children;
}

function replacement({ path }: FolderHandle, changes: readonly FileChange[]) {
  return {
    path,
    names: changes.map((change) => change.path),
    before: changes.map(({ before }) => before),
    after: changes.map(({ after }) => after),
  };
}

function statusOf(path: string): EntryStatus | null {
  return callDeviceSync("file.status", { path });
}

function lastName(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

function encodePath(path: string): string {
  return path.split("/").map(encodeURIComponent).join("/");
}
