/**
 * The clone that waits for the network. A server can keep it waiting for minutes, so its user can call it off, also
 * in a panel that he has opened since.
 */
import { createStore } from "../../platform/store.ts";
import { hentikanGitNative } from "../../workspace/disk/native-bridge.ts";
import { gitClone } from "./git-commands.ts";

/** The way to call it off; null while there is none. */
export const cancelRunningClone = createStore<(() => void) | null>(null);

/** False when the user has called it off. */
export async function fetchClone(url: string, folder: string): Promise<boolean> {
  let isCancelled = false;
  cancelRunningClone.set(() => {
    isCancelled = true;
    // If the device cannot be asked, the clone fails by itself.
    hentikanGitNative(folder).catch(() => {});
  });
  try {
    await gitClone(folder, url, folder);
  } catch (error) {
    if (!isCancelled) throw error;
  } finally {
    cancelRunningClone.set(null);
  }
  return !isCancelled;
}
