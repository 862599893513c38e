/**
 * Whether the user still waits for a work that he has begun. Whoever looks at another screen or file by the time that
 * it ends, or types, has gone on: he is told, and his view stays as it is.
 */
import { currentScreen } from "../../../platform/navigation.ts";
import { getState } from "../state.ts";
import { currentEditorEpoch, editorEdits } from "./editor-flushers.ts";
import { openFile } from "./tabs.ts";

/** What a finished work has shown last: nobody has chosen it. */
let shownByWork: string | null = null;

/** To be called when the work begins; gives what is asked before the view moves. */
export function watchUser(): () => boolean {
  const screen = currentScreen();
  const { activePath } = getState();
  const epoch = currentEditorEpoch();
  const edits = editorEdits();
  return () => {
    if (screen !== currentScreen()) return false;
    // Another project has other files, and he has chosen none of them.
    if (epoch !== currentEditorEpoch()) return true;
    const shown = getState().activePath;
    return edits === editorEdits() && (shown === activePath || shown === shownByWork);
  };
}

/** For the file that a work has made, while its user waits for it. */
export async function showMadeFile(path: string): Promise<void> {
  shownByWork = path;
  await openFile(path);
}
