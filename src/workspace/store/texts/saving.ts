/**
 * Brings texts to the disk while the page goes on. Whoever needs the files as they are shown awaits
 * `editsSaved`; only who cannot wait, like a page that is being left, calls `flushPendingEditorEdits`.
 *
 * A text replaces only what the store knew the file to hold. Whatever else is there was written by others,
 * and the file is in conflict.
 */
import type { DiskStatus } from "../../../host/engine-facade.ts";
import { DeviceError } from "../../../platform/device.ts";
import { answersAgain, isSilence } from "../../../platform/device-channel.ts";
import { reasonOf } from "../../../platform/failure.ts";
import type { FileChange } from "../../../platform/files.ts";
import { pathTable } from "../path-memory.ts";
import { refreshFile } from "../project/file-list.ts";
import { absPath, currentProject, fileText, type Project } from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { getState, publish } from "../state.ts";
import { conflictOf, conflictsWithout, noteConflict } from "./conflicts.ts";
import { type FlushRequest, handOverEdits } from "./editor-flushers.ts";
import { knownText, noteText } from "./known-texts.ts";
import { scheduleDocumentChange } from "./language-documents.ts";
import { asOwnChange } from "./own-changes.ts";
import { failureOf, noteFailure, noteSuccess } from "./save-status.ts";
import { publishTexts } from "./text-changes.ts";
import { dropUnsavedText, noteRefusal, unsavedPaths, unsavedText } from "./unsaved-texts.ts";

/** So long after a refusal the disk is asked again, unless another file was saved before. */
const RETRY_MS = 3000;
/** Others may write in the moment between the last look at a file and its new text. */
const TRIES = 3;

/** Texts that files may have already, though nobody has confirmed it: the first one sent, and the last. */
const sent = pathTable<readonly string[]>();
const underWay = new Map<string, Promise<void>>();
let retryTimer: ReturnType<typeof setTimeout> | undefined;
/** While it stands no text is sent. */
let holding: Promise<void> | null = null;
let latestWork: Promise<unknown> = Promise.resolve();

/** The file got this text from the store itself, though the answer has not arrived. */
export function isSentText(path: string, text: string | null): boolean {
  return text !== null && (sent.get(path)?.includes(text) ?? false);
}

/** Saves what was typed into the file, and whatever is typed until that is done. */
export function save(path: string): Promise<void> {
  if (holding) return holding.then(() => save(path));
  const known = underWay.get(path);
  if (known) return known;
  underWay.set(path, Promise.resolve());
  const saving = saveLatest(path);
  // It may have had nothing to wait for.
  if (underWay.has(path)) underWay.set(path, saving);
  return saving;
}

/** Settles when each typed text is in its file or was refused. */
export async function editsSaved(request?: FlushRequest): Promise<void> {
  handOverEdits(request);
  await Promise.all(unsavedPaths().map(save));
}

/**
 * Saves everything first, and what is typed during the work after it: files may be somewhere else by then, or
 * gone. One work comes after the other, and finds what the one before has left.
 */
export function whileNothingIsSaved<Result>(work: () => Promise<Result>): Promise<Result> {
  const result = latestWork.then(() => hold(work));
  latestWork = result.catch(() => {});
  return result;
}

function hold<Result>(work: () => Promise<Result>): Promise<Result> {
  const done = editsSaved()
    .then(work)
    .finally(() => {
      holding = null;
      sendUnsavedTexts();
    });
  holding = done.then(
    () => {},
    () => {},
  );
  return done;
}

/** Editors hand over what was typed, and all of it is on disk afterwards, unless the disk refuses. */
export function flushPendingEditorEdits(request?: FlushRequest): void {
  handOverEdits(request);
  for (const path of unsavedPaths()) saveNow(path);
}

/** True when the file has the text that is shown. */
export function saveNow(path: string): boolean {
  const text = unsavedText(path);
  if (text === undefined || writeText(path, text)) return true;
  if (!conflictOf(path)) refused(path);
  return false;
}

/** True when the disk holds the text afterwards. */
export function writeText(path: string, text: string): boolean {
  const project = currentProject();
  if (project === null || conflictOf(path)) return false;
  const before = fileText(path);
  if (before !== text || sent.has(path)) {
    try {
      if (!replace(project, path, text)) return false;
    } catch (error) {
      publish({ save: noteFailure(path, failureMessage(path, error)) });
      return false;
    }
    noteSaved(path, text, before);
  } else if (unsavedText(path) === undefined) {
    return true;
  }
  dropUnsavedText(path);
  scheduleDocumentChange(path, text);
  publishTexts({ externalConflicts: conflictsWithout(path), save: noteSuccess(path) });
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
  const { memory } = project;
  for (const { path, after } of changes) noteSent(path, after);
  try {
    await memory.replaceTexts(changes.map((change) => ({ ...change, path: absPath(change.path) })));
  } catch (error) {
    if (!isSilence(error)) for (const { path, after } of changes) forgetSent(path, after);
    throw error;
  }
  if (currentProject() !== project) return;
  for (const { path, before, after } of changes) {
    if (memory.loadedText(absPath(path)) !== after) continue;
    noteSaved(path, after, before);
    if (unsavedText(path) === undefined) scheduleDocumentChange(path, after);
  }
  publishTexts({ save: noteSuccess() });
}

/** Puts the text in place of the version that the disk was seen with last. True when it is there. */
export async function saveOver(project: Project, path: string, text: string): Promise<boolean> {
  const before = fileText(path);
  noteSent(path, text);
  try {
    await project.memory.saveText(absPath(path), text);
  } catch (error) {
    if (!isSilence(error)) forgetSent(path, text);
    publish({ save: noteFailure(path, failureMessage(path, error)) });
    return false;
  }
  noteSaved(path, text, before);
  return true;
}

/**
 * Sends the disk once more what it has not taken: a page that is being left may write only without
 * waiting for the answer.
 */
export function sendUnsavedTexts(): void {
  for (const path of unsavedPaths()) void save(path);
}

async function saveLatest(path: string): Promise<void> {
  let hasReturned = false;
  try {
    for (let text = unsavedText(path); text !== undefined; text = unsavedText(path)) {
      const project = currentProject();
      const file = absPath(path);
      const before = project?.memory.loadedText(file) ?? null;
      if (!project || before === null) {
        // Memory keeps nothing of files in folded folders.
        saveNow(path);
        return;
      }
      if (before === text && !sent.has(path)) {
        // The user is back at what the file holds.
        dropUnsavedText(path);
        publish({ save: noteSuccess(path) });
        return;
      }
      noteSent(path, text);
      try {
        await project.memory.saveText(file, text);
      } catch (error) {
        if (currentProject() !== project || unsavedText(path) === undefined) return;
        if (isChanged(error)) {
          saveNow(path);
          return;
        }
        if (isSilence(error) && !hasReturned && (await answersAgain())) {
          hasReturned = true;
          continue;
        }
        const message = failureMessage(path, error);
        if (failureOf(path) !== message) publish({ save: noteFailure(path, message) });
        if (!isSilence(error)) forgetSent(path, text);
        refused(path);
        return;
      }
      if (currentProject() !== project) return;
      if (project.memory.loadedText(file) !== text) {
        // Meanwhile the file was looked at, moved or written: what it holds now decides.
        saveNow(path);
        return;
      }
      noteSaved(path, text, before);
      if (unsavedText(path) === text) dropUnsavedText(path);
      publish({ save: noteSuccess(path) });
    }
  } finally {
    // At once: what is typed from here on needs a save of its own.
    underWay.delete(path);
  }
}

function noteSent(path: string, text: string): void {
  sent.set(path, [...(sent.get(path)?.slice(0, 1) ?? []), text]);
}

/** A refused text is in no file. */
function forgetSent(path: string, text: string): void {
  const texts = sent.get(path) ?? [];
  const others = texts.toSpliced(texts.lastIndexOf(text), 1);
  if (others.length > 0) sent.set(path, others);
  else sent.delete(path);
}

function refused(path: string): void {
  noteRefusal(path);
  if (retryTimer === undefined) offerAgain(RETRY_MS);
}

function offerAgain(delay: number): void {
  clearTimeout(retryTimer);
  retryTimer = setTimeout(() => {
    retryTimer = undefined;
    sendUnsavedTexts();
  }, delay);
}

/** False when the file is in conflict instead. */
function replace(project: Project, path: string, text: string): boolean {
  for (let tries = 1; ; tries++) {
    const found = lookAtFile(project, path);
    // Of files in folded folders memory keeps nothing, so what the store knew is what counts.
    const known = knownText(path)?.text ?? fileText(path);
    const isOurs = found.text === known || found.text === text;
    if (!isOurs && !isSentText(path, found.text)) {
      noteConflict(path, { diskText: found.text, editorText: text });
      return false;
    }
    try {
      asOwnChange(() => project.memory.writeText(absPath(path), text, found.status));
      return true;
    } catch (error) {
      if (!isChanged(error) || tries === TRIES) throw error;
    }
  }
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

/** What somebody else has written is kept in any case, the user's own earlier texts now and then. */
function noteSaved(path: string, text: string, before: string): void {
  sent.delete(path);
  if (before !== "") {
    snapshotHistory(getState().workspaceName, path, before, !knownText(path)?.isOwn);
  }
  noteText(path, text, { isOwn: true });
  refreshFile(path);
  // The disk has room again, or the device answers: what was refused may find its way, too.
  if (retryTimer !== undefined) offerAgain(0);
}

function isChanged(error: unknown): boolean {
  return error instanceof DeviceError && error.code === "CHANGED";
}

export function failureMessage(path: string, error: unknown): string {
  return `Gagal menyimpan ${path} ke disk: ${reasonOf(error)}`;
}
