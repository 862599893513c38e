/**
 * Puts one previewed page after the other on the screen. A page stays until the next one has loaded
 * behind it, so that nothing flashes while its program is edited, and comes back where it was scrolled.
 */
import { languageOf } from "../../workspace/model/language-packs.ts";
import { findRouteProjectRoot } from "../../workspace/model/project-root.ts";
import { getState, getText } from "../../workspace/store.ts";
import { buildPreviewDocument } from "./preview-document.ts";
import { PreviewFrame } from "./preview-frame.ts";
import type { PreviewSession } from "./preview-session.ts";
import type { Render } from "./preview-store.ts";
import type { WebContent } from "./render-content.ts";

interface Page {
  render: Render;
  document: string;
  layer: HTMLElement;
  frame: PreviewFrame;
}

/** A page that is still not done then is shown as far as it has come. */
const PATIENCE_MS = 1000;

export class PageStage {
  private readonly container: HTMLElement;
  private readonly session: PreviewSession;
  /** The one that is seen, and behind it the one that comes. */
  private pages: Page[] = [];
  private patience: ReturnType<typeof setTimeout> | undefined;

  constructor(container: HTMLElement, session: PreviewSession) {
    this.container = container;
    this.session = session;
  }

  /** `width` is the page's own, in CSS pixels. */
  show(render: Render, width: number): void {
    const { path, route, content, visit, run } = render;
    if (content.kind !== "web") return;
    const start = performance.now();
    const document = buildDocument(content, width);
    const renderMs = performance.now() - start;
    const latest = this.pages.at(-1);
    // An edit that changes nothing in the page leaves it alone, with all that was typed into it.
    if (latest?.document === document && latest.render.visit === visit) return;

    this.noteScroll();
    for (const unfinished of this.pages.splice(1)) remove(unfinished);
    const layer = this.addLayer();
    const isLatest = () => this.pages.at(-1)?.layer === layer;
    /** What the page before this one still does no longer counts. */
    const ifLatest =
      <Arguments extends unknown[]>(action: (...values: Arguments) => void) =>
      (...values: Arguments) => {
        if (isLatest()) action(...values);
      };
    const uncover = ifLatest(() => {
      const covered = this.pages.splice(0, this.pages.length - 1);
      covered.forEach(remove);
      if (covered.length > 0) frame.freeFromOthers();
    });
    const finish = this.session.beginLoad(render, renderMs);
    const frame = new PreviewFrame(
      layer,
      {
        document,
        url: content.url ?? "/",
        fragment: this.session.trail.fragmentOf(route),
        isMeasured: run !== null,
      },
      {
        onLoad: ifLatest(() => {
          finish();
          // The browser paints a page a moment after it has loaded.
          requestAnimationFrame(() => requestAnimationFrame(uncover));
        }),
        onNavigate: ifLatest((link, isWish) => this.session.trail.follow(link, isWish)),
        onMessage: ifLatest((text, isWish) => this.session.receive(text, isWish, run)),
        onFlood: ifLatest(() => this.session.noteFlood()),
        onGrab: ifLatest(() => this.session.noteGrab()),
        onGone: ifLatest(() => this.session.noteGone(render)),
        onFail: ifLatest((reason) => this.session.noteFailure(reason)),
      },
      this.session.trail.scrolls.get(route ?? path),
    );
    this.pages.push({ render, document, layer, frame });
    clearTimeout(this.patience);
    this.patience = setTimeout(uncover, PATIENCE_MS);
  }

  clear(): void {
    clearTimeout(this.patience);
    this.noteScroll();
    for (const page of this.pages.splice(0)) remove(page);
  }

  private noteScroll(): void {
    const latest = this.pages.at(-1);
    if (!latest) return;
    const { route, path } = latest.render;
    this.session.trail.scrolls.set(route ?? path, latest.frame.scroll);
  }

  private addLayer(): HTMLElement {
    const layer = document.createElement("div");
    // A page without a background of its own would let the others through.
    layer.style.cssText = "position:absolute;inset:0;background:#fff";
    this.container.prepend(layer);
    return layer;
  }
}

/** As its visitors see it, the project begins at its own root. */
function buildDocument({ path, html }: WebContent, width: number): string {
  const root = findRouteProjectRoot(getState().files, path) ?? "";
  const read = (file: string) => getText(root + file);
  return buildPreviewDocument(path.slice(root.length), languageOf(path), html, width, read);
}

function remove({ frame, layer }: Page): void {
  frame.remove();
  layer.remove();
}
