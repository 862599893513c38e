/**
 * The search panel without its looks: what is typed and chosen, the search that runs, and the steps from
 * result to result. The panel's owner reads and writes the files.
 */
import { reasonOf } from "../../platform/failure.ts";
import { createStore, type ReadableStore } from "../../platform/store.ts";
import type { TextChange } from "../../search/replace-plan.ts";
import { type SearchSnapshot, searchInFilesStreaming } from "../../search/search-files.ts";
import type { FileRecord, SearchFilter, SkippedFile } from "../../search/search-filter.ts";
import { certainPart, compileSearch } from "../../search/search-query.ts";
import type { SearchMatch } from "../../search/search-text.ts";
import type { SearchThread } from "../../search/search-thread.ts";
import type { OperationResult } from "../../workspace/store.ts";
import {
  isReadyToAct,
  NO_RESULTS,
  type SearchFields,
  type SearchPanelState,
  startState,
} from "./panel-state.ts";
import { indexAtPlace, indexFromPlace } from "./result-place.ts";
import {
  defaultSelectedPaths,
  type FlatResult,
  flattenResults,
  isWrapStep,
  type PanelFile,
  panelFilter,
  type ScopeParts,
  type SearchScope,
  selectScopeFiles,
  splitScope,
  stepGlobalIndex,
} from "./search-panel-model.ts";

export interface PanelText {
  path: string;
  content: string;
}

/** Outcome of a replacement, at once or later. */
type Written = OperationResult | Promise<OperationResult>;

export interface SearchPanelOwner {
  visible: boolean;
  workspaceName: string;
  activePath: string | null;
  files: readonly PanelFile[];
  filter?: SearchFilter;
  /** The current texts of those files that can be read. Those without `holding` may be left out. */
  getFiles: (
    paths: readonly string[],
    holding?: string,
  ) => readonly PanelText[] | Promise<readonly PanelText[]>;
  onJump: (path: string, match: SearchMatch) => void;
  /** All or none. */
  onApplyChanges: (changes: readonly TextChange[], description: string) => Written;
  /** Takes the file's whole new text; when given, single replacements go here. */
  onReplaceOne?: (path: string, text: string, match: SearchMatch) => Written;
}

interface ReadOptions {
  signal?: AbortSignal;
  /** See `getFiles`. */
  holding?: string;
  /** Hears of the files that have been asked for, also of those that are left out. */
  onStep?: (files: number) => void;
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
/**
 * Files that are read and searched together. Each step costs a moment, whatever it holds, so that each
 * takes twice as many as the one before: few for the first results, soon as many as fit into memory.
 */
const FIRST_STEP_FILES = 50;
const STEP_BYTES = 4 * 1024 * 1024;
/** Requests that are on their way while a step is searched. */
const READ_AHEAD = 3;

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
    if (before.workspaceName !== owner.workspaceName) {
      this.set({
        selectedPaths: firstSelection(owner, this.start),
        ...NOTHING_CHOSEN,
        status: null,
      });
    }
    const isOtherFile = this.state.scope === "aktif" && before.activePath !== owner.activePath;
    if (before.visible !== owner.visible || isOtherFile) this.search();
    else if (before.files !== owner.files) this.searchSoon();
  }

  close(): void {
    clearTimeout(this.timer);
    this.stopSearch();
    this.thread.close();
  }

  edit(fields: Partial<SearchFields>): void {
    this.set({ fields: { ...this.state.fields, ...fields } });
    this.searchSoon();
  }

  choose(choice: { scope: SearchScope } | { selectedPaths: readonly string[] }): void {
    this.set({ ...choice, ...NOTHING_CHOSEN });
    this.search();
  }

  cancelSearch(): void {
    this.running?.controller.abort();
  }

  /** The return key: what was typed last counts, also when its search has not begun. */
  async submit(): Promise<void> {
    if (this.state.fields !== this.state.settled) this.settle();
    if (this.state.searching) await this.running?.finished;
    this.step(1);
  }

  step(direction: 1 | -1): void {
    if (!isReadyToAct(this.state)) return;
    const results = this.flatResults();
    const total = results.length;
    const { place } = this.state;
    let current = indexAtPlace(results, place);
    if (place && current < 0 && direction > 0) {
      // Where the place is gone, the way goes on from the last result before it.
      const next = indexFromPlace(results, place, this.scope().paths);
      current = (next < 0 ? total : next) - 1;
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
      else if (this.state.fields === this.state.settled) this.refresh();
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

  /** The current texts, a step at a time and the next ones on their way. */
  async *read(
    paths: readonly string[],
    { signal, holding, onStep }: ReadOptions = {},
  ): AsyncGenerator<FileRecord[]> {
    const steps = inSteps(paths, this.owner.files);
    const requests: Promise<readonly PanelText[]>[] = [];
    for (const [i, step] of steps.entries()) {
      while (requests.length < READ_AHEAD && i + requests.length < steps.length) {
        const request = this.readSome(steps[i + requests.length] ?? [], holding);
        // Nobody waits for it any more when the search ends before.
        request.catch(() => {});
        requests.push(request);
      }
      const texts = (await requests.shift()) ?? [];
      if (signal?.aborted) return;
      onStep?.(step.length);
      yield texts.map(({ path, content }) => ({ path, text: content }));
    }
  }

  /** What the owner throws at once becomes a rejection, too. */
  private async readSome(
    paths: readonly string[],
    holding: string | undefined,
  ): Promise<readonly PanelText[]> {
    return this.owner.getFiles(paths, holding);
  }

  /**
   * The texts have changed, not the question: whole results stay in view until the new ones are whole,
   * and a pattern that failed is not tried again with every letter.
   */
  private refresh(): void {
    if (this.state.error === null) this.search(isReadyToAct(this.state));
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
      this.read(paths, {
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

function inSteps(paths: readonly string[], files: readonly PanelFile[]): string[][] {
  const sizes = new Map(files.map(({ path, size }) => [path, size ?? 0]));
  const batches: string[][] = [];
  let bytes = 0;
  for (const path of paths) {
    const size = sizes.get(path) ?? 0;
    const last = batches.at(-1);
    const most = FIRST_STEP_FILES * 2 ** (batches.length - 1);
    if (last && last.length < most && bytes + size <= STEP_BYTES) {
      last.push(path);
      bytes += size;
    } else {
      batches.push([path]);
      bytes = size;
    }
  }
  return batches;
}
