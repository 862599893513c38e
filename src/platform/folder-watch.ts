/** Tells when something changed in folders of the app's private files, also by other programs. */
import { requestDevice, subscribeDeviceEvent } from "./device-channel.ts";
import type { FolderHandle } from "./files.ts";

/**
 * Watches each folder itself, not what is below it. Where the device cannot watch, nothing is told. The
 * first sign comes when the watch stands: what happened until then would go unnoticed.
 */
export function watchFolders(
  folders: readonly FolderHandle[],
  onChange: () => void,
): { remove: () => void } {
  const paths = folders.map(({ path }) => path);
  let removed = false;
  const start = async () => {
    const watch = await requestDevice("watch.start", { folders: paths }).catch(() => null);
    if (watch !== null && !removed) onChange();
    return watch;
  };
  let started = start();
  const subscriptions = [
    subscribeDeviceEvent("onFolderChange", async ({ watch }) => {
      if ((await started) === watch && !removed) onChange();
    }),
    subscribeDeviceEvent("onNewHost", () => {
      started = start();
    }),
  ];
  return {
    remove() {
      if (removed) return;
      removed = true;
      for (const unsubscribe of subscriptions) unsubscribe();
      started.then((watch) => {
        if (watch !== null) requestDevice("watch.stop", { watch }).catch(() => null);
      });
    },
  };
}
