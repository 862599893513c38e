/**
 * The open project: its folder on the device, and over it the file system in memory, through which the
 * editor, the language server, the shell and running programs all see the same files.
 */
import { type Backend, bootVfs, type Vfs, WORKSPACE_ROOT } from "../../../host/engine-facade.ts";
import type { DiskWorkspace } from "../../disk/disk-workspace.ts";

export interface Project {
  readonly disk: DiskWorkspace;
  /** Every change goes to the disk before the changing call returns. */
  readonly memory: Vfs;
}

/** Hears of the project's files what `VfsListener` hears of all. */
type ChangeListener = (changed: readonly string[], isFileOnly: boolean) => void;

const CLOSED: Backend = {
  root: WORKSPACE_ROOT,
  write: refuse,
  save: async () => refuse(),
  replace: async () => refuse(),
  mkdir: refuse,
  remove: refuse,
  removeAll: refuse,
  rename: refuse,
  copy: refuse,
  read: refuse,
  readBytes: refuse,
  list: refuse,
  texts: refuse,
};

let project: Project | null = null;
let unsubscribe: () => void = () => {};

export function currentProject(): Project | null {
  return project;
}

export function getDiskWorkspace(): DiskWorkspace | null {
  return project?.disk ?? null;
}

/** The project's folder as the terminal sees it. */
export function workspaceDiskPath(): string | null {
  return project?.disk.rootPath ?? null;
}

/**
 * The listener runs inside each call that changes the file system in memory. A project that was open
 * before is closed.
 */
export function openProject(disk: DiskWorkspace, onChange: ChangeListener): Project {
  closeProject();
  const memory = bootVfs({ contoh: false });
  memory.setBackend({
    root: WORKSPACE_ROOT,
    write: (path, text, base) => disk.writeFile(path, text, base),
    save: (path, text, base) => disk.saveFile(path, text, base),
    replace: (changes) => disk.replaceTexts(changes),
    mkdir: (path) => disk.mkdir(path),
    remove: (path) => (path === "." ? disk.clearContents() : disk.deletePath(path)),
    removeAll: (paths) => disk.deletePaths(paths),
    rename: (from, to, base) => disk.renamePath(from, to, base),
    copy: (from, to, base) => disk.copyPath(from, to, base),
    read: (path) => disk.readTextForVfs(path),
    readBytes: (path) => disk.readBytesForVfs(path),
    list: (path) => disk.listFolder(path === "." ? "" : path),
    texts: (paths) => disk.root.fetchTexts(paths),
  });
  unsubscribe = memory.subscribe((files, isFileOnly) => {
    const changed = files.filter(({ path }) => isInWorkspace(path));
    if (isFileOnly && changed.length === 0) return;
    onChange(
      changed.map(({ path }) => relativePath(path)),
      isFileOnly,
    );
  });
  project = { disk, memory };
  return project;
}

/** What still works on the old file system can no longer reach the folder, where another project may be. */
export function closeProject(): void {
  unsubscribe();
  project?.memory.setBackend(CLOSED);
  project = null;
}

/** Where the engine sees the file. */
export function absPath(path: string): string {
  return `${WORKSPACE_ROOT}/${path}`;
}

export function isInWorkspace(absolute: string): boolean {
  return absolute.startsWith(`${WORKSPACE_ROOT}/`);
}

/** Of a path below the workspace. */
export function relativePath(absolute: string): string {
  return absolute.slice(WORKSPACE_ROOT.length + 1);
}

/** Of a link, the file that it leads to: the two have one text. */
export function mainName(path: string): string {
  return project ? relativePath(project.memory.mainName(absPath(path))) : path;
}

export function fileExists(path: string): boolean {
  return project?.memory.status(absPath(path))?.isFile() === true;
}

/** The empty text for a file that is missing or cannot be read. */
export function fileText(path: string): string {
  try {
    return project?.memory.readText(absPath(path)) ?? "";
  } catch {
    return "";
  }
}

/** Null for a file that is missing or was not read yet. */
export function textInMemory(path: string): string | null {
  return project?.memory.loadedText(absPath(path)) ?? null;
}

/** Nobody has to wait for the device when the file is opened. */
export function isRead(path: string): boolean {
  return typeof project?.memory.isText(absPath(path)) === "boolean";
}

export async function readAhead(paths: readonly string[]): Promise<void> {
  await project?.memory.prepareTexts(paths.map(absPath));
}

function refuse(): never {
  throw new Error("Workspace ini sudah ditutup.");
}
