/**
 * Files and folders are made, copied, deleted and moved here, with all that the IDE remembers about
 * them. A refusal changes nothing and says why.
 */
import { reasonOf } from "../../../platform/failure.ts";
import { NO_FILE } from "../../../platform/file-base.ts";
import { MAX_NAME_BYTES } from "../../../platform/file-limits.ts";
import { utf8ByteLength } from "../../../platform/utf8.ts";
import { isHeavyDir } from "../../model/heavy-dirs.ts";
import { baseName, parentPath, trimSlashes } from "../../model/path-name.ts";
import { forgetPaths, movePaths } from "../path-memory.ts";
import {
  isAtOrBelow,
  knownPlaces,
  reasonHidden,
  reasonNoText,
  reasonTaken,
  validateOpPath,
} from "../project/path-rules.ts";
import { absPath, currentProject, type Project } from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { saidWhileSlow } from "../slow-work.ts";
import { getState, type OperationResult, refuse } from "../state.ts";
import { whileDeleting } from "../texts/conflicts.ts";
import { refreshFromDisk } from "../texts/disk-refresh.ts";
import { handOverEdits, WORKSPACE_CHANGED } from "../texts/editor-flushers.ts";
import { filesWithSteps } from "../texts/histories.ts";
import { whileNothingIsSaved } from "../texts/saving.ts";
import { closeTabs, moveTabs } from "../texts/tabs.ts";
import { getText, isUnwritten, textPath, unwrittenTexts } from "../texts/texts.ts";
import { showMadeFile, watchUser } from "../texts/waiting-user.ts";
import { forgetSteps } from "./kept-steps.ts";

const MAX_COPIES = 999;

export function createFile(input: string): Promise<OperationResult> {
  const isWaiting = watchUser();
  return attempt("Membuat berkas", async ({ memory }) => {
    const path = input.trim().replace(/^\/+/, "");
    const reason =
      validateOpPath(path) ?? reasonTaken(path) ?? reasonHidden(path, false) ?? reasonNoText(path);
    if (reason !== null) return refuse(reason);
    if (memory.exists(absPath(path))) return refuse(`${path} sudah ada.`);
    forgetSteps(path);
    await memory.saveText(absPath(path), "", [NO_FILE]);
    if (isWaiting()) await showMadeFile(path);
    return { ok: true };
  });
}

export function createFolder(input: string): Promise<OperationResult> {
  return attempt("Membuat folder", async ({ disk, memory }) => {
    const path = trimSlashes(input);
    const reason = validateOpPath(path) ?? reasonTaken(path) ?? reasonHidden(path, true);
    if (reason !== null) return refuse(reason);
    const status = memory.status(absPath(path));
    if (status?.isDirectory()) return refuse(`Folder ${path} sudah ada.`);
    if (status) return refuse(`${path} sudah ada sebagai berkas.`);
    await disk.makeFolderSoon(path);
    await refreshFromDisk();
    return { ok: true };
  });
}

/** Copies what the IDE shows of the file. The message is the copy's path. */
export function duplicatePath(path: string): Promise<OperationResult> {
  const isWaiting = watchUser();
  return attempt(`Menduplikat ${path}`, async ({ disk, memory }) => {
    const { files, dirs, skippedFiles } = getState();
    if (dirs.includes(path)) {
      return refuse(
        "Folder tidak diduplikat dari daftar berkas karena isinya bisa sangat besar. Gunakan Terminal sistem (cp -r) atau ekspor folder.",
      );
    }
    if (!files.includes(path) && !skippedFiles.some((entry) => entry.path === path)) {
      return refuse(`${path} sudah tidak ada, jadi tidak bisa diduplikat.`);
    }
    const copy = freeCopyPath(path);
    if ("reason" in copy) return refuse(copy.reason);
    forgetSteps(copy.path);
    const shown = textPath(path);
    if (isUnwritten(shown)) await memory.saveText(absPath(copy.path), getText(shown), [NO_FILE]);
    else await disk.copySoon(path, copy.path);
    await refreshFromDisk();
    if (files.includes(path) && isWaiting()) await showMadeFile(copy.path);
    return { ok: true, message: copy.path };
  });
}

/** Of what no file has had, the local history keeps a copy. */
export function deletePath(path: string): Promise<OperationResult> {
  const isGone = (other: string) => isAtOrBelow(other, path);
  return attempt(`Menghapus ${path}`, async (project) => {
    if (!isThere(project, path)) return refuse(`${path} sudah tidak ada.`);
    const { memory, disk } = project;
    const isInMemory = memory.exists(absPath(path));
    await whileDeleting(
      isGone,
      isInMemory ? memory.removeAll([absPath(path)]) : disk.deleteSoon(path),
    );
    if (currentProject() !== project) return refuse(WORKSPACE_CHANGED);
    // What was typed until now goes with the file.
    handOverEdits();
    const unwritten = [...unwrittenTexts()].filter(([other]) => isGone(other));
    forgetPaths(isGone);
    for (const [other, text] of unwritten) {
      snapshotHistory(getState().workspaceName, other, text, true);
    }
    closeTabs(isGone);
    await refreshFromDisk();
    return { ok: true };
  });
}

/** Also moves between folders. Only the case of letters may change too. */
export function renamePath(from: string, input: string): Promise<OperationResult> {
  return attempt(`Mengganti nama ${from}`, async (project) => {
    const to = trimSlashes(input);
    const fault = validateOpPath(to);
    if (fault !== null) return refuse(fault);
    if (to === from) return { ok: true };
    if (isAtOrBelow(to, from)) {
      return refuse(`${from} tidak bisa dipindahkan ke dalam dirinya sendiri (${to}).`);
    }
    if (!isThere(project, from)) {
      return refuse(`${from} sudah tidak ada, jadi tidak bisa diganti namanya.`);
    }
    const isShownFolder = getState().dirs.includes(from) && !isHeavyDir(from);
    const isShownFile = getState().files.includes(from);
    const reason =
      reasonTaken(to, from) ??
      reasonHidden(to, isShownFolder) ??
      (isShownFile ? reasonNoText(to) : null);
    if (reason !== null) return refuse(reason);
    const isSameButCase = to.toLowerCase() === from.toLowerCase();
    if (!isSameButCase && project.memory.exists(absPath(to))) return refuse(`${to} sudah ada.`);
    await project.disk.moveSoon(from, to);
    if (currentProject() !== project) return refuse(WORKSPACE_CHANGED);
    follow(project, from, to);
    await refreshFromDisk();
    return { ok: true };
  });
}

/** Tabs, undo steps and all else are with the new paths before anybody hears of the move. */
function follow({ memory }: Project, from: string, to: string): void {
  const newPath = (path: string) => (isAtOrBelow(path, from) ? to + path.slice(from.length) : path);
  // What was typed until now goes along.
  handOverEdits();
  for (const [path] of filesWithSteps())
    if (!isAtOrBelow(path, from) && isAtOrBelow(path, to)) forgetSteps(path);
  movePaths(newPath);
  moveTabs(newPath);
  memory.noteMove(absPath(from), absPath(to));
}

function isThere({ memory }: Project, path: string): boolean {
  return knownPlaces().includes(path) || memory.exists(absPath(path));
}

/** "app.indo" becomes "app salinan.indo", then "app salinan 2.indo". */
export function freeCopyPath(path: string): { path: string } | { reason: string } {
  const folder = parentPath(path);
  const name = baseName(path);
  const dot = name.lastIndexOf(".");
  const stem = dot > 0 ? name.slice(0, dot) : name;
  const extension = name.slice(stem.length);
  const taken = new Set(knownPlaces().map((place) => place.toLowerCase()));
  for (let n = 1; n <= MAX_COPIES; n++) {
    const copy = `${stem} salinan${n === 1 ? "" : ` ${n}`}${extension}`;
    if (utf8ByteLength(copy) > MAX_NAME_BYTES) {
      return { reason: `Nama ${name} terlalu panjang untuk diberi akhiran salinan.` };
    }
    const place = folder === "" ? copy : `${folder}/${copy}`;
    if (!taken.has(place.toLowerCase())) return { path: place };
  }
  return {
    reason: `Terlalu banyak salinan ${name}; hapus atau ganti nama salah satunya dulu.`,
  };
}

/** `what` is said when it takes long. What the device refuses is told in its own words. */
function attempt(
  what: string,
  work: (project: Project) => Promise<OperationResult>,
): Promise<OperationResult> {
  const asked = currentProject();
  const done = whileNothingIsSaved(async () => {
    if (currentProject() !== asked) return refuse(WORKSPACE_CHANGED);
    await refreshFromDisk();
    const project = currentProject();
    return project === null ? refuse("Workspace belum siap.") : work(project);
  });
  return saidWhileSlow(what, done).catch((error: unknown) => refuse(reasonOf(error)));
}
