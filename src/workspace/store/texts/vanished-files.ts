/**
 * What is remembered about files that others have deleted goes away after a moment: git and many
 * programs replace a file by deleting it first.
 */

import { indexedPaths } from "../project/file-list.ts";
import { pruneEditorSessionCursors } from "../records/editor-session.ts";
import { pruneHistoryGhosts } from "../records/local-history.ts";
import { getState } from "../state.ts";
import { forgetHistories } from "./histories.ts";
import { publishHistoryAvailability } from "./text-changes.ts";
import { unwrittenPaths } from "./texts.ts";

const DELAY_MS = 1000;

let timer: ReturnType<typeof setTimeout> | undefined;

export function forgetVanishedSoon(): void {
  const { workspaceName } = getState();
  clearTimeout(timer);
  timer = setTimeout(() => forgetVanished(workspaceName), DELAY_MS);
}

function forgetVanished(name: string): void {
  const { ready, workspaceName, openTabs } = getState();
  if (!ready || workspaceName !== name) return;
  const files = indexedPaths();
  const live = new Set([...files, ...openTabs, ...unwrittenPaths()]);
  pruneEditorSessionCursors(name, live);
  // An empty project is more likely one that is being replaced.
  if (files.size === 0) return;
  pruneHistoryGhosts(name, live);
  forgetHistories((path) => !live.has(path));
  publishHistoryAvailability();
}
