/**
 * The search panel without its looks: what is typed and chosen, the search that runs, and the steps from
 * result to result. The panel's owner reads and writes the files.
 *
 * The way of a search: texts are asked for a few megabytes at a time, and the device host leaves out the files that
 * cannot hold what is searched. A thread finds and replaces, so that a pattern that runs for ever can be ended.
 * Before anything is written, `workspace/store/texts/batches.ts` compares each file with the text that was
 * searched; then the host has all new texts on disk before the first one takes its file's place.
 */
import { reasonOf } from "../../platform/failure.ts";
import { createStore, type ReadableStore } from "../../platform/store.ts";
import type { TextChange } from "../../search/replace-plan.ts";
import { type SearchSnapshot, searchInFilesStreaming } from "../../search/search-files.ts";
import type { SearchFilter, SkippedFile } from "../../search/search-filter.ts";
import { certainPart, compileSearch } from "../../search/search-query.ts";
import type { SearchMatch } from "../../search/search-text.ts";
import type { SearchThread } from "../../search/search-thread.ts";
import type { OperationResult } from "../../workspace/store.ts";
import {
  isReadyToAct,
  isSameQuestion,
  NO_RESULTS,
  type SearchFields,
  type SearchPanelState,
  startState,
} from "./panel-state.ts";
import { readInSteps, type TextSource } from "./read-in-steps.ts";
import { indexAtPlace, indexFromPlace } from "./result-place.ts";
import {
  defaultSelectedPaths,
  type FlatResult,
  flattenResults,
  isWrapStep,
  panelFilter,
  type ScopeParts,
  type SearchScope,
  selectScopeFiles,
  splitScope,
  stepGlobalIndex,
} from "./search-panel-model.ts";

/** Outcome of a replacement, at once or later. */
type Written = OperationResult | Promise<OperationResult>;

export interface SearchPanelOwner extends TextSource {
  visible: boolean;
  workspaceName: string;
  activePath: string | null;
  filter?: SearchFilter;
  onJump: (path: string, match: SearchMatch) => void;
  /** Gives what tells, later on, whether the user still waits where he is now. */
  watchUser: () => () => boolean;
  /** All or none. */
  onApplyChanges: (changes: readonly TextChange[], description: string) => Written;
  /** Takes the file's whole new text; when given, single replacements go here. */
  onReplaceOne?: (path: string, text: string, match: SearchMatch) => Written;
}

export interface SearchStart {
  initialQuery?: string;
  initialScope?: SearchScope;
  initialSelectedPaths?: readonly string[];
}

/** Where patterns run: on a thread of its own. */
export type SearchWorker = Pick<SearchThread, "start" | "run" | "stop" | "close">;

const SEARCH_DEBOUNCE_MS = 150;
/** Results that come in while a search runs are drawn this often, the first ones at once. */
const REDRAW_MS = 100;
export class SearchSession {
  readonly store: ReadableStore<SearchPanelState>;
  readonly thread: SearchWorker;
  owner: SearchPanelOwner;
  readonly set: (fields: Partial<SearchPanelState>) => void;
  private readonly start: SearchStart;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private running: { controller: AbortController; finished: Promise<void> } | null = null;

  constructor(owner: SearchPanelOwner, start: SearchStart, thread: SearchWorker) {
    const { initialQuery = "", initialScope } = start;
    const scope = initialScope ?? (owner.activePath === null ? "workspace" : "aktif");
    const store = createStore(startState(initialQuery, scope, firstSelection(owner, start)));
    this.store = store;
    this.set = (fields) => store.set({ ...store.get(), ...fields });
    this.owner = owner;
    this.start = start;
    this.thread = thread;
    if (owner.visible) this.search();
  }

  get state(): SearchPanelState {
    return this.store.get();
  }

  /** Takes what the owner passes now, and searches again where that changes the results. */
  follow(owner: SearchPanelOwner): void {
    const before = this.owner;
    this.owner = owner;
    const isOtherWorkspace = before.workspaceName !== owner.workspaceName;
    if (isOtherWorkspace) {
      const selectedPaths = firstSelection(owner, this.start);
      this.set({ selectedPaths, results: NO_RESULTS, ...NOTHING_CHOSEN, status: null });
    }
    const isOtherFile = this.state.scope === "aktif" && before.activePath !== owner.activePath;
    if (before.visible !== owner.visible || isOtherWorkspace || isOtherFile) this.search();
    else if (before.files !== owner.files) this.searchSoon();
  }

  close(): void {
    clearTimeout(this.timer);
    this.stopSearch();
    this.thread.close();
  }

  edit(fields: Partial<SearchFields>): void {
    // What was done with the last question says nothing about this one.
    this.set({ fields: { ...this.state.fields, ...fields }, status: null });
    this.searchSoon();
  }

  choose(choice: { scope: SearchScope } | { selectedPaths: readonly string[] }): void {
    this.set({ ...choice, ...NOTHING_CHOSEN });
    this.search();
  }

  cancelSearch(): void {
    this.running?.controller.abort();
  }

  /** For the return key and the buttons beside it. */
  submit(direction: 1 | -1 = 1): Promise<void> {
    return this.whenFound(() => this.step(direction));
  }

  /**
   * Whoever presses a button means the results of what he has typed last, and they may take a moment. `act` begins
   * once they are there, unless he has gone on meanwhile. Of two quick taps one counts.
   */
  async whenFound(act: () => void | Promise<void>): Promise<void> {
    const { fields, settled, searching, busy } = this.state;
    if (busy) return;
    const isStillAsked = this.watchQuestion();
    if (fields !== settled || !(searching || isReadyToAct(this.state))) this.settle();
    if (this.state.searching) await this.running?.finished;
    if (isStillAsked() && isReadyToAct(this.state)) await act();
  }

  /**
   * Gives what tells, later on, whether the user still waits for what he has asked now: he has changed nothing in the
   * panel, chosen no other result, and stayed where he was in the app.
   */
  watchQuestion(): () => boolean {
    const asked = this.state;
    const isWaiting = this.owner.watchUser();
    return () => isWaiting() && isSameQuestion(asked, this.state);
  }

  step(direction: 1 | -1): void {
    if (!isReadyToAct(this.state)) return;
    const results = this.flatResults();
    const total = results.length;
    const { place } = this.state;
    let current = indexAtPlace(results, place);
    if (place && current < 0) {
      // Where the place is gone, the way goes on from its neighbour on the other side.
      const next = indexFromPlace(results, place, this.scope().paths);
      const behind = next < 0 ? total : next;
      current = direction > 0 ? behind - 1 : behind;
    }
    const next = stepGlobalIndex(current, total, direction);
    const end = direction > 0 ? "pertama" : "terakhir";
    const wrapped = isWrapStep(current, next, total, direction);
    this.set({ wrapNote: wrapped ? `Memutar ke hasil ${end}` : null });
    const result = results[next];
    if (result) this.show(result);
  }

  readonly show = ({ path, match }: Pick<FlatResult, "path" | "match">): void => {
    this.set({ place: { path, start: match.start } });
    this.owner.onJump(path, match);
  };

  /** When typing or a change of texts has come to rest. */
  searchSoon(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      if (this.state.busy) this.searchSoon();
      // The texts have changed, not the question: whole results stay in view until the new ones are whole.
      else if (this.state.fields === this.state.settled) this.search(isReadyToAct(this.state));
      else this.settle();
    }, SEARCH_DEBOUNCE_MS);
  }

  stopSearch(): void {
    this.running?.controller.abort();
    this.running = null;
  }

  flatResults(): FlatResult[] {
    return flattenResults(this.state.results.perFile);
  }

  /** The paths stand in the order of the results. */
  scope(): ScopeParts {
    const { scope, selectedPaths } = this.state;
    const { files, activePath } = this.owner;
    return splitScope(selectScopeFiles(scope, files, activePath, selectedPaths), this.filter());
  }

  filter(): SearchFilter {
    const { extensions, excludedDirs } = this.state.settled;
    return panelFilter(extensions, excludedDirs, this.owner.filter);
  }

  private settle(): void {
    clearTimeout(this.timer);
    this.set({ settled: this.state.fields, ...NOTHING_CHOSEN });
    this.search();
  }

  private search(quiet = false): void {
    // A replacement under way is not cut short; it searches again when it is done.
    if (this.state.busy) {
      this.searchSoon();
      return;
    }
    this.stopSearch();
    const { settled } = this.state;
    const compiled = settled.query === "" ? null : compileSearch(settled);
    if (!this.owner.visible) this.thread.close();
    if (!this.owner.visible || !compiled?.ok) {
      const error = compiled?.ok === false ? compiled.error : null;
      this.set({ results: NO_RESULTS, progress: null, searching: false, error });
      return;
    }
    const controller = new AbortController();
    const finished = this.collect(controller, quiet).catch((error: unknown) => {
      if (this.running?.controller !== controller) return;
      this.set({ results: NO_RESULTS, progress: null, searching: false, error: reasonOf(error) });
    });
    this.running = { controller, finished };
  }

  private async collect(controller: AbortController, quiet: boolean): Promise<void> {
    const { signal } = controller;
    const { paths, setAside } = this.scope();
    const total = paths.length;
    if (!quiet) {
      const progress = { scanned: 0, total, truncated: false, cancelled: false };
      this.set({ searching: true, progress, error: null });
    }
    this.thread.start();
    signal.addEventListener("abort", () => this.thread.stop());
    let scanned = 0;
    const snapshots = searchInFilesStreaming(
      readInSteps(this.owner, paths, {
        signal,
        holding: certainPart(this.state.settled),
        onStep: (files) => {
          scanned += files;
        },
      }),
      this.state.settled,
      this.filter(),
      {
        signal,
        search: (...parameters) => this.thread.run("searchInFiles", ...parameters),
        // Reading and searching happen elsewhere, so the page is free in between.
        yieldControl: async () => {},
      },
    );
    let drawn = { at: performance.now(), found: 0 };
    for await (const snapshot of snapshots) {
      if (this.running?.controller !== controller) return;
      const isFirstFind = drawn.found === 0 && snapshot.totalCount > 0;
      const isDue = !quiet && (isFirstFind || performance.now() - drawn.at >= REDRAW_MS);
      if (!isDue && !snapshot.done) continue;
      drawn = { at: performance.now(), found: snapshot.totalCount };
      this.draw(snapshot, { scanned, total }, setAside);
    }
  }

  private draw(
    { perFile, totalCount, skipped, ...end }: SearchSnapshot,
    files: { scanned: number; total: number },
    setAside: readonly SkippedFile[],
  ): void {
    const { truncated, cancelled, done } = end;
    this.set({
      results: { perFile, totalCount, skipped: [...setAside, ...skipped] },
      progress: { ...files, truncated, cancelled },
      searching: !done,
      error: null,
    });
  }
}

/** What belongs to one question and one set of files. */
const NOTHING_CHOSEN = { place: null, wrapNote: null, plan: null, planError: null };

function firstSelection(
  { activePath }: SearchPanelOwner,
  { initialSelectedPaths }: SearchStart,
): readonly string[] {
  return initialSelectedPaths ?? defaultSelectedPaths(activePath);
}
