/**
 * When typed texts go to their files; `sending.ts` carries them there.
 *
 * - The user types: at once, a long text after a moment (`saveSoon`).
 * - Somebody needs the files as they are shown, a program or git: before he begins (`editsSaved`).
 * - Files are being moved or deleted: when that is over (`whileNothingIsSaved`).
 * - The phone is full, or its host doesn't answer: again every few seconds.
 * - The user looks at another app, and the system may end this one: all at once, as no answer may come any more
 *   (`saveBeforeHiding`).
 * - He has opened the app a second time, and the new page takes over: while this one waits (`saveBeforeTakeover`).
 */
import { callDevice, devicePlace } from "../../../platform/device.ts";
import { isChanged } from "../../../platform/device-error.ts";
import { currentProject, type Project } from "../project/project.ts";
import { publish } from "../state.ts";
import { type FlushRequest, handOverEdits } from "./editor-flushers.ts";
import { failureOf, noteFailure, noteSuccess, saidWhenLate } from "./save-status.ts";
import { failureMessage, lastSendingAt, sendText, sendTextNow } from "./sending.ts";
import {
  endSaving,
  isRefused,
  isSaving,
  noteRefused,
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
/** Files are being moved, deleted or replaced, and until that is over no typed text is saved. */
let holding: Promise<void> | null = null;

/** Saves what was typed into the file, and whatever is typed until that is done. */
export function save(path: string): Promise<void> {
  if (holding) return holding.then(() => save(path));
  const project = currentProject();
  return project ? savingOnce(path, () => saveTyped(project, path)) : Promise.resolve();
}

/** For a user who may go on typing: a long text waits a moment, and then takes along what was typed meanwhile. */
export function saveSoon(path: string, { length }: string): void {
  const wait = lastSendingAt() + Math.min(length / TYPED_RATE, MAX_WAIT_MS) - performance.now();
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

async function saveTyped(project: Project, path: string): Promise<void> {
  const isTyped = () => currentProject() === project && unsavedText(path) !== undefined;
  try {
    while (isTyped()) {
      try {
        await saidWhenLate(path, isTyped, sendLatest(project, path));
      } catch (error) {
        // Somebody else has written the file, and the user was asked, or types on from what is there now.
        if (isTyped() && !isChanged(error)) return keepForLater(path, error);
      }
      if (currentProject() === project) noteAnswer();
    }
  } finally {
    // At once: what is typed from here on needs a save of its own.
    if (currentProject() === project) endSaving(path);
  }
}

async function sendLatest(project: Project, path: string): Promise<void> {
  // The host did not answer to an earlier text. While it sleeps, the next ones would pile up, all night long.
  if (sentTexts(path).length > 0) await callDevice("device.ping");
  const text = unsavedText(path);
  if (text !== undefined) await sendText(project, path, text);
}

/** The disk has room again, or the host answers: what was refused may find its way, too. */
function noteAnswer(): void {
  publish({ save: noteSuccess() });
  if (retryTimer !== undefined) offerAgain(0);
}

/** The disk has not taken the text. It stays with the store, which offers it again. */
function keepForLater(path: string, error: unknown): void {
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

export function sendUnsavedTexts(): void {
  for (const path of unsavedPaths()) void save(path);
}

/** Settles when the files stand still again; null when they do. */
export function filesInMotion(): Promise<void> | null {
  return holding;
}

/**
 * Saves everything first, and what is typed during the work after it: files may be somewhere else by then, or
 * gone. One work comes after the other, and finds what the one before has left.
 */
export async function whileNothingIsSaved<Result>(work: () => Promise<Result>): Promise<Result> {
  while (holding) await holding;
  // What was typed so far sets out here, before `holding` stops the rest.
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

/**
 * For an app that goes out of sight, and may hear no more answers. So a text that was typed during a save does not wait
 * for its end. Should it overtake the one before it, the device refuses that one.
 */
export function saveBeforeHiding(): void {
  handOverEdits();
  const project = currentProject();
  for (const path of unsavedPaths()) {
    const text = unsavedText(path);
    if (project === null || text === undefined) continue;
    if (holding === null && !isSaving(path)) void save(path);
    // While the page lives on, the save that is under way sees to the rest.
    if (sentTexts(path).at(-1) !== text) sendText(project, path, text).catch(() => {});
  }
}

/** For a page that ends at once, because another one takes its place. A disk that is full need not be asked. */
export function saveBeforeTakeover(): void {
  handOverEdits();
  const project = currentProject();
  for (const path of unsavedPaths()) {
    const text = unsavedText(path);
    if (project === null || text === undefined || isRefused(path)) continue;
    try {
      sendTextNow(project, path, text);
    } catch (error) {
      if (!isChanged(error)) keepForLater(path, error);
    }
  }
}
