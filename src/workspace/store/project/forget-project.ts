/** A project that takes another's place finds nothing of it: no typed text, no steps, no tabs, no lines. */
import { forgetAllPaths } from "../path-memory.ts";
import { clearEditorSession } from "../records/editor-session.ts";
import { clearVisit } from "../records/visit.ts";
import { clearConsole } from "../services/console-lines.ts";
import { stopServices } from "../services/services.ts";
import { getState, INITIAL_STATE, publish } from "../state.ts";
import { dropEditorEdits } from "../texts/editor-flushers.ts";
import { detachDisk } from "./disk-refresh.ts";

export function forgetProject(): void {
  dropEditorEdits();
  stopServices();
  detachDisk();
  forgetAllPaths();
  clearConsole();
  clearEditorSession();
  clearVisit();
  const { ready, running, textVersion } = getState();
  publish({ ...INITIAL_STATE, ready, running, textVersion: textVersion + 1 });
}
