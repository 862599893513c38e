/** A project that takes another's place finds nothing of it: no typed text, no steps, no tabs, no lines. */

import { clearConsole } from "../console-lines.ts";
import { forgetAllPaths } from "../path-memory.ts";
import { clearEditorSession } from "../records/editor-session.ts";
import { stopServices } from "../services/services.ts";
import { getState, INITIAL_STATE, publish } from "../state.ts";
import { detachDisk } from "../texts/disk-refresh.ts";
import { dropEditorEdits } from "../texts/editor-flushers.ts";
import { clearVisit } from "./visit.ts";

export function forgetProject(): void {
  dropEditorEdits();
  stopServices();
  detachDisk();
  forgetAllPaths();
  clearConsole();
  clearEditorSession();
  clearVisit();
  // The next project decides for itself whether it is trusted, once it is there.
  const { ready, running, trusted, textVersion } = getState();
  publish({ ...INITIAL_STATE, ready, running, trusted, textVersion: textVersion + 1 });
}
