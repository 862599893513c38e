/** Keeps the undo steps of all files for the next load of the page. */
import {
  applyStepChange,
  changeOfSteps,
  type FileSteps,
  parseSteps,
  type StepChange,
  type StepRecord,
  sameSteps,
  serializeSteps,
} from "../../model/step-record.ts";
import { rememberByPath } from "../path-memory.ts";
import { readAhead, textInMemory } from "../project/project.ts";
import { GrowingRecord } from "../records/growing-record.ts";
import { getState } from "../state.ts";
import {
  filesWithSteps,
  forgetHistory,
  historyOfFile,
  latestUse,
  recordStep,
  restoreHistory,
} from "../texts/histories.ts";
import { getText, unwrittenPaths } from "../texts/texts.ts";

/** A user goes back and forth between fewer files. */
const MAX_TOLD = 8;

/**
 * What the record tells of the files that changed last, the latest at the end. A change of another one brings
 * all of its steps.
 */
const told = new Map<string, FileSteps>();
/** The record tells of all that was done until then. */
let stamp = 0;
const record = new GrowingRecord<StepChange>("kawung-ide.undo-steps.v1", "Langkah urungkan", () => {
  const { whole, told: files } = serializeSteps(getState().workspaceName, stepsSince(0));
  told.clear();
  for (const steps of files.slice(0, MAX_TOLD).reverse()) told.set(steps.path, steps);
  return whole;
});
rememberByPath({ forget: () => record.outdate(), move: () => record.outdate() });

/** Null without any, and when storage cannot be read. */
export function loadSteps(): Promise<StepRecord | null> {
  return record.read(parseSteps, applyStepChange).catch(() => null);
}

/**
 * A file that has changed since gets its steps too: the text from then is the last of them. It may be
 * there in any case, since a step to the text that is shown is passed over; so a start reads only the
 * files in which something can be redone. Steps of a file that is gone wait for its return.
 */
export async function restoreSteps(
  stored: StepRecord | null,
  workspaceName: string,
): Promise<void> {
  if (stored?.workspaceName !== workspaceName) {
    record.outdate();
    return;
  }
  const files = [...stored.files.values()];
  const redoable = files.filter(({ redo }) => redo.length > 0);
  if (redoable.length > 0) await readAhead(redoable.map(({ path }) => path)).catch(() => {});
  for (const steps of files) {
    const { path, text, undo, redo } = steps;
    told.set(path, steps);
    restoreHistory(path, { undo: [...undo], redo: [...redo] });
    if (redo.length === 0 || getText(path) !== text) recordStep(path, text);
  }
  stamp = latestUse();
}

export function storeSteps(): void {
  const changes: StepChange[] = [];
  for (const steps of [...stepsSince(stamp)].reverse()) {
    const { path } = steps;
    const before = told.get(path);
    if (before && sameSteps(before, steps)) continue;
    const next = changeOfSteps(before, steps);
    if (next === null) continue;
    changes.push(next.change);
    told.delete(path);
    told.set(path, next.told);
  }
  for (const path of [...told.keys()].slice(0, -MAX_TOLD)) told.delete(path);
  stamp = latestUse();
  void record.add(changes);
}

/** A new file begins without the steps of one that had its name. */
export function forgetSteps(path: string): void {
  forgetHistory(path);
  told.delete(path);
  void record.add([{ path, isForgotten: true }]);
}

export function clearSteps(): void {
  void record.remove();
}

/** Of files that were used after the stamp, the one that matters most first. */
function* stepsSince(stamp: number): Generator<FileSteps> {
  // No file has these texts of the user, or only will when the page is gone. Kept as the files' texts, they
  // are the latest steps after a start.
  const unwritten = unwrittenPaths();
  for (const path of unwritten) yield { path, text: getText(path), ...historyOfFile(path) };
  for (const [path, history] of filesWithSteps(stamp)) {
    if (unwritten.has(path)) continue;
    const text = textInMemory(path);
    if (text !== null) yield { path, text, ...history };
    // The last text of a file that is gone, or that nobody has read since, is its latest step.
    else yield { path, text: history.undo.at(-1) ?? "", undo: history.undo.slice(0, -1), redo: [] };
  }
}
