/**
 * The working part of the terminal's tab: what its buttons do, and the conversation with the page that
 * draws the active tab.
 *
 * The way of a key: from the terminal's page in its frame to the app, over the channel to the device host, and into
 * a pseudo-terminal; output takes the same way back. The host keeps the newest output of each session: phones
 * discard the page of a tab while its user looks elsewhere, and the next load finds its shells as they went on.
 */

import { base64ToBytes, bytesToBase64, textToBase64 } from "../../platform/base64.ts";
import { formatCount } from "../../platform/numbers.ts";
import { terminalReplayChunks } from "../../platform/terminal-history/replay-buffer.ts";
import type { ConfirmOptions } from "../../ui/dialog/queue.ts";
import type { KeptTabs } from "./kept-tabs.ts";
import { PaneStore, type TerminalTab } from "./pane-state.ts";
import { MAX_TERMINAL_SEARCH_QUERY } from "./scrollback-search.ts";
import {
  activeTabAfterClose,
  canAddTerminalTab,
  MAX_TERMINAL_TABS,
  nextTerminalTabTitle,
  terminalStatusCountsAsRunning,
  terminalTabNeedsCloseConfirm,
} from "./tab-rules.ts";
import { type NativeTerminal, TabSessions } from "./tab-sessions.ts";
import {
  applyStickyModifiers,
  isViewportScrollKey,
  type TerminalKey,
  type TerminalModifiers,
  terminalControlSequence,
} from "./terminal-keys.ts";
import {
  MAX_PASTE_CHARS,
  MAX_SELECTION_CHARS,
  parseTerminalWebMessage,
  type TerminalLook,
  type TerminalWebMessage,
  utf8Decode,
} from "./web-messages.ts";

/** What the pane uses of the rest of the app. */
export interface PaneServices {
  /**
   * The sessions work with the same object; the pane itself asks it just one thing, whether there
   * can be a terminal, and puts the answer into the store.
   */
  native: NativeTerminal & { isTerminalAvailable: () => boolean };
  clipboard: { readText: () => Promise<string>; writeText: (text: string) => Promise<void> };
  confirm: (options: ConfirmOptions) => Promise<boolean>;
  workspaceDiskPath: () => string | null;
  /** What is known about the tabs when the page is loaded again. */
  keepTabs: (tabs: KeptTabs | null) => void;
  /** While a session runs, the workspace isn't replaced. */
  setTerminalSessionRunning: (running: boolean) => void;
}

/**
 * The reports a terminal sends when it gains and loses the focus, for programs that asked for
 * them. They are compared with the whole text of an input message, so a report with anything
 * before or after it counts as typing.
 */
const FOCUS_REPORTS = ["\x1b[I", "\x1b[O"];

/**
 * Joins three parties: the buttons of the tab, the page that draws it, and the sessions behind it.
 * The state lies in the store. The page is only told what to show and can be filled again from the
 * replay buffers, so losing it costs no session.
 */
export class TerminalPane {
  readonly store: PaneStore;
  readonly sessions: TabSessions;
  private readonly services: PaneServices;
  /**
   * Kept here because a page that isn't ready can't take it yet; the answer to "ready" sends the
   * newest one.
   */
  private look: TerminalLook;

  constructor(services: PaneServices, look: TerminalLook) {
    this.services = services;
    this.look = look;
    this.store = new PaneStore(services.setTerminalSessionRunning);
    this.sessions = new TabSessions(this.store, services.native, services.workspaceDiskPath);
    // The state at the last change of the tabs. The subscriber below compares by identity, so an
    // update that leaves the tab list and the active id alone, such as one of the search, doesn't
    // reach keepTabs.
    let shown = this.store.state;
    this.store.published.subscribe(() => {
      const { tabs, activeId } = this.store.state;
      if (tabs === shown.tabs && activeId === shown.activeId) return;
      shown = this.store.state;
      if (this.store.isMounted) services.keepTabs(this.describeTabs());
    });
  }

  dispose(): void {
    // Comes first, so that changes made while the sessions are let go no longer pass the
    // subscriber's check. Otherwise a late description of the tabs could follow the null below and
    // bring them back at the next load.
    this.store.isMounted = false;
    this.sessions.dispose();
    this.services.keepTabs(null);
    this.services.setTerminalSessionRunning(false);
  }

  checkAvailability(): void {
    this.store.update({ available: this.services.native.isTerminalAvailable() });
  }

  // Tabs

  /** Brings back the tabs of the last load of the page; to be called once, on a new pane. */
  async restoreTabs({ tabs: kept, active }: KeptTabs): Promise<void> {
    const { store, sessions } = this;
    // A new pane already has tabs of its own. They are detached before the kept ones take their
    // place in the state.
    for (const { id } of store.state.tabs) sessions.detach(id);
    const tabs = kept.map(({ title, session }) => store.createTab(title, session));
    // The kept position can be -1 or past the end; then the first tab becomes the active one.
    store.update({ tabs, activeId: (tabs[active] ?? tabs[0])?.id });
    // The tabs are in the state by now, and their sessions resume side by side. Kept entries and
    // new tabs have the same order, so the index leads from one to the other. A tab kept without a
    // session stays as it was created.
    await Promise.all(
      kept.map(async ({ session, end }, index) => {
        const id = tabs[index]?.id;
        if (id !== undefined && session !== null) await sessions.resumeSession(id, session, end);
      }),
    );
    // The page may have become ready during the wait and have drawn the tab as it was then, so it
    // is drawn again. A page that isn't ready yet gets the tab in answer to its "ready".
    if (store.state.pageReady) this.showTabInPage(store.state.activeId);
  }

  /**
   * The counterpart of restoreTabs. The active tab is kept as a position, since the entries carry
   * no ids: with tabs 4, 7 and 9 and 7 active, it is 1. A message is kept only for an exited tab,
   * where it tells how the session ended.
   */
  private describeTabs(): KeptTabs {
    const { tabs, activeId } = this.store.state;
    return {
      tabs: tabs.map(({ id, title, status, message }) => ({
        title,
        session: this.store.runtimes.get(id)?.lastSession ?? null,
        end: status === "exited" ? message : null,
      })),
      active: tabs.findIndex(({ id }) => id === activeId),
    };
  }

  activateTab(id: number): void {
    const { store } = this;
    // Whether a tab still exists is read from its runtime. The unseen mark goes even when the tab
    // is already active; the page is drawn anew only on a real change.
    if (!store.runtimes.has(id)) return;
    store.patchTab(id, { unseen: false });
    if (store.isActive(id)) return;
    store.update({ activeId: id });
    store.releaseModifiers();
    store.forgetView();
    this.showTabInPage(id);
  }

  addTerminalTab(): void {
    const { store, sessions } = this;
    const { tabs, activeId } = store.state;
    if (!canAddTerminalTab(tabs.length)) {
      const message = `Maksimal ${MAX_TERMINAL_TABS} tab terminal. Tutup salah satu tab untuk menambah sesi.`;
      store.patchTab(activeId, { message });
      return;
    }
    const tab = store.createTab(nextTerminalTabTitle(tabs.map(({ title }) => title)));
    // The tab must be in the list before activateTab patches it and makes it the active one.
    store.update({ tabs: [...tabs, tab] });
    this.activateTab(tab.id);
    // Until a first session was started, a new tab only waits. Afterwards each new tab starts its
    // own shell at once.
    if (sessions.startedOnce) void sessions.startSession(tab.id);
  }

  async closeTerminalTab(id: number): Promise<void> {
    const { store, sessions } = this;
    const tab = store.tab(id);
    if (!tab) return;
    if (terminalTabNeedsCloseConfirm(tab.status)) {
      if (!(await this.confirmClose(tab))) return;
      // If the session can't be stopped, the tab stays and comes to the front, so that its shell
      // isn't left running without a tab.
      if (!(await sessions.requestStop(id))) {
        this.activateTab(id);
        return;
      }
    }
    // Asked for twice, the second time finds nothing left.
    if (!store.runtimes.has(id)) return;
    sessions.detach(id);
    // Read only now: tabs may have come or gone while the question was open. The ids still include
    // the closing tab, because its old place is needed to choose a neighbour.
    const { tabs, activeId } = store.state;
    const ids = tabs.map((other) => other.id);
    const left = tabs.filter((other) => other.id !== id);
    // The list is never left empty; closing the last tab puts a fresh one in its place.
    if (left.length === 0) left.push(store.createTab(nextTerminalTabTitle([])));
    store.update({ tabs: left });
    this.activateTab(activeTabAfterClose(ids, id, activeId) ?? left[0]?.id ?? activeId);
  }

  clearTabHistory(): void {
    const { store } = this;
    const tab = store.activeTab;
    if (!tab || terminalStatusCountsAsRunning(tab.status)) return;
    const runtime = store.runtimes.get(tab.id);
    runtime?.replay.clear();
    // Without this, describeTabs would still name the old session, and the next load would try to
    // resume it. It is done before the patch, which may be what sets off that description.
    if (runtime) runtime.lastSession = null;
    store.patchTab(tab.id, {
      hasHistory: false,
      unseen: false,
      message: "Riwayat tab ini dihapus.",
    });
    store.forgetView();
    store.postPageMessage({ type: "reset-view" });
  }

  // Page

  /** Told on every change; the page learns it at once or when it is ready. */
  setLook(look: TerminalLook): void {
    const { fontSize, theme, isReadAloud } = this.look;
    // The theme is compared by identity, so an equal theme in a new object is sent again.
    const isSame = look.fontSize === fontSize && look.theme === theme;
    if (isSame && look.isReadAloud === isReadAloud) return;
    this.look = look;
    if (this.store.state.pageReady) this.store.postPageMessage({ type: "config", ...look });
  }

  /** The page's process is gone. */
  loseWeb(): void {
    this.store.update({ pageReady: false });
    this.say("Tampilan terminal berhenti. Ketuk Muat ulang; sesi dan riwayat tetap tersimpan.");
  }

  reloadWeb(): void {
    // The page counts as not ready until the new one sends "ready", which brings it the look and
    // the active tab's history. The sessions aren't touched.
    const { store } = this;
    store.forgetView();
    store.update({ pageReady: false, pageGeneration: store.state.pageGeneration + 1 });
  }

  receive(text: string): void {
    const message = parseTerminalWebMessage(text);
    if (message) this.handle(message);
  }

  private handle(message: TerminalWebMessage): void {
    const { store } = this;
    switch (message.type) {
      case "ready":
        // The size is stored first, because showing the tab ends by fitting its session. The look
        // then goes out ahead of the history, so that the replay is drawn in it.
        store.update({ pageSize: { rows: message.rows, cols: message.cols }, pageReady: true });
        store.postPageMessage({ type: "config", ...this.look });
        this.showTabInPage(store.state.activeId);
        return;
      case "resize":
        store.update({ pageSize: { rows: message.rows, cols: message.cols } });
        this.sessions.scheduleSessionResize();
        return;
      case "leave":
        store.focusToolbar?.();
        return;
      case "input":
        this.takeInput(message.data);
        return;
      case "paste-cut":
        this.say(`Tempelan dipotong ke batas aman ${formatCount(MAX_PASTE_CHARS)} karakter.`);
        return;
      case "search-result": {
        const { index, total, capped } = message;
        store.update({ search: { ...store.state.search, result: { index, total, capped } } });
        return;
      }
      case "scroll-state":
        store.update({ linesFromBottom: message.linesFromBottom });
        return;
      case "selection":
        void this.copySelection(message.text, message.truncated);
    }
  }

  private showTabInPage(id: number): void {
    const { store } = this;
    const runtime = store.runtimes.get(id);
    if (!runtime) return;
    // The order matters: the old tab's lines go first, then the history is replayed, and only then
    // is typing switched on or off. Without the reset, the output of two tabs would run together.
    store.postPageMessage({ type: "reset-view" });
    for (const chunk of terminalReplayChunks(runtime.replay.snapshot())) {
      store.postPageMessage({ type: "replay", data: bytesToBase64(chunk) });
    }
    const enabled = store.tab(id)?.status === "running";
    store.postPageMessage({ type: "stdin", enabled });
    this.sessions.fitSession(id);
    if (enabled) this.focus();
  }

  private focus(): void {
    this.store.postPageMessage({ type: "focus" });
  }

  // Typing

  private takeInput(data: string): void {
    const { store } = this;
    // Taken before releaseModifiers disarms them, since they still apply to this text.
    const { modifiers } = store.state;
    let text: string;
    try {
      text = utf8Decode(base64ToBytes(data));
    } catch {
      return;
    }
    // The button that arms a modifier also gives the focus back, and some programs ask to hear of that.
    if (FOCUS_REPORTS.includes(text)) {
      // Past the usual way on purpose: an armed Alt would put an ESC in front of the report, and
      // the modifier would be used up before any key was typed.
      this.sessions.writeToSession(text);
      return;
    }
    store.releaseModifiers();
    // With Ctrl armed, "c" (0x43 as a capital) becomes 0x03; with Alt as well, an ESC goes before
    // it. Text of several characters has no control form and stays as it is, but Alt still puts
    // its ESC in front.
    this.write(applyStickyModifiers(text, modifiers));
  }

  /** Whoever types has read the message, and wants to know the session's state again. */
  private write(text: string): void {
    const { activeTab } = this.store;
    // A tab that isn't running keeps its message, which may be the one that tells how its session
    // ended.
    if (activeTab?.status === "running") this.store.patchTab(activeTab.id, { message: null });
    this.sessions.writeToSession(text);
  }

  toggleModifier(name: keyof TerminalModifiers): void {
    const { modifiers } = this.store.state;
    this.store.update({ modifiers: { ...modifiers, [name]: !modifiers[name] } });
    this.focus();
  }

  pressKey(key: TerminalKey): void {
    const { store } = this;
    const { modifiers } = store.state;
    // A bare page-up moves the view back one page and sends the shell nothing. With Ctrl armed the
    // modifier number is 1 + 4 = 5, and the program gets ESC[5;5~ instead.
    if (isViewportScrollKey(key, modifiers)) {
      store.postPageMessage({ type: "scroll", pages: key === "pageup" ? -1 : 1 });
      store.releaseModifiers();
      return;
    }
    this.sendKey(terminalControlSequence(key, modifiers));
  }

  /** Sent as it is, whatever modifier is armed. */
  sendKey(text: string): void {
    this.write(text);
    this.store.releaseModifiers();
    this.focus();
  }

  jumpToBottom(): void {
    const { store } = this;
    store.postPageMessage({ type: "scroll-bottom" });
    // Set at once, without waiting for the page to report its new position.
    store.update({ linesFromBottom: 0 });
    if (store.activeTab?.status === "running") this.focus();
  }

  // Search

  toggleSearch(): void {
    const { search } = this.store.state;
    this.store.releaseModifiers();
    if (search.open) this.closeSearch();
    else this.store.update({ search: { ...search, open: true } });
  }

  closeSearch(): void {
    const { store } = this;
    // The query stays, so that opening the search again offers it; only the result is dropped.
    store.update({ search: { ...store.state.search, open: false, result: null } });
    store.postPageMessage({ type: "search-clear" });
    this.focus();
  }

  editQuery(text: string): void {
    const query = text.slice(0, MAX_TERMINAL_SEARCH_QUERY);
    // The old result belonged to the old query. Editing doesn't search by itself: the page is told
    // that its matches no longer hold, and search() asks for new ones.
    this.store.update({ search: { open: true, query, result: null } });
    this.store.postPageMessage({ type: "search-invalidate" });
  }

  search(direction: -1 | 1): void {
    const { query } = this.store.state.search;
    if (query !== "") this.store.postPageMessage({ type: "search", query, direction });
  }

  // Clipboard

  copy(): void {
    // Only the request: the page answers with a "selection" message, and copySelection writes its
    // text to the clipboard.
    this.store.releaseModifiers();
    this.store.postPageMessage({ type: "copy" });
  }

  private async copySelection(text: string, truncated: boolean): Promise<void> {
    // Noted before the clipboard is awaited, so that the outcome is told in this tab even if
    // another has become active.
    const id = this.store.state.activeId;
    if (text === "") {
      this.say(
        "Tidak ada teks terpilih. Tekan lama teks di terminal untuk memilihnya, lalu seret untuk memperluas.",
        id,
      );
      return;
    }
    try {
      await this.services.clipboard.writeText(text);
      this.say(
        truncated
          ? `Teks terpilih disalin sebagian (dipotong ke ${formatCount(MAX_SELECTION_CHARS)} karakter pertama).`
          : "Teks terpilih disalin.",
        id,
      );
    } catch {
      this.say("Gagal menyalin teks terpilih.", id);
    }
  }

  async paste(): Promise<void> {
    const { store } = this;
    const id = store.state.activeId;
    try {
      const copied = await this.services.clipboard.readText();
      if (!copied) {
        this.say("Clipboard kosong; tidak ada yang ditempel.", id);
        return;
      }
      // Reading may have asked the user first. What was meant for one shell must not reach another.
      if (!store.isMounted || !store.isActive(id)) return;
      // The text goes through the page and not straight to the session. What the page sends back
      // passes takeInput, where a modifier still armed would change it.
      store.releaseModifiers();
      store.postPageMessage({ type: "paste", data: textToBase64(copied) });
    } catch {
      this.say("Gagal membaca clipboard.", id);
    }
  }

  private confirmClose({ title }: TerminalTab): Promise<boolean> {
    return this.services.confirm({
      title: `Tutup ${title}?`,
      message:
        "Sesi di tab ini masih berjalan. Menutup tab menghentikan proses di dalamnya dan menghapus riwayat tab ini.",
      confirmText: "Tutup tab",
      destructive: true,
    });
  }

  /**
   * The default is the tab active at the time of the call. Whoever has awaited something passes
   * the id noted before.
   */
  private say(message: string, id = this.store.state.activeId): void {
    this.store.patchTab(id, { message });
  }
}
