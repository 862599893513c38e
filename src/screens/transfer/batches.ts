/** Small files travel many in one request: each request costs more than a small file does. */
import type { PlannedFile } from "./copy-plan.ts";

/** Larger files travel alone, and never lie in memory. */
const MAX_SMALL_BYTES = 1024 * 1024;
const BATCH_BYTES = 4 * 1024 * 1024;
const BATCH_FILES = 250;

export type Batch<File> =
  { isLarge: true; file: File } | { isLarge: false; files: readonly File[] };

export function toBatches<File extends PlannedFile>(entries: readonly File[]): Batch<File>[] {
  const batches: Batch<File>[] = [];
  let files: File[] = [];
  let bytes = 0;
  const close = () => {
    if (files.length > 0) batches.push({ isLarge: false, files });
    files = [];
    bytes = 0;
  };
  for (const file of entries) {
    if (file.size > MAX_SMALL_BYTES) {
      batches.push({ isLarge: true, file });
      continue;
    }
    if (files.length === BATCH_FILES || bytes + file.size > BATCH_BYTES) close();
    files.push(file);
    bytes += file.size;
  }
  close();
  return batches;
}
