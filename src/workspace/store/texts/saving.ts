/**
 * Brings texts to the disk while the page goes on. Whoever needs the files as they are shown awaits
 * `editsSaved`.
 *
 * A text replaces only what the store knew the file to hold. Whatever else is there was written by others,
 * and the file is in conflict. `unsaved-texts.ts` has what is known of each file meanwhile.
 */
import type { DiskStatus } from "../../../host/engine-facade.ts";
import { answersAgain, isSilence } from "../../../platform/device-channel.ts";
import { isChanged } from "../../../platform/device-error.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { type Base, NO_FILE, signOfStatus, signOfText } from "../../../platform/file-base.ts";
import type { FileChange } from "../../../platform/files.ts";
import { refreshFile } from "../project/file-list.ts";
import { absPath, currentProject, fileText, type Project } from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { getState, publish } from "../state.ts";
import { DELETED, noteConflict } from "./conflicts.ts";
import { type FlushRequest, handOverEdits } from "./editor-flushers.ts";
import { forgetOrigin, knownText, noteKept, noteText } from "./known-texts.ts";
import { scheduleDocumentChange } from "./language-documents.ts";
import { asOwnChange } from "./own-changes.ts";
import { failureOf, noteFailure, noteSuccess, saidWhenLate } from "./save-status.ts";
import { publishTexts } from "./text-changes.ts";
import {
  dropUnsavedText,
  endSaving,
  isInDoubt,
  isRefused,
  isSaving,
  isSentText,
  noteRefused,
  noteSent,
  noteUnwritten,
  noteWritten,
  savingOnce,
  sentTexts,
  unsavedPaths,
  unsavedText,
} from "./unsaved-texts.ts";

/** So long after it has refused something the disk is asked again, unless another file was saved before. */
export const RETRY_MS = 3000;
/** Others may write in the moment between the last look at a file and its new text. */
const TRIES = 3;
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
  for (const path of unsavedPaths()) if (!isRefused(path)) saveNow(path);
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
 * right after the one before.
 */
export function sendLastWords(): void {
  const project = currentProject();
  const isWaiting = new Set(unsavedPaths().filter((path) => holding !== null || isSaving(path)));
  handOverEdits();
  sendUnsavedTexts();
  for (const path of isWaiting) {
    const text = unsavedText(path);
    if (!project || text === undefined) continue;
    const base = baseOf(project, path);
    noteSent(path, text);
    // While the page lives on, the save that is under way sees to it.
    project.disk.saveFile(path, text, base).catch(() => {});
  }
}

/**
 * Looks at the file before it writes. True when the file has the text that is shown. `isKnown`: it holds what
 * memory has of it.
 */
function saveNow(path: string, isKnown = !isInDoubt(path)): boolean {
  const project = currentProject();
  const text = unsavedText(path);
  if (project === null || text === undefined) return project !== null;
  const before = fileText(path);
  try {
    if (before !== text || !isKnown) {
      if (!replace(project, path, text)) return false;
      noteSaved(path, text);
    }
  } catch (error) {
    refuse(path, error);
    return false;
  }
  // The user may also be back at what the file holds.
  dropUnsavedText(path);
  publish({ save: noteSuccess(path) });
  return true;
}

/**
 * All of the files get their new texts or none does, which rejects with the reason. What is typed into one
 * of them meanwhile is newer, and saved after that.
 */
export async function replaceTexts(
  project: Project,
  changes: readonly FileChange[],
): Promise<void> {
  const places = changes.map((change) => ({ ...change, path: absPath(change.path) }));
  for (const { path } of changes) forgetOrigin(path);
  const written = await send(project, changes, () => project.memory.replaceTexts(places));
  for (const { path, after } of written) {
    if (unsavedText(path) === undefined) scheduleDocumentChange(path, after);
  }
  if (currentProject() === project) publishTexts();
}

/** Puts the text in place of the version that the disk was seen with last. True when it is there. */
export async function saveOver(project: Project, path: string, after: string): Promise<boolean> {
  const change = { path, before: fileText(path), after };
  try {
    const base = baseOf(project, path);
    await send(project, [change], () => project.memory.saveText(absPath(path), after, base));
    return true;
  } catch (error) {
    publish({ save: noteFailure(path, failureMessage(path, error)) });
    return false;
  }
}

async function saveTyped(project: Project, path: string): Promise<void> {
  const isOpen = () => currentProject() === project;
  try {
    for (let goesOn = true; goesOn && isOpen(); ) {
      const text = unsavedText(path);
      if (text === undefined) return;
      goesOn = await saveText(project, path, text);
    }
  } finally {
    // At once: what is typed from here on needs a save of its own.
    if (isOpen()) endSaving(path);
  }
}

/** False when the disk refuses it, or its user must choose first. */
async function saveText(project: Project, path: string, after: string): Promise<boolean> {
  const file = absPath(path);
  const before = project.memory.loadedText(file);
  // Memory keeps nothing of files in folded folders, and the user may be back at what the file holds.
  if (before === null || (before === after && !isInDoubt(path))) return saveNow(path);
  try {
    const base = baseOf(project, path);
    await send(project, [{ path, before, after }], () =>
      saidWhenLate(path, project.memory.saveText(file, after, base)),
    );
    return true;
  } catch (error) {
    // What the file holds now decides.
    const isToBeSeen = isChanged(error) || (isSilence(error) && (await answersAgain()));
    if (currentProject() !== project || unsavedText(path) === undefined) return true;
    if (isToBeSeen) return saveNow(path, false);
    refuse(path, error);
    return false;
  }
}

/**
 * The way of every text that nobody waits for. Gives the changes that files have now: where somebody has
 * written, moved or read one anew meanwhile, the next look at it decides.
 */
async function send(
  project: Project,
  changes: readonly FileChange[],
  write: () => Promise<void>,
): Promise<readonly FileChange[]> {
  lastSending = performance.now();
  for (const { path, before, after } of changes) noteSending(path, before, after);
  try {
    await write();
  } catch (error) {
    for (const { path, after } of changes) noteFailedSending(path, after, error);
    throw error;
  }
  if (currentProject() !== project) return [];
  const written = changes.filter(
    ({ path, after }) => project.memory.loadedText(absPath(path)) === after,
  );
  for (const { path, after } of written) noteSaved(path, after);
  publish({ save: noteSuccess() });
  return written;
}

/** The same at once, with a look at the file before. False when it is in conflict instead. */
function replace(project: Project, path: string, text: string): boolean {
  for (let tries = 1; ; tries++) {
    const found = lookAtFile(project, path);
    // Of files in folded folders memory keeps nothing, so what the store knew is what counts.
    const known = knownText(path)?.text ?? fileText(path);
    const isOurs = found.text === known || found.text === text;
    if (!isOurs && !isSentText(path, found.text)) {
      noteConflict(path, text, found.status ? { diskText: found.text } : DELETED);
      return false;
    }
    noteSending(path, fileText(path), text);
    try {
      const base = [found.status ? signOfStatus(found.status) : NO_FILE];
      asOwnChange(() => project.memory.writeText(absPath(path), text, base));
      return true;
    } catch (error) {
      noteFailedSending(path, text, error);
      if (!isChanged(error) || tries === TRIES) throw error;
    }
  }
}

/** What memory shows, and what was sent since and has no answer. */
function baseOf({ memory }: Project, path: string): Base {
  return [...memory.seen(absPath(path)), ...sentTexts(path).map(signOfText)];
}

/** What the file has on disk, null when it is missing or no text. Throws when nobody can tell. */
function lookAtFile(
  { disk, memory }: Project,
  path: string,
): { text: string | null; status?: DiskStatus } {
  const status = disk.fingerprint(path);
  if (status === null) return { text: null };
  // Memory keeps each file's size and time of when it took the text in.
  const known = memory.status(absPath(path));
  const isSame = known?.size === status.size && known.mtimeMs === status.mtime;
  if (isSame) return { text: fileText(path), status };
  const state = disk.readFileState(path);
  return { text: state.kind === "text" ? state.text : null, status };
}

/**
 * What somebody else has written is kept in any case, the user's own earlier texts now and then. Not only once the file
 * has the new text: the page may end without that answer. A text that is sent again brings nothing new.
 */
function noteSending(path: string, before: string, text: string): void {
  if (before !== "") {
    const known = knownText(path);
    const isNews = !known?.isOwn && !(known?.isKept && known.text === before);
    snapshotHistory(getState().workspaceName, path, before, isNews);
    if (isNews) noteKept(path, before);
  }
  noteSent(path, text);
}

function noteSaved(path: string, text: string): void {
  noteWritten(path, text);
  noteText(path, text, { isOwn: true });
  refreshFile(path);
  noteSuccess(path);
  // The disk has room again, or the device answers: what was refused may find its way, too.
  if (retryTimer !== undefined) offerAgain(0);
}

/** Without an answer the file may have the text even so. */
function noteFailedSending(path: string, text: string, error: unknown): void {
  if (!isSilence(error)) noteUnwritten(path, text);
}

/** The typed text stays with the store, which offers it again. */
function refuse(path: string, error: unknown): void {
  const message = failureMessage(path, error);
  if (failureOf(path) !== message) publish({ save: noteFailure(path, message) });
  noteRefused(path);
  if (retryTimer === undefined) offerAgain(RETRY_MS);
}

function offerAgain(delay: number): void {
  clearTimeout(retryTimer);
  retryTimer = setTimeout(() => {
    retryTimer = undefined;
    sendUnsavedTexts();
  }, delay);
}

export function failureMessage(path: string, error: unknown): string {
  return `Gagal menyimpan ${path} ke disk: ${reasonOf(error)}`;
}
