/**
 * Keeps the lists and texts in step with a folder that the terminal, git and other programs change as
 * well. The disk is only read anew when its sizes and times are not those that the app left there.
 */
import { subscribeAppState } from "../../../platform/app-state.ts";
import { devicePlace, isPageKnown } from "../../../platform/device.ts";
import { askTwice, subscribeDeviceEvent } from "../../../platform/device-channel.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { subscribePageLeaving } from "../../../platform/page-leaving.ts";
import type { DiskIndex } from "../../disk/disk-scan.ts";
import { pushInfo } from "../console-lines.ts";
import { loadIndex } from "../project/file-list.ts";
import { currentProject, type Project } from "../project/project.ts";
import { readSmallTextsAhead } from "../project/small-texts.ts";
import { getState, publish, subscribeWorkspace } from "../state.ts";
import { handOverEdits } from "./editor-flushers.ts";
import { DISK_SCAN, noteFailure, noteSuccess } from "./save-status.ts";
import {
  editsSaved,
  RETRY_MS,
  saveBeforeHiding,
  saveBeforeTakeover,
  sendUnsavedTexts,
} from "./saving.ts";
import { notOpened } from "./tabs.ts";
import { backUpTexts } from "./texts.ts";

/** A burst of changes is looked at once, so long after the last one. */
const REFRESH_DELAY_MS = 300;
/** Some programs write without a pause. What others do meanwhile shows so long after the first change. */
const MAX_REFRESH_DELAY_MS = 2000;

/** Some editors put these beside a file, and take them away again. */
const AT_WORK = /(?:^|\/)\.#[^/]*$/;

let watch: { remove: () => void } | null = null;
/** The folders that the watch was set up for. */
let watchedDirs: readonly string[] = [];
let refreshTimer: ReturnType<typeof setTimeout> | undefined;
/** When the first change was seen that nobody has looked at; on the clock of `performance.now()`. */
let changedAt: number | null = null;
let isListening = false;

function noteFailedScan({ disk }: Project, error: unknown): void {
  const message = `Gagal membaca workspace dari disk: ${reasonOf(error)}`;
  publish({ save: noteFailure(DISK_SCAN, message) });
  disk.forgetIndex();
  clearTimeout(refreshTimer);
  if (devicePlace.get() === "elsewhere") return;
  refreshTimer = setTimeout(refreshFromDisk, RETRY_MS);
}

function takeInIndex(index: DiskIndex): void {
  // Typed text meets the changed disk before the new texts hide what it was typed into.
  handOverEdits();
  const before = new Set(getState().skippedFiles.map(({ path }) => path.toLowerCase()));
  loadIndex(index);
  for (const { path, reason } of getState().skippedFiles) {
    if (before.has(path.toLowerCase()) || AT_WORK.test(path)) continue;
    pushInfo(notOpened(path, reason));
  }
  publish({ save: noteSuccess(DISK_SCAN) });
  void readSmallTextsAhead();
}

/** Takes in what others have changed. Only the caller waits: phones freeze the host for long. */
export async function refreshFromDisk(): Promise<{ changed: boolean; skipped: number }> {
  const changed = await lookAgain();
  return { changed, skipped: getState().skippedFiles.length };
}

async function lookAgain(): Promise<boolean> {
  const project = currentProject();
  const isOpen = () => currentProject() === project && getState().ready;
  if (project === null || !isOpen()) return false;
  try {
    const index = await askTwice(() => project.disk.fetchChanges());
    if (index === null || !isOpen()) return false;
    takeInIndex(index);
    return true;
  } catch (error) {
    if (isOpen()) noteFailedScan(project, error);
    return false;
  }
}

/**
 * Watches the project's folders, and looks again whenever the user comes back to the app. Phones may have frozen
 * the host meanwhile, or freeze it right now, so nothing here waits for its answer.
 */
export function attachDiskServices(): void {
  watchFolders();
  if (isListening) return;
  isListening = true;
  subscribeWorkspace(() => {
    if (watch !== null && getState().dirs !== watchedDirs) watchFolders();
  });
  subscribeDeviceEvent("onTakeover", saveBeforeTakeover);
  subscribePageLeaving(() => void editsSaved());
  subscribeAppState((state) => {
    if (state === "active") {
      void refreshFromDisk();
      return;
    }
    saveBeforeHiding();
    backUpTexts();
  });
  isPageKnown.subscribe(() => {
    if (isPageKnown.get()) sendUnsavedTexts();
  });
}

export function detachDisk(): void {
  clearTimeout(refreshTimer);
  changedAt = null;
  watch?.remove();
  watch = null;
}

function watchFolders(): void {
  detachDisk();
  watchedDirs = getState().dirs;
  watch = currentProject()?.disk.watch(lookSoon, watchedDirs) ?? null;
}

function lookSoon(): void {
  const now = performance.now();
  changedAt ??= now;
  const left = Math.max(0, changedAt + MAX_REFRESH_DELAY_MS - now);
  clearTimeout(refreshTimer);
  refreshTimer = setTimeout(
    () => {
      changedAt = null;
      void refreshFromDisk();
    },
    Math.min(REFRESH_DELAY_MS, left),
  );
}
