/** Writes the project as one ZIP archive into a folder of the device, or as a download. */
import { canPickFolder, pickFolder, saveAsDownload } from "../../platform/device-picker.ts";
import type { FolderHandle } from "../../platform/files.ts";
import { formatBytes, formatCount } from "../../platform/numbers.ts";
import { importFault } from "../../workspace/model/archive-entries.ts";
import { type SkippedItem, skippedText } from "../../workspace/model/skipped-item.ts";
import { unwrittenTexts } from "../../workspace/store.ts";
import { toBatches } from "./batches.ts";
import {
  type CopyPlan,
  checkUnchanged,
  planWorkspaceCopy,
  readProjectFiles,
  refuseEmpty,
  type UnsavedText,
} from "./copy-plan.ts";
import {
  Cancellation,
  CopyCounter,
  passLastMoment,
  stopIfCancelled,
  type TransferOptions,
} from "./copy-progress.ts";
import { lookUp, writeFile } from "./device-folder.ts";
import { runTransfer, type TransferFailure } from "./transfer.ts";
import { namaZipWorkspace, type PackedFile } from "./zip-archive.ts";
import type { ZipAnswer, ZipRequest } from "./zip-worker.ts";
import ZipWorker from "./zip-worker.ts?worker&inline";

export interface ZipExportSummary {
  fileName: string;
  /** Null for a download. */
  destinationName: string | null;
  count: number;
  totalBytes: number;
  skipped: readonly SkippedItem[];
  /** An archive of that name is there, and goes. */
  replaces: boolean;
  /** Why the app could not import the archive again. */
  fault: string | null;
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
const UNCHANGED = "Folder tujuan tidak berubah.";
const CANCELLED = `Ekspor ZIP dibatalkan. ${UNCHANGED}`;

/** Throws every failure that is no cancellation. */
export function exportWorkspaceZip(
  root: FolderHandle,
  workspaceName: string,
  options: ZipExportOptions,
): Promise<ZipExportResult> {
  const unchanged = canPickFolder() ? UNCHANGED : "Tidak ada yang diunduh.";
  return runTransfer("Ekspor ZIP", unchanged, async () => {
    const folder = canPickFolder() ? await pickFolder("readwrite") : undefined;
    if (folder === null) {
      return { ok: false, cancelled: true, message: "Pemilihan folder dibatalkan." };
    }
    const plan = await planWorkspaceCopy(root, workspaceName, unwrittenTexts());
    refuseEmpty(plan);
    const { entries, dirs, totalBytes, skipped } = plan;
    const count = entries.length;
    const tooLarge = periksaBatasEksporZip(count, totalBytes);
    if (tooLarge !== null) throw new Error(tooLarge);
    const fileName = `${namaZipWorkspace(workspaceName)}.zip`;
    const existing = folder && (await lookUp(folder.getFileHandle(fileName)));
    stopIfCancelled(options.signal, CANCELLED);
    if (existing === "other") {
      throw new Error(
        `${fileName} sudah ada sebagai folder di folder tujuan. Ekspor ZIP tidak dimulai.`,
      );
    }
    const destinationName = folder ? folder.name || "folder tujuan" : null;
    const replaces = Boolean(existing);
    const fault = importFault([...dirs.map((path) => ({ path: `${path}/`, size: 0 })), ...entries]);
    const summary = { fileName, destinationName, count, totalBytes, skipped, replaces, fault };
    if (!(await options.confirm(summary))) {
      const message = "Ekspor ZIP dibatalkan sebelum folder tujuan diubah.";
      return { ok: false, cancelled: true, message };
    }

    const files = await readFiles(plan, root, options);
    options.onProgress?.({
      phase: "mengemas",
      filesDone: count,
      filesTotal: count,
      bytesDone: totalBytes,
      bytesTotal: totalBytes,
      currentPath: "",
    });
    const archive = await pack({ name: workspaceName, files, dirs }, options.signal);
    const beforeEnd = () => passLastMoment(options, CANCELLED);
    if (folder) await save(folder, fileName, archive, existing === null, beforeEnd);
    else {
      beforeEnd();
      saveAsDownload(archive, fileName);
    }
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
  const { fileName, destinationName, count, totalBytes, skipped, replaces, fault } = summary;
  const what = `${formatCount(count)} berkas (${formatBytes(totalBytes)} sebelum kompresi)`;
  const over = replaces ? ", menimpa cadangan yang ada" : "";
  const where =
    destinationName === null
      ? `akan diunduh sebagai "${fileName}"`
      : `akan ditulis sebagai "${fileName}" di folder "${destinationName}"${over}`;
  const whole =
    destinationName === null
      ? "untuk mengembalikan semuanya, buka ZIP-nya di aplikasi berkas, lalu pakai Impor folder perangkat"
      : "untuk pindah utuh termasuk biner/folder besar pakai ekspor folder";
  const refused = fault ? `\n\nImpor ZIP akan menolak arsip ini. ${fault}` : "";
  return `${what} ${where}.${skippedText(skipped)} Catatan: impor ZIP hanya mengambil berkas teks proyek (batas 15 MB arsip); ${whole}.${refused}`;
}

async function readFiles(
  plan: CopyPlan<UnsavedText>,
  source: FolderHandle,
  { signal, onProgress }: TransferOptions,
): Promise<PackedFile[]> {
  const counter = new CopyCounter(plan, onProgress);
  counter.begin();
  const files: PackedFile[] = [];
  for (const batch of toBatches(plan.entries)) {
    stopIfCancelled(signal, CANCELLED);
    const batchEntries = batch.isLarge ? [batch.file] : batch.files;
    const contents = await readProjectFiles(source, batchEntries);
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
  const worker = new ZipWorker();
  const answer = new Promise<Blob>((resolve, reject) => {
    worker.addEventListener("message", ({ data }: MessageEvent<ZipAnswer>) => {
      if ("error" in data) reject(new Error(data.error));
      else resolve(data.archive);
    });
    worker.addEventListener("error", () => reject(new Error("Arsip ZIP gagal dibuat.")));
    const cancel = () => reject(new Cancellation(CANCELLED));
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
  beforeEnd: () => void,
): Promise<void> {
  try {
    await writeFile(folder, fileName, archive, beforeEnd);
  } catch (error) {
    if (isNew) await folder.removeEntry(fileName).catch(() => {});
    throw error;
  }
}
