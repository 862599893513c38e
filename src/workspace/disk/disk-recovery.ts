/** Brings back one consistent workspace from whatever a crash has left. Runs before anything reads. */
import { TEMPORARY_PREFIX } from "../../platform/device-protocol.ts";
import { FileHandle, FolderHandle } from "../../platform/files.ts";
import type { CommitMarker } from "./disk-commit.ts";
import { compareIds, type DiskLayout, idOf, isLeftover, isMarker, tryTo } from "./disk-layout.ts";

const MAX_MARKER_BYTES = 65536;

export interface Recovery {
  /** For the user. */
  notes: string[];
  /** What the meta file would say of the root if it could have been written. */
  unnamed: CommitMarker | null;
}

interface SwapRecord {
  file: FileHandle;
  marker: CommitMarker;
}

export function recoverInterrupted(disk: DiskLayout): Recovery {
  disk.ensureBase();
  const notes: string[] = [];
  if (!disk.root.exists && disk.restorePrevious() !== null) {
    notes.push("Workspace dipulihkan dari salinan sebelum commit yang terputus.");
  }
  const entries = disk.base.list();
  const leftovers = entries.filter(({ name }) => isLeftover(name));
  const known = disk.readMeta();
  disk.continueAfter([known.meta?.generation ?? "", ...leftovers.map(({ name }) => idOf(name))]);
  const folders = entries.filter((entry) => entry instanceof FolderHandle);
  const files = entries.filter((entry) => entry instanceof FileHandle);
  const staging = folders.filter(({ name }) => name.startsWith("staging-"));
  const previous = folders.filter(({ name }) => name.startsWith("previous-"));
  const markers = files.filter(({ name }) => isMarker(name));

  const kept = disk.root.exists ? nameNewTree(disk, known, markers, staging, previous) : null;
  if (kept !== null) {
    notes.push(
      "Meta workspace gagal ditulis ulang dari penanda commit; penanda dipertahankan dan dicoba lagi saat aplikasi dibuka berikutnya.",
    );
  }
  // Markers go before staging folders: without its staging folder a marker says that its tree is
  // the root, which a second crash would then believe.
  const stale = markers.filter((marker) => marker !== kept?.file);
  const gone = stale.every((marker) => tryTo(() => marker.delete()));
  if (gone) for (const folder of staging) folder.discard();
  if (kept === null) for (const folder of previous) folder.discard();

  for (const file of files) {
    if (file.name.startsWith(TEMPORARY_PREFIX)) tryTo(() => file.delete());
  }
  return { notes, unnamed: kept?.marker ?? null };
}

/**
 * Gives a tree whose swap broke off its own name. Returns the record of the swap when that failed
 * and must be tried again.
 */
function nameNewTree(
  disk: DiskLayout,
  { meta, corrupt }: ReturnType<DiskLayout["readMeta"]>,
  markers: FileHandle[],
  staging: FolderHandle[],
  previous: FolderHandle[],
): SwapRecord | null {
  const has = (folders: FolderHandle[], name: string) =>
    folders.some((folder) => folder.name === name);
  // The first workspace of all has neither an old root nor a meta file.
  const isFirst = meta === null && !corrupt;
  const latest = markers
    .flatMap((file) => {
      const marker = readMarker(file);
      if (marker === null) return [];
      const { generation, phase } = marker;
      // The phase is written after the swap; the folders tell what happened before it.
      const moved =
        !has(staging, `staging-${generation}`) &&
        (isFirst || has(previous, `previous-${generation}`));
      const swapped = phase === "swapped" || moved;
      return swapped ? [{ file, marker }] : [];
    })
    .sort((a, b) => compareIds(a.marker.generation, b.marker.generation))
    .pop();
  if (!latest) return null;

  const { namaWorkspace, generation } = latest.marker;
  if (meta !== null && compareIds(meta.generation, generation) >= 0) return null;
  if (corrupt) disk.backupMetaCorrupt();
  return tryTo(() => disk.writeMeta(namaWorkspace, generation)) ? null : latest;
}

/** Null for a marker that is too large, unreadable, or does not belong to its file name. */
function readMarker(file: FileHandle): CommitMarker | null {
  try {
    if ((file.status()?.size ?? 0) > MAX_MARKER_BYTES) return null;
    const value: unknown = JSON.parse(new TextDecoder().decode(file.bytes()));
    const { namaWorkspace, generation, phase }: Partial<Record<string, unknown>> = Object(value);
    if (typeof namaWorkspace !== "string" || generation !== idOf(file.name)) return null;
    if (phase !== "prepared" && phase !== "swapped") return null;
    return { namaWorkspace, generation: idOf(file.name), phase };
  } catch {
    return null;
  }
}
