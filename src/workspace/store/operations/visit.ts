/**
 * Keeps undo steps and console lines for the next load of the page: phones end a browser while its user
 * looks elsewhere, often without a word. So both are stored soon after they change, in the background.
 */
import { subscribeAppState } from "../../../platform/app-state.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { parseConsole, serializeConsole } from "../../model/console-record.ts";
import { type FileSteps, parseSteps, serializeSteps } from "../../model/step-record.ts";
import { printedLines, pushInfo, restoreLines } from "../console-lines.ts";
import { fileExists, fileText } from "../project/project.ts";
import { storeLastSession } from "../records/editor-session.ts";
import { getState, subscribeWorkspace, type WorkspaceState } from "../state.ts";
import { filesWithSteps, historyOfFile, recordStep, restoreHistory } from "../texts/histories.ts";
import { getText, unwrittenPaths } from "../texts/texts.ts";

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
/** The state that the records tell of. */
let stored = getState();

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

/**
 * A file that has changed since gets its steps too: the text from then is the last of them. It may be
 * there in any case, since a step to the text that is shown is passed over; so a start reads only the
 * files in which something can be redone. Steps of a file that is gone wait for its return.
 */
export function restoreSteps({ steps }: Visit, workspaceName: string): void {
  for (const { path, text, undo, redo } of parseSteps(steps, workspaceName).reverse()) {
    restoreHistory(path, { undo, redo });
    if (redo.length === 0 || fileText(path) !== text) recordStep(path, text);
  }
}

/** Gives the texts of the lines that are shown again. */
export function restoreConsole({ console }: Visit, workspaceName: string): Set<string> {
  const printed = parseConsole(console, workspaceName);
  if (printed) restoreLines(printed);
  if (printed?.running) pushInfo("■ Perintah ini berakhir karena aplikasi dimuat ulang.");
  return new Set(printed?.lines.map(({ text }) => text));
}

export function keepVisit(): void {
  if (isListening) return;
  isListening = true;
  // A start brings back what the records tell.
  stored = getState();
  subscribeWorkspace(() => {
    const state = getState();
    if (state.ready && (haveStepsChanged(state) || haveLinesChanged(state))) {
      timer ??= setTimeout(storeVisit, DELAY_MS);
    }
  });
  subscribeAppState((state) => {
    if (state === "active") return;
    storeVisit();
    storeLastSession();
  });
}

export function clearVisit(): void {
  clearTimeout(timer);
  timer = undefined;
  for (const key of [STEPS_KEY, CONSOLE_KEY]) keyValue.remove(key).catch(() => {});
}

function storeVisit(): void {
  clearTimeout(timer);
  timer = undefined;
  const state = getState();
  if (!state.ready) return;
  const { workspaceName } = state;
  if (haveStepsChanged(state)) store(STEPS_KEY, serializeSteps(workspaceName, currentSteps()));
  if (haveLinesChanged(state)) {
    const record = { ...printedLines(), running: state.running };
    store(CONSOLE_KEY, serializeConsole(workspaceName, record));
  }
  stored = state;
}

/** Steps come and go with texts, and with the names of their files. */
function haveStepsChanged({ textVersion, files }: WorkspaceState): boolean {
  return textVersion !== stored.textVersion || files !== stored.files;
}

function haveLinesChanged({ consoleLines, running }: WorkspaceState): boolean {
  return consoleLines !== stored.consoleLines || running !== stored.running;
}

function* currentSteps(): Generator<FileSteps> {
  // No file has these texts of the user, or only will when the page is gone. Kept as the files' texts, they
  // are the latest steps after a start.
  const unwritten = unwrittenPaths();
  for (const path of unwritten) yield { path, text: getText(path), ...historyOfFile(path) };
  for (const [path, history] of filesWithSteps()) {
    if (unwritten.has(path)) continue;
    if (fileExists(path)) yield { path, text: fileText(path), ...history };
    // The last text of a file that is gone is its latest step.
    else yield { path, text: history.undo.at(-1) ?? "", undo: history.undo.slice(0, -1), redo: [] };
  }
}

/** A failure costs steps and lines of a page that ends, never the work itself. */
function store(key: string, record: string): void {
  keyValue.set(key, record).catch(() => {});
}
