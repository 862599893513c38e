/** A project that takes another's place finds nothing of it: no typed text, no steps, no tabs, no lines. */

import { clearEditorSession } from "../records/editor-session.ts";
import { clearVisit } from "../records/visit.ts";
import { clearConsole } from "../services/console-lines.ts";
import { stopServices } from "../services/services.ts";
import { getState, INITIAL_STATE, publish } from "../state.ts";
import { dropEditorEdits } from "../texts/editor-flushers.ts";
import { forgetHistories } from "../texts/histories.ts";
import { forgetTexts } from "../texts/known-texts.ts";
import { forgetFailures } from "../texts/save-status.ts";
import { forgetUnsavedTexts } from "../texts/unsaved-texts.ts";
import { detachDisk } from "./disk-refresh.ts";

export function forgetProject(): void {
  const all = () => true;
  dropEditorEdits();
  stopServices();
  detachDisk();
  forgetHistories(all);
  forgetTexts(all);
  forgetUnsavedTexts(all);
  forgetFailures();
  clearConsole();
  clearEditorSession();
  clearVisit();
  const { ready, running, textVersion } = getState();
  publish({ ...INITIAL_STATE, ready, running, textVersion: textVersion + 1 });
}
