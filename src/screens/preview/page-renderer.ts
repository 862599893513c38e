/**
 * When the previewed page is rendered, and what its program may do. At most one render is planned or
 * running: a new one takes its place.
 *
 * Two things cause a render. Either the user wants it: he opens the preview or a file, follows a link,
 * sends a form, loads anew. Or something was edited: then the page is only looked at, and what its half-typed
 * program writes into a database is not kept.
 */
import { basisDataQueryAt, trialDatabaseAt } from "../../workspace/disk/database-bridge.ts";
import { editsSaved, handOverEdits, workspaceDiskPath } from "../../workspace/store.ts";
import type { LoadAnalysis, LoadRun } from "./load-analysis.ts";
import type { PreviewStore } from "./preview-store.ts";
import { type PreviewContent, renderContent } from "./render-content.ts";
import type { Route } from "./routes.ts";

/** Why a page is rendered. */
export interface Cause {
  /** False after an edit, and for what a page does that nobody has touched. */
  isWish: boolean;
  /** On the way back. */
  isBack?: boolean;
  run?: LoadRun;
}

/** What to show of the content; null when it leads to another page, which is rendered instead. */
type FollowRedirect = (content: PreviewContent, cause: Cause) => PreviewContent | null;

const EDIT_PAUSE_MS = 350;
/**
 * After a page with a loop that had to be ended. It may be half written, and in many browsers the app stands
 * still as long as the loop runs.
 */
const LOOP_PAUSE_MS = 1500;

export class PageRenderer {
  private readonly store: PreviewStore;
  private readonly analysis: LoadAnalysis;
  private readonly followRedirect: FollowRedirect;
  /** What forms have brought: a form is sent once, however often its page is shown. */
  private readonly answers = new WeakMap<Route, Promise<PreviewContent>>();
  /** The render that is planned or running. */
  private turn = new AbortController();
  /** The planned render follows an edit, and begins once nobody types. */
  private waitsForPause = false;
  /** When the last key was pressed whose text has not arrived yet. */
  private typedAt: number | null = null;
  private flush: ReturnType<typeof setTimeout> | undefined;
  private editPause = EDIT_PAUSE_MS;
  private visits = 0;
  private hasToldOfWrites = false;

  constructor(store: PreviewStore, analysis: LoadAnalysis, followRedirect: FollowRedirect) {
    this.store = store;
    this.analysis = analysis;
    this.followRedirect = followRedirect;
  }

  /** Renders the page to which the preview has gone. A form that was sent before shows its answer again. */
  visit(cause: Cause): void {
    this.visits++;
    this.plan(0, cause);
  }

  /** Renders the page once more. A form is sent again. */
  visitAnew(cause: Cause): void {
    const { route } = this.store.get();
    if (route) this.answers.delete(route);
    this.visit(cause);
  }

  /** Something was edited. */
  lookAgain(): void {
    const pause = this.typedAt === null ? 0 : performance.now() - this.typedAt;
    this.typedAt = null;
    this.plan(Math.max(0, this.editPause - pause), { isWish: false });
  }

  /** A key was pressed. The editor keeps typed text for a while, and the pause counts from the key. */
  noteTyping(): void {
    this.typedAt = performance.now();
    clearTimeout(this.flush);
    this.flush = setTimeout(handOverEdits, EDIT_PAUSE_MS);
    // Long typing is saved meanwhile, and what is half typed is not worth a look.
    if (this.waitsForPause) this.plan(this.editPause, { isWish: false });
  }

  /** The page that is shown had a loop without an end. */
  noteLoop(): void {
    this.editPause = LOOP_PAUSE_MS;
  }

  /** The route is that of a form whose program has not begun to run. */
  isUnsent(route: Route | null): boolean {
    return route?.metode === "POST" && !this.answers.has(route);
  }

  close(): void {
    clearTimeout(this.flush);
    this.turn.abort();
  }

  private plan(delay: number, cause: Cause): void {
    this.turn.abort();
    const turn = new AbortController();
    this.turn = turn;
    this.waitsForPause = delay > 0;
    const timer = setTimeout(() => void this.render(cause, turn.signal), delay);
    turn.signal.addEventListener("abort", () => clearTimeout(timer));
  }

  private async render(cause: Cause, signal: AbortSignal): Promise<void> {
    const { path, route } = this.store.get();
    const visit = this.visits;
    this.waitsForPause = false;
    this.editPause = EDIT_PAUSE_MS;
    const startedAt = performance.now();
    this.store.update({ isBusy: true });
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
    this.analysis.countFrom(startedAt);
    const state = this.store.get();
    const areWritesHeld = hasHeldWrites && (state.areWritesHeld || !this.hasToldOfWrites);
    this.hasToldOfWrites ||= areWritesHeld;
    const render = { path, route, content: shown, startedAt, visit, run };
    const page = shown.kind === "error" ? state.page : render;
    this.store.update({ render, page, isBusy: false, areWritesHeld });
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
      route,
      query: trial?.query ?? basisDataQueryAt(folder),
      // As on a server, a program that writes comes to its end, also when nobody waits for it.
      signal: isWish || isForm ? undefined : signal,
    });
    if (isForm) this.answers.set(route, content);
    return { content: await content, hasHeldWrites: trial?.hasWritten() ?? false };
  }
}
