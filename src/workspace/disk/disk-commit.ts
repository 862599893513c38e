/**
 * Replaces the whole workspace, or adds a project to it, without ever showing half a tree: the new
 * tree is built and verified in a staging folder and then takes its place by a rename.
 *
 * Invariant: at every moment the root, or else the latest "previous-" folder, is a whole tree.
 * `recoverInterrupted` brings back one consistent workspace from wherever a swap broke off.
 */
import { FolderHandle } from "../../platform/files.ts";
import { utf8ByteLength } from "../../platform/utf8.ts";
import { type DiskLayout, isMarker, tryTo } from "./disk-layout.ts";
import { buildDiskIndex, listFolders } from "./disk-scan.ts";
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

export function createStaging(disk: DiskLayout): Staging {
  disk.ensureBase();
  const id = disk.createId();
  const staging = disk.folder(`staging-${id}`);
  staging.create();
  return { staging, id };
}

/** What is left of it when the app ends goes at the next start. */
export function discardStaging(staging: FolderHandle): void {
  tryTo(() => {
    if (staging.exists) staging.discard();
  });
}

export function commitTree(disk: DiskLayout, image: WorkspaceImage, name: string): string[] {
  const fault = validateWorkspaceData(image);
  if (fault !== null) throw new Error(fault);
  const { staging, id } = createStaging(disk);
  try {
    staging.fill({ dirs: [...image.dirs].sort(), files: new Map(Object.entries(image.files)) });
    verifyTree(staging, image);
  } catch (error) {
    discardStaging(staging);
    throw error;
  }
  return swapStaging(disk, staging, id, name);
}

/**
 * The first tree of all, where nothing stands yet, while the page goes on. It has its name before it takes
 * its place: whatever breaks off, the next start finds either no root and begins anew, or this one whole.
 */
export async function commitFirstTree(
  disk: DiskLayout,
  { dirs, files }: WorkspaceImage,
  name: string,
): Promise<void> {
  const id = disk.createId();
  const staging = disk.folder(`staging-${id}`);
  await staging.save({ dirs: [...dirs].sort(), files: new Map(Object.entries(files)) });
  await disk.saveMeta(name, id);
  await staging.moveLater(disk.root);
}

function verifyTree(staging: FolderHandle, { files }: WorkspaceImage): void {
  const scan = readWholeTree(staging);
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

export function commitStaging(
  disk: DiskLayout,
  { staging, id }: Staging,
  name: string,
  { count, totalBytes }: PlanTotals,
): string[] {
  const index = buildDiskIndex(listFolders(staging, false), false);
  if (index.entries.length === count && index.totalBytes === totalBytes) {
    return swapStaging(disk, staging, id, name);
  }
  discardStaging(staging);
  throw new Error(
    `Verifikasi impor gagal: staging berisi ${index.entries.length} berkas/${index.totalBytes} byte, ` +
      `rencana ${count} berkas/${totalBytes} byte. Workspace lama tidak berubah.`,
  );
}

/** Returns notes for the user. Once the new tree is in place, nothing throws any more. */
export function swapStaging(
  disk: DiskLayout,
  staging: FolderHandle,
  generation: string,
  namaWorkspace: string,
): string[] {
  const previous = disk.folder(`previous-${generation}`);
  const marker = disk.file(`commit-${generation}.json`);
  const mark = (phase: CommitMarker["phase"]) => {
    const content: CommitMarker = { namaWorkspace, generation, phase };
    marker.write(JSON.stringify(content));
  };
  let hadRoot: boolean;
  try {
    mark("prepared");
    hadRoot = disk.root.exists;
    if (hadRoot) disk.root.move(previous);
    moveIntoPlace(staging, disk.root);
  } catch (error) {
    tryTo(() => {
      if (!disk.root.exists && previous.exists) previous.move(disk.root);
    });
    // A marker without its staging folder would say that the new tree is the root.
    if (tryTo(() => marker.delete())) discardStaging(staging);
    throw error;
  }
  tryTo(() => mark("swapped"));

  if (!tryTo(() => disk.writeMeta(namaWorkspace, generation))) {
    return [
      "Workspace baru sudah aktif, tetapi meta gagal ditulis; dibersihkan otomatis saat aplikasi dibuka lagi.",
    ];
  }
  tryTo(() => deleteMarkers(disk));
  if (!hadRoot || tryTo(() => throwAway(disk, previous))) return [];
  return ["Folder workspace lama belum terhapus; dibersihkan saat aplikasi dibuka lagi."];
}

/** The old tree counts as an unfinished one from now on, which nobody brings back. */
function throwAway(disk: DiskLayout, previous: FolderHandle): void {
  const unfinished = disk.folder(`staging-${disk.createId()}`);
  previous.move(unfinished);
  unfinished.discard();
}

/** A move can fail after it has happened. */
function moveIntoPlace(staging: FolderHandle, root: FolderHandle): void {
  try {
    staging.move(root);
  } catch (error) {
    if (!root.exists || staging.exists) throw error;
  }
}

/** All of them: an older one that was kept speaks of a tree that is no longer the root. */
function deleteMarkers(disk: DiskLayout): void {
  for (const entry of disk.base.list()) if (isMarker(entry.name)) entry.delete();
}

/** Adds a project as a new folder at the top of the workspace. */
export function importTree(
  disk: DiskLayout,
  projectName: string,
  files: Readonly<Record<string, string>>,
  dirs: readonly string[] = [],
): void {
  const fault = validateWorkspaceData({ files, dirs });
  if (fault !== null) throw new Error(fault);
  if (validateRelPath(projectName) !== null || projectName.includes("/")) {
    throw new Error(`Nama proyek tidak valid: ${projectName}`);
  }
  disk.ensureRoot();
  // Phones and computers may take two names for one that differ only in letter case.
  const lower = projectName.toLowerCase();
  const existing = disk.root.list().find(({ name }) => name.toLowerCase() === lower);
  if (existing) throw new Error(`Folder ${existing.name} sudah ada. Pilih nama proyek lain.`);
  const { staging } = createStaging(disk);
  try {
    const sizes = staging.fill({ dirs, files: new Map(Object.entries(files)) });
    for (const [path, text] of Object.entries(files)) {
      if (sizes.get(path) !== utf8ByteLength(text)) {
        throw new Error(`Verifikasi impor gagal pada ${path}.`);
      }
    }
    staging.move(new FolderHandle(disk.root, projectName));
  } catch (error) {
    discardStaging(staging);
    throw error;
  }
}
