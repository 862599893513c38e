/**
 * Replaces the whole workspace, or adds a project to it, without ever showing half a tree: the new
 * tree is built and verified in a staging folder and then takes its place by a rename.
 *
 * Invariant: at every moment the root, or else the latest "previous-" folder, is a whole tree.
 * `recoverInterrupted` brings back one consistent workspace from wherever a swap broke off.
 */
import { WHATEVER } from "../../platform/file-base.ts";
import { type FileHandle, FolderHandle } from "../../platform/files.ts";
import { utf8ByteLength } from "../../platform/utf8.ts";
import { confirmed, type DiskLayout, isMarker, succeeds } from "./disk-layout.ts";
import { buildDiskIndex, fetchFolders } from "./disk-scan.ts";
import { readWholeTree } from "./disk-texts.ts";
import { validateRelPath, validateWorkspaceData, type WorkspaceImage } from "./workspace-limits.ts";

export interface Staging {
  staging: FolderHandle;
  id: string;
}

export interface PlanTotals {
  /** Number of files. */
  count: number;
  totalBytes: number;
}

export interface CommitMarker {
  namaWorkspace: string;
  generation: string;
  /** "prepared" before the old root is moved away, "swapped" once the new tree is the root. */
  phase: "prepared" | "swapped";
}

export async function createStaging(
  disk: DiskLayout,
  id: string = disk.createId(),
): Promise<Staging> {
  const staging = disk.folder(`staging-${id}`);
  await disk.base.make(staging.name);
  return { staging, id };
}

export async function commitTree(
  disk: DiskLayout,
  image: WorkspaceImage,
  name: string,
  id: string,
): Promise<string[]> {
  const fault = validateWorkspaceData(image);
  if (fault !== null) throw new Error(fault);
  const { staging } = await createStaging(disk, id);
  try {
    await staging.fill({
      dirs: [...image.dirs].sort(),
      files: new Map(Object.entries(image.files)),
    });
    await verifyTree(staging, image);
  } catch (error) {
    staging.discard();
    throw error;
  }
  return swapStaging(disk, staging, id, name);
}

/**
 * The first tree of all, where nothing stands yet. It has its name before it takes its place: whatever breaks off,
 * the next start finds either no root and begins anew, or this one whole.
 */
export async function commitFirstTree(
  disk: DiskLayout,
  { dirs, files }: WorkspaceImage,
  name: string,
): Promise<void> {
  const id = disk.createId();
  const staging = disk.folder(`staging-${id}`);
  await staging.fill({ dirs: [...dirs].sort(), files: new Map(Object.entries(files)) });
  await disk.saveMeta(name, id);
  await staging.moveLater(disk.root);
}

async function verifyTree(staging: FolderHandle, { files }: WorkspaceImage): Promise<void> {
  const scan = await readWholeTree(staging);
  const [skipped] = scan.skipped;
  if (skipped) {
    throw new Error(`Verifikasi staging gagal: ${skipped.path} (${skipped.reason}).`);
  }
  const same =
    scan.files.size === Object.keys(files).length &&
    Object.entries(files).every(([path, text]) => scan.files.get(path) === text);
  if (!same) {
    throw new Error("Verifikasi staging gagal: isi tidak sama dengan data yang akan di-commit.");
  }
}

export async function commitStaging(
  disk: DiskLayout,
  { staging, id }: Staging,
  name: string,
  { count, totalBytes }: PlanTotals,
  beforeSwap?: () => void,
): Promise<string[]> {
  const index = buildDiskIndex(await fetchFolders(staging, false), false);
  if (index.entries.length === count && index.totalBytes === totalBytes) {
    return swapStaging(disk, staging, id, name, beforeSwap);
  }
  staging.discard();
  throw new Error(
    `Verifikasi impor gagal: staging berisi ${index.entries.length} berkas/${index.totalBytes} byte, ` +
      `rencana ${count} berkas/${totalBytes} byte. Workspace lama tidak berubah.`,
  );
}

/**
 * Returns notes for the user. Once the new tree is in place, nothing throws any more. `beforeSwap` is called right
 * before the old tree gives way, and may throw to keep it.
 */
async function swapStaging(
  disk: DiskLayout,
  staging: FolderHandle,
  generation: string,
  namaWorkspace: string,
  beforeSwap?: () => void,
): Promise<string[]> {
  const previous = disk.folder(`previous-${generation}`);
  const marker = disk.file(`commit-${generation}.json`);
  const mark = (phase: CommitMarker["phase"]) => {
    const content: CommitMarker = { namaWorkspace, generation, phase };
    return marker.save(JSON.stringify(content), { base: [WHATEVER] });
  };
  let hadRoot = true;
  try {
    await mark("prepared");
    hadRoot = await disk.root.fetchExists();
    beforeSwap?.();
    if (hadRoot) await disk.root.moveLater(previous);
    await staging.moveLater(disk.root);
  } catch (error) {
    // A move can fail after it has happened. Without an answer the next start finds out by the marker.
    if ((await staging.fetchExists()) || !(await disk.root.fetchExists())) {
      await undo(disk, previous, marker, staging);
      throw error;
    }
  }
  await succeeds(() => mark("swapped"));

  if (!(await succeeds(() => disk.saveMeta(namaWorkspace, generation)))) {
    return [
      "Workspace baru sudah aktif, tetapi meta gagal ditulis; dibersihkan otomatis saat aplikasi dibuka lagi.",
    ];
  }
  await succeeds(() => deleteMarkers(disk));
  if (!hadRoot || (await succeeds(() => disk.base.deleteAll([previous.name])))) return [];
  return ["Folder workspace lama belum terhapus; dibersihkan saat aplikasi dibuka lagi."];
}

async function undo(
  disk: DiskLayout,
  previous: FolderHandle,
  marker: FileHandle,
  staging: FolderHandle,
): Promise<void> {
  await succeeds(async () => {
    if (!(await disk.root.fetchExists())) await previous.moveLater(disk.root);
  });
  // A marker without its staging folder would say that the new tree is the root.
  if (await succeeds(() => disk.base.deleteAll([marker.name]))) staging.discard();
}

/** All of them: an older one that was kept speaks of a tree that is no longer the root. */
async function deleteMarkers(disk: DiskLayout): Promise<void> {
  await disk.base.deleteAll((await disk.base.fetchNames()).filter(isMarker));
}

/** Adds a project as a new folder at the top of the workspace. */
export async function importTree(
  disk: DiskLayout,
  projectName: string,
  files: Readonly<Record<string, string>>,
  dirs: readonly string[] = [],
): Promise<void> {
  const fault = validateWorkspaceData({ files, dirs });
  if (fault !== null) throw new Error(fault);
  if (validateRelPath(projectName) !== null || projectName.includes("/")) {
    throw new Error(`Nama proyek tidak valid: ${projectName}`);
  }
  // Phones and computers may take two names for one that differ only in letter case.
  const lower = projectName.toLowerCase();
  const existing = (await disk.root.fetchNames()).find((name) => name.toLowerCase() === lower);
  if (existing) throw new Error(`Folder ${existing} sudah ada. Pilih nama proyek lain.`);
  const { staging } = await createStaging(disk);
  try {
    const sizes = await staging.fill({ dirs, files: new Map(Object.entries(files)) });
    for (const [path, text] of Object.entries(files)) {
      if (sizes.get(path) !== utf8ByteLength(text)) {
        throw new Error(`Verifikasi impor gagal pada ${path}.`);
      }
    }
    const place = new FolderHandle(disk.root, projectName);
    await confirmed(() => staging.moveLater(place), "ENOENT");
  } catch (error) {
    staging.discard();
    throw error;
  }
}
