/**
 * What the terminal's tab knows: its tabs, the page that draws the active one, search and modifiers.
 * The screen draws the published state; only the terminal pane and its sessions change it.
 */
import { createStore, type Store } from "../../platform/store.ts";
import { TerminalReplayBuffer } from "../../platform/terminal-history/replay-buffer.ts";
import type { TerminalSize } from "../../workspace/disk/native-bridge.ts";
import { anyTerminalTabRunning, type TerminalTabStatus } from "./tab-rules.ts";
import { NO_MODIFIERS, type TerminalModifiers } from "./terminal-keys.ts";
import type { TerminalAppMessage } from "./web-messages.ts";

export interface TerminalTab {
  /** Never given twice. */
  id: number;
  title: string;
  status: TerminalTabStatus;
  /** What the message line says while the tab is active. */
  message: string | null;
  /** Something was printed, or the session ended, while another tab was active. */
  unseen: boolean;
  hasHistory: boolean;
}

/** What a tab has beside its published part. */
export interface TerminalTabRuntime {
  /** Its running session in the native module. */
  sessionId: string | null;
  /** The session that printed the newest text of the tab. */
  lastSession: string | null;
  subscription: { remove: () => void } | null;
  replay: TerminalReplayBuffer;
  promptTimer: ReturnType<typeof setTimeout> | undefined;
  stopPromise: Promise<boolean> | null;
  outputSeen: boolean;
  /** The size that the session was last given. */
  size: TerminalSize | null;
}

export interface TerminalSearch {
  open: boolean;
  query: string;
  result: { index: number; total: number; capped: boolean } | null;
}

export interface TerminalPaneState {
  tabs: readonly TerminalTab[];
  activeId: number;
  /** Whether this device has terminals; null until it was asked. */
  available: boolean | null;
  pageReady: boolean;
  /** Each number stands for one load of the page. */
  pageGeneration: number;
  pageSize: TerminalSize;
  modifiers: Readonly<TerminalModifiers>;
  search: Readonly<TerminalSearch>;
  /** How far the view is scrolled back from the newest output. */
  linesFromBottom: number;
}

export class PaneStore {
  readonly runtimes = new Map<number, TerminalTabRuntime>();
  /** Sends a text to the page; null while there is none. */
  sendToPage: ((text: string) => void) | null = null;
  /** Gives the focus to the terminal's buttons; null while there are none. */
  focusToolbar: (() => void) | null = null;
  /** Steps that end later than the pane must not touch it. */
  isMounted = true;
  /** What the screen draws; changed by `update` alone. */
  readonly published: Store<TerminalPaneState>;
  private readonly reportRunning: (running: boolean) => void;
  private seq = 0;
  private nextId = 1;

  constructor(reportRunning: (running: boolean) => void) {
    this.reportRunning = reportRunning;
    const first = this.createTab("Sesi 1");
    this.published = createStore<TerminalPaneState>({
      tabs: [first],
      activeId: first.id,
      available: null,
      pageReady: false,
      pageGeneration: 0,
      pageSize: { rows: 24, cols: 80 },
      modifiers: NO_MODIFIERS,
      search: { open: false, query: "", result: null },
      linesFromBottom: 0,
    });
  }

  get state(): TerminalPaneState {
    return this.published.get();
  }

  update(changes: Partial<TerminalPaneState>): void {
    if (!differs(this.state, changes)) return;
    if (changes.tabs) this.reportRunning(anyTerminalTabRunning(changes.tabs.map((t) => t.status)));
    this.published.set({ ...this.state, ...changes });
  }

  /** The tab and its runtime; the list gets it with `update`. */
  createTab(title: string, lastSession: string | null = null): TerminalTab {
    const id = this.nextId++;
    this.runtimes.set(id, newTabRuntime(lastSession));
    return { id, title, status: "idle", message: null, unseen: false, hasHistory: false };
  }

  tab(id: number): TerminalTab | undefined {
    return this.state.tabs.find((tab) => tab.id === id);
  }

  get activeTab(): TerminalTab | undefined {
    return this.tab(this.state.activeId) ?? this.state.tabs[0];
  }

  isActive(id: number): boolean {
    return id === this.state.activeId;
  }

  /** The list of tabs stays the same when nothing changes: output comes often. */
  patchTab(id: number, changes: Partial<Omit<TerminalTab, "id">>): void {
    const tab = this.tab(id);
    if (!tab || !differs(tab, changes)) return;
    const patched = { ...tab, ...changes };
    this.update({ tabs: this.state.tabs.map((other) => (other === tab ? patched : other)) });
  }

  /** The page drops repeated numbers, so the count goes on when it is loaded again. */
  postPageMessage(message: TerminalAppMessage): void {
    this.seq++;
    this.sendToPage?.(JSON.stringify({ ...message, seq: this.seq }));
  }

  releaseModifiers(): void {
    this.update({ modifiers: NO_MODIFIERS });
  }

  clearSearchResult(): void {
    const { search } = this.state;
    if (search.result) this.update({ search: { ...search, result: null } });
  }

  /** The page begins with a new text: nothing found in it yet, nothing scrolled. */
  forgetView(): void {
    this.clearSearchResult();
    this.update({ linesFromBottom: 0 });
  }
}

function newTabRuntime(lastSession: string | null): TerminalTabRuntime {
  return {
    sessionId: null,
    lastSession,
    subscription: null,
    replay: new TerminalReplayBuffer(),
    promptTimer: undefined,
    stopPromise: null,
    outputSeen: false,
    size: null,
  };
}

function differs<Whole extends object>(whole: Whole, changes: Partial<Whole>): boolean {
  return Object.entries(changes).some(([name, value]) => Reflect.get(whole, name) !== value);
}
