/** How long previewed pages take: the page's own times, samples of measured loads, and a report. */
import { formatCount } from "../../platform/numbers.ts";
import { isRecord, parseRecord } from "./page-message.ts";

/** Durations in milliseconds; what was not measured is left out. */
type Durations<Key extends string> = { [Name in Key]?: number };

export type PerfMode = "cold" | "warm";
/**
 * Derived from the list of keys, so a key added there has no row text in `METRICS` and no entry in
 * `summarizeMode` until both are extended, and the compiler reports each gap.
 */
export type PerfMetricKey = (typeof PREVIEW_PERF_METRIC_KEYS)[number];
type PageMetricKey = (typeof PAGE_METRIC_KEYS)[number];

/** Counted from the page's own start. */
export interface PerfMessage extends Durations<PageMetricKey> {
  type: typeof PERF_MESSAGE_TYPE;
}

/** One measured load. */
export interface PerfSample extends Durations<PerfMetricKey> {
  mode: PerfMode;
  totalMs: number;
  /** Milliseconds since 1970. */
  timestamp: number;
}

/**
 * Raw input of one load. Unlike in a sample, the total may be missing and the page may have told
 * nothing.
 */
export interface PerfMeasurement extends Durations<"compileMs" | "renderMs" | "webviewLoadMs"> {
  mode: PerfMode;
  totalMs?: number;
  page?: PerfMessage | null;
  timestamp: number;
}

/**
 * Exists only for at least one measured value. `count` is the number of samples that have this
 * metric, which can be less than the mode's `sampleCount`.
 */
export interface PerfStatistic {
  count: number;
  median: number;
  min: number;
  max: number;
}

export interface PerfModeSummary {
  mode: PerfMode;
  sampleCount: number;
  metrics: Record<PerfMetricKey, PerfStatistic | null>;
}

export type PerfSummary = Record<PerfMode, PerfModeSummary>;

export interface PerfReportRow {
  label: string;
  value: string;
  note: string;
}

/**
 * The order here is the order of the rows in the report.
 */
export const PREVIEW_PERF_METRIC_KEYS = [
  "compileMs",
  "renderMs",
  "webviewLoadMs",
  "domContentLoadedMs",
  "loadMs",
  "firstPaintMs",
  "fcpMs",
  "totalMs",
] as const;
export const PERF_MESSAGE_TYPE = "kwg-preview-perf";
/** UTF-16 units. */
export const MAX_PERF_MESSAGE_CHARS = 4096;
export const MAX_PERF_SAMPLES_PER_MODE = 10;

/**
 * Also the list of what a page may send: `parsePerfMessage` refuses a message with any other key
 * besides `type`.
 */
const PAGE_METRIC_KEYS = ["domContentLoadedMs", "loadMs", "firstPaintMs", "fcpMs"] as const;
const HOST_METRIC_KEYS = ["compileMs", "renderMs", "webviewLoadMs"] as const;

const METRICS: Record<PerfMetricKey, { label: string; note: string; isOfWebView?: true }> = {
  compileMs: { label: "Compile Kawung", note: "Waktu Kawung dikompilasi menjadi HTML/JS." },
  renderMs: {
    label: "Render HTML",
    note: "Waktu menyusun dokumen Pratinjau, termasuk aset proyek.",
  },
  webviewLoadMs: {
    label: "Muat halaman",
    note: "Dari dokumen diberikan sampai halaman selesai dimuat.",
    isOfWebView: true,
  },
  domContentLoadedMs: {
    label: "DOMContentLoaded",
    note: "Sampai struktur halaman selesai dibaca.",
    isOfWebView: true,
  },
  loadMs: {
    label: "Event load",
    note: "Sampai event load selesai; aset luar tidak dimuat di Pratinjau.",
    isOfWebView: true,
  },
  firstPaintMs: {
    label: "First Paint",
    note: "Catatan pertama halaman tampil, bila perangkat mendukungnya.",
    isOfWebView: true,
  },
  fcpMs: {
    label: "First Contentful Paint (FCP)",
    note: "Konten pertama tampil, bila perangkat mendukungnya.",
    isOfWebView: true,
  },
  totalMs: {
    label: "Total",
    note: "Dari mulai menyusun sampai halaman selesai dimuat; fase di atas tumpang tindih, jangan dijumlahkan.",
  },
};

const MODES: Record<PerfMode, { label: string; note: string }> = {
  cold: { label: "Mode dingin (cold) — tanpa cache", note: "Cache mati; aset dibaca ulang." },
  warm: {
    label: "Mode hangat (warm) — cache aktif",
    note: "Cache aktif dan boleh dipakai muatan berikutnya.",
  },
};

/** Takes the text or the object itself; null when it is no such message. */
export function parsePerfMessage(message: unknown): PerfMessage | null {
  let fields = message;
  if (typeof message === "string") {
    // The length is checked before parsing, so an overlong text costs no parsing. An object handed
    // in directly has no such limit.
    fields = message.length <= MAX_PERF_MESSAGE_CHARS ? parseRecord(message) : null;
  }
  if (!isRecord(fields)) return null;
  const { type, ...metrics } = fields;
  if (type !== PERF_MESSAGE_TYPE) return null;
  const keys: readonly string[] = PAGE_METRIC_KEYS;
  // One unknown key or one bad duration rejects the whole message, not just that field. A message
  // with no metrics at all passes, since a page may have been able to measure nothing.
  const areValid = Object.entries(metrics).every(
    ([key, value]) => keys.includes(key) && isDuration(value),
  );
  return areValid ? { type, ...takeDurations(metrics, PAGE_METRIC_KEYS) } : null;
}

/** Null without a total: the page did not finish loading. */
export function assemblePerfSample(measurement: PerfMeasurement): PerfSample | null {
  const { mode, totalMs, timestamp, page } = measurement;
  // Zero counts as a total; only a missing, negative or non-finite one ends here.
  if (!isDuration(totalMs)) return null;
  // Single phases are optional: a bad or absent one is left out of the sample without discarding
  // the rest.
  return {
    mode,
    totalMs,
    timestamp,
    ...takeDurations(measurement, HOST_METRIC_KEYS),
    ...takeDurations(page ?? {}, PAGE_METRIC_KEYS),
  };
}

/** The oldest samples of the same mode make room. */
export function appendPerfSample(
  samples: readonly PerfSample[],
  sample: PerfSample,
  maxPerMode = MAX_PERF_SAMPLES_PER_MODE,
): PerfSample[] {
  const longer = [...samples, sample];
  // How many samples of this mode are over the limit, the new one included. The limit is at least
  // 1, so the new sample itself survives a limit of 0.
  let excess = longer.filter(({ mode }) => mode === sample.mode).length - Math.max(1, maxPerMode);
  // The countdown runs only for samples of the same mode, as `||` skips it for the others. With
  // ten cold samples and a new one, excess is 1: the oldest cold sample meets 1 and is dropped,
  // the next meets 0 and stays. Below the limit excess starts at zero or less and nothing goes.
  return longer.filter(({ mode }) => mode !== sample.mode || excess-- <= 0);
}

export function summarize(samples: readonly PerfSample[]): PerfSummary {
  return { cold: summarizeMode(samples, "cold"), warm: summarizeMode(samples, "warm") };
}

export function buildPerfReport(samples: readonly PerfSample[]): PerfReportRow[] {
  const { cold, warm } = summarize(samples);
  return [cold, warm].flatMap(reportMode);
}

export function formatMs(value: unknown): string {
  if (!isDuration(value)) return "tidak tersedia";
  // One decimal with a comma below 10, whole milliseconds from there on: 4.26 gives "4,3 ms",
  // while 12.6 is rounded to 13 first.
  const text = value < 10 ? value.toFixed(1).replace(".", ",") : formatCount(Math.round(value));
  return `${text} ms`;
}

function summarizeMode(samples: readonly PerfSample[], mode: PerfMode): PerfModeSummary {
  const ofMode = samples.filter((sample) => sample.mode === mode);
  // A sample without the metric yields undefined here, which `statisticOf` filters out.
  const statistic = (key: PerfMetricKey) => statisticOf(ofMode.map((sample) => sample[key]));
  return {
    mode,
    sampleCount: ofMode.length,
    metrics: {
      compileMs: statistic("compileMs"),
      renderMs: statistic("renderMs"),
      webviewLoadMs: statistic("webviewLoadMs"),
      domContentLoadedMs: statistic("domContentLoadedMs"),
      loadMs: statistic("loadMs"),
      firstPaintMs: statistic("firstPaintMs"),
      fcpMs: statistic("fcpMs"),
      totalMs: statistic("totalMs"),
    },
  };
}

function statisticOf(values: readonly unknown[]): PerfStatistic | null {
  // Filtering makes a new array, so sorting leaves the caller's order alone. Without the
  // comparison, numbers would be sorted as text, 10 before 9.
  const sorted = values.filter(isDuration).sort((a, b) => a - b);
  const count = sorted.length;
  const [min] = sorted;
  const max = sorted.at(-1);
  // The two middle values, which coincide for an odd count. Four values give the indexes 1 and 2,
  // three give 1 and 1. An empty list gives index -1, hence undefined and a null result.
  const lower = sorted[(count - 1) >> 1];
  const upper = sorted[count >> 1];
  if (min === undefined || max === undefined || lower === undefined || upper === undefined) {
    return null;
  }
  return { count, median: (lower + upper) / 2, min, max };
}

function reportMode({ mode, sampleCount, metrics }: PerfModeSummary): PerfReportRow[] {
  const { label, note } = MODES[mode];
  if (sampleCount === 0) {
    const advice = `${note} Jalankan analisis mode ini untuk mengukur.`;
    return [{ label, value: "belum ada sampel", note: advice }];
  }
  const head = { label, value: `${sampleCount} sampel`, note };
  // Metrics without any value keep their row, with a text in place of the numbers.
  const rows = PREVIEW_PERF_METRIC_KEYS.map((key) => ({
    label: `${METRICS[key].label} (${mode})`,
    value: describeStatistic(key, metrics[key]),
    note: METRICS[key].note,
  }));
  return [head, ...rows];
}

function describeStatistic(key: PerfMetricKey, statistic: PerfStatistic | null): string {
  if (!statistic) {
    return METRICS[key].isOfWebView
      ? "tidak tersedia di WebView ini"
      : "tidak terukur pada sampel ini";
  }
  const { median, min, max, count } = statistic;
  return `median ${formatMs(median)} · min ${formatMs(min)} · maks ${formatMs(max)} · n=${count}`;
}

function takeDurations<Key extends string>(
  source: Readonly<Partial<Record<Key, unknown>>>,
  keys: readonly Key[],
): Durations<Key> {
  const taken: Durations<Key> = {};
  // Copies only the named keys, so the mode or timestamp of a measurement cannot slip in. A
  // rejected value leaves its key absent rather than undefined.
  for (const key of keys) {
    const value = source[key];
    if (isDuration(value)) taken[key] = value;
  }
  return taken;
}

function isDuration(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value) && value >= 0;
}
