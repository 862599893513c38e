/** How far a transfer is, and how it ends early. */
import { formatBytes, formatCount } from "../../platform/numbers.ts";

export interface CopyProgress {
  phase: "memindai" | "menyalin" | "mengemas" | "selesai";
  filesDone: number;
  /** 0 while scanning. */
  filesTotal: number;
  bytesDone: number;
  bytesTotal: number;
  /** The folder being scanned or the file just copied. */
  currentPath: string;
}

export interface TransferOptions {
  signal?: AbortSignal;
  onProgress?: (progress: CopyProgress) => void;
  /** From here on nothing can be cancelled, see `passLastMoment`. */
  onLastMoment?: () => void;
}

/** What a running transfer shows its user. */
export interface TransferView {
  progress: string;
  /** There is a button for it exactly as long. */
  canCancel: boolean;
}

const REPORT_EVERY_MS = 100;

/** For a transfer that its user can end early, as long as `canCancel` is shown. */
export function cancellableTransfer(
  show: (view: Partial<TransferView>) => void,
): Required<TransferOptions> & { cancel: () => void } {
  const stop = new AbortController();
  let canCancel = true;
  return {
    signal: stop.signal,
    onProgress: (progress) => {
      if (!stop.signal.aborted) show({ progress: progressLabel(progress) });
    },
    onLastMoment: () => {
      canCancel = false;
      show({ canCancel });
    },
    cancel: () => {
      if (!canCancel) return;
      canCancel = false;
      // What is under way may take a moment to end.
      show({ progress: "Membatalkan…", canCancel });
      stop.abort();
    },
  };
}

export function progressLabel(progress: CopyProgress): string {
  const { phase, filesDone, filesTotal, bytesDone, bytesTotal, currentPath } = progress;
  const done = `${formatCount(filesDone)} berkas (${formatBytes(bytesDone)})`;
  if (phase === "memindai") return `Memindai folder… ${done}`;
  if (phase === "mengemas") return `Mengemas… ${done}`;
  if (phase === "selesai") return `Selesai: ${done}`;
  const percent = bytesTotal === 0 ? 0 : Math.min(100, Math.floor((bytesDone / bytesTotal) * 100));
  const files = `${formatCount(filesDone)}/${formatCount(filesTotal)} berkas`;
  const bytes = `${formatBytes(bytesDone)} dari ${formatBytes(bytesTotal)}`;
  const path = currentPath === "" ? "" : `\n${currentPath}`;
  return `Menyalin ${percent}% · ${files} · ${bytes}${path}`;
}

/** Passes on the first report and the last, and of those between only some. */
export function reportSometimes(
  onProgress: TransferOptions["onProgress"],
): (progress: CopyProgress) => void {
  let last = Number.NEGATIVE_INFINITY;
  return (progress) => {
    const now = performance.now();
    const isLast = progress.filesTotal > 0 && progress.filesDone === progress.filesTotal;
    if (now - last < REPORT_EVERY_MS && !isLast) return;
    last = now;
    onProgress?.(progress);
  };
}

/**
 * Counts the files of a plan as they are copied, and reports that. Where each is copied several times,
 * every `passes`th part of that counts, so that the whole moves on until the last copy is made.
 */
export class CopyCounter {
  private filesAdded = 0;
  private bytesAdded = 0;
  private readonly passes: number;
  private readonly totals: Pick<CopyProgress, "filesTotal" | "bytesTotal">;
  private readonly report: (progress: CopyProgress) => void;

  constructor(
    plan: { entries: readonly unknown[]; totalBytes: number },
    onProgress: TransferOptions["onProgress"],
    passes = 1,
  ) {
    this.passes = passes;
    this.totals = { filesTotal: plan.entries.length, bytesTotal: plan.totalBytes };
    this.report = reportSometimes(onProgress);
  }

  get filesDone(): number {
    return Math.floor(this.filesAdded / this.passes);
  }

  get bytesDone(): number {
    return Math.floor(this.bytesAdded / this.passes);
  }

  /** Tells that copying has begun: the first files may take long. */
  begin(): void {
    this.tell("");
  }

  add(currentPath: string, bytes: number): void {
    this.filesAdded++;
    this.bytesAdded += bytes;
    this.tell(currentPath);
  }

  private tell(currentPath: string): void {
    const { filesDone, bytesDone } = this;
    this.report({ ...this.totals, phase: "menyalin", filesDone, bytesDone, currentPath });
  }
}

/** By the user; when a browser stops something by itself, that is a failure. */
export class Cancellation extends Error {}

export function stopIfCancelled(signal: AbortSignal | undefined, message: string): void {
  if (signal?.aborted) throw new Cancellation(message);
}

/**
 * To be called right before the step that nothing takes back: whoever cancels before it has changed nothing, and after
 * it there is nothing to cancel. Only the files of a folder export come into place one by one, and it can be cancelled
 * until the last.
 */
export function passLastMoment(
  { signal, onLastMoment }: TransferOptions,
  cancelledMessage: string,
): void {
  stopIfCancelled(signal, cancelledMessage);
  onLastMoment?.();
}
