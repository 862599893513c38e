import { expect, test } from "vitest";
import {
  CopyCounter,
  type CopyProgress,
  cancellableTransfer,
  passLastMoment,
  progressLabel,
} from "../../../src/screens/transfer/copy-progress.ts";

test("progress is a percentage that never passes 100", () => {
  const progress = {
    filesDone: 1000,
    filesTotal: 2000,
    bytesDone: 3,
    bytesTotal: 2,
    currentPath: "a",
  };
  expect(progressLabel({ ...progress, phase: "menyalin" })).toBe(
    "Menyalin 100% · 1.000/2.000 berkas · 3 byte dari 2 byte\na",
  );
  const empty = { ...progress, bytesTotal: 0, currentPath: "" };
  expect(progressLabel({ ...empty, phase: "menyalin" })).toMatch(/^Menyalin 0% .* 0 byte$/);
  expect(progressLabel({ ...empty, phase: "mengemas" })).toBe("Mengemas… 1.000 berkas (3 byte)");
  expect(progressLabel({ ...empty, phase: "memindai" })).toBe(
    "Memindai folder… 1.000 berkas (3 byte)",
  );
});

test("a copy in two passes is at its end with the last file of the second", () => {
  const seen: [number, number][] = [];
  const plan = { entries: ["a", "b"], totalBytes: 10 };
  const note = ({ filesDone, bytesDone }: CopyProgress) => seen.push([filesDone, bytesDone]);
  const counter = new CopyCounter(plan, note, 2);
  for (const bytes of [4, 6, 4, 6]) counter.add("a", bytes);
  expect(seen[0]).toEqual([0, 2]);
  expect(seen.filter(([files]) => files === 2)).toEqual([[2, 10]]);
});

test("a cancellation is told at once, and no later progress takes its place", () => {
  const told: unknown[] = [];
  const { cancel, signal, onProgress } = cancellableTransfer((view) => told.push(view));
  const counter = new CopyCounter({ entries: ["a"], totalBytes: 1 }, onProgress);
  counter.begin();
  cancel();
  counter.add("a", 1);
  expect([signal.aborted, ...told]).toEqual([
    true,
    { progress: "Menyalin 0% · 0/1 berkas · 0 byte dari 1 byte" },
    { progress: "Membatalkan…", canCancel: false },
  ]);
});

test("a transfer can be cancelled until its last moment, and says so", () => {
  const told: unknown[] = [];
  const early = cancellableTransfer(() => {});
  early.cancel();
  expect(() => passLastMoment(early, "Dibatalkan.")).toThrow("Dibatalkan.");
  const late = cancellableTransfer((view) => told.push(view));
  passLastMoment(late, "Dibatalkan.");
  late.cancel();
  expect([late.signal.aborted, ...told]).toEqual([false, { canCancel: false }]);
});
