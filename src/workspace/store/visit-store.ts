/**
 * Keeps undo steps and console lines for the next load of the page: phones end a browser while its user
 * looks elsewhere, often without a word. So both are stored soon after they change, in the background.
 */
import { subscribeAppState } from "../../platform/app-state.ts";
import { keyValue } from "../../platform/key-value.ts";
import { parseConsole, serializeConsole } from "../model/console-record.ts";
import { type FileSteps, parseSteps, serializeSteps } from "../model/step-record.ts";
import { printedLines, restoreLines } from "./console-lines.ts";
import { filesWithSteps, recordStep, restoreHistory } from "./histories.ts";
import { fileExists, fileText } from "./project.ts";
import { getState, subscribeWorkspace } from "./state.ts";

const STEPS_KEY = "kawung-ide.undo-steps.v1";
const CONSOLE_KEY = "kawung-ide.console-lines.v1";
/** After the first change that is not stored yet. */
const DELAY_MS = 1000;

/** The stored records, as they are. */
export interface Visit {
  readonly steps: string | null;
  readonly console: string | null;
}

const NOTHING: Visit = { steps: null, console: null };

let timer: ReturnType<typeof setTimeout> | undefined;
let isListening = false;
/** What the records tell of: steps belong to texts and to the places of their files. */
let storedTexts = getState().textVersion;
let storedFiles = getState().files;
let storedLines = getState().consoleLines;

export async function loadVisit(): Promise<Visit> {
  try {
    const [steps, console] = await Promise.all([
      keyValue.get(STEPS_KEY),
      keyValue.get(CONSOLE_KEY),
    ]);
    return { steps, console };
  } catch {
    return NOTHING;
  }
}

/** A file that has changed since gets its steps too: the text from then is the last of them. */
export function restoreSteps({ steps }: Visit, workspaceName: string): void {
  for (const { path, text, undo, redo } of parseSteps(steps, workspaceName).reverse()) {
    if (!fileExists(path)) continue;
    restoreHistory(path, { undo, redo });
    if (fileText(path) !== text) recordStep(path, text);
  }
}

/** Gives the texts of the lines that are shown again. */
export function restoreConsole({ console }: Visit, workspaceName: string): Set<string> {
  const printed = parseConsole(console, workspaceName);
  if (printed) restoreLines(printed);
  return new Set(printed?.lines.map(({ text }) => text));
}

export function keepVisit(): void {
  if (isListening) return;
  isListening = true;
  subscribeWorkspace(() => {
    if (getState().ready && (areStepsChanged() || areLinesChanged())) {
      timer ??= setTimeout(storeVisit, DELAY_MS);
    }
  });
  subscribeAppState((state) => {
    if (state !== "active") storeVisit();
  });
}

export function clearVisit(): void {
  clearTimeout(timer);
  timer = undefined;
  for (const key of [STEPS_KEY, CONSOLE_KEY]) keyValue.remove(key).catch(() => {});
}

/** A renamed or deleted file takes its steps along. */
function areStepsChanged(): boolean {
  const { textVersion, files } = getState();
  return textVersion !== storedTexts || files !== storedFiles;
}

function areLinesChanged(): boolean {
  return getState().consoleLines !== storedLines;
}

function storeVisit(): void {
  clearTimeout(timer);
  timer = undefined;
  const { ready, workspaceName, textVersion, files, consoleLines } = getState();
  if (!ready) return;
  if (areStepsChanged()) {
    storedTexts = textVersion;
    storedFiles = files;
    store(STEPS_KEY, serializeSteps(workspaceName, currentSteps()));
  }
  if (areLinesChanged()) {
    storedLines = consoleLines;
    store(CONSOLE_KEY, serializeConsole(workspaceName, printedLines()));
  }
}

function* currentSteps(): Generator<FileSteps> {
  for (const [path, history] of filesWithSteps()) yield { path, text: fileText(path), ...history };
}

/** A failure costs steps and lines of a page that ends, never the work itself. */
function store(key: string, record: string): void {
  keyValue.set(key, record).catch(() => {});
}
