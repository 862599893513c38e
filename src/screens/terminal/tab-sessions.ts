/**
 * The shell sessions of the terminal's tabs, at most one each. They go on while another tab or screen
 * is shown.
 *
 * Invariant: a tab has a `sessionId` exactly while its session is attached. Whatever ends later than it
 * began compares that id first.
 */
import { bytesToBase64 } from "../../platform/base64.ts";
import type * as bridge from "../../workspace/disk/native-bridge.ts";
import {
  describeTerminalError,
  isOutOfReach,
  isSessionOver,
  type TerminalSize,
} from "../../workspace/disk/native-bridge.ts";
import type { PaneStore, TerminalTabRuntime } from "./pane-state.ts";
import {
  anyTerminalTabRunning,
  terminalEndSequence,
  terminalStatusCountsAsRunning,
} from "./tab-rules.ts";
import { describeTerminalExit, shouldAcceptTerminalInput } from "./terminal-keys.ts";

export type NativeTerminal = Pick<
  typeof bridge,
  | "startTerminal"
  | "stopTerminal"
  | "resizeTerminal"
  | "writeTerminal"
  | "subscribeTerminal"
  | "recallTerminal"
  | "terminalReachable"
>;

/** A shell that has printed nothing by then is asked for its prompt. */
const PROMPT_NUDGE_MS = 500;
const RESIZE_DELAY_MS = 150;
/** No page has it, so the page's first size reaches a session that ran before. */
const UNKNOWN_SIZE: TerminalSize = { rows: 0, cols: 0 };
/** A stop waits in such steps for a start or another stop to settle. */
const SETTLE_STEP_MS = 100;
const SETTLE_STEPS = 50;

export class TabSessions {
  /** From the first start on, a new tab starts its session by itself. */
  startedOnce = false;
  private readonly store: PaneStore;
  private readonly native: NativeTerminal;
  /** The project's folder. */
  private readonly folder: () => string | null;
  private resizeTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(store: PaneStore, native: NativeTerminal, folder: () => string | null) {
    this.store = store;
    this.native = native;
    this.folder = folder;
  }

  async startSession(id: number): Promise<void> {
    const { store } = this;
    const runtime = store.runtimes.get(id);
    const tab = store.tab(id);
    if (!store.state.available || !runtime || !tab || runtime.sessionId !== null) return;
    if (terminalStatusCountsAsRunning(tab.status)) return;
    this.startedOnce = true;
    if (store.isActive(id)) {
      store.postPageMessage({ type: "stdin", enabled: false });
      store.releaseModifiers();
      store.forgetView();
    }
    store.patchTab(id, { status: "starting", message: null, unseen: false });
    const size = store.state.pageSize;
    try {
      const sessionId = await this.native.startTerminal(size, this.folder());
      if (this.isCurrent(id)) this.attach(id, runtime, sessionId, size);
      else await this.native.stopTerminal(sessionId).catch(() => {});
    } catch (error) {
      console.warn("Terminal: gagal memulai sesi", error);
      if (!this.isCurrent(id)) return;
      store.patchTab(id, { status: "error", message: describeTerminalError(error) });
      if (store.isActive(id)) store.postPageMessage({ type: "stdin", enabled: false });
    }
  }

  /**
   * Takes up a tab whose session the last load of the page has started: with all that it has printed
   * since, running or ended. `end` is how it ended as far as that page knew.
   */
  async resumeSession(id: number, sessionId: string, end: string | null): Promise<void> {
    const { store } = this;
    const runtime = store.runtimes.get(id);
    if (!runtime) return;
    this.startedOnce = true;
    store.patchTab(id, { status: "starting" });
    const past = await this.recall(id, sessionId);
    if (!this.isCurrent(id)) return;
    if (past) runtime.replay.append(past.output);
    if (past?.exitCode === null) {
      this.attach(id, runtime, sessionId, UNKNOWN_SIZE);
      runtime.outputSeen = true;
    } else {
      runtime.sessionId = sessionId;
      const message = end ?? describeTerminalExit(past?.exitCode ?? -1);
      this.finishSession(id, sessionId, message, "sesi berakhir");
    }
    store.patchTab(id, { hasHistory: !runtime.replay.isEmpty, unseen: false });
  }

  /** Null when nobody knows it any more. One that only can't be reached may go on, and counts as running until then. */
  private async recall(
    id: number,
    sessionId: string,
  ): Promise<Awaited<ReturnType<NativeTerminal["recallTerminal"]>> | null> {
    while (this.isCurrent(id)) {
      try {
        const past = await this.native.recallTerminal(sessionId);
        this.store.patchTab(id, { message: null });
        return past;
      } catch (error) {
        if (!isOutOfReach(error)) return null;
        this.store.patchTab(id, { message: describeTerminalError(error) });
        await this.native.terminalReachable();
      }
    }
    return null;
  }

  /** Everyone who asks for the stop of one tab gets the same answer: whether its session is over. */
  requestStop(id: number): Promise<boolean> {
    const runtime = this.store.runtimes.get(id);
    if (!runtime) return Promise.resolve(true);
    runtime.stopPromise ??= this.stopSession(id).finally(() => {
      runtime.stopPromise = null;
    });
    return runtime.stopPromise;
  }

  /** Resolves with true when no session is left. */
  async stopAllTerminalSessions(): Promise<boolean> {
    const running = this.store.state.tabs.filter((tab) =>
      terminalStatusCountsAsRunning(tab.status),
    );
    const stopped = await Promise.all(running.map((tab) => this.requestStop(tab.id)));
    const statuses = this.store.state.tabs.map((tab) => tab.status);
    return stopped.every(Boolean) && !anyTerminalTabRunning(statuses);
  }

  writeToSession(text: string, id = this.store.state.activeId): void {
    const runtime = this.store.runtimes.get(id);
    const status = this.store.tab(id)?.status;
    const sessionId = runtime?.sessionId ?? null;
    if (!runtime || !status || text === "" || sessionId === null) return;
    if (!shouldAcceptTerminalInput(status)) return;
    this.native.writeTerminal(sessionId, text).catch((error: unknown) => {
      console.warn("Terminal: gagal mengirim input", error);
      if (!this.store.isMounted || runtime.sessionId !== sessionId) return;
      const message = `Gagal mengirim input: ${describeTerminalError(error)}`;
      this.store.patchTab(id, { message });
    });
  }

  /** The page changes its size in steps, as when the keyboard slides in. */
  scheduleSessionResize(): void {
    clearTimeout(this.resizeTimer);
    this.resizeTimer = setTimeout(
      () => this.fitSession(this.store.state.activeId),
      RESIZE_DELAY_MS,
    );
  }

  /** Gives the tab's session the size of the page when it has another one. */
  fitSession(id: number): void {
    const runtime = this.store.runtimes.get(id);
    const size = this.store.state.pageSize;
    if (!runtime?.sessionId || !runtime.size || isSameSize(runtime.size, size)) return;
    runtime.size = size;
    this.native.resizeTerminal(runtime.sessionId, size).catch(() => {});
  }

  /** For a tab that goes away; its session was stopped before. */
  detach(id: number): void {
    const runtime = this.store.runtimes.get(id);
    clearTimeout(runtime?.promptTimer);
    runtime?.subscription?.remove();
    this.store.runtimes.delete(id);
  }

  /** Ends every session without waiting. */
  dispose(): void {
    clearTimeout(this.resizeTimer);
    for (const [id, { sessionId }] of [...this.store.runtimes]) {
      this.detach(id);
      if (sessionId !== null) this.native.stopTerminal(sessionId).catch(() => {});
    }
  }

  private isCurrent(id: number): boolean {
    return this.store.isMounted && this.store.runtimes.has(id);
  }

  private attach(
    id: number,
    runtime: TerminalTabRuntime,
    sessionId: string,
    size: TerminalSize,
  ): void {
    const { store } = this;
    runtime.sessionId = sessionId;
    runtime.lastSession = sessionId;
    runtime.size = size;
    runtime.outputSeen = false;
    runtime.subscription = this.native.subscribeTerminal(sessionId, {
      onOutput: (bytes) => this.takeOutput(id, runtime, bytes),
      onExit: (code) =>
        this.finishSession(id, sessionId, describeTerminalExit(code), "sesi berakhir"),
    });
    store.patchTab(id, { status: "running" });
    if (store.isActive(id)) this.openInput();
    // The page may have changed its size while the shell started.
    if (store.state.pageReady) this.fitSession(id);
    runtime.promptTimer = setTimeout(() => {
      if (runtime.sessionId === sessionId && !runtime.outputSeen) this.writeToSession("\r", id);
    }, PROMPT_NUDGE_MS);
  }

  private openInput(): void {
    this.store.postPageMessage({ type: "stdin", enabled: true });
    this.store.postPageMessage({ type: "focus" });
  }

  private takeOutput(id: number, runtime: TerminalTabRuntime, bytes: Uint8Array): void {
    const { store } = this;
    runtime.outputSeen = true;
    runtime.replay.append(bytes);
    if (!store.isActive(id)) {
      store.patchTab(id, { hasHistory: true, unseen: true });
      return;
    }
    store.patchTab(id, { hasHistory: true });
    store.clearSearchResult();
    store.postPageMessage({ type: "output", data: bytesToBase64(bytes) });
  }

  private async stopSession(id: number): Promise<boolean> {
    const { store } = this;
    const runtime = store.runtimes.get(id);
    if (!runtime) return true;
    const isSettling = () => ["starting", "stopping"].includes(store.tab(id)?.status ?? "");
    for (let step = 0; step < SETTLE_STEPS && isSettling(); step++) {
      await new Promise((resolve) => setTimeout(resolve, SETTLE_STEP_MS));
    }
    const tab = store.tab(id);
    if (!tab) return true;
    const { sessionId } = runtime;
    if (sessionId === null) return !terminalStatusCountsAsRunning(tab.status);
    if (store.isActive(id)) store.postPageMessage({ type: "stdin", enabled: false });
    store.patchTab(id, { status: "stopping", message: null });
    try {
      await this.native.stopTerminal(sessionId);
    } catch (error) {
      if (runtime.sessionId !== sessionId) return true;
      if (!isSessionOver(error)) {
        this.keepRunning(id, error);
        return false;
      }
    }
    this.finishSession(id, sessionId, "Sesi dihentikan.", "sesi dihentikan");
    return true;
  }

  private keepRunning(id: number, error: unknown): void {
    console.warn("Terminal: gagal menghentikan sesi", error);
    if (!this.store.isMounted) return;
    const reason = describeTerminalError(error);
    this.store.patchTab(id, {
      status: "running",
      message: `Gagal menghentikan sesi: ${reason} Sesi dianggap masih berjalan.`,
    });
    if (this.store.isActive(id)) this.openInput();
  }

  /** The exit event and a stop both tell the end; the first of them counts. */
  private finishSession(id: number, sessionId: string, message: string, label: string): void {
    const { store } = this;
    const runtime = store.runtimes.get(id);
    if (runtime?.sessionId !== sessionId) return;
    const bytes = new TextEncoder().encode(terminalEndSequence(label, runtime.replay.snapshot()));
    runtime.replay.append(bytes);
    clearTimeout(runtime.promptTimer);
    runtime.subscription?.remove();
    runtime.subscription = null;
    runtime.sessionId = null;
    runtime.size = null;
    store.patchTab(id, { status: "exited", message, hasHistory: true });
    if (!store.isActive(id)) {
      store.patchTab(id, { unseen: true });
      return;
    }
    store.postPageMessage({ type: "output", data: bytesToBase64(bytes) });
    store.postPageMessage({ type: "stdin", enabled: false });
    store.releaseModifiers();
  }
}

function isSameSize(a: TerminalSize, b: TerminalSize): boolean {
  return a.rows === b.rows && a.cols === b.cols;
}
