import { expect, test } from "vitest";
import {
  appendPerfSample,
  assemblePerfSample,
  buildPerfReport,
  formatMs,
  type PerfMode,
  type PerfSample,
  parsePerfMessage,
} from "../../../src/screens/preview/performance.ts";

const sample = (mode: PerfMode, totalMs: number, timestamp = 0): PerfSample => ({
  mode,
  totalMs,
  timestamp,
});

test.each([
  [{ type: "kwg-preview-perf", loadMs: 3 }, true],
  ['{"type":"kwg-preview-perf","loadMs":3}', true],
  [{ type: "lain", loadMs: 3 }, false],
  [{ type: "kwg-preview-perf", x: 3 }, false],
  [{ type: "kwg-preview-perf", loadMs: -1 }, false],
  [{ type: "kwg-preview-perf", totalMs: 1 }, false],
  [["kwg-preview-perf"], false],
  [`{"type":"kwg-preview-perf"}${" ".repeat(4096)}`, false],
  ["{", false],
])("message %j", (message, isValid) => {
  expect(parsePerfMessage(message) !== null).toBe(isValid);
});

test("a sample holds what was measured, and needs a total", () => {
  const page = { type: "kwg-preview-perf", loadMs: 3 } as const;
  const measurement = {
    mode: "cold",
    compileMs: Number.NaN,
    renderMs: 1,
    page,
    timestamp: 9,
  } as const;
  expect(assemblePerfSample({ ...measurement, totalMs: 5 })).toEqual({
    mode: "cold",
    totalMs: 5,
    timestamp: 9,
    renderMs: 1,
    loadMs: 3,
  });
  expect(assemblePerfSample({ ...measurement, totalMs: Number.POSITIVE_INFINITY })).toBeNull();
  expect(assemblePerfSample({ ...measurement, page: null })).toBeNull();
});

test("the oldest samples of the same mode make room", () => {
  let samples = [sample("warm", 0)];
  for (let i = 0; i < 12; i++) samples = appendPerfSample(samples, sample("cold", i));
  expect(samples.map(({ mode, totalMs }) => `${mode}${totalMs}`).slice(0, 3)).toEqual([
    "warm0",
    "cold2",
    "cold3",
  ]);
  expect(
    appendPerfSample(samples, sample("warm", 1), 0).filter(({ mode }) => mode === "warm"),
  ).toEqual([sample("warm", 1)]);
});

test("the report: one row for a mode without samples, else nine", () => {
  expect(buildPerfReport([])).toEqual([
    {
      label: "Mode dingin (cold) — tanpa cache",
      value: "belum ada sampel",
      note: "Cache mati; aset dibaca ulang. Jalankan analisis mode ini untuk mengukur.",
    },
    {
      label: "Mode hangat (warm) — cache aktif",
      value: "belum ada sampel",
      note: "Cache aktif dan boleh dipakai muatan berikutnya. Jalankan analisis mode ini untuk mengukur.",
    },
  ]);
  const samples = [5, 1, 3].map((total) => sample("warm", total));
  const rows = buildPerfReport([...samples, sample("cold", 4), sample("cold", 8)]);
  expect(rows.slice(0, 4).map(({ label, value }) => [label, value])).toEqual([
    ["Mode dingin (cold) — tanpa cache", "2 sampel"],
    ["Compile Kawung (cold)", "tidak terukur pada sampel ini"],
    ["Render HTML (cold)", "tidak terukur pada sampel ini"],
    ["Muat halaman (cold)", "tidak tersedia di WebView ini"],
  ]);
  expect(rows[8]?.value).toBe("median 6,0 ms · min 4,0 ms · maks 8,0 ms · n=2");
  expect(rows[17]?.value).toBe("median 3,0 ms · min 1,0 ms · maks 5,0 ms · n=3");
});

test.each([
  [3.14, "3,1 ms"],
  [10, "10 ms"],
  [1234.4, "1.234 ms"],
  [-1, "tidak tersedia"],
  [null, "tidak tersedia"],
])("%s as %s", (value, text) => {
  expect(formatMs(value)).toBe(text);
});
