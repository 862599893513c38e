import { expect, test } from "vitest";
import { type CopyPlan, PlanBuilder } from "../../../src/screens/transfer/copy-plan.ts";
import {
  exportPlanSummary,
  exportSummaryText,
} from "../../../src/screens/transfer/export-folder.ts";
import { periksaBatasEksporZip } from "../../../src/screens/transfer/export-zip.ts";
import { planSummary } from "../../../src/screens/transfer/import-folder.ts";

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
  const exported = (replaced: number) =>
    exportSummaryText(exportPlanSummary(planOf([["a", 5]]), "Unduhan", replaced));
  expect(exported(0)).toBe('1 berkas (5 byte) akan diekspor ke folder "Unduhan".');
  expect(exported(1)).toContain(
    '"Unduhan". 1 berkas bernama sama di tujuan ditimpa; berkas lain tidak dihapus.',
  );
  expect(periksaBatasEksporZip(5000, 67_108_864)).toBeNull();
  expect(periksaBatasEksporZip(5001, 0)).toContain(
    "5.001 berkas, melampaui batas ekspor ZIP 5.000",
  );
  expect(periksaBatasEksporZip(1, 67_108_865)).toContain("melampaui batas ekspor ZIP 64 MB");
});
