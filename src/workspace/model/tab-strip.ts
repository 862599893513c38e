/**
 * The open files' tabs: their labels, which one comes next when one closes, and how far the strip
 * scrolls. An order of use lists paths without duplicates, the most recently used last.
 */
import { baseName } from "./path-name.ts";

const SCROLL_MARGIN = 12;

/** Base names, with just enough folders to tell files of the same name apart. */
export function tabLabels(paths: readonly string[]): Map<string, string> {
  const groups = new Map<string, string[]>();
  for (const path of paths) {
    const name = baseName(path);
    const group = groups.get(name);
    if (group) group.push(path);
    else groups.set(name, [path]);
  }
  const labels = new Map<string, string>();
  for (const group of groups.values()) {
    const groupLabels = labelGroup(group);
    group.forEach((path, i) => {
      labels.set(path, groupLabels[i] ?? path);
    });
  }
  return labels;
}

export function touchTabMru(mru: readonly string[], path: string): string[] {
  return [...mru.filter((other) => other !== path), path];
}

export function pruneTabMru(mru: readonly string[], open: readonly string[]): string[] {
  const isOpen = new Set(open);
  return mru.filter((path) => isOpen.has(path));
}

/** For files that moved. */
export function remapTabMru(mru: readonly string[], map: (path: string) => string): string[] {
  return [...new Set(mru.map(map))];
}

/** The tab to show after a close: the one used last, else the left neighbour. Null when none is left. */
export function nextActiveAfterClose(
  tabs: readonly string[],
  mru: readonly string[],
  closed: string,
  active: string | null,
): string | null {
  if (closed !== active) return active;
  const remaining = tabs.filter((path) => path !== closed);
  const lastUsed = mru.findLast((path) => remaining.includes(path));
  return lastUsed ?? remaining[Math.max(0, tabs.indexOf(closed) - 1)] ?? remaining[0] ?? null;
}

/** The strip's new offset that shows the tab, or null when it need not move. */
export function tabScrollOffset(
  tab: { x: number; width: number } | null,
  visibleWidth: number,
  contentWidth: number,
  offset: number,
  margin = SCROLL_MARGIN,
): number | null {
  if (!tab || visibleWidth <= 0 || contentWidth <= visibleWidth) return null;
  const end = tab.x + tab.width;
  if (tab.x >= offset && end <= offset + visibleWidth) return null;
  const wanted = tab.x < offset ? tab.x - margin : end - visibleWidth + margin;
  const target = Math.min(Math.max(0, wanted), contentWidth - visibleWidth);
  return Math.abs(target - offset) < 1 ? null : target;
}

/** All members get the same number of folders, up to their whole paths. */
function labelGroup(paths: readonly string[]): readonly string[] {
  const segments = paths.map((path) => path.split("/"));
  for (let count = 1; ; count++) {
    const labels = segments.map((parts) => parts.slice(-count).join("/"));
    const areDifferent = new Set(labels).size === paths.length;
    if (areDifferent || labels.every((label, i) => label === paths[i])) return labels;
  }
}
