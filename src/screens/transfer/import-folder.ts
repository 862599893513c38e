/**
 * Puts a copy of a device folder in the place of the workspace. Until the copy is whole and takes that
 * place, the old workspace stays as it is.
 */

import { canPickFolder, pickFolder, pickFolderFiles } from "../../platform/device-picker.ts";
import { reasonOf } from "../../platform/failure.ts";
import { freeSpace } from "../../platform/files.ts";
import { formatBytes, formatCount } from "../../platform/numbers.ts";
import { confirmAppDialog } from "../../ui/dialog/queue.ts";
import { SAMPLE_WORKSPACE_NAME } from "../../workspace/model/app-constants.ts";
import { classifyPath } from "../../workspace/model/path-class.ts";
import { type SkippedItem, skippedText } from "../../workspace/model/skipped-item.ts";
import {
  beginImportStaging,
  commitImportStaging,
  discardImportStaging,
  noteWorkspace,
  reasonToStopFirst,
  type TerminalGateResult,
} from "../../workspace/store.ts";
import { type CopyPlan, IMPORT_CANCELLED, planDirectoryCopy, planFiles } from "./copy-plan.ts";
import { passLastMoment, stopIfCancelled, type TransferOptions } from "./copy-progress.ts";
import { assertDiskSpace, executeCopyPlan } from "./import-copy.ts";
import { runTransfer, type TransferFailure } from "./transfer.ts";

export interface ImportOptions extends TransferOptions {
  /** Has to let the import pass before the user chooses a folder, and again before it takes the workspace's place. */
  preflight?: () => Promise<TerminalGateResult>;
  confirm: (plan: CopyPlan) => Promise<boolean>;
}

export type ImportResult =
  | {
      ok: true;
      /** Of the new workspace. */
      name: string;
      count: number;
      totalBytes: number;
      skipped: readonly SkippedItem[];
      message?: string;
    }
  | TransferFailure;

const UNCHANGED = "Workspace lama tidak berubah.";
const UNNAMED = "Folder perangkat";
/** The example's name makes a workspace trusted, which nothing from outside may be. */
const OTHER_NAME = `${SAMPLE_WORKSPACE_NAME}-impor`;

/** Never rejects. */
export async function importFolderWithConfirm(options: ImportOptions): Promise<ImportResult> {
  try {
    return await runTransfer("Impor folder", UNCHANGED, () => importFolder(options));
  } catch (error) {
    return { ok: false, message: reasonOf(error) };
  }
}

/** The question whether the folder may take the workspace's place. */
export function planSummary(plan: CopyPlan): string {
  const { name, entries, totalBytes, unknownSizeCount, skipped } = plan;
  const size = `${unknownSizeCount > 0 ? "≥ " : ""}${formatBytes(totalBytes)}`;
  const note =
    unknownSizeCount > 0
      ? ` Ukuran ${formatCount(unknownSizeCount)} berkas tidak diketahui provider (0/tak dilaporkan), jadi total sebenarnya bisa lebih besar dan baru diketahui saat menyalin.`
      : "";
  return `${formatCount(entries.length)} berkas (${size}) dari "${name}" akan menggantikan workspace aktif, termasuk berkas biner dan folder seperti node_modules/.git.${note}${skippedText(skipped)} Workspace lama terhapus dari aplikasi setelah impor berhasil.`;
}

async function importFolder({
  preflight,
  confirm,
  ...options
}: ImportOptions): Promise<ImportResult> {
  const refusal = reasonToStopFirst();
  if (refusal !== null) return { ok: false, message: refusal };
  const firstGate = await preflight?.();
  if (firstGate?.ok === false) return firstGate;
  const plan = await choosePlan(options);
  if (plan === null) return cancelled("Pemilihan folder dibatalkan.");
  if (plan.entries.length === 0) {
    return { ok: false, message: "Folder terpilih tidak berisi berkas." };
  }
  // Whoever wants to put his photos on a page finds this button, and would lose all his projects for them.
  if (!plan.entries.some(({ path }) => classifyPath(path) === "text")) {
    const message = `Di folder "${plan.name}" tidak ada berkas proyek. ${UNCHANGED} Ingin memasang foto di halaman? Cari "foto" di Dokumentasi.`;
    return { ok: false, message };
  }
  assertDiskSpace(plan.totalBytes, await freeSpace());
  const stopHere = () => stopIfCancelled(options.signal, IMPORT_CANCELLED);
  stopHere();
  if (!(await confirm(plan))) return cancelled("Impor dibatalkan.");
  const refusalNow = reasonToStopFirst();
  if (refusalNow !== null) return { ok: false, message: refusalNow };

  const hasWritten = await noteWorkspace();
  const { staging, id } = await beginImportStaging();
  try {
    const copied = await executeCopyPlan(plan, staging, options);
    stopHere();
    const gate = await preflight?.();
    if (gate?.ok === false) return gate;
    const { name, skipped } = plan;
    let isAgreed = true;
    const commit = await commitImportStaging(
      staging,
      id,
      name,
      copied,
      async () => {
        isAgreed = !(await hasWritten()) || (await confirmLoss());
        return isAgreed;
      },
      () => passLastMoment(options, IMPORT_CANCELLED),
    );
    if (commit.ok) return { ...commit, name, ...copied, skipped };
    if (!isAgreed) return cancelled("Impor dibatalkan.");
    stopHere();
    return commit;
  } finally {
    // Once it is the workspace, nothing stands there any more.
    discardImportStaging(staging);
  }
}

async function choosePlan(options: TransferOptions): Promise<CopyPlan<File> | null> {
  if (!canPickFolder()) {
    const files = await pickFolderFiles();
    if (files?.some(({ webkitRelativePath }) => webkitRelativePath === "")) {
      throw new Error(
        "Browser ini tidak dapat membuka folder. Pakai Impor proyek ZIP di tab Proyek.",
      );
    }
    return files && named(planFiles(files));
  }
  const folder = await pickFolder("read");
  return folder && named(await planDirectoryCopy(folder, folder.name, options));
}

function named(plan: CopyPlan<File>): CopyPlan<File> {
  const name = plan.name.normalize("NFC") || UNNAMED;
  return { ...plan, name: name === SAMPLE_WORKSPACE_NAME ? OTHER_NAME : name };
}

function confirmLoss(): Promise<boolean> {
  return confirmAppDialog({
    title: "Workspace berubah selama impor",
    message:
      "Berkas di workspace aktif berubah sesudah Anda menyetujui impor. Perubahan itu ikut terhapus bila workspace diganti.",
    confirmText: "Ganti workspace",
    destructive: true,
  });
}

function cancelled(message: string): TransferFailure {
  return { ok: false, cancelled: true, message };
}
