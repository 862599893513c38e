/** Node's synchronous `fs`, as the engine calls it, over the calls of an in-memory file system. */
import { VfsError } from "./vfs-tree.ts";

export interface FileStatus {
  size: number;
  mtimeMs: number;
  mode: number;
  isFile(): boolean;
  isDirectory(): boolean;
  isSymbolicLink(): boolean;
}

export interface FolderEntry {
  name: string;
  /** In bytes; 0 for all but files. */
  readonly size: number;
  isFile(): boolean;
  isDirectory(): boolean;
  isSymbolicLink(): boolean;
}

export type WriteOptions = string | { encoding?: string; flag?: string; mode?: number };

/** Throws a `VfsError` where Node's call would. */
export interface FileCalls {
  exists(path: string): boolean;
  realPath(path: string): string;
  status(path: string): FileStatus | null;
  entriesOf(path: string): FolderEntry[];
  readText(path: string): string;
  readBytes(path: string): Uint8Array;
  writeFile(path: string, text: string, exclusive: boolean): void;
  makeFolder(path: string, withParents: boolean): void;
  remove(path: string, options: { recursive: boolean; force?: boolean }): void;
  rename(from: string, to: string): void;
  copy(from: string, to: string): void;
}

export type NodeFs = ReturnType<typeof nodeFsOver>;

/** The part of Node's synchronous `fs` that the engine uses, over what `files` gives. */
export function nodeFsOver(files: () => FileCalls) {
  function readFileSync(path: string): Uint8Array;
  function readFileSync(path: string, options: string | { encoding: string }): string;
  function readFileSync(
    path: string,
    options?: string | { encoding: string },
  ): string | Uint8Array {
    return options === undefined ? files().readBytes(path) : files().readText(path);
  }
  function readdirSync(path: string): string[];
  function readdirSync(path: string, options: { withFileTypes: true }): FolderEntry[];
  function readdirSync(path: string, options?: { withFileTypes: true }): string[] | FolderEntry[] {
    const contents = files().entriesOf(path);
    return options?.withFileTypes ? contents : contents.map(({ name }) => name);
  }
  function statSync(path: string, options?: { throwIfNoEntry?: true }): FileStatus;
  function statSync(path: string, options: { throwIfNoEntry: boolean }): FileStatus | undefined;
  function statSync(path: string, options?: { throwIfNoEntry?: boolean }): FileStatus | undefined {
    const status = files().status(path);
    if (!status && options?.throwIfNoEntry !== false) throw new VfsError("ENOENT", path);
    return status ?? undefined;
  }
  function realPath(path: string): string {
    if (!files().exists(path)) throw new VfsError("ENOENT", path);
    return files().realPath(path);
  }
  return {
    existsSync: (path: string) => files().exists(path),
    statSync,
    lstatSync: statSync,
    readFileSync,
    readdirSync,
    writeFileSync: (path: string, text: string, options?: WriteOptions) =>
      files().writeFile(path, text, typeof options === "object" && options.flag === "wx"),
    copyFileSync: (from: string, to: string) => files().copy(from, to),
    mkdirSync: (path: string, options?: { recursive?: boolean }) =>
      files().makeFolder(path, options?.recursive === true),
    rmSync: (path: string, options: { recursive?: boolean; force?: boolean } = {}) =>
      files().remove(path, { recursive: false, ...options }),
    unlinkSync: (path: string) => files().remove(path, { recursive: false }),
    renameSync: (from: string, to: string) => files().rename(from, to),
    /** There are no permissions to change. */
    chmodSync: (_path: string, _mode: number) => undefined,
    realpathSync: Object.assign(realPath, { native: realPath }),
  };
}
