/** The open files, in the order of their tabs, and which of them the editor shows. */
import {
  nextActiveAfterClose,
  pruneTabMru,
  remapTabMru,
  touchTabMru,
} from "../../model/tab-strip.ts";
import { warn } from "../console-lines.ts";
import { reasonNotText } from "../project/openable.ts";
import { fileExists, fileText } from "../project/project.ts";
import { saveEditorSession } from "../records/editor-session.ts";
import { getState, publish, type WorkspaceState } from "../state.ts";
import { noteText } from "./known-texts.ts";
import { beginChecks } from "./language-documents.ts";
import { historyAvailability } from "./text-changes.ts";
import { getText, isUnwritten, textPath } from "./texts.ts";

const NOT_OPENED = "Berkas tidak dibuka";

type TabFields = Pick<WorkspaceState, "openTabs" | "activePath">;

/** The open tabs by use, the latest last. */
let tabMru: readonly string[] = [];

export function openFile(asked: string): void {
  const path = textPath(asked);
  if (!isUnwritten(path)) {
    if (!fileExists(path)) return;
    const reason = reasonNotText(path);
    if (reason !== null) {
      warn(NOT_OPENED, [notOpened(path, reason)]);
      return;
    }
    noteText(path, fileText(path));
  }
  beginChecks(path, getText(path));
  const { openTabs } = getState();
  showTabs({
    openTabs: openTabs.includes(path) ? openTabs : [...openTabs, path],
    activePath: path,
  });
}

export function closeTab(path: string): void {
  const { openTabs, activePath } = getState();
  if (!openTabs.includes(path)) return;
  showTabs({
    openTabs: openTabs.filter((other) => other !== path),
    activePath: nextActiveAfterClose(openTabs, tabMru, path, activePath),
  });
}

/**
 * Closes the tabs of files that went away, and of those among the changed ones that are no text any
 * more. What only the store still has stays open. Where a link has taken the place of a file, its tab goes on with the
 * file that the link leads to.
 */
export function closeStaleTabs(changed: ReadonlySet<string>): void {
  if (getState().openTabs.some((path) => textPath(path) !== path)) moveTabs(textPath);
  const changedTexts = new Set([...changed].map(textPath));
  const stale = getState().openTabs.filter((path) => {
    if (isUnwritten(path)) return false;
    if (!fileExists(path)) return true;
    const reason = changedTexts.has(path) ? reasonNotText(path) : null;
    if (reason !== null) warn(NOT_OPENED, [notOpened(path, reason)]);
    return reason !== null;
  });
  closeTabs((path) => stale.includes(path));
}

/** When the active tab is among them, the one used last comes up. */
export function closeTabs(isGone: (path: string) => boolean): void {
  const { openTabs, activePath } = getState();
  const remaining = openTabs.filter((path) => !isGone(path));
  if (remaining.length === openTabs.length) return;
  const isActiveGone = activePath !== null && isGone(activePath);
  const lastUsed = tabMru.findLast((path) => remaining.includes(path));
  const next = lastUsed ?? remaining.at(-1) ?? null;
  showTabs({ openTabs: remaining, activePath: isActiveGone ? next : activePath });
}

/** For files that moved: each tab keeps its place. */
export function moveTabs(map: (path: string) => string): void {
  const { openTabs, activePath } = getState();
  tabMru = remapTabMru(tabMru, map);
  showTabs({
    openTabs: [...new Set(openTabs.map(map))],
    activePath: activePath === null ? null : map(activePath),
  });
}

/** Tabs and active file are remembered for the next start. */
function showTabs({ openTabs, activePath }: TabFields): void {
  tabMru = pruneTabMru(tabMru, openTabs);
  if (activePath !== null) tabMru = touchTabMru(tabMru, activePath);
  publish({ openTabs, activePath, ...historyAvailability(activePath) });
  persistSession();
}

/** For another project, or the tabs of the last visit. */
export function resetTabs(openTabs: readonly string[], activePath: string | null): void {
  tabMru = openTabs;
  showTabs({ openTabs, activePath });
  if (activePath !== null) closeStaleTabs(new Set([activePath]));
}

function persistSession(): void {
  const { ready, workspaceName, openTabs, activePath } = getState();
  if (ready) saveEditorSession(workspaceName, openTabs, activePath);
}

export function notOpened(path: string, reason: string): string {
  return `⚠ ${path} tidak dibuka editor (${reason}); berkas tetap ada di disk.`;
}
