/**
 * Writes into a folder of the device that the user has opened for this. Browsers refuse some names that
 * the project may hold, such as ".env.local" or "con.txt".
 */
import { baseName, parentPath } from "../../workspace/model/path-name.ts";
import { type CopyPlan, leaveOut } from "./copy-plan.ts";
import { eachInParallel } from "./parallel.ts";

declare global {
  interface FileSystemFileHandle {
    /** Only some browsers have it, and some of these only for some folders. */
    move?(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  }
}

type Found = FileSystemDirectoryHandle | "other" | null;

const NAME_CHECKS = 16;
/** Made at once. A project can have thousands, and each waits for the browser with next to nothing to do. */
const FOLDERS_AT_ONCE = 16;
const REFUSED = "nama ditolak browser untuk folder perangkat";
/** No browser refuses such a name, and thousands of questions take longer than the user's answer should. */
const PLAIN_NAME = /^[\w-]+(\.(indo|kwg|html|css|js|ts|json|md|txt|png|jpg|svg))?$/i;
/** Some systems keep these for devices, whatever follows the first point. */
const DEVICE_NAME = /^(con|prn|aux|nul|com\d|lpt\d)(\.|$)/i;

/** The same plan, with the names that the browser refuses there among `skipped`. */
export async function withoutRefusedNames<Source>(
  plan: CopyPlan<Source>,
  folder: FileSystemDirectoryHandle,
): Promise<CopyPlan<Source>> {
  const paths = [...plan.dirs, ...plan.entries.map(({ path }) => path)];
  const names = new Set(paths.flatMap((path) => path.split("/")));
  const doubtful = [...names].filter((name) => !PLAIN_NAME.test(name) || DEVICE_NAME.test(name));
  const refused = new Set<string>();
  await eachInParallel(doubtful, NAME_CHECKS, async (name) => {
    if (await isRefused(folder, name)) refused.add(name);
  });
  return refused.size === 0
    ? plan
    : leaveOut(plan, (path) => (refused.has(baseName(path)) ? REFUSED : undefined));
}

/** Looking for a name is enough for the browser to judge it. */
async function isRefused(folder: FileSystemDirectoryHandle, name: string): Promise<boolean> {
  try {
    await folder.getFileHandle(name);
    return false;
  } catch (error) {
    return error instanceof TypeError;
  }
}

/**
 * Paths of the plan at which the destination has a file, which would be replaced. Fails when it has a folder where
 * the device has a file, or the other way round.
 */
export async function replacedFiles(
  { dirs, entries }: CopyPlan,
  destination: FileSystemDirectoryHandle,
): Promise<ReadonlySet<string>> {
  const existing = new Map([["", Promise.resolve<Found>(destination)]]);
  await eachInParallel(dirs, NAME_CHECKS, async (path) => {
    // A folder stands in the plan before those in it.
    const found = folderIn(existing.get(parentPath(path)), baseName(path));
    existing.set(path, found);
    await found;
  });
  for (const path of dirs) {
    if ((await existing.get(path)) === "other") {
      throw new Error(`${path} sudah ada sebagai berkas di folder tujuan. Ekspor tidak dimulai.`);
    }
  }
  const replaced = new Set<string>();
  await eachInParallel(entries, NAME_CHECKS, async ({ path }) => {
    const parent = await existing.get(parentPath(path));
    if (!(parent instanceof FileSystemDirectoryHandle)) return;
    const found = await lookUp(parent.getFileHandle(baseName(path)));
    if (found === "other") {
      throw new Error(`${path} sudah ada sebagai folder di folder tujuan. Ekspor tidak dimulai.`);
    }
    if (found !== null) replaced.add(path);
  });
  return replaced;
}

async function folderIn(parent: Promise<Found> | undefined, name: string): Promise<Found> {
  const folder = await parent;
  return folder instanceof FileSystemDirectoryHandle
    ? lookUp(folder.getDirectoryHandle(name))
    : null;
}

/** Null when nothing is there, "other" for a folder in place of a file and a file in place of a folder. */
export async function lookUp<Handle>(handle: Promise<Handle>): Promise<Handle | "other" | null> {
  try {
    return await handle;
  } catch (error) {
    if (error instanceof DOMException && error.name === "NotFoundError") return null;
    if (error instanceof DOMException && error.name === "TypeMismatchError") return "other";
    throw error;
  }
}

/** Gives the folder of a path below the root, made with those above it at its first use. */
export function folderMaker(
  root: FileSystemDirectoryHandle,
): (path: string) => Promise<FileSystemDirectoryHandle> {
  const folders = new Map([["", Promise.resolve(root)]]);
  const make = (path: string): Promise<FileSystemDirectoryHandle> => {
    const known = folders.get(path);
    if (known) return known;
    const folder = make(parentPath(path)).then((parent) =>
      parent.getDirectoryHandle(baseName(path), { create: true }),
    );
    folders.set(path, folder);
    return folder;
  };
  return make;
}

/** Makes all of these folders, empty ones too, with what `folderMaker` has given. */
export function makeFolders(
  paths: readonly string[],
  folderOf: ReturnType<typeof folderMaker>,
): Promise<void> {
  return eachInParallel(paths, FOLDERS_AT_ONCE, async (path) => {
    await folderOf(path);
  });
}

/** Takes the place of a file of that name. False when the browser cannot do it here: then nothing has changed. */
export async function moveFile(
  file: FileSystemFileHandle,
  folder: FileSystemDirectoryHandle,
  name: string,
): Promise<boolean> {
  if (!file.move) return false;
  try {
    await file.move(folder, name);
    return true;
  } catch {
    return false;
  }
}

/** The file has its old content until all of the new one is there; `beforeEnd` may throw to leave it so. */
export async function writeFile(
  folder: FileSystemDirectoryHandle,
  name: string,
  content: Blob | Uint8Array<ArrayBuffer>,
  beforeEnd?: () => void,
): Promise<FileSystemFileHandle> {
  const file = await folder.getFileHandle(name, { create: true });
  const stream = await file.createWritable();
  try {
    await stream.write(content);
    beforeEnd?.();
  } catch (error) {
    await stream.abort().catch(() => {});
    throw error;
  }
  await stream.close();
  return file;
}
