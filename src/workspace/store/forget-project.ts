/** A project that takes another's place finds nothing of it: no typed text, no steps, no tabs, no lines. */
import { clearConsole } from "./console-lines.ts";
import { detachDisk } from "./disk-refresh.ts";
import { dropEditorEdits } from "./editor-flushers.ts";
import { clearEditorSession } from "./editor-session-store.ts";
import { forgetHistories } from "./histories.ts";
import { forgetTexts } from "./known-texts.ts";
import { forgetFailures } from "./save-status.ts";
import { stopServices } from "./services.ts";
import { getState, INITIAL_STATE, publish } from "./state.ts";
import { forgetUnsavedTexts } from "./unsaved-texts.ts";
import { clearVisit } from "./visit-store.ts";

/**
 * Takes no question and saves nothing: whatever must survive has to be written before the call.
 * The closing publish comes after the stores are emptied, so that a subscriber who reads them then
 * finds nothing old.
 */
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
  // `running` stays because a command still under way resets it itself when it ends. `textVersion`
  // rises instead of starting over, so a reader that compares versions notices the change.
  publish({ ...INITIAL_STATE, ready, running, textVersion: textVersion + 1 });
}
