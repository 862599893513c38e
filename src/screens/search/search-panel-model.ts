/** What the search panel makes of its files, its fields and its results; nothing here holds state. */
import type { FileMatches } from "../../search/search-files.ts";
import {
  classifyFile,
  DEFAULT_MAX_FILE_BYTES,
  resolveFilter,
  type SearchFilter,
  type SkippedFile,
} from "../../search/search-filter.ts";
import type { SearchMatch } from "../../search/search-text.ts";

export type SearchScope = "aktif" | "dipilih" | "workspace";

export interface PanelFile {
  path: string;
  /** In bytes; undefined when the index doesn't know it. */
  size: number | undefined;
}

/** One of all results. */
export interface FlatResult {
  path: string;
  match: SearchMatch;
  index: number;
  indexInFile: number;
  /** Results in this file. */
  fileCount: number;
}

/** A file's results as far as they are drawn. */
export interface RenderedGroup {
  fileResult: FileMatches;
  shown: readonly SearchMatch[];
  /** Results in the files before. */
  entryBase: number;
}

/** The files of a search. */
export interface ScopeParts {
  paths: string[];
  setAside: SkippedFile[];
}

export const SEARCH_SCOPE_LABELS: Readonly<Record<SearchScope, string>> = {
  aktif: "Berkas aktif",
  dipilih: "Berkas dipilih",
  workspace: "Workspace",
};

export const PANEL_MAX_FILE_BYTES = DEFAULT_MAX_FILE_BYTES;
/** Rows of a list of files. */
export const MAX_LISTED_FILES = 200;

export function selectScopeFiles(
  scope: SearchScope,
  files: readonly PanelFile[],
  activePath: string | null,
  selectedPaths: readonly string[],
): PanelFile[] {
  const selected = new Set(scope === "aktif" ? defaultSelectedPaths(activePath) : selectedPaths);
  const distinct = new Map<string, PanelFile>();
  for (const file of files) {
    if (distinct.has(file.path)) continue;
    if (scope === "workspace" || selected.has(file.path)) distinct.set(file.path, file);
  }
  return [...distinct.values()];
}

/** What is to be read, and the files that are left out by their size or their path alone. */
export function splitScope(files: readonly PanelFile[], given: SearchFilter): ScopeParts {
  const filter = resolveFilter(given);
  const paths: string[] = [];
  const setAside: SkippedFile[] = [];
  for (const file of files) {
    const skipped = skippedBySize(file) ?? classifyFile({ path: file.path, text: "" }, filter);
    if (skipped) setAside.push(skipped);
    else paths.push(file.path);
  }
  return { paths, setAside };
}

function skippedBySize({ path, size }: PanelFile): SkippedFile | null {
  if (size !== undefined && size <= PANEL_MAX_FILE_BYTES) return null;
  const message =
    size === undefined
      ? "Dilewati: ukuran berkas tidak diketahui dari indeks."
      : `Dilewati: ukuran berkas melewati batas ${PANEL_MAX_FILE_BYTES} byte.`;
  return { path, reason: "terlalu-besar", message };
}

export function defaultSelectedPaths(activePath: string | null): string[] {
  return activePath === null ? [] : [activePath];
}

export function toggleSelectedPath(selected: readonly string[], path: string): string[] {
  return selected.includes(path) ? selected.filter((other) => other !== path) : [...selected, path];
}

export function flattenResults(perFile: readonly FileMatches[]): FlatResult[] {
  let index = 0;
  return perFile.flatMap(({ path, count, matches }) =>
    matches.map((match, indexInFile) => ({
      path,
      match,
      index: index++,
      indexInFile,
      fileCount: count,
    })),
  );
}

/** Over both ends; -1 without results. */
export function stepGlobalIndex(current: number, total: number, direction: 1 | -1): number {
  if (total <= 0) return -1;
  if (current < 0 || current >= total) return direction > 0 ? 0 : total - 1;
  return (current + direction + total) % total;
}

export function isWrapStep(from: number, to: number, total: number, direction: 1 | -1): boolean {
  if (total <= 1 || from < 0) return false;
  return direction > 0 ? from === total - 1 && to === 0 : from === 0 && to === total - 1;
}

export function clampCurrentIndex(index: number, total: number): number {
  return total <= 0 || index < 0 ? -1 : Math.min(index, total - 1);
}

export interface ResultCounts {
  /** Index of the result that is shown, or less than 0. */
  current: number;
  total: number;
  files: number;
  skipped: number;
}

export function resultLabel({ current, total, files, skipped }: ResultCounts): string {
  const index = clampCurrentIndex(current, total);
  const place = index < 0 ? "" : `${index + 1} dari `;
  const found = total <= 0 ? "Tidak ada hasil" : `${place}${total} hasil di ${files} berkas`;
  return skipped > 0 ? `${found} · ${skipped} berkas dilewati` : found;
}

export function fileCountLabel(count: number): string {
  return `${count} hasil`;
}

export function parseExtensionsInput(text: string): string[] {
  const extensions = text.split(/[\s,;]+/).map((piece) => piece.replace(/^\.+/, "").toLowerCase());
  return [...new Set(extensions.filter(Boolean))];
}

/** A folder's name may hold blanks. */
export function parseExcludeDirsInput(text: string): string[] {
  const dirs = text.split(/[,;]+/).map((piece) => piece.trim().replace(/^\/+|\/+$/g, ""));
  return [...new Set(dirs.filter(Boolean))];
}

/** The fields of the panel on top of what its owner asks for. */
export function panelFilter(
  extensions: string,
  excludedDirs: string,
  given: SearchFilter = {},
): SearchFilter {
  const includeExtensions = parseExtensionsInput(extensions);
  return {
    ...given,
    includeExtensions: includeExtensions.length > 0 ? includeExtensions : given.includeExtensions,
    excludeDirs: [...(given.excludeDirs ?? []), ...parseExcludeDirsInput(excludedDirs)],
  };
}

export function limitRenderedGroups(
  perFile: readonly FileMatches[],
  limit: number,
): RenderedGroup[] {
  const groups: RenderedGroup[] = [];
  let entryBase = 0;
  for (const fileResult of perFile) {
    if (entryBase >= limit) break;
    groups.push({ fileResult, shown: fileResult.matches.slice(0, limit - entryBase), entryBase });
    entryBase += fileResult.count;
  }
  return groups;
}
