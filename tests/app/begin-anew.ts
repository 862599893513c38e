/** For pages that several tests use in turn: each finds the app as if nobody had touched it. */
import { currentAppDialog, dismissAppDialog } from "../../src/ui/dialog/queue.ts";
import { publish } from "../../src/workspace/store/state.ts";
import { initWorkspace } from "../../src/workspace/store.ts";

/** Takes all screens away, with what was typed and opened there. They come anew once the workspace is ready. */
export async function leaveScreens(): Promise<void> {
  await initWorkspace();
  publish({ ready: false });
  do {
    while (currentAppDialog()) dismissAppDialog();
    await new Promise((next) => setTimeout(next));
    // Whatever was open steps back through the browser's history.
  } while (currentAppDialog() || history.state !== null);
}

/** For whom the workspace itself does not matter. */
export function returnToScreens(): void {
  publish({ ready: true });
}
