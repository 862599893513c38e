/**
 * One opened preview: what its user does with it, and what its page tells. It ends with the panel.
 *
 * The way of a previewed page: `page-trail.ts` knows which page it is, `page-renderer.ts` runs its program. A page
 * that the user asks for runs as on a server. One that is rendered because something was typed may not
 * leave a trace: its database queries work on a copy (`device/trial.ts`). The result becomes one document
 * that loads nothing (`preview-document.ts`), and loads behind the page that is still seen (`page-stage.ts`).
 * It lives in a frame at its own address of a second port of the device host (`device/frame-port.ts`), and can
 * neither reach the app nor anybody else, nor leave its place (`preview-frame.ts`): links, forms and errors come
 * out as messages, and whatever they say is checked. Client blocks without an end are ended in the page
 * (`page/end-loops.ts`), and a page that stops answering all the same is taken away.
 */
import { announce } from "../../platform/announcer.ts";
import { parseFormMessage } from "./forms.ts";
import { LoadAnalysis, type LoadRun } from "./load-analysis.ts";
import { PageErrorLog } from "./page-error-log.ts";
import { parsePageErrorMessage } from "./page-errors.ts";
import { parsePageMessage } from "./page-message.ts";
import { PageRenderer } from "./page-renderer.ts";
import { PageTrail } from "./page-trail.ts";
import { type PerfMode, parsePerfMessage } from "./performance.ts";
import type { PreviewPreset } from "./presets.ts";
import {
  createPreviewStore,
  type PreviewState,
  type PreviewStore,
  type Render,
} from "./preview-store.ts";

/** Of a message without fields. */
const MAX_WORD_CHARS = 100;

export class PreviewSession {
  readonly store: PreviewStore;
  readonly analysis = new LoadAnalysis();
  readonly errors = new PageErrorLog();
  readonly trail: PageTrail;
  private readonly renderer: PageRenderer;
  /** Changes with every text of the workspace. */
  private revision: string;
  /** The last visit whose page was there. */
  private seenVisit = 0;

  constructor(path: string, revision: string) {
    this.revision = revision;
    this.store = createPreviewStore(path);
    this.renderer = new PageRenderer(this.store, this.analysis, (content, cause) =>
      this.trail.followRedirect(content, cause),
    );
    this.trail = new PageTrail(this.store, this.renderer, this.errors, this.analysis);
  }

  /** Returns the way to close it. */
  open(): () => void {
    this.renderer.visit({ isWish: true });
    return () => {
      this.renderer.close();
      this.errors.close();
      this.analysis.close();
    };
  }

  /** The editor's file and the state of the workspace's texts. Calls without a change do nothing. */
  edit(path: string, revision: string): void {
    const isSameFile = path === this.store.get().editorPath;
    if (isSameFile && revision === this.revision) return;
    this.revision = revision;
    this.analysis.interrupt("Pengukuran dibatalkan: berkas berubah di tengah muatan analisis.");
    if (isSameFile) this.trail.lookAgain();
    else this.trail.beginAt(path);
  }

  noteTyping(): void {
    this.renderer.noteTyping();
  }

  reload(): void {
    this.analysis.cancel("Pengukuran dibatalkan: Pratinjau dimuat ulang manual.");
    this.renderer.visitAnew({ isWish: true });
  }

  setPreset(preset: PreviewPreset): void {
    this.analysis.cancel("Pengukuran dibatalkan: preset berubah di tengah muatan analisis.");
    this.analysis.countFrom(performance.now());
    this.store.update({ preset, notice: null });
  }

  setView(view: PreviewState["view"]): void {
    if (view === "html") {
      this.analysis.cancel("Pengukuran dibatalkan: beralih ke tampilan HTML.");
    }
    this.analysis.stopCounting();
    this.store.update({ view });
  }

  toggleFullScreen(): void {
    this.analysis.interrupt(
      "Pengukuran dibatalkan: layar penuh berubah di tengah muatan analisis.",
    );
    this.store.update({ isFullScreen: !this.store.get().isFullScreen });
  }

  leaveFullScreen(): void {
    this.analysis.stopCounting();
    this.store.update({ isFullScreen: false });
  }

  toggleAnalysis(): void {
    this.analysis.interrupt("Pengukuran dibatalkan: panel analisis ditutup.");
    this.analysis.setOpen(!this.analysis.store.get().isOpen);
  }

  measure(mode: PerfMode): void {
    const { route, render, isBusy } = this.store.get();
    if (route?.metode === "POST") {
      this.analysis.tell(
        "Analisis tidak mengirim ulang formulir POST. Handler rute.kirim bisa berefek samping. Muat ulang manual bila memang ingin mengirim lagi.",
      );
      return;
    }
    const { isMeasuring } = this.analysis.store.get();
    if (isBusy || isMeasuring || render?.content.kind !== "web" || this.isStale(render)) return;
    this.store.update({ view: "tampilan" });
    this.renderer.visit({ isWish: true, run: this.analysis.start(mode) });
  }

  /** The render is of another page than the one that the user wants to see. */
  isStale({ path, route }: Render): boolean {
    const state = this.store.get();
    return path !== state.path || route !== state.route;
  }

  /** The render's page begins to load. Returns what to call once it has. */
  beginLoad({ run, startedAt, content, visit }: Render, renderMs: number): () => void {
    const compileMs = content.kind === "web" ? content.compileMs : undefined;
    const endLoad = this.analysis.beginLoad(run, { startedAt, compileMs, renderMs });
    this.errors.beginLoad();
    const { notice, isNoticeNew } = this.store.get();
    this.store.update({ notice: isNoticeNew ? notice : null, isNoticeNew: false });
    return () => {
      endLoad();
      this.errors.endLoad();
      // It comes anew with each pause in typing, which nobody wants to hear.
      if (visit !== this.seenVisit) announce("Pratinjau tampil.");
      this.seenVisit = visit;
    };
  }

  /** A message of the page. What it says may be forged. */
  receive(text: string, isWish: boolean, run: LoadRun | null): void {
    if (parsePageMessage(text, "loop", MAX_WORD_CHARS)) {
      this.renderer.noteLoop();
      return;
    }
    const form = parseFormMessage(text);
    const error = parsePageErrorMessage(text);
    const times = run && parsePerfMessage(text);
    if (form) this.trail.submit(form, isWish);
    else if (error !== null) this.errors.add(error);
    else if (times) this.analysis.notePage(run, times);
  }

  noteFailure(reason: string): void {
    this.analysis.cancel(`Pengukuran dibatalkan: WebView gagal memuat (${reason}).`);
    this.store.tell(`Halaman tidak dapat ditampilkan: ${reason}`);
  }

  noteGone(render: Render): void {
    this.analysis.cancel("Pengukuran dibatalkan: halaman berhenti menjawab.");
    this.store.update({ gone: render });
  }

  noteFlood(): void {
    this.store.tell(
      "Skrip halaman dihentikan karena mengirim pesan tanpa henti. Periksa perulangannya, lalu muat ulang.",
    );
  }

  noteGrab(): void {
    this.store.tell(
      "Skrip halaman dihentikan karena terus merebut papan ketik dari editor. Muat ulang bila ingin menjalankannya lagi.",
    );
  }
}
