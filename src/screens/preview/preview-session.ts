/**
 * One opened preview: which page it shows, when that page is rendered, and where its links and forms
 * lead. It ends with the panel.
 *
 * Two things cause a render. Either the user wants it: he opens the preview or a file, follows a link,
 * sends a form, loads anew. Or something was edited: then the page is only looked at, and what its half-typed
 * program writes into a database is not kept.
 */
import { createStore } from "../../platform/store.ts";
import { basisDataQueryAt, trialDatabaseAt } from "../../workspace/disk/database-bridge.ts";
import {
  editsSaved,
  getState,
  getText,
  handOverEdits,
  workspaceDiskPath,
} from "../../workspace/store.ts";
import { type FormSubmission, parseFormMessage } from "./forms.ts";
import { LoadAnalysis, type LoadRun } from "./load-analysis.ts";
import { PREVIEW_ORIGIN } from "./navigation.ts";
import type { ScrollPosition } from "./page/page-window.ts";
import {
  appendPageError,
  EMPTY_PAGE_ERRORS,
  type PageErrors,
  parsePageErrorMessage,
} from "./page-errors.ts";
import { type PageRequest, requestOfForm, requestOfLink } from "./page-request.ts";
import { type PerfMode, parsePerfMessage } from "./performance.ts";
import type { PreviewPreset } from "./presets.ts";
import type { PageLink } from "./preview-frame.ts";
import { type PreviewContent, renderContent } from "./render-content.ts";
import { findRoute, type Route } from "./routes.ts";

export interface PreviewState {
  readonly preset: PreviewPreset;
  readonly view: "tampilan" | "html";
  readonly isFullScreen: boolean;
  /** The previewed file: the editor's own, or that of the route. */
  readonly path: string;
  /** The page that the user went to inside the preview; null for the editor's file. */
  readonly route: Route | null;
  /** The latest finished one. It may still be that of an earlier page. */
  readonly render: Render | null;
  /** The latest render that is a web page. It waits behind an error, to be there again without it. */
  readonly page: Render | null;
  readonly isBusy: boolean;
  /** What came of the user's last step, if it is worth a word. */
  readonly notice: string | null;
  /** A database kept nothing of what the page shown has written, and the user doesn't know yet. */
  readonly areWritesHeld: boolean;
  readonly pageErrors: PageErrors;
  /** From the start of the latest render, or from the change of width, until its page had loaded. */
  readonly loadMs: number | null;
}

export interface Render {
  readonly path: string;
  readonly route: Route | null;
  readonly content: PreviewContent;
  /** On the clock of `performance.now()`. */
  readonly startedAt: number;
  /** Rises whenever the user wants to see a page. The same visit keeps its page while that stays the same. */
  readonly visit: number;
  /** Measures this render. */
  readonly run: LoadRun | null;
}

/** Why a page is rendered. */
interface Cause {
  /** False after an edit. */
  isWish: boolean;
  /** On the way back. */
  isBack?: boolean;
  /** Another page sends the user here and has nothing to show itself. */
  isRedirect?: boolean;
  /** The place in the page that the link names. */
  fragment?: string;
  run?: LoadRun;
}

const EDIT_PAUSE_MS = 350;
/** Of a screen that is drawn sixty times a second. */
const FRAME_MS = 16;
const MAX_REDIRECTS = 5;
const MAX_HISTORY = 20;
const SAMPLES_OF_OTHER_ROUTE =
  "Sampel analisis dihapus: halaman Pratinjau berubah lewat navigasi rute.";

export class PreviewSession {
  readonly analysis = new LoadAnalysis();
  readonly store;
  /** How far each page was scrolled, by its route or else its file. */
  readonly scrolls = new Map<Route | string, ScrollPosition>();
  private readonly fragments = new WeakMap<Route, string>();
  private editorPath: string;
  /** Changes with every text of the workspace. */
  private revision: string;
  /** Earlier pages, the latest last. */
  private history: (Route | null)[] = [];
  /** What forms have brought: a form is sent once, however often its page is shown. */
  private readonly answers = new WeakMap<Route, Promise<PreviewContent>>();
  /** The render that is planned or running. */
  private turn = new AbortController();
  /** The planned render follows an edit, and begins once nobody types. */
  private waitsForPause = false;
  /** When the last key was pressed whose text has not arrived yet. */
  private typedAt: number | null = null;
  private flush: ReturnType<typeof setTimeout> | undefined;
  private visit = 0;
  private redirects = 0;
  /** What the next finished load is counted from. */
  private loadStart: { at: number } | null = null;
  /** The notice belongs to a page that has not begun to load. */
  private isNoticeNew = false;
  /** While a page loads, the errors of the one before it stay in view. */
  private errors = EMPTY_PAGE_ERRORS;
  private errorTimer: ReturnType<typeof setTimeout> | undefined;
  private isLoading = false;
  private hasToldOfWrites = false;

  constructor(path: string, revision: string) {
    this.editorPath = path;
    this.revision = revision;
    this.store = createStore<PreviewState>({
      preset: "Ponsel",
      view: "tampilan",
      isFullScreen: false,
      path,
      route: null,
      render: null,
      page: null,
      isBusy: false,
      notice: null,
      areWritesHeld: false,
      pageErrors: EMPTY_PAGE_ERRORS,
      loadMs: null,
    });
  }

  /** Returns the way to close it. */
  open(): () => void {
    this.plan(0, { isWish: true });
    return () => {
      clearTimeout(this.flush);
      clearTimeout(this.errorTimer);
      this.turn.abort();
      this.analysis.close();
    };
  }

  /** The editor's file and the state of the workspace's texts. Calls without a change do nothing. */
  edit(path: string, revision: string): void {
    if (path === this.editorPath && revision === this.revision) return;
    this.revision = revision;
    this.analysis.cancel("Pengukuran dibatalkan: berkas berubah di tengah muatan analisis.");
    this.loadStart = null;
    this.redirects = 0;
    if (path !== this.editorPath) {
      this.leaveFor(path);
      this.plan(0, { isWish: true });
      return;
    }
    const { route, isBusy } = this.state;
    // The answer to a form stands, whatever is typed while it is on its way.
    if (route?.metode === "POST" && (isBusy || !this.answers.has(route))) return;
    if (!this.isNoticeNew) this.update({ notice: null });
    const pause = this.typedAt === null ? 0 : performance.now() - this.typedAt;
    this.typedAt = null;
    this.plan(Math.max(0, EDIT_PAUSE_MS - pause), { isWish: false });
  }

  /** A key was pressed. The editor keeps typed text for a while, and the pause counts from the key. */
  noteTyping(): void {
    this.typedAt = performance.now();
    clearTimeout(this.flush);
    this.flush = setTimeout(handOverEdits, EDIT_PAUSE_MS);
    // Long typing is saved meanwhile, and what is half typed is not worth a look.
    if (this.waitsForPause) this.plan(EDIT_PAUSE_MS, { isWish: false });
  }

  /** A link, or an address to which a script sends the page. */
  follow({ address, fragment }: PageLink, isWish: boolean): void {
    this.redirects = 0;
    this.go(address, { isWish, fragment });
  }

  /** Where a page begins when it is shown for the first time: later it is where it was. */
  fragmentOf(route: Route | null): string {
    return (route && !this.scrolls.has(route) && this.fragments.get(route)) || "";
  }

  submit(form: FormSubmission, isWish: boolean): void {
    this.redirects = 0;
    const request = requestOfForm(form, this.state.route?.url ?? null);
    if ("refusal" in request) {
      this.tell(request.refusal);
      return;
    }
    const notice = form.berkas
      ? "Input berkas tidak ikut terkirim. Pratinjau hanya mengirim isian teks."
      : null;
    this.visitRoute(request, { isWish }, notice);
  }

  back(): void {
    this.analysis.cancel("Pengukuran dibatalkan: kembali dari navigasi rute.");
    this.analysis.clearSamples(SAMPLES_OF_OTHER_ROUTE);
    this.show(this.history.pop() ?? null, null);
    this.plan(0, { isWish: true, isBack: true });
  }

  reload(): void {
    this.analysis.cancel("Pengukuran dibatalkan: Pratinjau dimuat ulang manual.");
    this.renderAnew();
  }

  setPreset(preset: PreviewPreset): void {
    this.analysis.cancel("Pengukuran dibatalkan: preset berubah di tengah muatan analisis.");
    this.loadStart = this.analysis.store.get().isOpen ? null : { at: performance.now() };
    this.update({ preset, notice: null });
  }

  setView(view: PreviewState["view"]): void {
    if (view === "html") {
      this.analysis.cancel("Pengukuran dibatalkan: beralih ke tampilan HTML.");
    }
    this.loadStart = null;
    this.update({ view });
  }

  toggleFullScreen(): void {
    this.analysis.cancel("Pengukuran dibatalkan: layar penuh berubah di tengah muatan analisis.");
    this.loadStart = null;
    this.update({ isFullScreen: !this.state.isFullScreen });
  }

  leaveFullScreen(): void {
    this.loadStart = null;
    this.update({ isFullScreen: false });
  }

  toggleAnalysis(): void {
    this.analysis.cancel("Pengukuran dibatalkan: panel analisis ditutup.");
    this.loadStart = null;
    this.analysis.setOpen(!this.analysis.store.get().isOpen);
  }

  measure(mode: PerfMode): void {
    const { route, render, isBusy } = this.state;
    if (route?.metode === "POST") {
      this.analysis.tell(
        "Analisis tidak mengirim ulang formulir POST. Handler rute.kirim bisa berefek samping. Muat ulang manual bila memang ingin mengirim lagi.",
      );
      return;
    }
    const isMeasuring = this.analysis.store.get().isMeasuring;
    if (isBusy || isMeasuring || render?.content.kind !== "web" || this.isStale(render)) return;
    this.loadStart = null;
    this.update({ view: "tampilan" });
    this.visit++;
    this.plan(0, { isWish: true, run: this.analysis.start(mode) });
  }

  /** The render is of another page than the one that the user wants to see. */
  isStale({ path, route }: Render): boolean {
    return path !== this.state.path || route !== this.state.route;
  }

  /** The render's page begins to load. Returns what to call once it has. */
  beginLoad({ run, startedAt, content }: Render, renderMs: number): () => void {
    const openedAt = performance.now();
    const { loadStart } = this;
    this.errors = EMPTY_PAGE_ERRORS;
    this.isLoading = true;
    if (!this.isNoticeNew) this.update({ notice: null });
    this.isNoticeNew = false;
    return () => {
      const now = performance.now();
      this.isLoading = false;
      this.update({ pageErrors: this.errors });
      if (run) {
        const compileMs = content.kind === "web" ? content.compileMs : undefined;
        const webviewLoadMs = now - openedAt;
        const totalMs = now - startedAt;
        this.analysis.noteLoad(run, { compileMs, renderMs, webviewLoadMs, totalMs });
      }
      if (loadStart === null || loadStart !== this.loadStart) return;
      this.loadStart = null;
      this.update({ loadMs: now - loadStart.at });
    };
  }

  /** A message of the page. What it says may be forged. */
  receive(text: string, isWish: boolean, run: LoadRun | null): void {
    const form = parseFormMessage(text);
    const error = parsePageErrorMessage(text);
    const times = run && parsePerfMessage(text);
    if (form) {
      this.submit(form, isWish);
    } else if (error !== null) {
      this.errors = appendPageError(this.errors, error);
      this.errorTimer ??= setTimeout(() => this.showErrors(), FRAME_MS);
    } else if (times) {
      this.analysis.notePage(run, times);
    }
  }

  noteFailure(reason: string): void {
    this.tell(`Halaman tidak dapat ditampilkan: ${reason}`);
  }

  noteFlood(): void {
    this.tell(
      "Skrip halaman dihentikan karena mengirim pesan tanpa henti. Periksa perulangannya, lalu muat ulang.",
    );
  }

  /** A page can report thousands of errors at once. */
  private showErrors(): void {
    this.errorTimer = undefined;
    if (!this.isLoading) this.update({ pageErrors: this.errors });
  }

  private get state(): PreviewState {
    return this.store.get();
  }

  private update(changes: Partial<PreviewState>): void {
    this.store.set({ ...this.state, ...changes });
  }

  private tell(notice: string): void {
    this.isNoticeNew = false;
    this.update({ notice });
  }

  /** Shows another page, or none of the project's but the editor's file. */
  private show(route: Route | null, notice: string | null): void {
    this.visit++;
    this.loadStart = null;
    this.isNoticeNew = notice !== null;
    this.errors = EMPTY_PAGE_ERRORS;
    const path = route?.target ?? this.editorPath;
    this.update({ path, route, notice, pageErrors: this.errors, loadMs: null });
  }

  private leaveFor(path: string): void {
    this.editorPath = path;
    this.history = [];
    this.analysis.clearSamples(
      "Sampel analisis dihapus: berkas berubah, sampel lama milik berkas sebelumnya.",
    );
    this.show(null, null);
  }

  /** True when a page of the project answers. */
  private go(address: string, cause: Cause, notice: string | null = null): boolean {
    const request = requestOfLink(address);
    if (request === null) return false;
    if (!("refusal" in request)) return this.visitRoute(request, cause, notice);
    this.tell(request.refusal);
    return false;
  }

  private visitRoute(request: PageRequest, cause: Cause, notice: string | null): boolean {
    const { files, trusted } = getState();
    const found = findRoute(request, this.state.path, { files, trusted, getText });
    if ("refusal" in found) {
      this.tell(found.refusal);
      return false;
    }
    const { route } = this.state;
    const isSame = route?.url === found.url && route.target === found.target;
    if (isSame && route.metode === "GET" && found.metode === "GET") {
      this.analysis.cancel("Pengukuran dibatalkan: Pratinjau dimuat ulang lewat tautan rute.");
      this.renderAnew(cause);
      return true;
    }
    this.analysis.cancel("Pengukuran dibatalkan: navigasi rute di tengah muatan analisis.");
    this.analysis.clearSamples(SAMPLES_OF_OTHER_ROUTE);
    // The way back leads neither to a page that only sends on, nor to a form that never was sent.
    if (!cause.isRedirect && !(route?.metode === "POST" && !this.answers.has(route))) {
      this.history = [...this.history, route].slice(-MAX_HISTORY);
    }
    if (cause.fragment) this.fragments.set(found, cause.fragment);
    this.show(found, notice);
    this.update({ view: "tampilan" });
    this.plan(0, cause);
    return true;
  }

  private renderAnew(cause: Cause = { isWish: true }): void {
    const { route } = this.state;
    if (route) this.answers.delete(route);
    this.visit++;
    this.plan(0, cause);
  }

  /** Takes the place of whatever was planned or is running. */
  private plan(delay: number, cause: Cause): void {
    this.turn.abort();
    const turn = new AbortController();
    this.turn = turn;
    this.waitsForPause = delay > 0;
    const timer = setTimeout(() => void this.render(cause, turn.signal), delay);
    turn.signal.addEventListener("abort", () => clearTimeout(timer));
  }

  private async render(cause: Cause, signal: AbortSignal): Promise<void> {
    const { path, route } = this.state;
    const { visit } = this;
    this.waitsForPause = false;
    const startedAt = performance.now();
    this.update({ isBusy: true });
    // Programs read the project's files.
    await editsSaved();
    if (signal.aborted) return;
    const { content, hasHeldWrites } = await this.contentOf(path, route, cause, signal);
    if (signal.aborted) return;
    const shown = this.followRedirect(content, cause);
    if (shown === null) return;

    const run = cause.run && this.analysis.isActive(cause.run) ? cause.run : null;
    if (run && shown.kind !== "web") {
      const reason = shown.kind === "error" ? shown.message : "berkas ini bukan halaman web.";
      this.analysis.cancel(`Pengukuran dibatalkan: ${reason}`);
    }
    this.loadStart = run || this.analysis.store.get().isOpen ? null : { at: startedAt };
    const areWritesHeld = hasHeldWrites && (this.state.areWritesHeld || !this.hasToldOfWrites);
    this.hasToldOfWrites ||= areWritesHeld;
    const render = { path, route, content: shown, startedAt, visit, run };
    const page = shown.kind === "error" ? this.state.page : render;
    this.update({ render, page, isBusy: false, areWritesHeld });
  }

  private async contentOf(
    path: string,
    route: Route | null,
    { isWish }: Cause,
    signal: AbortSignal,
  ): Promise<{ content: PreviewContent; hasHeldWrites: boolean }> {
    const answer = route && this.answers.get(route);
    if (answer) return { content: await answer, hasHeldWrites: false };
    const folder = workspaceDiskPath();
    const trial = isWish ? null : trialDatabaseAt(folder);
    const isForm = route?.metode === "POST";
    const content = renderContent(path, {
      request: route?.permintaan,
      query: trial?.query ?? basisDataQueryAt(folder),
      // As on a server, a program that writes comes to its end, also when nobody waits for it.
      signal: isWish || isForm ? undefined : signal,
    });
    if (isForm) this.answers.set(route, content);
    return { content: await content, hasHeldWrites: trial?.hasWritten() ?? false };
  }

  /** Null when another page comes instead; else what to show. */
  private followRedirect(
    content: PreviewContent,
    { isWish, isBack = false }: Cause,
  ): PreviewContent | null {
    if (content.kind !== "web" || !content.redirect) return content;
    const { redirect, note, hasCookies } = content;
    const { route } = this.state;
    if (isBack) {
      // Sent on, the user would never get back past it. Behind the editor's file there is nothing.
      if (route === null) return content;
      this.back();
      return null;
    }
    // A form that leads back to its own address is answered there by the page.
    const isSame = route?.metode === "GET" && redirect === route.url;
    if (this.redirects >= MAX_REDIRECTS || isSame) {
      const remark =
        "Alihan tidak diikuti lagi: rantai alihan melebihi 5 kali atau menunjuk halaman ini sendiri.";
      return { ...content, note: note === null ? remark : `${note} ${remark}` };
    }
    this.redirects++;
    // Whoever logs in and is asked to log in again should know why.
    const cause = { isWish, isRedirect: true };
    const isFollowed = this.go(PREVIEW_ORIGIN + redirect, cause, hasCookies ? note : null);
    return isFollowed ? null : content;
  }
}
