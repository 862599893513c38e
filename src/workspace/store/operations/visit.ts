/**
 * Keeps undo steps, console lines and texts that no file has for the next load of the page: phones end a browser while
 * its user looks elsewhere, often without a word. So all are stored soon after they change, in the background.
 */
import { subscribeAppState } from "../../../platform/app-state.ts";
import { subscribeDeviceEvent } from "../../../platform/device-channel.ts";
import { subscribePageLeaving } from "../../../platform/page-leaving.ts";
import { storeLastSession } from "../records/editor-session.ts";
import { getState, subscribeWorkspace, type WorkspaceState } from "../state.ts";
import { clearLines, storeLines } from "./kept-lines.ts";
import { clearSteps, storeSteps } from "./kept-steps.ts";
import { clearTexts, storeLastTexts, storeTexts } from "./kept-texts.ts";

/** After the first change that is not stored yet. */
const DELAY_MS = 1000;

let timer: ReturnType<typeof setTimeout> | undefined;
let isListening = false;
/** The state that the records tell of. */
let stored = getState();

export function keepVisit(): void {
  if (isListening) return;
  isListening = true;
  // A start brings back what the records tell.
  stored = getState();
  subscribeWorkspace(() => {
    const state = getState();
    if (!state.ready) return;
    storeTexts();
    if (haveStepsChanged(state) || haveLinesChanged(state)) {
      timer ??= setTimeout(storeVisit, DELAY_MS);
    }
  });
  subscribeDeviceEvent("onTakeover", storeLastTexts);
  subscribePageLeaving(storeVisitNow);
  subscribeAppState((state) => {
    if (state !== "active") storeVisitNow();
  });
}

/** The page may end at any moment. */
export function storeVisitNow(): void {
  storeVisit();
  storeLastSession();
}

export function clearVisit(): void {
  clearTimeout(timer);
  timer = undefined;
  clearTexts();
  clearSteps();
  clearLines();
}

function storeVisit(): void {
  clearTimeout(timer);
  timer = undefined;
  const state = getState();
  if (!state.ready) return;
  if (haveStepsChanged(state)) storeSteps();
  if (haveLinesChanged(state)) storeLines();
  stored = state;
}

/** Steps come and go with texts, and with the names of their files. */
function haveStepsChanged({ textVersion, files }: WorkspaceState): boolean {
  return textVersion !== stored.textVersion || files !== stored.files;
}

function haveLinesChanged({ consoleLines, running, prompt }: WorkspaceState): boolean {
  const isSame = running === stored.running && prompt === stored.prompt;
  return consoleLines !== stored.consoleLines || !isSame;
}
