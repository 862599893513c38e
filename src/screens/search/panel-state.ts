/** What the search panel knows between two events. */
import type { ReplacePlan } from "../../search/replace-plan.ts";
import type { FileMatches, SearchResult } from "../../search/search-files.ts";
import type { ResultPlace } from "./result-place.ts";
import type { SearchScope } from "./search-panel-model.ts";

/** Everything that asks for another search when it changes. */
export interface SearchFields {
  readonly query: string;
  readonly caseSensitive: boolean;
  readonly wholeWord: boolean;
  readonly regex: boolean;
  /** As typed: "indo, ts". */
  readonly extensions: string;
  /** As typed: "build, generated". */
  readonly excludedDirs: string;
}

export interface PanelStatus {
  readonly kind: "info" | "error" | "success";
  readonly text: string;
}

export interface SearchProgress {
  readonly scanned: number;
  readonly total: number;
  readonly truncated: boolean;
  readonly cancelled: boolean;
}

export interface SearchPanelState {
  readonly fields: SearchFields;
  /** The fields as they stood when the user last paused; what is searched. */
  readonly settled: SearchFields;
  readonly replacement: string;
  readonly preserveCase: boolean;
  readonly scope: SearchScope;
  readonly selectedPaths: readonly string[];
  readonly results: SearchResult;
  /** Why there is nothing to search, or what went wrong. */
  readonly error: string | null;
  readonly searching: boolean;
  readonly progress: SearchProgress | null;
  readonly place: ResultPlace | null;
  readonly wrapNote: string | null;
  readonly status: PanelStatus | null;
  /** While there is one, its preview is shown. */
  readonly plan: ReplacePlan | null;
  readonly planError: string | null;
  /** A replacement is being prepared or written. */
  readonly busy: boolean;
}

export const NO_RESULTS: SearchResult = { perFile: [], totalCount: 0, skipped: [] };

const EMPTY_FIELDS: SearchFields = {
  query: "",
  caseSensitive: false,
  wholeWord: false,
  regex: false,
  extensions: "",
  excludedDirs: "",
};

export function startState(
  query: string,
  scope: SearchScope,
  selectedPaths: readonly string[],
): SearchPanelState {
  const fields = { ...EMPTY_FIELDS, query };
  return {
    fields,
    settled: fields,
    replacement: "",
    preserveCase: false,
    scope,
    selectedPaths,
    results: NO_RESULTS,
    error: null,
    searching: false,
    progress: null,
    place: null,
    wrapNote: null,
    status: null,
    plan: null,
    planError: null,
    busy: false,
  };
}

/** Stepping and replacing need all results, and the ones that belong to what is typed. */
export function isReadyToAct({ results, busy, searching, progress }: SearchPanelState): boolean {
  const isWhole = progress !== null && !progress.cancelled && !progress.truncated;
  return results.totalCount > 0 && !busy && !searching && isWhole;
}

/** The user has gone on to nothing else between the two. A new search by itself only lets go of the chosen result. */
export function isSameQuestion(before: SearchPanelState, now: SearchPanelState): boolean {
  return (
    now.fields === before.fields &&
    now.replacement === before.replacement &&
    now.preserveCase === before.preserveCase &&
    now.scope === before.scope &&
    now.selectedPaths === before.selectedPaths &&
    (now.place === null || now.place === before.place)
  );
}

/** The results with one file's looked up again. */
export function withFileResults(
  { perFile, skipped }: SearchResult,
  path: string,
  fresh: readonly FileMatches[],
): SearchResult {
  const files = perFile.flatMap((file) => (file.path === path ? fresh : [file]));
  return {
    perFile: files,
    totalCount: files.reduce((sum, { count }) => sum + count, 0),
    skipped,
  };
}
