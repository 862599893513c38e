/**
 * Another project in place of the open one, or beside it. A whole new tree is built next to the old one
 * and takes its place in one step; until then a refusal or a failure changes nothing.
 */

import { isSilence } from "../../../platform/device-channel.ts";
import { reasonOf } from "../../../platform/failure.ts";
import type { FolderHandle } from "../../../platform/files.ts";
import type { PlanTotals, Staging } from "../../disk/disk-commit.ts";
import { validateWorkspaceData } from "../../disk/workspace-limits.ts";
import { SAMPLE_WORKSPACE_NAME } from "../../model/app-constants.ts";
import { foldersAbove } from "../../model/path-name.ts";
import { pushInfo } from "../console-lines.ts";
import { loadIndex } from "../project/file-list.ts";
import { currentProject, openProject, type Project } from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { markImported } from "../records/workspace-trust.ts";
import { greet, startServices } from "../services/services.ts";
import { isTerminalSessionRunning } from "../services/terminal-registry.ts";
import { getState, type OperationResult, publish, refuse } from "../state.ts";
import { attachDiskServices } from "../texts/disk-refresh.ts";
import { handOverEdits } from "../texts/editor-flushers.ts";
import { takeInChange } from "../texts/outside-changes.ts";
import { editsSaved, whileNothingIsSaved } from "../texts/saving.ts";
import { getText, unwrittenPaths } from "../texts/texts.ts";
import { forgetProject } from "./forget-project.ts";
import { showProject } from "./show-project.ts";
import { decideTrust } from "./trust.ts";

const NOT_READY = "Workspace belum siap.";

/** The only operation that rejects: when the workspace is not ready, or the device cannot make the folder. */
export async function beginImportStaging(): Promise<Staging> {
  const project = currentProject();
  if (project === null) throw new Error(NOT_READY);
  return project.disk.createStaging();
}

export function discardImportStaging(staging: FolderHandle): void {
  void currentProject()?.disk.discardStaging(staging);
}

/**
 * For whoever works long between his user's answer and the exchange. Tells whether anybody has written to the
 * workspace since this call: the user has not agreed to lose that.
 */
export async function noteWorkspace(): Promise<() => Promise<boolean>> {
  await editsSaved();
  const disk = currentProject()?.disk;
  if (disk === undefined) throw new Error(NOT_READY);
  const inNoFile = () => JSON.stringify([...unwrittenPaths()].map((path) => [path, getText(path)]));
  const typed = inNoFile();
  const before = await disk.treeFingerprints();
  return async () => {
    handOverEdits();
    return typed !== inNoFile() || (await disk.hasChangedSince(before));
  };
}

/**
 * The folder must hold what was expected of the copy. `isAgreed` is the last question: nothing that is typed from then
 * on gets into the old workspace. Until `beforeSwap` is called, which may throw, nothing has changed.
 */
export function commitImportStaging(
  staging: FolderHandle,
  id: string,
  name: string,
  expected: PlanTotals,
  isAgreed: () => Promise<boolean>,
  beforeSwap?: () => void,
): Promise<OperationResult> {
  const newName = importedName(name);
  const swap = ({ disk }: Project) =>
    disk.commitStaging(staging, id, newName, expected, beforeSwap);
  return replace(newName, id, "", swap, isAgreed);
}

export async function replaceWorkspace(
  files: Readonly<Record<string, string>>,
  name: string,
): Promise<OperationResult> {
  const project = currentProject();
  const refusal = reasonNotToReplace(project);
  if (project === null || refusal !== null) return refuse(refusal ?? NOT_READY);
  const paths = Object.keys(files);
  if (paths.length === 0) return refuse("Folder tidak berisi berkas teks yang didukung.");
  const data = { files, dirs: foldersOf(paths) };
  const fault = validateWorkspaceData(data);
  if (fault !== null) return refuse(fault);
  const newName = importedName(name);
  const id = project.disk.createTreeId();
  return replace(newName, id, "Impor dibatalkan, workspace lama tidak berubah: ", ({ disk }) =>
    disk.commitTree(data, newName, id),
  );
}

/** A program's project stays while it runs. For whoever makes a long copy first: it would be in vain. */
export function reasonToStopFirst(): string | null {
  return getState().running
    ? "Perintah sedang berjalan. Hentikan dulu sebelum mengganti workspace."
    : null;
}

function reasonNotToReplace(project: Project | null): string | null {
  if (project === null) return NOT_READY;
  const reason = reasonToStopFirst();
  if (reason !== null) return reason;
  if (isTerminalSessionRunning()) {
    return "Terminal sistem masih berjalan. Akhiri sesinya dulu sebelum mengganti workspace, agar shell tidak tertinggal di folder lama yang terhapus.";
  }
  return null;
}

/** The example may run whatever its user has decided before, so nothing from outside may bear its name. */
function importedName(name: string): string {
  return name === SAMPLE_WORKSPACE_NAME ? `${name}-impor` : name;
}

/** `swap` puts the new tree `id` in place and gives notes for the user. */
function replace(
  name: string,
  id: string,
  failurePrefix: string,
  swap: (project: Project) => Promise<string[]>,
  isAgreed = async () => true,
): Promise<OperationResult> {
  return whileNothingIsSaved(async () => {
    const project = currentProject();
    const refusal = reasonNotToReplace(project);
    if (project === null || refusal !== null) return refuse(refusal ?? NOT_READY);
    if (!(await isAgreed())) return refuse("Workspace tidak diganti.");
    let notes: string[];
    try {
      notes = await swapUntrusted(project, { tree: id, name }, () => swap(project));
    } catch (error) {
      return refuse(failurePrefix + reasonOf(error));
    }
    return open(project, name, notes);
  });
}

/**
 * The mark that the new tree is not trusted is on disk before it, so that no crash can leave it there without. The
 * page trusts nothing meanwhile either: what a preview reads may be of the new tree already.
 */
async function swapUntrusted(
  { disk }: Project,
  imported: { tree: string; name: string },
  swap: () => Promise<string[]>,
): Promise<string[]> {
  const { trusted, workspaceName: name } = getState();
  const takeBack = await markImported(imported, { tree: disk.treeId, name, trusted });
  publish(decideTrust(false));
  try {
    return await swap();
  } catch (error) {
    // Without an answer nobody knows which tree is in place. The mark speaks of both.
    if (!isSilence(error)) {
      publish(decideTrust(trusted));
      await takeBack();
    }
    throw error;
  }
}

async function open(
  { disk }: Project,
  name: string,
  notes: readonly string[],
): Promise<OperationResult> {
  try {
    // What was typed during the exchange is in no file of either tree.
    handOverEdits();
    const { workspaceName } = getState();
    for (const path of unwrittenPaths())
      void snapshotHistory(workspaceName, path, getText(path), true);
    // At once: whoever looks at the disk from here on finds the new tree.
    forgetProject();
    openProject(disk, takeInChange);
    greet();
    loadIndex(await disk.scanIndex(disk.root, { collapseHeavy: true }));
    await showProject(name, false);
    startServices();
    attachDiskServices();
  } catch (error) {
    const message = `Workspace baru sudah terpasang, tetapi gagal dimuat: ${reasonOf(error)}`;
    publish({ ready: false, initError: message });
    return refuse(message);
  }
  for (const note of notes) pushInfo(`⚠ ${note}`);
  return notes.length > 0 ? { ok: true, message: notes.join(" ") } : { ok: true };
}

function foldersOf(paths: readonly string[]): string[] {
  return [...new Set(paths.flatMap((path) => [...foldersAbove(path)]))];
}
