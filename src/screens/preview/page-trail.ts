/**
 * The way through the project's pages inside the preview: where links, forms and redirects lead, and the
 * way back to where the user was.
 */
import { getState, getText } from "../../workspace/store.ts";
import type { FormSubmission } from "./forms.ts";
import type { LoadAnalysis } from "./load-analysis.ts";
import { PREVIEW_ORIGIN } from "./navigation.ts";
import type { ScrollPosition } from "./page/page-window.ts";
import type { PageErrorLog } from "./page-error-log.ts";
import type { Cause, PageRenderer } from "./page-renderer.ts";
import { type PageRequest, requestOfForm, requestOfLink } from "./page-request.ts";
import type { PageLink } from "./preview-frame.ts";
import type { PreviewStore } from "./preview-store.ts";
import type { PreviewContent } from "./render-content.ts";
import { findRoute, type Route } from "./routes.ts";

/** How another page is reached. */
interface Step {
  isWish: boolean;
  /** Another page sends the user here and has nothing to show itself. */
  isRedirect?: boolean;
  /** The place in the page that the link names. */
  fragment?: string;
  /** What to say beside the new page. */
  notice?: string | null;
}

const MAX_REDIRECTS = 5;
const MAX_EARLIER_PAGES = 20;
const SAMPLES_OF_OTHER_ROUTE =
  "Sampel analisis dihapus: halaman Pratinjau berubah lewat navigasi rute.";

export class PageTrail {
  private readonly store: PreviewStore;
  private readonly renderer: PageRenderer;
  private readonly errors: PageErrorLog;
  private readonly analysis: LoadAnalysis;
  /** How far each page was scrolled, by its route or else its file. */
  readonly scrolls = new Map<Route | string, ScrollPosition>();
  private readonly fragments = new WeakMap<Route, string>();
  /** The latest last; null stands for the editor's file. */
  private earlier: (Route | null)[] = [];
  /** Followed since the last link, form or edit. */
  private redirects = 0;

  constructor(
    store: PreviewStore,
    renderer: PageRenderer,
    errors: PageErrorLog,
    analysis: LoadAnalysis,
  ) {
    this.store = store;
    this.renderer = renderer;
    this.errors = errors;
    this.analysis = analysis;
  }

  /** A link, or an address to which a script sends the page. */
  follow({ address, fragment }: PageLink, isWish: boolean): void {
    this.redirects = 0;
    this.go(address, { isWish, fragment });
  }

  submit(form: FormSubmission, isWish: boolean): void {
    this.redirects = 0;
    const { page } = this.store.get();
    const url = page?.content.kind === "web" ? page.content.url : null;
    const request = requestOfForm(form, url);
    if ("refusal" in request) {
      this.store.tell(request.refusal);
      return;
    }
    const notice = form.berkas
      ? "Input berkas tidak ikut terkirim. Pratinjau hanya mengirim isian teks."
      : null;
    this.visit(request, { isWish, notice });
  }

  back(): void {
    this.analysis.cancel("Pengukuran dibatalkan: kembali dari navigasi rute.");
    this.analysis.clearSamples(SAMPLES_OF_OTHER_ROUTE);
    this.show(this.earlier.pop() ?? null);
    this.renderer.visit({ isWish: true, isBack: true });
  }

  /** The editor has another file, and the trail begins there. */
  beginAt(editorPath: string): void {
    this.redirects = 0;
    this.earlier = [];
    this.analysis.clearSamples(
      "Sampel analisis dihapus: berkas berubah, sampel lama milik berkas sebelumnya.",
    );
    this.store.update({ editorPath });
    this.show(null);
    this.renderer.visit({ isWish: true });
  }

  /** Something was edited, perhaps the program of the page that is seen. */
  lookAgain(): void {
    this.redirects = 0;
    const { route, isBusy, isNoticeNew } = this.store.get();
    // The answer to a form stands, whatever is typed while it is on its way.
    if (route?.metode === "POST" && (isBusy || this.renderer.isUnsent(route))) return;
    if (!isNoticeNew) this.store.update({ notice: null });
    this.renderer.lookAgain();
  }

  /** Null when another page comes instead; else what to show. */
  followRedirect(
    content: PreviewContent,
    { isWish, isBack = false }: Cause,
  ): PreviewContent | null {
    if (content.kind !== "web" || !content.redirect) return content;
    const { redirect, note, hasCookies } = content;
    const { route } = this.store.get();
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
    const notice = hasCookies ? note : null;
    const isFollowed = this.go(PREVIEW_ORIGIN + redirect, { isWish, isRedirect: true, notice });
    return isFollowed ? null : content;
  }

  /** Where a page begins when it is shown for the first time: later it is where it was. */
  fragmentOf(route: Route | null): string {
    return (route && !this.scrolls.has(route) && this.fragments.get(route)) || "";
  }

  /** True when a page of the project answers. */
  private go(address: string, step: Step): boolean {
    const request = requestOfLink(address);
    if (request === null) return false;
    if (!("refusal" in request)) return this.visit(request, step);
    this.store.tell(request.refusal);
    return false;
  }

  private visit(
    request: PageRequest,
    { isWish, isRedirect = false, fragment, notice }: Step,
  ): boolean {
    const { files, trusted } = getState();
    const { path, route } = this.store.get();
    const found = findRoute(request, path, { files, trusted, getText });
    if ("refusal" in found) {
      this.store.tell(found.refusal);
      return false;
    }
    const isSame = route?.url === found.url && route.target === found.target;
    if (isSame && route.metode === "GET" && found.metode === "GET") {
      this.analysis.cancel("Pengukuran dibatalkan: Pratinjau dimuat ulang lewat tautan rute.");
      this.renderer.visitAnew({ isWish });
      return true;
    }
    this.analysis.cancel("Pengukuran dibatalkan: navigasi rute di tengah muatan analisis.");
    this.analysis.clearSamples(SAMPLES_OF_OTHER_ROUTE);
    // The way back leads neither to a page that only sends on, nor to a form that never was sent.
    if (!isRedirect && !this.renderer.isUnsent(route)) {
      this.earlier = [...this.earlier, route].slice(-MAX_EARLIER_PAGES);
    }
    if (fragment) this.fragments.set(found, fragment);
    this.show(found, notice);
    this.store.update({ view: "tampilan" });
    this.renderer.visit({ isWish });
    return true;
  }

  /** Nothing that is known of the page before counts for this one. */
  private show(route: Route | null, notice: string | null = null): void {
    const path = route?.target ?? this.store.get().editorPath;
    this.errors.clear();
    this.analysis.forgetLoad();
    this.store.update({ path, route, notice, isNoticeNew: notice !== null });
  }
}
