/**
 * Copies the project into a folder of the device. Everything is first copied into a hidden folder
 * there, and only when that copy is whole are files of the same names replaced.
 */

import { pickFolder } from "../../platform/device-picker.ts";
import { FileHandle, type FolderHandle } from "../../platform/files.ts";
import { formatBytes, formatCount } from "../../platform/numbers.ts";
import { pickedFailure } from "../../platform/picked-failure.ts";
import { newHiddenName } from "../../workspace/model/export-copies.ts";
import { baseName, parentPath } from "../../workspace/model/path-name.ts";
import { type SkippedItem, skippedText } from "../../workspace/model/skipped-item.ts";
import { unwrittenTexts } from "../../workspace/store.ts";
import { toBatches } from "./batches.ts";
import {
  type CopyPlan,
  checkUnchanged,
  type PlannedFile,
  planWorkspaceCopy,
  readProjectFiles,
  refuseEmpty,
  type UnsavedText,
} from "./copy-plan.ts";
import {
  Cancellation,
  CopyCounter,
  stopIfCancelled,
  type TransferOptions,
} from "./copy-progress.ts";
import {
  folderMaker,
  makeFolders,
  moveFile,
  replacedFiles,
  withoutRefusedNames,
  writeFile,
} from "./device-folder.ts";
import type { CopyResult } from "./import-copy.ts";
import { eachInParallel } from "./parallel.ts";
import { runTransfer, type TransferFailure } from "./transfer.ts";

export interface ExportSummary {
  destinationName: string;
  count: number;
  totalBytes: number;
  unknownSizeCount: number;
  /** Files of the destination that go. */
  replacedCount: number;
  skipped: readonly SkippedItem[];
}

export type FolderExportResult =
  ({ ok: true; skipped: readonly SkippedItem[] } & CopyResult) | TransferFailure;

export interface ExportOptions extends TransferOptions {
  confirm: (summary: ExportSummary) => Promise<boolean>;
}

interface Course {
  counter: CopyCounter;
  signal?: AbortSignal;
}

interface StagedFile extends PlannedFile {
  staged: FileSystemFileHandle;
}

const EXPORT_CONCURRENCY = 2;
/** Files written at once, of each batch. Each waits for the browser five times, with next to nothing to do. */
const WRITE_CONCURRENCY = 32;
const UNCHANGED = "Folder tujuan tidak berubah.";
const CANCELLED = `Ekspor dibatalkan. ${UNCHANGED}`;

/** Throws every failure that is no cancellation. */
export function exportDeviceFolder(
  root: FolderHandle,
  options: ExportOptions,
): Promise<FolderExportResult> {
  return runTransfer("Ekspor folder", UNCHANGED, async () => {
    const folder = await pickFolder("readwrite");
    if (folder === null) {
      return { ok: false, cancelled: true, message: "Pemilihan folder dibatalkan." };
    }
    const plan = await withoutRefusedNames(
      await planWorkspaceCopy(root, root.name, unwrittenTexts()),
      folder,
    );
    refuseEmpty(plan);
    const replaced = await replacedFiles(plan, folder);
    stopIfCancelled(options.signal, CANCELLED);
    const destinationName = folder.name || "folder tujuan";
    if (!(await options.confirm(exportPlanSummary(plan, destinationName, replaced.size)))) {
      const message = "Ekspor dibatalkan sebelum folder tujuan diubah.";
      return { ok: false, cancelled: true, message };
    }
    const copied = await exportPlanToDirectory(plan, root, folder, replaced, options);
    return { ok: true, ...copied, skipped: plan.skipped };
  });
}

export function exportPlanSummary(
  plan: CopyPlan,
  destinationName: string,
  replacedCount: number,
): ExportSummary {
  const { entries, totalBytes, unknownSizeCount, skipped } = plan;
  return {
    destinationName,
    count: entries.length,
    totalBytes,
    unknownSizeCount,
    replacedCount,
    skipped,
  };
}

export function exportSummaryText(summary: ExportSummary): string {
  const { destinationName, count, totalBytes, unknownSizeCount, replacedCount, skipped } = summary;
  const size = `${unknownSizeCount > 0 ? "≥ " : ""}${formatBytes(totalBytes)}`;
  const replaced =
    replacedCount > 0
      ? ` ${formatCount(replacedCount)} berkas bernama sama di tujuan ditimpa; berkas lain tidak dihapus.`
      : "";
  return `${formatCount(count)} berkas (${size}) akan diekspor ke folder "${destinationName}".${replaced}${skippedText(skipped)}`;
}

async function exportPlanToDirectory(
  plan: CopyPlan<UnsavedText>,
  source: FolderHandle,
  destination: FileSystemDirectoryHandle,
  replaced: ReadonlySet<string>,
  options: TransferOptions,
): Promise<CopyResult> {
  const stagingName = newHiddenName();
  const staging = await destination.getDirectoryHandle(stagingName, { create: true });
  const discard = () => destination.removeEntry(stagingName, { recursive: true }).catch(() => {});
  // Each file comes into the hidden folder first, and then into its place.
  const counter = new CopyCounter(plan, options.onProgress, 2);
  counter.begin();
  const course = { counter, signal: options.signal };
  let files: StagedFile[];
  try {
    files = await stage(plan, source, staging, course);
  } catch (error) {
    await discard();
    throw error;
  }
  await commit(plan, files, destination, { name: stagingName, discard }, replaced, course);
  options.onLastMoment?.();
  await discard();
  return { count: files.length, totalBytes: plan.totalBytes };
}

async function stage(
  plan: CopyPlan<UnsavedText>,
  source: FolderHandle,
  staging: FileSystemDirectoryHandle,
  { counter, signal }: Course,
): Promise<StagedFile[]> {
  const folderOf = folderMaker(staging);
  const files: StagedFile[] = [];
  const copy = async (entry: PlannedFile, content: Blob | Uint8Array<ArrayBuffer>) => {
    stopIfCancelled(signal, CANCELLED);
    const { path, size } = entry;
    checkUnchanged(entry, content instanceof Blob ? content.size : content.length);
    const staged = await writeFile(await folderOf(parentPath(path)), baseName(path), content);
    files.push({ ...entry, staged });
    counter.add(path, size);
  };
  await makeFolders(plan.dirs, folderOf);
  await eachInParallel(toBatches(plan.entries), EXPORT_CONCURRENCY, async (batch) => {
    stopIfCancelled(signal, CANCELLED);
    if (batch.isLarge) {
      const entry = batch.file;
      const file = new FileHandle(source, ...entry.path.split("/"));
      return copy(entry, entry.source ?? (await file.send()));
    }
    const contents = await readProjectFiles(source, batch.files);
    const pairs = batch.files.map((entry, i) => [entry, contents[i]] as const);
    return eachInParallel(pairs, WRITE_CONCURRENCY, (pair) => copy(...pair));
  });
  return files;
}

/** From here on files of the device are replaced: whatever fails, the user learns where a whole copy is. */
async function commit(
  { dirs }: CopyPlan,
  files: readonly StagedFile[],
  destination: FileSystemDirectoryHandle,
  staging: { name: string; discard: () => Promise<void> },
  replaced: ReadonlySet<string>,
  { counter, signal }: Course,
): Promise<void> {
  const folderOf = folderMaker(destination);
  const placed: string[] = [];
  let canMove = true;
  let hasMoved = false;
  try {
    await makeFolders(dirs, folderOf);
    await eachInParallel(files, WRITE_CONCURRENCY, async ({ path, size, staged }) => {
      stopIfCancelled(signal, CANCELLED);
      const folder = await folderOf(parentPath(path));
      const name = baseName(path);
      // SQLite would play back into this copy what a crash has left beside an older one.
      for (const log of name.endsWith(".sqlite") ? ["-journal", "-wal"] : []) {
        if (files.some((file) => file.path === path + log)) continue;
        await folder.removeEntry(name + log).catch(() => {});
      }
      if (canMove && (await moveFile(staged, folder, name))) {
        hasMoved = true;
      } else {
        canMove = false;
        const content = await staged.getFile();
        if (content.size !== size) throw new Error(`Verifikasi ekspor gagal pada ${path}.`);
        await writeFile(folder, name, content);
      }
      placed.push(path);
      counter.add(path, size);
    });
  } catch (error) {
    if (error instanceof Cancellation) {
      await staging.discard();
      // A failure, so that it is shown: the user has to know what the cancellation has left there.
      throw placed.length === 0 ? error : new Error(cancelledText(placed, replaced));
    }
    const copy = hasMoved ? "Berkas yang belum sampai" : "Salinan lengkap";
    throw new Error(`${pickedFailure(error)}. ${copy} ada di folder ${staging.name} di tujuan.`);
  }
}

function cancelledText(placed: readonly string[], replaced: ReadonlySet<string>): string {
  const over = placed.filter((path) => replaced.has(path)).length;
  const what =
    over === 0
      ? "tidak ada berkas lama yang tertimpa"
      : `${formatCount(over)} di antaranya menimpa berkas lama`;
  return `Ekspor dibatalkan. ${formatCount(placed.length)} berkas sudah sampai di folder tujuan; ${what}.`;
}
