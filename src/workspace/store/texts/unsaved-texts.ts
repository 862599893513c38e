/**
 * How far the latest text of each file has come on its way to the disk. A file that surely has it has no
 * entry here, and nobody but the functions of this module changes one:
 *
 *     typed → sent → saved
 *       ↑       ↓
 *       └─ refused    the disk is full, or the file would be too large
 *
 * From the sending to its answer the file may have the old text or the new one. So the next text may replace either,
 * and nothing else.
 */
import { askBeforeLeaving } from "../../../platform/page-leaving.ts";
import { pathTable, rememberByPath } from "../path-memory.ts";
import { noteUnsaved } from "./save-status.ts";

/** On its way. The same text can be sent twice, with another one between. */
export interface Sending {
  readonly text: string;
}

interface UnsavedText {
  /** What the user has typed, unless the file has it or is in conflict. */
  readonly typed: string | undefined;
  /** Without an answer yet, in their order. */
  readonly sent: readonly Sending[];
  /** Nobody else has the typed text. */
  readonly isRefused: boolean;
  /** Under way: it goes on until nothing typed is left, or is refused. */
  readonly saving: Promise<void> | null;
}

const SAVED: UnsavedText = { typed: undefined, sent: [], isRefused: false, saving: null };

const texts = pathTable<UnsavedText>();
/** While a text is refused the browser asks before the page closes. */
let stopAsking: (() => void) | null = null;
rememberByPath({ forget: tellOfTyped, move: () => {} });

export function unsavedText(path: string): string | undefined {
  return texts.get(path)?.typed;
}

export function unsavedPaths(): string[] {
  return [...texts].flatMap(([path, { typed }]) => (typed === undefined ? [] : [path]));
}

/** The file may have this text from the store itself, though nobody has confirmed it. */
export function isSentText(path: string, text: string | null): boolean {
  return stateOf(path).sent.some((one) => one.text === text);
}

export function sentTexts(path: string): readonly string[] {
  return stateOf(path).sent.map(({ text }) => text);
}

/** Those whose last text the disk has not taken. */
export function refusedPaths(): string[] {
  return [...texts].flatMap(([path, { isRefused }]) => (isRefused ? [path] : []));
}

/** The disk has not taken the file's last text, and gets it again in a while. */
export function isRefused(path: string): boolean {
  return stateOf(path).isRefused;
}

export function noteTyped(path: string, typed: string): void {
  change(path, { typed });
}

export function noteSent(path: string, text: string): Sending {
  const sending = { text };
  change(path, { sent: [...stateOf(path).sent, sending] });
  return sending;
}

/** The file has had the text. It may have one that was sent later, whose answer says more when it was faster. */
export function noteWritten(path: string, sending: Sending): void {
  const { typed, sent } = stateOf(path);
  const place = sent.indexOf(sending);
  if (place === -1) return;
  const later = sent.slice(place + 1);
  const isLast = typed === sending.text && later.length === 0;
  change(path, { typed: isLast ? undefined : typed, sent: later, isRefused: false });
}

/** The text that was sent is not in the file. */
export function noteUnwritten(path: string, sending: Sending): void {
  change(path, { sent: stateOf(path).sent.filter((one) => one !== sending) });
}

/** The typed text waits until it is sent again. */
export function noteRefused(path: string): void {
  change(path, { isRefused: true });
}

/** The file has the text that is shown, or its user chooses between two. */
export function dropUnsavedText(path: string): void {
  change(path, { typed: undefined, sent: [], isRefused: false });
}

/** One save of a file at a time. The work says itself when it is done, by `endSaving`. */
export function savingOnce(path: string, work: () => Promise<void>): Promise<void> {
  const known = stateOf(path).saving;
  if (known) return known;
  // Who listens to it may type at once, and must find it here.
  change(path, { saving: Promise.resolve() });
  const saving = work();
  if (stateOf(path).saving) change(path, { saving });
  return saving;
}

export function isSaving(path: string): boolean {
  return stateOf(path).saving !== null;
}

export function endSaving(path: string): void {
  change(path, { saving: null });
}

function stateOf(path: string): UnsavedText {
  return texts.get(path) ?? SAVED;
}

function change(path: string, fields: Partial<UnsavedText>): void {
  const next = { ...stateOf(path), ...fields };
  const { typed, sent, saving } = next;
  if (typed === undefined && sent.length === 0 && saving === null) texts.delete(path);
  else texts.set(path, next);
  tellOfTyped();
}

function tellOfTyped(): void {
  const unsaved = [...texts.values()].filter(({ typed }) => typed !== undefined);
  noteUnsaved(texts, unsaved.length > 0);
  if (unsaved.some(({ isRefused }) => isRefused)) stopAsking ??= askBeforeLeaving();
  else {
    stopAsking?.();
    stopAsking = null;
  }
}
