/**
 * The open files, in the order of their tabs, and which of them the editor shows.
 *
 * A file is shown when memory has its text. Until then the one before stays, and the page goes on: phones freeze
 * the device host for long.
 */
import { askTwice } from "../../../platform/device-channel.ts";
import { reasonOf } from "../../../platform/failure.ts";
import {
  nextActiveAfterClose,
  pruneTabMru,
  remapTabMru,
  touchTabMru,
} from "../../model/tab-strip.ts";
import { warn } from "../console-lines.ts";
import { rememberByPath } from "../path-memory.ts";
import { reasonNotText } from "../project/openable.ts";
import { fileExists, fileText, isRead, readAhead } from "../project/project.ts";
import { saveEditorSession } from "../records/editor-session.ts";
import { saidWhileSlow } from "../slow-work.ts";
import { getState, publish, type WorkspaceState } from "../state.ts";
import { noteText } from "./known-texts.ts";
import { beginChecks } from "./language-documents.ts";
import { historyAvailability } from "./text-changes.ts";
import { getText, isUnwritten, textPath } from "./texts.ts";

/** A file that the user has chosen while its text is on the way. */
interface Awaited {
  path: string;
  isShown: Promise<boolean>;
}

type TabFields = Pick<WorkspaceState, "openTabs" | "activePath">;

export const NOT_OPENED = "Berkas tidak dibuka";

/** The open tabs by use, the latest last. */
let tabMru: readonly string[] = [];
/** Of several that are chosen one after the other the last one counts. */
let awaited: Awaited | null = null;
rememberByPath({
  forget(isGone) {
    if (awaited && isGone(awaited.path)) awaited = null;
  },
  move(newPath) {
    if (awaited) awaited.path = newPath(awaited.path);
  },
});

/** At once when memory has the text. False when the file is not shown: it is no text, or another one was chosen. */
export function openFile(asked: string): Promise<boolean> {
  const path = textPath(asked);
  if (awaited?.path === path) return awaited.isShown;
  awaited = null;
  if (isUnwritten(path) || isRead(path)) return Promise.resolve(showFile(path));
  const own: Awaited = { path, isShown: Promise.resolve(false) };
  awaited = own;
  own.isShown = showWhenRead(own);
  return own.isShown;
}

async function showWhenRead(own: Awaited): Promise<boolean> {
  let failure: string | null = null;
  try {
    await saidWhileSlow(
      `Memuat ${own.path}`,
      askTwice(() => readAhead([own.path])),
    );
  } catch (error) {
    failure = `tidak dapat dibaca: ${reasonOf(error)}`;
  }
  if (awaited !== own) return false;
  awaited = null;
  if (failure === null) return showFile(textPath(own.path));
  warn(NOT_OPENED, [notOpened(own.path, failure)]);
  return false;
}

function showFile(path: string): boolean {
  if (!isUnwritten(path)) {
    if (!fileExists(path)) return false;
    const reason = reasonNotText(path);
    if (reason !== null) {
      warn(NOT_OPENED, [notOpened(path, reason)]);
      return false;
    }
    noteText(path, fileText(path));
  }
  beginChecks(path, getText(path));
  const { openTabs } = getState();
  showTabs({
    openTabs: openTabs.includes(path) ? openTabs : [...openTabs, path],
    activePath: path,
  });
  return true;
}

export async function closeTab(path: string): Promise<void> {
  if (awaited?.path === path) awaited = null;
  const next = activeWithout(path);
  // It may be a tab from the last visit, which nobody has read yet.
  if (next !== null && !isUnwritten(next) && !isRead(next)) {
    const reading = askTwice(() => readAhead([next]));
    await saidWhileSlow(`Memuat ${next}`, reading).catch(() => {});
  }
  const { openTabs } = getState();
  if (!openTabs.includes(path)) return;
  showTabs({
    openTabs: openTabs.filter((other) => other !== path),
    activePath: activeWithout(path),
  });
  // Others may have made something else of it since that visit.
  const { activePath } = getState();
  if (activePath !== null && isRead(activePath)) closeStaleTabs(new Set([activePath]));
}

function activeWithout(path: string): string | null {
  const { openTabs, activePath } = getState();
  return nextActiveAfterClose(openTabs, tabMru, path, activePath);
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
