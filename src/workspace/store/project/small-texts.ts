/**
 * Most projects fit into memory as a whole. So a file opens at once, also while the system has frozen the device
 * host, and the engine finds there what it reads in the middle of its work, where the page would wait for the device:
 * components and libraries, routes, settings, what a page brings along.
 */
import { getState } from "../state.ts";
import { workspaceFileSize } from "./file-list.ts";
import { readAhead } from "./project.ts";

const READ_BY_ENGINE = /\.(?:indo|kwg|css|js)$|(?:^|\/)\.env[^/]*$/i;
/** Of all of them together, in bytes. */
const MAX_BYTES = 512 * 1024;

/** Together with the given files, which are read in any case. Without an answer each is read when it is asked for. */
export async function readSmallTextsAhead(paths: readonly string[] = []): Promise<void> {
  const files = getState()
    .files.map((path) => ({
      path,
      size: workspaceFileSize(path) ?? 0,
      rank: READ_BY_ENGINE.test(path) ? 0 : 1,
    }))
    .sort((a, b) => a.rank - b.rank || a.size - b.size);
  let bytes = 0;
  const fitting = files.filter(({ size }) => (bytes += size) <= MAX_BYTES);
  await readAhead([...paths, ...fitting.map(({ path }) => path)]).catch(() => {});
}
