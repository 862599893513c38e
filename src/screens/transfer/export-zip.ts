/** Writes the project as one ZIP archive into a folder of the device, or as a download. */
import { canPickFolder, pickFolder, saveAsDownload } from "../../platform/device-picker.ts";
import type { FolderHandle } from "../../platform/files.ts";
import { formatBytes, formatCount } from "../../ui/numbers.ts";
import { pickAfterTap } from "./after-tap.ts";
import { toBatches } from "./batches.ts";
import {
  type CopyPlan,
  checkUnchanged,
  type PlannedFile,
  planWorkspaceCopy,
  type SkippedItem,
  skippedText,
} from "./copy-plan.ts";
import { CopyCounter, stopIfCancelled, type TransferOptions } from "./copy-progress.ts";
import { lookUp, writeFile } from "./device-folder.ts";
import { type SameName, sameNames } from "./same-names.ts";
import { runTransfer, type TransferFailure } from "./transfer.ts";
import { namaZipWorkspace, type PackedFile } from "./zip-archive.ts";
import type { ZipAnswer, ZipRequest } from "./zip-worker.ts";

export interface ZipExportSummary {
  fileName: string;
  /** Null for a download. */
  destinationName: string | null;
  count: number;
  totalBytes: number;
  skipped: readonly SkippedItem[];
  /** Two paths for which the app's own import would refuse the archive. */
  sameName?: SameName;
}

export interface ZipExportOptions extends TransferOptions {
  confirm: (summary: ZipExportSummary) => Promise<boolean>;
}

export type ZipExportResult =
  | {
      ok: true;
      count: number;
      totalBytes: number;
      zipBytes: number;
      fileName: string;
      skipped: readonly SkippedItem[];
    }
  | TransferFailure;

/** The archive is made in memory. */
export const MAKS_BERKAS_EKSPOR_ZIP = 5000;
export const MAKS_BYTE_EKSPOR_ZIP = 64 * 1024 * 1024;
const CANCELLED = "Ekspor ZIP dibatalkan. Folder tujuan tidak berubah.";

/** Throws every failure that is no cancellation. */
export function exportWorkspaceZip(
  root: FolderHandle,
  workspaceName: string,
  options: ZipExportOptions,
): Promise<ZipExportResult> {
  return runTransfer("Ekspor ZIP", async () => {
    const folder = canPickFolder() ? await pickAfterTap(() => pickFolder("readwrite")) : undefined;
    if (folder === null) {
      return { ok: false, cancelled: true, message: "Pemilihan folder dibatalkan." };
    }
    const plan = planWorkspaceCopy(root, workspaceName);
    const { entries, dirs, totalBytes, skipped } = plan;
    const count = entries.length;
    const tooLarge = periksaBatasEksporZip(count, totalBytes);
    if (tooLarge !== null) throw new Error(tooLarge);
    const fileName = `${namaZipWorkspace(workspaceName)}.zip`;
    const existing = folder && (await lookUp(folder.getFileHandle(fileName)));
    if (existing === "other") {
      throw new Error(
        `${fileName} sudah ada sebagai folder di folder tujuan. Ekspor ZIP tidak dimulai.`,
      );
    }
    const destinationName = folder ? folder.name || "folder tujuan" : null;
    const [sameName] = sameNames(plan);
    const summary = { fileName, destinationName, count, totalBytes, skipped, sameName };
    if (!(await options.confirm(summary))) {
      const message = "Ekspor ZIP dibatalkan sebelum folder tujuan diubah.";
      return { ok: false, cancelled: true, message };
    }

    const files = await readFiles(plan, root, options);
    const archive = await pack({ name: workspaceName, files, dirs }, options.signal);
    if (folder) await save(folder, fileName, archive, existing === null);
    else saveAsDownload(archive, fileName);
    return { ok: true, count, totalBytes, zipBytes: archive.size, fileName, skipped };
  });
}

export function periksaBatasEksporZip(count: number, bytes: number): string | null {
  const advice =
    '(ZIP dibangun di memori). Pakai "Ekspor workspace ke folder" untuk memindahkannya utuh.';
  if (count > MAKS_BERKAS_EKSPOR_ZIP) {
    return `Workspace berisi ${formatCount(count)} berkas, melampaui batas ekspor ZIP ${formatCount(MAKS_BERKAS_EKSPOR_ZIP)} berkas ${advice}`;
  }
  if (bytes > MAKS_BYTE_EKSPOR_ZIP) {
    return `Workspace berukuran ${formatBytes(bytes)}, melampaui batas ekspor ZIP ${formatBytes(MAKS_BYTE_EKSPOR_ZIP)} ${advice}`;
  }
  return null;
}

export function ringkasanEksporZip(summary: ZipExportSummary): string {
  const { fileName, destinationName, count, totalBytes, skipped, sameName } = summary;
  const what = `${formatCount(count)} berkas (${formatBytes(totalBytes)} sebelum kompresi)`;
  const where =
    destinationName === null
      ? `akan diunduh sebagai "${fileName}".`
      : `akan ditulis sebagai "${fileName}" di folder "${destinationName}". Berkas ZIP bernama sama di tujuan ditimpa.`;
  const same = sameName
    ? ` Arsip memuat ${sameName.first} dan ${sameName.path}, yang bagi Impor proyek ZIP bernama sama: ganti nama salah satunya dulu bila arsip ini akan diimpor kembali.`
    : "";
  return `${what} ${where}${skippedText(skipped)}${same} Catatan: impor ZIP hanya mengambil berkas teks proyek (batas 15 MB arsip); untuk pindah utuh termasuk biner/folder besar pakai ekspor folder.`;
}

async function readFiles(
  plan: CopyPlan<null>,
  source: FolderHandle,
  { signal, onProgress }: TransferOptions,
): Promise<PackedFile[]> {
  const counter = new CopyCounter(plan, onProgress);
  const files: PackedFile[] = [];
  for (const batch of toBatches(plan.entries)) {
    stopIfCancelled(signal, CANCELLED);
    const batchEntries: readonly PlannedFile[] = batch.isLarge ? [batch.file] : batch.files;
    const contents = await source.send(batchEntries.map(({ path }) => path));
    for (const [i, entry] of batchEntries.entries()) {
      const data = contents[i];
      checkUnchanged(entry, data.length);
      files.push({ path: entry.path, data });
      counter.add(entry.path, entry.size);
    }
  }
  return files;
}

function pack(request: ZipRequest, signal: AbortSignal | undefined): Promise<Blob> {
  const worker = new Worker(new URL("./zip-worker.ts", import.meta.url), { type: "module" });
  const answer = new Promise<Blob>((resolve, reject) => {
    worker.addEventListener("message", ({ data }: MessageEvent<ZipAnswer>) => {
      if ("error" in data) reject(new Error(data.error));
      else resolve(data.archive);
    });
    worker.addEventListener("error", () => reject(new Error("Arsip ZIP gagal dibuat.")));
    const cancel = () => reject(new DOMException(CANCELLED, "AbortError"));
    if (signal?.aborted) cancel();
    signal?.addEventListener("abort", cancel, { once: true });
    // Files that came in one request share a buffer.
    const buffers = new Set(request.files.map(({ data }) => data.buffer));
    worker.postMessage(request, [...buffers]);
  });
  return answer.finally(() => worker.terminate());
}

/** An older archive stays until the new one is whole; without one, a failure leaves nothing. */
async function save(
  folder: FileSystemDirectoryHandle,
  fileName: string,
  archive: Blob,
  isNew: boolean,
): Promise<void> {
  try {
    await writeFile(folder, fileName, archive);
  } catch (error) {
    if (isNew) await folder.removeEntry(fileName).catch(() => {});
    throw error;
  }
}
