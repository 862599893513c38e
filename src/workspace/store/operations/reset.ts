/** The last way out: deletes the project and all that the IDE remembers of it, and starts anew. */
import { DiskWorkspace } from "../../disk/disk-workspace.ts";
import { pushConsole } from "../console-lines.ts";
import { closeProject } from "../project/project.ts";
import { clearSnapshot } from "../records/legacy-snapshot.ts";
import { clearAllHistory } from "../records/local-history.ts";
import { clearRecentFiles } from "../records/recent-files.ts";
import { commandEnded, stopRun } from "../services/commands.ts";
import { clearCommandHistory } from "../services/services.ts";
import { isTerminalSessionRunning } from "../services/terminal-registry.ts";
import { publish } from "../state.ts";
import { forgetProject } from "./forget-project.ts";
import { initWorkspace, startEnded } from "./start.ts";
import { beginTransfer } from "./transfer-lock.ts";

/**
 * False when a terminal session refuses it. Rejects with a message for the user when a transfer is
 * under way or the folder could not be deleted; what is left of it is then loaded again. The start-up
 * that follows a reset may still fail, see `initError`.
 */
export async function resetWorkspace(): Promise<boolean> {
  if (isTerminalSessionRunning()) {
    pushConsole("err", "Reset ditolak: Terminal sistem masih berjalan. Akhiri sesinya dulu.");
    return false;
  }
  const transfer = beginTransfer("Reset workspace");
  if (!transfer.ok) throw new Error(transfer.message);
  try {
    // A start that is under way would else come up with the project that is being deleted.
    await startEnded();
    stopRun();
    closeProject();
    forgetProject();
    publish({ ready: false });
    await commandEnded();
    await deleteProject().finally(() => initWorkspace());
    return true;
  } finally {
    transfer.end();
  }
}

async function deleteProject(): Promise<void> {
  await new DiskWorkspace().clearAll();
  await clearSnapshot();
  clearRecentFiles();
  clearAllHistory();
  clearCommandHistory();
}
