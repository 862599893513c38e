/**
 * Measures loads of the previewed page. Each load is timed as a whole, as long as nothing comes between.
 *
 * While the panel for it is open, only loads that the user asks for are measured, and in detail. Such a run
 * begins with the rendering of the page and ends once, with a sample or with the reason why there is none.
 * Late reports of a run that has ended find nobody who waits for them.
 */
import { createStore } from "../../platform/store.ts";
import {
  appendPerfSample,
  assemblePerfSample,
  formatMs,
  type PerfMeasurement,
  type PerfMessage,
  type PerfMode,
  type PerfSample,
} from "./performance.ts";

export interface LoadAnalysisState {
  readonly isOpen: boolean;
  /** Of the latest run. */
  readonly mode: PerfMode;
  readonly isMeasuring: boolean;
  readonly samples: readonly PerfSample[];
  readonly status: string | null;
  /** From the start of the latest render, or from the change of width, until its page had loaded. */
  readonly loadMs: number | null;
}

/** Stands for itself: whoever reports hands it back. */
export interface LoadRun {
  readonly mode: PerfMode;
}

/** What has happened to a page before it loads. */
interface Preparation extends Pick<PerfMeasurement, "compileMs" | "renderMs"> {
  /** When its render began, on the clock of `performance.now()`. */
  startedAt: number;
}

type HostTimes = Pick<PerfMeasurement, "compileMs" | "renderMs" | "webviewLoadMs" | "totalMs">;

/** The page's own times come after its load, or never. */
const PATIENCE_MS = 7000;

const MODES: Record<PerfMode, { short: string; long: string }> = {
  cold: { short: "dingin (cold)", long: "dingin (cold, tanpa cache)" },
  warm: { short: "hangat (warm)", long: "hangat (warm, cache aktif)" },
};

export const perfModeName = (mode: PerfMode) => MODES[mode].short;

export class LoadAnalysis {
  readonly store = createStore<LoadAnalysisState>({
    isOpen: false,
    mode: "cold",
    isMeasuring: false,
    samples: [],
    status: null,
    loadMs: null,
  });
  /** What the next finished load is counted from. */
  private countStart: { at: number } | null = null;
  private run: LoadRun | null = null;
  private host: HostTimes | null = null;
  private page: PerfMessage | null = null;
  private patience: ReturnType<typeof setTimeout> | undefined;

  setOpen(isOpen: boolean): void {
    this.update({ isOpen });
  }

  tell(status: string): void {
    this.update({ status });
  }

  /** The next load is timed from here, on the clock of `performance.now()`. */
  countFrom(at: number): void {
    this.countStart = this.store.get().isOpen ? null : { at };
  }

  /** The time of the next load would say nothing. */
  stopCounting(): void {
    this.countStart = null;
  }

  /** Another page is to come. */
  forgetLoad(): void {
    this.countStart = null;
    this.update({ loadMs: null });
  }

  /** Returns what to call once the page has loaded. */
  beginLoad(run: LoadRun | null, { startedAt, ...prepared }: Preparation): () => void {
    const openedAt = performance.now();
    const { countStart } = this;
    return () => {
      const now = performance.now();
      if (run) {
        const webviewLoadMs = now - openedAt;
        this.noteLoad(run, { ...prepared, webviewLoadMs, totalMs: now - startedAt });
      }
      if (countStart === null || countStart !== this.countStart) return;
      this.countStart = null;
      this.update({ loadMs: now - countStart.at });
    };
  }

  start(mode: PerfMode): LoadRun {
    this.end();
    this.countStart = null;
    this.run = { mode };
    this.update({
      isOpen: true,
      mode,
      isMeasuring: true,
      status: `Mengukur muatan ${MODES[mode].long}…`,
    });
    return this.run;
  }

  isActive(run: LoadRun | null): boolean {
    return run !== null && run === this.run;
  }

  notePage(run: LoadRun, times: PerfMessage): void {
    if (!this.isActive(run) || this.page) return;
    this.page = times;
    this.finishWhenWhole();
  }

  /** Nothing happens when nothing is measured. */
  cancel(status: string): void {
    if (this.run === null) return;
    this.end();
    this.update({ isMeasuring: false, status });
  }

  /** Something came between that changes how long the page takes. */
  interrupt(status: string): void {
    this.cancel(status);
    this.stopCounting();
  }

  clearSamples(status: string): void {
    if (this.store.get().samples.length > 0) this.update({ samples: [], status });
  }

  /** No timer goes on. */
  close(): void {
    this.end();
  }

  private noteLoad(run: LoadRun, times: HostTimes): void {
    if (!this.isActive(run) || this.host) return;
    this.host = times;
    this.finishWhenWhole();
  }

  private finishWhenWhole(): void {
    if (this.host && this.page) this.finish();
    else this.patience ??= setTimeout(() => this.finish(), PATIENCE_MS);
  }

  private finish(): void {
    const { run, host, page } = this;
    if (run === null) return;
    this.end();
    const sample = assemblePerfSample({ ...host, ...run, page, timestamp: Date.now() });
    if (sample === null) {
      const status = "Pengukuran dibatalkan: halaman tidak selesai dimuat.";
      this.update({ isMeasuring: false, status });
      return;
    }
    const missing = page ? "." : " (metrik halaman tidak tiba, ditampilkan tidak tersedia).";
    this.update({
      isMeasuring: false,
      samples: appendPerfSample(this.store.get().samples, sample),
      status: `Sampel ${perfModeName(run.mode)} tersimpan: total ${formatMs(sample.totalMs)}${missing}`,
    });
  }

  private end(): void {
    clearTimeout(this.patience);
    this.patience = undefined;
    this.run = null;
    this.host = null;
    this.page = null;
  }

  private update(changes: Partial<LoadAnalysisState>): void {
    this.store.set({ ...this.store.get(), ...changes });
  }
}
