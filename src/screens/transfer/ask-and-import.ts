import { confirmAppDialog } from "../../ui/dialog/queue.ts";
import { ensureTerminalStoppedFor } from "../../workspace/store.ts";
import type { TransferOptions } from "./copy-progress.ts";
import { type ImportResult, importFolderWithConfirm, planSummary } from "./import-folder.ts";

/** The folder import with its questions: about terminals, and about the workspace that goes. */
export function askAndImportFolder(
  confirmText: string,
  options: TransferOptions,
): Promise<ImportResult> {
  return importFolderWithConfirm({
    ...options,
    preflight: () => ensureTerminalStoppedFor("Impor folder"),
    confirm: (plan) =>
      confirmAppDialog({
        title: "Ganti workspace?",
        message: planSummary(plan),
        confirmText,
        destructive: true,
      }),
  });
}
