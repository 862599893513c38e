/**
 * Searches and replaces beside the page. A pattern that passes the guard can still run for minutes, and
 * nothing but the end of its thread stops it; the next work then starts a new one.
 */
import type { SearchWork, WorkAnswer, WorkRequest } from "./search-worker.ts";
import SearchWorker from "./search-worker.ts?worker&inline";

/** For one step of some megabytes, which even a slow phone searches in a fraction of this. */
const PATIENCE_MS = 5000;
const TOO_SLOW = `Pola ini terlalu berat: dihentikan setelah ${PATIENCE_MS / 1000} detik tanpa kemajuan. Sederhanakan pola, mis. tanpa pengulangan di dalam pengulangan.`;

export class SearchThread {
  private worker: Worker | null = null;
  /** Fails the work that is under way. */
  private fail: ((reason: string) => void) | null = null;

  /** Starting takes a moment, in which the first files can be read. */
  start(): Worker {
    this.worker ??= new SearchWorker();
    return this.worker;
  }

  /** One work at a time: what still runs is ended. */
  run<Name extends keyof SearchWork>(
    name: Name,
    ...parameters: Parameters<SearchWork[Name]>
  ): Promise<ReturnType<SearchWork[Name]>> {
    this.stop();
    const worker = this.start();
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => this.stop(TOO_SLOW), PATIENCE_MS);
      const settle = () => {
        clearTimeout(timer);
        this.fail = null;
      };
      this.fail = (reason) => {
        settle();
        reject(new Error(reason));
      };
      worker.onerror = () => this.stop("Pencarian gagal dimulai. Muat ulang aplikasi.");
      worker.onmessage = ({ data }: MessageEvent<WorkAnswer>) => {
        if ("error" in data) return this.fail?.(data.error);
        settle();
        // The worker answers with what the function of this name has returned.
        resolve(data.result as ReturnType<SearchWork[Name]>);
      };
      const request: WorkRequest<Name> = { name, parameters };
      worker.postMessage(request);
    });
  }

  /** Ends the work that is under way, whatever it does. */
  stop(reason = "Pencarian dihentikan."): void {
    if (!this.fail) return;
    this.worker?.terminate();
    this.worker = null;
    this.fail(reason);
  }

  close(): void {
    this.stop();
    this.worker?.terminate();
    this.worker = null;
  }
}
