/** The open files, in the order of their tabs, and which of them the editor shows. */
import { isKawungPath } from "../model/language-packs.ts";
import { nextActiveAfterClose, pruneTabMru, touchTabMru } from "../model/tab-strip.ts";
import { pushInfo } from "./console-lines.ts";
import { noteText } from "./known-texts.ts";
import { isDocumentOpen, syncDocument } from "./language-documents.ts";
import { reasonNotText } from "./openable.ts";
import { fileExists, fileText } from "./project.ts";
import { getState, publish, type WorkspaceState } from "./state.ts";
import { getText, historyAvailability, holdsText } from "./texts.ts";

type TabFields = Pick<WorkspaceState, "openTabs" | "activePath">;

/** The open tabs by use, the latest last. */
let tabMru: readonly string[] = [];

export function openFile(path: string): void {
  if (!holdsText(path)) {
    if (!fileExists(path)) return;
    const reason = reasonNotText(path);
    if (reason !== null) {
      pushInfo(notOpened(path, reason));
      return;
    }
    noteText(path, fileText(path));
  }
  if (isKawungPath(path) && !isDocumentOpen(path)) syncDocument(path, getText(path));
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

/** For files that went away. When the active one is among them, the tab used last comes up. */
export function closeTabs(isGone: (path: string) => boolean): void {
  const { openTabs, activePath } = getState();
  const remaining = openTabs.filter((path) => !isGone(path));
  if (remaining.length === openTabs.length) return;
  const isActiveGone = activePath !== null && isGone(activePath);
  const lastUsed = tabMru.findLast((path) => remaining.includes(path));
  const next = lastUsed ?? remaining.at(-1) ?? null;
  showTabs({ openTabs: remaining, activePath: isActiveGone ? next : activePath });
}

export function showTabs({ openTabs, activePath }: TabFields): void {
  tabMru = pruneTabMru(tabMru, openTabs);
  if (activePath !== null) tabMru = touchTabMru(tabMru, activePath);
  publish({ openTabs, activePath, ...historyAvailability(activePath) });
}

export function notOpened(path: string, reason: string): string {
  return `⚠ ${path} tidak dibuka editor (${reason}); berkas tetap ada di disk.`;
}
