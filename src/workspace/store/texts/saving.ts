/**
 * Brings texts to the disk while the page goes on. Whoever needs the files as they are shown awaits
 * `editsSaved`.
 *
 * A text replaces only what its user has seen, or what was sent since and has no answer yet. Whatever else is there
 * was written by others: memory then has it, and `outside-changes.ts` asks the user.
 */
import { callDevice, devicePlace } from "../../../platform/device.ts";
import { isSilence } from "../../../platform/device-channel.ts";
import { isChanged } from "../../../platform/device-error.ts";
import type { FoundFile } from "../../../platform/device-protocol.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { type Base, signOfText } from "../../../platform/file-base.ts";
import type { FileChange } from "../../../platform/files.ts";
import { refreshFile } from "../project/file-list.ts";
import {
  absPath,
  currentProject,
  fileExists,
  type Project,
  textInMemory,
} from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { getState, publish } from "../state.ts";
import { DELETED, noteConflict, noteDiskVersion } from "./conflicts.ts";
import { type FlushRequest, handOverEdits } from "./editor-flushers.ts";
import { forgetOrigin, knownText, noteKept, noteText } from "./known-texts.ts";
import { scheduleDocumentChange } from "./language-documents.ts";
import { failureOf, noteFailure, noteSuccess, saidWhenLate } from "./save-status.ts";
import { noteOthersText } from "./seen-texts.ts";
import { publishTexts } from "./text-changes.ts";
import {
  endSaving,
  isRefused,
  isSaving,
  isSentText,
  noteRefused,
  noteSent,
  noteUnwritten,
  noteWritten,
  type Sending,
  savingOnce,
  sentTexts,
  unsavedPaths,
  unsavedText,
} from "./unsaved-texts.ts";

/** So long after it has refused something the disk is asked again, unless another file was saved before. */
export const RETRY_MS = 3000;
/**
 * Each save writes the whole file, which wears out the device's memory. So whoever goes on typing has at most so many
 * UTF-16 units written in a millisecond: 1.8 million in a minute …
 */
const TYPED_RATE = 30;
/** … but what he types waits no longer than this, however long the file is. */
const MAX_WAIT_MS = 1500;

let retryTimer: ReturnType<typeof setTimeout> | undefined;
let typingTimer: ReturnType<typeof setTimeout> | undefined;
/** When the last text was sent; on the clock of `performance.now()`. */
let lastSending = Number.NEGATIVE_INFINITY;
/** While it stands no typed text is sent. */
let holding: Promise<void> | null = null;

/** Saves what was typed into the file, and whatever is typed until that is done. */
export function save(path: string): Promise<void> {
  if (holding) return holding.then(() => save(path));
  const project = currentProject();
  return project ? savingOnce(path, () => saveTyped(project, path)) : Promise.resolve();
}

/** For a user who may go on typing: a long text waits a moment, and then takes along what was typed meanwhile. */
export function saveSoon(path: string, { length }: string): void {
  const wait = lastSending + Math.min(length / TYPED_RATE, MAX_WAIT_MS) - performance.now();
  if (wait <= 0) void save(path);
  else if (typingTimer === undefined) typingTimer = setTimeout(saveTypedTexts, wait);
}

function saveTypedTexts(): void {
  typingTimer = undefined;
  void editsSaved();
}

/** Settles when each typed text is in its file or was refused. */
export async function editsSaved(request?: FlushRequest): Promise<void> {
  handOverEdits(request);
  await Promise.all(unsavedPaths().map(save));
}

/** Files are being moved, deleted or replaced, and it settles when that is over; else null. */
export function filesInMotion(): Promise<void> | null {
  return holding;
}

/**
 * Saves everything first, and what is typed during the work after it: files may be somewhere else by then, or
 * gone. One work comes after the other, and finds what the one before has left.
 */
export async function whileNothingIsSaved<Result>(work: () => Promise<Result>): Promise<Result> {
  while (holding) await holding;
  const result = editsSaved()
    .then(work)
    .finally(() => {
      holding = null;
      sendUnsavedTexts();
    });
  holding = result.then(
    () => {},
    () => {},
  );
  return result;
}

/** For a page that ends at once, because another one takes its place: a disk that is full need not be asked. */
export function saveLastWords(): void {
  handOverEdits();
  const project = currentProject();
  if (project === null) return;
  for (const path of unsavedPaths()) if (!isRefused(path)) saveNow(project, path);
}

/**
 * Sends the disk once more what it has not taken: a page that is being left may write only without
 * waiting for the answer.
 */
export function sendUnsavedTexts(): void {
  for (const path of unsavedPaths()) void save(path);
}

/**
 * For a page that is being left, which may hear no more answers: a text that was typed during a save is sent
 * right after the one before. Whichever arrives first, the later one stays.
 */
export function sendLastWords(): void {
  handOverEdits();
  const project = currentProject();
  for (const path of unsavedPaths()) {
    const text = unsavedText(path);
    if (project === null || text === undefined) continue;
    const isInDoubt = !isSaving(path) && sentTexts(path).length > 0;
    if (holding === null && !isSaving(path)) void save(path);
    // While the page lives on, the save that is under way sees to the rest.
    if (isInDoubt || sentTexts(path).at(-1) !== text) {
      sendText(project, path, text).catch(() => {});
    }
  }
}

/** While the page waits. What the disk does not take is with the store, or the user is asked. */
function saveNow(project: Project, path: string): void {
  const text = unsavedText(path);
  if (text === undefined) return;
  const base = baseOf(project, path);
  const sending = noteSending(path, textInMemory(path) ?? "", text);
  try {
    project.memory.writeText(absPath(path), text, base);
    noteSaved(path, sending);
  } catch (error) {
    noteFailedSending(path, sending, error);
    if (!isChanged(error)) refuse(path, error);
  }
}

/**
 * All of the files get their new texts or none does, which rejects with the reason. Whoever types on from an old one
 * meanwhile is asked.
 */
export async function replaceTexts(
  project: Project,
  changes: readonly FileChange[],
): Promise<void> {
  const places = changes.map((change) => ({ ...change, path: absPath(change.path) }));
  lastSending = performance.now();
  const sent = changes.map(({ path, before, after }) => {
    forgetOrigin(path);
    noteOthersText(path);
    return { path, after, sending: noteSending(path, before, after) };
  });
  try {
    await project.memory.replaceTexts(places);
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

async function saveTyped(project: Project, path: string): Promise<void> {
  const isOpen = () => currentProject() === project;
  try {
    while (isOpen() && unsavedText(path) !== undefined) {
      if (!(await saveText(project, path))) return;
    }
  } finally {
    // At once: what is typed from here on needs a save of its own.
    if (isOpen()) endSaving(path);
  }
}

/** False when the disk refuses it. */
async function saveText(project: Project, path: string): Promise<boolean> {
  const text = unsavedText(path);
  if (text !== undefined && sentTexts(path).length === 0 && textInMemory(path) === text) {
    // The user is back at what the file holds.
    noteSaved(path, noteSent(path, text));
    publish({ save: noteSuccess(path) });
    return true;
  }
  const sendLatest = async () => {
    // Each text without an answer may be in the file, and all are named to the host: a night of them is too much.
    if (sentTexts(path).length > 0) await callDevice("device.ping");
    const latest = unsavedText(path);
    if (latest !== undefined) await sendText(project, path, latest);
  };
  try {
    await saidWhenLate(path, () => unsavedText(path) !== undefined, sendLatest());
  } catch (error) {
    if (currentProject() === project && unsavedText(path) !== undefined) {
      if (!isChanged(error)) {
        refuse(path, error);
        return false;
      }
      comeAfterOthers(path, error.found);
    }
  }
  // Last words may have come before this text, and nobody was told that they were saved.
  if (currentProject() === project) publish({ save: noteSuccess() });
  return true;
}

/** Fails when the file is not as it should be, and memory then has what it is. */
export async function sendText(project: Project, path: string, text: string): Promise<void> {
  lastSending = performance.now();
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

/**
 * Memory tells of what others have written, and the user has been asked by now. Only of files in folded folders it
 * keeps nothing.
 */
function comeAfterOthers(path: string, found: FoundFile): void {
  const typed = unsavedText(path);
  if (textInMemory(path) !== null) return;
  const text = found?.text ?? null;
  const known = knownText(path)?.text ?? null;
  const isOwn = text !== null && (text === known || isSentText(path, text));
  // Git deletes files and makes them anew at once.
  const isBack = found === null && fileExists(path);
  if (typed === undefined || isOwn || isBack) return;
  if (text === typed) noteSaved(path, noteSent(path, typed));
  else noteConflict(path, typed, found ? { diskText: text } : DELETED);
}

/** What the user sees of the file, and what was sent since and has no answer. */
function baseOf({ memory }: Project, path: string): Base {
  const known = textInMemory(path) === null ? knownText(path) : undefined;
  const seen = known ? [signOfText(known.text)] : memory.seen(absPath(path));
  return [...seen, ...sentTexts(path).map(signOfText)];
}

/**
 * What somebody else has written is kept in any case, the user's own earlier texts now and then. Not only once the file
 * has the new text: the page may end without that answer. A text that is sent again brings nothing new.
 */
function noteSending(path: string, before: string, text: string): Sending {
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
  // Somebody else may have written since, which was news of its own. Of files in folded folders memory keeps nothing.
  const inMemory = textInMemory(path);
  if (inMemory === text || (inMemory === null && knownText(path))) {
    noteText(path, text, { isOwn: true });
  }
  refreshFile(path);
  if (failureOf(path) !== null) publish({ save: noteSuccess(path) });
  // The disk has room again, or the device answers: what was refused may find its way, too.
  if (retryTimer !== undefined) offerAgain(0);
}

/** Without an answer the file may have the text even so. */
function noteFailedSending(path: string, sending: Sending, error: unknown): void {
  if (!isSilence(error)) noteUnwritten(path, sending);
}

/** The typed text stays with the store, which offers it again. */
function refuse(path: string, error: unknown): void {
  noteRefused(path);
  const message = failureMessage(path, error);
  if (failureOf(path) !== message) publish({ save: noteFailure(path, message) });
  if (retryTimer === undefined) offerAgain(RETRY_MS);
}

function offerAgain(delay: number): void {
  clearTimeout(retryTimer);
  if (devicePlace.get() === "elsewhere") return;
  retryTimer = setTimeout(() => {
    retryTimer = undefined;
    sendUnsavedTexts();
  }, delay);
}

export function failureMessage(path: string, error: unknown): string {
  return `Gagal menyimpan ${path} ke disk: ${reasonOf(error)}`;
}
