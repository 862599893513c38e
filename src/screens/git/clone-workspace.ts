/**
 * Clones a public repository and puts it in the place of the workspace. Cloning can take minutes, in
 * which the user may leave the panel or go on editing; what he has not seen coming, he is asked again.
 */
import { reasonOf } from "../../platform/failure.ts";
import { askBeforeLeaving } from "../../platform/page-leaving.ts";
import { confirmAppDialog, noticeAppDialog } from "../../ui/dialog/queue.ts";
import { uriToFsPath } from "../../workspace/disk/native-files.ts";
import { SAMPLE_WORKSPACE_NAME } from "../../workspace/model/app-constants.ts";
import { validProjectName } from "../../workspace/model/project-name.ts";
import {
  beginImportStaging,
  beginTransfer,
  commitImportStaging,
  discardImportStaging,
  ensureTerminalStoppedFor,
  getDiskWorkspace,
  getState,
  noteWorkspace,
  reasonToStopFirst,
} from "../../workspace/store.ts";
import { checkCloneUrl } from "./clone-url.ts";
import { fetchClone } from "./running-clone.ts";

interface CloneWatcher {
  /** The panel that the clone was started from is still open. */
  isWatched: () => boolean;
  /** All questions are answered. */
  onStart: (job: string) => void;
}

/** Without a message the user has called it off himself. */
export type CloneOutcome = { ok: true; message: string } | { ok: false; message: string | null };

const LABEL = "Clone";

export async function cloneWorkspace(
  input: string,
  { isWatched, onStart }: CloneWatcher,
): Promise<CloneOutcome> {
  const check = checkCloneUrl(input);
  if (!check.ok) return check;
  const refusal = reasonToStopFirst();
  if (refusal !== null) return { ok: false, message: refusal };
  const transfer = beginTransfer(LABEL);
  if (!transfer.ok) return transfer;
  const stopAsking = askBeforeLeaving();
  try {
    const name = workspaceNameFor(check.name);
    if (!(await confirmClone(name))) return { ok: false, message: null };
    const gate = await ensureTerminalStoppedFor(LABEL);
    if (!gate.ok) return { ok: false, message: gate.cancelled ? null : gate.message };
    onStart(`Clone ${check.url}…`);
    return await replaceWith(check.url, name, isWatched);
  } catch (error) {
    const message = reasonOf(error);
    // In a closed panel nobody would read it.
    if (!isWatched()) noticeAppDialog("Clone gagal", message);
    return { ok: false, message };
  } finally {
    stopAsking();
    transfer.end();
  }
}

/** Throws when something fails. In every case but success the workspace stays as it was. */
async function replaceWith(
  url: string,
  name: string,
  isWatched: () => boolean,
): Promise<CloneOutcome> {
  const hasWritten = await noteWorkspace();
  const { staging, id } = await beginImportStaging();
  try {
    const folder = uriToFsPath(staging.uri);
    const disk = getDiskWorkspace();
    if (folder === null || disk === null) throw new Error("Workspace belum siap.");
    if (!(await fetchClone(url, folder))) return { ok: false, message: null };
    const { entries, totalBytes } = await disk.scanIndex(staging);
    // A terminal may have been opened meanwhile.
    const gate = await ensureTerminalStoppedFor(LABEL);
    if (!gate.ok) return { ok: false, message: gate.message };
    const expected = { count: entries.length, totalBytes };
    let isAgreed = true;
    const result = await commitImportStaging(staging, id, name, expected, async () => {
      const isExpected = isWatched() && !(await hasWritten());
      isAgreed = isExpected || (await confirmReplacement(name));
      return isAgreed;
    });
    if (!isAgreed) {
      return { ok: false, message: "Hasil clone dibuang; workspace aktif tidak berubah." };
    }
    if (!result.ok) throw new Error(result.message);
    return { ok: true, message: `Clone selesai: workspace "${name}" (belum dipercaya).` };
  } finally {
    // Once it is the workspace, nothing stands there any more.
    discardImportStaging(staging);
  }
}

function confirmClone(name: string): Promise<boolean> {
  return confirmAppDialog({
    title: `Clone ${name}?`,
    message: `Hasil clone menggantikan workspace aktif "${getState().workspaceName}"; workspace lama terhapus dari aplikasi. Workspace hasil clone mulai belum dipercaya.`,
    confirmText: "Clone & ganti workspace",
    destructive: true,
  });
}

function confirmReplacement(name: string): Promise<boolean> {
  return confirmAppDialog({
    title: `Clone ${name} selesai`,
    message: `Ganti workspace aktif "${getState().workspaceName}" sekarang? Semua isinya terhapus dari aplikasi, juga yang berubah selama clone berjalan.`,
    confirmText: "Ganti workspace",
    cancelText: "Buang hasil clone",
    destructive: true,
  });
}

/** The example's name is trusted, and a clone never is. */
function workspaceNameFor(repository: string): string {
  const name = validProjectName(repository)
    ? repository
    : repository.replace(/[^\p{L}\p{N}._-]+/gu, "-") || "repo";
  return name === SAMPLE_WORKSPACE_NAME ? `${name}-clone` : name;
}
