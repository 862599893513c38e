/**
 * The folder of the device that the in-memory file system has at one of its places. Paths are absolute
 * here too: for those that lie elsewhere nothing is done, and the answer is undefined.
 */
import type { ReadText, TreeChild } from "../platform/device-protocol.ts";
import type { Base } from "../platform/file-base.ts";
import type { FileChange } from "../platform/files.ts";
import type { FolderEntry } from "./node-fs.ts";
import { dirname, resolve } from "./shims/path.ts";
import {
  contains,
  type DiskStatus,
  lastName,
  newFolder,
  type TreeNode,
  unreadFile,
  VfsError,
} from "./vfs-tree.ts";

/** Where the files below `root` really are. Paths are relative to `root`; "." is all of it. */
export interface Backend {
  root: string;
  /**
   * Gives the size and time under which the next listing will show the file. With the code "CHANGED" it refuses
   * to write over what does not fit the base.
   */
  write(path: string, text: string, base: Base): DiskStatus;
  /** The same while the page goes on. */
  save(path: string, text: string, base: Base): Promise<DiskStatus>;
  /** All of them or none; files with other texts than they should have are refused. */
  replace(changes: readonly FileChange[]): Promise<readonly DiskStatus[]>;
  mkdir(path: string): void;
  /** A file or a whole folder, whatever it holds by now. */
  remove(path: string): void;
  /** Many in one request, for which nobody has to wait. */
  removeAll(paths: readonly string[]): Promise<void>;
  /** Whatever is at the new place is in the way, unless it is a file that fits the base. */
  rename(from: string, to: string, base?: Base): void;
  /** The same for one file of any content. */
  copy(from: string, to: string, base?: Base): DiskStatus;
  /** One unit per byte when the file is no text; null when it is gone. */
  read(path: string): string | null;
  readBytes(path: string): Uint8Array | null;
  /** All that is really in one folder; null when it is gone. */
  list(path: string): readonly TreeChild[] | null;
  /** Many files in one request, for which nobody has to wait. */
  texts(paths: readonly string[]): Promise<readonly ReadText[]>;
}

export class DeviceFolder {
  private backend: Backend | null = null;

  connect(backend: Backend): void {
    this.backend = { ...backend, root: resolve(backend.root) };
  }

  isRoot(absolute: string): boolean {
    return absolute === this.backend?.root;
  }

  /** Whether the path lies below the root. */
  holds(absolute: string): boolean {
    return this.relative(absolute) !== null;
  }

  // Reading.

  read(file: string): string | null | undefined {
    return this.ask(file, (backend, path) => backend.read(path));
  }

  readBytes(file: string): Uint8Array | null | undefined {
    return this.ask(file, (backend, path) => backend.readBytes(path));
  }

  /** Of those that it holds, in their order. */
  async texts(files: readonly string[]): Promise<readonly ReadText[]> {
    return (await this.backend?.texts(this.relativeOnes(files))) ?? [];
  }

  /** All that is really in the folder, which may be the root. */
  entriesOf(folder: string): FolderEntry[] | undefined {
    const contents = this.list(folder);
    if (contents === null) throw new VfsError("ENOENT", folder);
    return contents
      ?.map(({ name, kind, size, linked }) => ({
        name,
        size,
        isFile: () => kind === "file",
        isDirectory: () => kind === "dir",
        isSymbolicLink: () => linked !== undefined || (kind !== "file" && kind !== "dir"),
      }))
      .sort((a, b) => (a.name < b.name ? -1 : 1));
  }

  /** A file or folder of which memory keeps nothing. */
  nodeAt(absolute: string): TreeNode | null {
    const entry = this.list(dirname(absolute))?.find(({ name }) => name === lastName(absolute));
    if (entry?.kind === "dir" || entry?.kind === "symlink") return newFolder(true);
    return entry?.kind === "file" ? unreadFile(entry) : null;
  }

  // Changing.

  write(file: string, text: string, base: Base): DiskStatus | undefined {
    return this.ask(file, (backend, path) => backend.write(path, text, base));
  }

  save(file: string, text: string, base: Base): Promise<DiskStatus> | undefined {
    return this.ask(file, (backend, path) => backend.save(path, text, base));
  }

  /** All of them or none, so it must hold them all. */
  async replace(changes: readonly FileChange[]): Promise<readonly DiskStatus[]> {
    const below = changes.map((change) => {
      const path = this.relative(change.path);
      if (path === null) throw new VfsError("ENOENT", change.path);
      return { ...change, path };
    });
    return (await this.backend?.replace(below)) ?? [];
  }

  makeFolder(folder: string): void {
    this.ask(folder, (backend, path) => backend.mkdir(path));
  }

  /** Whoever removes the root, or a folder above it, empties it. */
  remove(absolute: string): void {
    if (this.backend && contains(absolute, this.backend.root)) this.backend.remove(".");
    else this.ask(absolute, (backend, path) => backend.remove(path));
  }

  /** Only those that it holds. */
  async removeAll(paths: readonly string[]): Promise<void> {
    const below = this.relativeOnes(paths);
    if (below.length > 0) await this.backend?.removeAll(below);
  }

  /** Nothing moves into the folder or out of it. */
  rename(source: string, target: string, base?: Base): void {
    if (!this.backend) return;
    const { root } = this.backend;
    if (contains(source, root) || contains(target, root)) {
      throw new Error("Folder workspace tidak dapat dipindahkan atau ditimpa.");
    }
    const from = this.relative(source);
    const to = this.relative(target);
    if ((from === null) !== (to === null)) {
      throw new Error("Berkas tidak dapat dipindahkan ke luar atau ke dalam folder workspace.");
    }
    if (from !== null && to !== null) this.backend.rename(from, to, base);
  }

  /** Must hold both places. */
  copy(source: string, target: string, base?: Base): DiskStatus {
    const copied = this.ask(source, (backend, from) =>
      this.ask(target, (_, to) => backend.copy(from, to, base)),
    );
    if (!copied) throw new VfsError("ENOENT", source);
    return copied;
  }

  private list(folder: string): readonly TreeChild[] | null | undefined {
    if (this.isRoot(folder)) return this.backend?.list(".");
    return this.ask(folder, (backend, path) => backend.list(path));
  }

  private ask<Answer>(
    absolute: string,
    question: (backend: Backend, path: string) => Answer,
  ): Answer | undefined {
    const path = this.relative(absolute);
    return this.backend && path !== null ? question(this.backend, path) : undefined;
  }

  private relativeOnes(paths: readonly string[]): string[] {
    return paths.flatMap((path) => this.relative(path) ?? []);
  }

  private relative(absolute: string): string | null {
    if (!this.backend || !absolute.startsWith(`${this.backend.root}/`)) return null;
    return absolute.slice(this.backend.root.length + 1);
  }
}
