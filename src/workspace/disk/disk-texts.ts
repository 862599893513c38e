/** Reads a whole tree as text, to compare what was written with what should have been. */

import { MAX_WORKSPACE_FILE_BYTES } from "../../platform/file-limits.ts";
import type { FolderHandle } from "../../platform/files.ts";
import { formatBytes } from "../../platform/numbers.ts";
import { buildDiskIndex, fetchFolders, type IndexEntry, type SkippedEntry } from "./disk-scan.ts";

export interface TreeScan {
  files: Map<string, string>;
  /** Sorted. */
  dirs: string[];
  skipped: SkippedEntry[];
  /** Of the files taken. */
  totalBytes: number;
}

/** So many bytes are read with one request. */
const BATCH_BYTES = 4 * 1024 * 1024;

export async function readWholeTree(folder: FolderHandle): Promise<TreeScan> {
  const folders = await fetchFolders(folder, false);
  const { entries, dirs, skipped } = buildDiskIndex(folders, false);
  const scan: TreeScan = { files: new Map(), dirs, skipped: [...skipped], totalBytes: 0 };
  const readable: IndexEntry[] = [];
  for (const entry of entries) {
    if (entry.size <= MAX_WORKSPACE_FILE_BYTES) {
      readable.push(entry);
    } else {
      const reason = `melewati batas ${formatBytes(MAX_WORKSPACE_FILE_BYTES)} per berkas editor`;
      scan.skipped.push({ path: entry.path, reason, size: entry.size });
    }
  }
  for (const batch of inBatches(readable)) {
    const texts = await folder.fetchTexts(batch.map(({ path }) => path));
    batch.forEach(({ path, size }, index) => {
      const read = texts[index] ?? { error: "tidak ada jawaban" };
      if ("text" in read) {
        scan.files.set(path, read.text);
        scan.totalBytes += size;
        return;
      }
      const reason =
        "error" in read
          ? `tidak dapat dibaca: ${read.error}`
          : "berkas biner/bukan UTF-8 (tetap di disk, tidak dibuka editor)";
      scan.skipped.push({ path, reason, size });
    });
  }
  return scan;
}

function inBatches(entries: IndexEntry[]): IndexEntry[][] {
  const batches: IndexEntry[][] = [];
  let bytes = Number.POSITIVE_INFINITY;
  for (const entry of entries) {
    if (bytes + entry.size > BATCH_BYTES) {
      batches.push([]);
      bytes = 0;
    }
    batches.at(-1)?.push(entry);
    bytes += entry.size;
  }
  return batches;
}
