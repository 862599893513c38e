/**
 * Texts on their way to their files. `saving.ts` says when one sets out.
 *
 * A text replaces only what its user has seen, or what he has sent since and has no answer to yet. When somebody else
 * has written the file, the device refuses; memory then has the other text, and `outside-changes.ts` asks the user.
 */
import { isSilence } from "../../../platform/device-channel.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { type Base, signOfText } from "../../../platform/file-base.ts";
import type { FileChange } from "../../../platform/files.ts";
import { refreshFile } from "../project/file-list.ts";
import { absPath, currentProject, type Project, textInMemory } from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { getState, publish } from "../state.ts";
import { noteDiskVersion } from "./conflicts.ts";
import { forgetOrigin, knownText, noteKept, noteText } from "./known-texts.ts";
import { scheduleDocumentChange } from "./language-documents.ts";
import { failureOf, noteSuccess } from "./save-status.ts";
import { noteOthersText } from "./seen-texts.ts";
import { publishTexts } from "./text-changes.ts";
import {
  noteSent,
  noteUnwritten,
  noteWritten,
  type Sending,
  sentTexts,
  unsavedText,
} from "./unsaved-texts.ts";

/** On the clock of `performance.now()`. */
let lastSending = Number.NEGATIVE_INFINITY;

/** When the last text was sent, on the clock of `performance.now()`. */
export function lastSendingAt(): number {
  return lastSending;
}

/** While the page goes on. Fails when the file does not take the text. */
export async function sendText(project: Project, path: string, text: string): Promise<void> {
  const base = baseOf(project, path);
  const sending = noteSending(path, textInMemory(path) ?? "", text);
  try {
    await project.memory.saveText(absPath(path), text, base);
  } catch (error) {
    noteFailedSending(path, sending, error);
    throw error;
  }
  if (currentProject() === project) noteSaved(path, sending);
}

/** The same while the page waits. */
export function sendTextNow(project: Project, path: string, text: string): void {
  const base = baseOf(project, path);
  const sending = noteSending(path, textInMemory(path) ?? "", text);
  try {
    project.memory.writeText(absPath(path), text, base);
  } catch (error) {
    noteFailedSending(path, sending, error);
    throw error;
  }
  noteSaved(path, sending);
}

/**
 * All of the files get their new texts or none does, which rejects with the reason. Whoever types on from an old one
 * meanwhile is asked.
 */
export async function replaceTexts(
  project: Project,
  changes: readonly FileChange[],
): Promise<void> {
  const sent = changes.map(({ path, before, after }) => {
    forgetOrigin(path);
    noteOthersText(path);
    return { path, after, sending: noteSending(path, before, after) };
  });
  try {
    await project.memory.replaceTexts(
      changes.map((change) => ({ ...change, path: absPath(change.path) })),
    );
  } catch (error) {
    for (const { path, sending } of sent) noteFailedSending(path, sending, error);
    // Editors go on with the texts that are still there.
    publishTexts();
    throw error;
  }
  if (currentProject() !== project) return;
  for (const { path, after, sending } of sent) {
    noteSaved(path, sending);
    noteDiskVersion(path);
    if (unsavedText(path) === undefined) scheduleDocumentChange(path, after);
  }
  publishTexts({ save: noteSuccess() });
}

export function failureMessage(path: string, error: unknown): string {
  return `Gagal menyimpan ${path} ke disk: ${reasonOf(error)}`;
}

function baseOf({ memory }: Project, path: string): Base {
  return [...memory.seen(absPath(path)), ...sentTexts(path).map(signOfText)];
}

/**
 * The text that goes is kept in the local history: one of somebody else in any case, the user's own now and then. It
 * can't wait for the answer, since the page may end before. A text that is sent again brings nothing new.
 */
function noteSending(path: string, before: string, text: string): Sending {
  lastSending = performance.now();
  if (before !== "") {
    const known = knownText(path);
    const isNews = !known?.isOwn && !(known?.isKept && known.text === before);
    snapshotHistory(getState().workspaceName, path, before, isNews);
    if (isNews) noteKept(path, before);
  }
  return noteSent(path, text);
}

function noteSaved(path: string, sending: Sending): void {
  const { text } = sending;
  noteWritten(path, sending);
  // Somebody else may have written since, which was news of its own.
  if ((textInMemory(path) ?? text) === text) noteText(path, text, { isOwn: true });
  refreshFile(path);
  if (failureOf(path) !== null) publish({ save: noteSuccess(path) });
}

/** Without an answer the file may have the text even so. */
function noteFailedSending(path: string, sending: Sending, error: unknown): void {
  if (!isSilence(error)) noteUnwritten(path, sending);
}
