/** Copies a folder of the device, file by file as planned, into a folder of the app that is still empty. */
import { FileHandle, type FolderHandle, freeSpace } from "../../platform/files.ts";
import { formatBytes } from "../../platform/numbers.ts";
import { toBatches } from "./batches.ts";
import { type CopyPlan, IMPORT_CANCELLED, type PlannedFile } from "./copy-plan.ts";
import { CopyCounter, stopIfCancelled, type TransferOptions } from "./copy-progress.ts";
import { eachInParallel } from "./parallel.ts";

export interface CopyResult {
  /** Files copied. */
  count: number;
  totalBytes: number;
}

/** Must stay free beyond what is copied. */
export const DISK_RESERVE_BYTES = 64 * 1024 * 1024;
export const IMPORT_COPY_CONCURRENCY = 6;
/** Copied between two looks at the free space. */
const SPACE_CHECK_BYTES = 8 * 1024 * 1024;

export function assertDiskSpace(needed: number, free: number): void {
  if (!(Number.isFinite(free) && free > 0)) {
    throw new Error(
      "Ruang penyimpanan bebas tidak dapat dipastikan, jadi impor tidak dimulai. Workspace lama tidak berubah.",
    );
  }
  if (needed + DISK_RESERVE_BYTES > free) {
    throw new Error(
      `Ruang penyimpanan tidak cukup: folder ${formatBytes(needed)} + cadangan ${formatBytes(DISK_RESERVE_BYTES)}, tersedia ${formatBytes(free)}. Kosongkan ruang lalu coba lagi; workspace lama tidak berubah.`,
    );
  }
}

/** What was written stays when this fails: the caller throws the folder away. */
export async function executeCopyPlan(
  plan: CopyPlan<File>,
  destination: FolderHandle,
  { signal, onProgress }: TransferOptions = {},
): Promise<CopyResult> {
  const { entries, dirs, totalBytes } = plan;
  const counter = new CopyCounter(plan, onProgress);
  let bytesAtCheck = 0;
  counter.begin();
  assertDiskSpace(totalBytes, await freeSpace());
  await destination.fill({ dirs, files: new Map() });
  await eachInParallel(toBatches(entries), IMPORT_COPY_CONCURRENCY, async (batch) => {
    stopIfCancelled(signal, IMPORT_CANCELLED);
    // Others write to the same disk.
    if (counter.bytesDone - bytesAtCheck >= SPACE_CHECK_BYTES) {
      bytesAtCheck = counter.bytesDone;
      assertDiskSpace(totalBytes - counter.bytesDone, await freeSpace());
    }
    const files = batch.isLarge ? [batch.file] : batch.files;
    try {
      if (batch.isLarge) {
        const { path, source } = batch.file;
        await new FileHandle(destination, ...path.split("/")).receive(source, signal);
      } else {
        const sources = new Map(files.map(({ path, source }) => [path, source]));
        await destination.receive(sources, signal);
      }
    } catch (error) {
      stopIfCancelled(signal, IMPORT_CANCELLED);
      await checkSources(files);
      throw error;
    }
    for (const { path, source } of files) counter.add(path, source.size);
  });
  stopIfCancelled(signal, IMPORT_CANCELLED);
  await destination.flush();
  stopIfCancelled(signal, IMPORT_CANCELLED);
  const { filesDone, bytesDone } = counter;
  onProgress?.({
    phase: "selesai",
    filesDone,
    filesTotal: filesDone,
    bytesDone,
    bytesTotal: totalBytes,
    currentPath: "",
  });
  return { count: filesDone, totalBytes: bytesDone };
}

/** A file that has changed or gone since the plan was made stops its request, which cannot say why. */
async function checkSources(files: readonly PlannedFile<File>[]): Promise<void> {
  for (const { path, source } of files) {
    try {
      await source.slice(0, 1).arrayBuffer();
    } catch {
      throw new Error(
        `${path} berubah atau hilang selama disalin. Impor dibatalkan, workspace lama tidak berubah.`,
      );
    }
  }
}
