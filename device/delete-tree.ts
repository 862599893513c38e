/**
 * Deletes files and folders. The thousands of files of a "node_modules" take seconds, in which the host would answer
 * nobody. So a folder only leaves its place at once, and another program deletes it there while the host goes on.
 * What that one leaves behind, because the device was switched off, goes at the host's next start.
 */
import { spawn } from "node:child_process";
import { chmodSync, lstatSync, readdirSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { isTemporary, temporaryIn } from "./temporary-name.ts";

/** Some tools leave folders that are read-only, which is no reason to keep them for ever. */
const DELETE = 'rm -rf -- "$@" || { chmod -R u+rwX -- "$@"; rm -rf -- "$@"; }';
const WRITABLE_BY_OWNER = 0o200;

/** Removes a link itself, never what it points to. Missing is no failure. `aside` is a folder on the same disk. */
export function deleteTree(path: string | Buffer, aside: string): void {
  const status = lstatSync(path, { throwIfNoEntry: false });
  if (!status?.isDirectory()) {
    rmSync(path, { force: true });
    return;
  }
  // A read-only folder cannot even be moved.
  if ((status.mode & WRITABLE_BY_OWNER) === 0) chmodSync(path, 0o700);
  const place = temporaryIn(aside);
  renameSync(path, place);
  deleteInBackground([place]);
}

/** What a host that was killed has left half written or half deleted. */
export function deleteTemporaries(folder: string): void {
  const names = readdirSync(folder).filter(isTemporary);
  if (names.length > 0) deleteInBackground(names.map((name) => join(folder, name)));
}

/** `rm` also finds its way through folders so deep that no path is long enough to name them. */
function deleteInBackground(places: readonly string[]): void {
  const options = { stdio: "ignore", detached: true } as const;
  const child = spawn("sh", ["-c", DELETE, "sh", ...places], options);
  // Without it they stay until the next start.
  child.on("error", () => {});
  child.unref();
}
