import { expect, test } from "vitest";
import { type CopyPlan, PlanBuilder } from "../../src/screens/transfer/copy-plan.ts";
import {
  CopyCounter,
  type CopyProgress,
  progressLabel,
} from "../../src/screens/transfer/copy-progress.ts";
import { exportPlanSummary, exportSummaryText } from "../../src/screens/transfer/export-folder.ts";
import { periksaBatasEksporZip } from "../../src/screens/transfer/export-zip.ts";
import { planSummary } from "../../src/screens/transfer/import-folder.ts";
import { sameNames } from "../../src/screens/transfer/same-names.ts";
import { buatZipWorkspace, namaZipWorkspace } from "../../src/screens/transfer/zip-archive.ts";
import { formatBytes } from "../../src/ui/numbers.ts";

function planOf(files: readonly [string, number][], dirs: readonly string[] = []): CopyPlan {
  const plan = new PlanBuilder<null>();
  for (const dir of dirs) plan.addFolder(dir);
  for (const [path, size] of files) plan.addFile(path, size, null);
  return plan.finish("toko");
}

test("a plan leaves out names that cannot stand side by side, and folders without end", () => {
  const deep = Array.from({ length: 129 }, (_, i) => "d/".repeat(i + 1).slice(0, -1));
  const plan = planOf(
    [
      ["b", 2],
      ["A.txt", 3],
      ["a.TXT", 9],
      ["x\\y", 9],
      ["é".repeat(128), 9],
      [".env", 0],
    ],
    deep,
  );
  expect(plan.entries.map(({ path }) => path)).toEqual([".env", "A.txt", "b"]);
  expect([plan.totalBytes, plan.unknownSizeCount, plan.dirs.length]).toEqual([5, 0, 127]);
  expect(plan.skipped.map(({ reason }) => reason).sort()).toEqual([
    "duplikat tidak peka huruf",
    "lebih dalam dari 128 tingkat",
    "lebih dalam dari 128 tingkat",
    "nama tidak valid",
    "nama tidak valid",
  ]);
});

test("the questions tell how much goes where, and what is left out or unknown", () => {
  const plan = planOf([
    ["a", 1536],
    ["b", Number.NaN],
    ["B", 1],
  ]);
  expect(planSummary(plan)).toBe(
    '2 berkas (≥ 1,5 KB) dari "toko" akan menggantikan workspace aktif, termasuk berkas biner dan folder seperti node_modules/.git. Ukuran 1 berkas tidak diketahui provider (0/tak dilaporkan), jadi total sebenarnya bisa lebih besar dan baru diketahui saat menyalin. 1 entri dilewati (B: duplikat tidak peka huruf). Workspace lama terhapus dari aplikasi setelah impor berhasil.',
  );
  expect(exportSummaryText(exportPlanSummary(planOf([["a", 5]]), "Unduhan"))).toBe(
    '1 berkas (5 byte) akan diekspor ke folder "Unduhan". Berkas bernama sama di tujuan ditimpa; berkas lain tidak dihapus.',
  );
  expect(periksaBatasEksporZip(5000, 67_108_864)).toBeNull();
  expect(periksaBatasEksporZip(5001, 0)).toContain(
    "5.001 berkas, melampaui batas ekspor ZIP 5.000",
  );
  expect(periksaBatasEksporZip(1, 67_108_865)).toContain("melampaui batas ekspor ZIP 64 MB");
});

test("names are the same for some systems within one folder only", () => {
  const plan = new PlanBuilder<null>((path) => path);
  for (const folder of ["Src", "Src/lib", "src", "src/Lib"]) plan.addFolder(folder);
  for (const file of ["é.txt", "e\u0301.txt", "src/é.txt"]) plan.addFile(file, 1, null);
  expect(sameNames(plan.finish("toko"))).toEqual([
    { path: "src", first: "Src" },
    { path: "é.txt", first: "e\u0301.txt" },
  ]);
});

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

test.each([
  [1023, "1023 byte"],
  [10 * 1024 + 100, "10,1 KB"],
  [1024 * 1024 - 1, "1.024 KB"],
  [1.5 * 1024 ** 4, "1,5 TB"],
  [1024 ** 5, "1.024 TB"],
])("%d bytes are %s", (bytes, text) => expect(formatBytes(bytes)).toBe(text));

test("an archive has a plain name, and no path that leads out of it", async () => {
  const names = ["Proyek Saya", "Ｗｅｂ", "日本語", "..a-.", `${"a".repeat(47)}-b`];
  expect(names.map(namaZipWorkspace)).toEqual([
    "Proyek-Saya",
    "Web",
    "workspace",
    "a",
    "a".repeat(47),
  ]);
  const pack = (...paths: string[]) =>
    buatZipWorkspace(
      "a",
      paths.map((path) => ({ path, data: new Uint8Array() })),
      [],
    );
  await expect(pack("a/../b")).rejects.toThrow("Jalur tidak aman untuk ZIP: a/../b");
});
