/** The transfers of the folder sheet: which one runs, how far it is, and what the last one had to say. */
import { reasonOf } from "../../platform/failure.ts";
import type { FolderHandle } from "../../platform/files.ts";
import { formatBytes, formatCount } from "../../platform/numbers.ts";
import { createStore, useStore } from "../../platform/store.ts";
import { confirmAppDialog } from "../../ui/dialog/queue.ts";
import { skippedText } from "../../workspace/model/skipped-item.ts";
import { editsSaved, getDiskWorkspace, getState } from "../../workspace/store.ts";
import { askAndImportFolder } from "../transfer/ask-and-import.ts";
import { cancellableTransfer, type TransferOptions } from "../transfer/copy-progress.ts";
import { exportDeviceFolder, exportSummaryText } from "../transfer/export-folder.ts";
import { exportWorkspaceZip, ringkasanEksporZip } from "../transfer/export-zip.ts";

/**
 * Its fields bear the names of those in FolderTransfers, so that `run` can spread an outcome
 * straight over the idle state.
 */
interface Outcome {
  messageKind: "sukses" | "galat";
  message: string;
}

/**
 * Progress and message do not stand together at the start or the end: `run` begins both from IDLE,
 * which has neither.
 */
interface FolderTransfers {
  readonly busy: boolean;
  readonly progress: string | null;
  readonly canCancel: boolean;
  readonly messageKind: "sukses" | "galat";
  readonly message: string | null;
}

const IDLE: FolderTransfers = {
  busy: false,
  progress: null,
  canCancel: false,
  messageKind: "sukses",
  message: null,
};
const transfers = createStore(IDLE);
/**
 * Kept outside the store, as nothing is drawn from it. It is set only while a transfer runs.
 */
let running: { cancel: () => void } | null = null;

export function useFolderTransfers(): FolderTransfers {
  return useStore(transfers);
}

export function isTransferring(): boolean {
  return transfers.get().busy;
}

/**
 * Only asks the transfer to stop. The state becomes idle when the transfer's own promise settles
 * in `run`, and without a transfer nothing happens.
 */
export function cancelTransfer(): void {
  running?.cancel();
}

export function importFolder(): void {
  void run(async (options) => {
    const result = await askAndImportFolder("Impor", options);
    // Null stands for an end without a word: a user who cancelled needs no message about it.
    if (!result.ok) return result.cancelled ? null : failure(result.message);
    const { count, totalBytes, name, skipped } = result;
    return success(
      `Impor selesai: ${formatCount(count)} berkas (${formatBytes(totalBytes)}) dari "${name}".${skippedText(skipped)}`,
    );
  });
}

export function exportFolder(): void {
  void run(async (options) => {
    // `openRoot` is awaited inside the callback, so that its error, too, ends up as a message
    // through the catch in `run`.
    const result = await exportDeviceFolder(await openRoot(), {
      ...options,
      confirm: (summary) =>
        confirmExport("Ekspor workspace?", exportSummaryText(summary), "Ekspor"),
    });
    if (!result.ok) return failure(result.message);
    const { count, totalBytes, skipped } = result;
    return success(
      `Ekspor selesai: ${formatCount(count)} berkas (${formatBytes(totalBytes)}), termasuk biner/folder dilipat.${skippedText(skipped)}`,
    );
  });
}

export function exportZip(): void {
  void run(async (options) => {
    // The arguments are evaluated in order: the name is read after the edits are saved, not
    // before.
    const result = await exportWorkspaceZip(await openRoot(), getState().workspaceName, {
      ...options,
      confirm: (summary) =>
        confirmExport("Ekspor workspace sebagai ZIP?", ringkasanEksporZip(summary), "Ekspor ZIP"),
    });
    if (!result.ok) return failure(result.message);
    const { count, fileName, zipBytes, skipped } = result;
    return success(
      `Ekspor selesai: ${formatCount(count)} berkas sebagai ${fileName} (${formatBytes(zipBytes)}).${skippedText(skipped)}`,
    );
  });
}

/**
 * The frame around each transfer: it makes the cancel function, marks the store busy, waits, and
 * turns a result or an exception into the last message. A transfer returns null to leave no
 * message.
 */
async function run(transfer: (options: TransferOptions) => Promise<Outcome | null>): Promise<void> {
  // Progress comes as a part of the state and is merged into it, so `busy` stays as it is.
  // `cancel` is kept back here; the transfer gets the other options.
  const { cancel, ...options } = cancellableTransfer((view) =>
    transfers.set({ ...transfers.get(), ...view }),
  );
  running = { cancel };
  // Starting from IDLE also clears the message of the transfer before.
  transfers.set({ ...IDLE, busy: true, canCancel: true });
  let outcome: Outcome | null;
  try {
    outcome = await transfer(options);
  } catch (error) {
    // A thrown error becomes an outcome like any other. Without this the lines below would be
    // skipped and the sheet would stay busy.
    outcome = failure(reasonOf(error));
  }
  running = null;
  // Spreading null adds nothing, so a cancelled import leaves plain IDLE with `message` null.
  transfers.set({ ...IDLE, ...outcome });
}

/** With the text that is still on its way from the editor. */
async function openRoot(): Promise<FolderHandle> {
  const disk = getDiskWorkspace();
  if (disk === null) throw new Error("Workspace belum siap.");
  // Must come before the folder is handed out: the export reads from disk, and would otherwise
  // miss what was typed last.
  await editsSaved();
  return disk.root;
}

function confirmExport(title: string, message: string, confirmText: string): Promise<boolean> {
  return confirmAppDialog({ title, message, confirmText, destructive: true });
}

function success(message: string): Outcome {
  return { messageKind: "sukses", message };
}

function failure(message: string): Outcome {
  return { messageKind: "galat", message };
}
