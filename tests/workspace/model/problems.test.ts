// @test stateless
import { describe, expect, test } from "vitest";
import {
  capProblemGroups,
  type Diagnostic,
  diagnosticsEqual,
  groupProblems,
  type ProblemFilter,
  problemCounts,
  problemKey,
  stepProblem,
} from "../../../src/workspace/model/problems.ts";

function problem(message: string, line = 0, extra: Partial<Diagnostic> = {}): Diagnostic {
  const place = { line, character: 0 };
  return { message, range: { start: place, end: place }, ...extra };
}
const ALL: ProblemFilter = { query: "", activePath: null, severity: null };

test("files with errors come first; a problem without known severity is an error", () => {
  const diagnostics = new Map([
    ["a.indo", [problem("w", 0, { severity: 2 }), problem("h", 0, { severity: 4 })]],
    [
      "z.indo",
      [problem("b", 3), problem("w", 0, { severity: 2 }), problem("a", 3, { severity: 7 })],
    ],
    ["kosong.indo", []],
  ]);
  const show = (filter: Partial<ProblemFilter>) =>
    groupProblems(diagnostics, { ...ALL, ...filter }).map(({ path, rows, worst }) => [
      path,
      worst,
      rows.map(({ diagnostic }) => diagnostic.message).join(""),
    ]);
  expect(show({})).toEqual([
    ["z.indo", 1, "abw"],
    ["a.indo", 2, "wh"],
  ]);
  expect(show({ severity: 2 })).toEqual([
    ["a.indo", 2, "w"],
    ["z.indo", 2, "w"],
  ]);
  expect(show({ activePath: "a.indo" })).toEqual([["a.indo", 2, "wh"]]);
  expect(problemCounts(diagnostics)).toEqual({ 1: 2, 2: 2, 3: 0, 4: 1, total: 5 });
});

test.each([
  ["dikenal  Tidak", true],
  ["halaman dikenal", true],
  ["KELAS", true],
  ["kwg 17", true],
  ["dikenal asing", false],
])("the query %j finds the problem: %s", (query, isFound) => {
  const diagnostic = problem("Nama kélas tidak dikenal", 0, { code: 17, source: "kwg" });
  const groups = groupProblems(new Map([["halaman/a.indo", [diagnostic]]]), { ...ALL, query });
  expect(groups.length > 0).toBe(isFound);
});

test("the cap cuts the last group that fits", () => {
  const list = (length: number) => Array.from({ length }, (_, i) => problem("x", i));
  const groups = groupProblems(
    new Map([
      ["a", list(150)],
      ["b", list(100)],
      ["c", list(1)],
    ]),
    ALL,
  );
  const capped = capProblemGroups(groups);
  expect(capped.groups.map(({ rows, totalRows }) => [rows.length, totalRows])).toEqual([
    [150, 150],
    [50, 100],
  ]);
  expect([capped.rendered, capped.total]).toEqual([200, 251]);
  expect(capProblemGroups(groups, 0).groups).toEqual([]);
});

describe("stepping", () => {
  const rows = [
    problem("a"),
    problem("sama", 1),
    problem("sama", 1),
    problem("b", 2),
    problem("sama", 1, { severity: 2 }),
  ].map((diagnostic) => ({ path: "x", diagnostic }));

  test.each([
    [1, ["a", "sama", "b", "a"]],
    [-1, ["b", "sama", "a", "b"]],
  ] as const)("in direction %d reaches every problem, equal ones once", (direction, expected) => {
    let key: string | null = "hilang";
    const seen = expected.map(() => {
      const row = stepProblem(rows, key, direction);
      key = row && problemKey(row);
      return row?.diagnostic.message;
    });
    expect(seen).toEqual(expected);
  });

  test("through nothing gives nothing", () => {
    expect(stepProblem([], null, 1)).toBeNull();
    expect(stepProblem([], null, -1)).toBeNull();
  });
});

test("a publication differs when a shown field does", () => {
  const before = [problem("a", 1, { code: "x" })];
  expect(diagnosticsEqual([], [])).toBe(true);
  expect(diagnosticsEqual([], before)).toBe(false);
  expect(diagnosticsEqual(before, [problem("a", 1, { code: "y" })])).toBe(false);
  expect(diagnosticsEqual(before, [problem("a", 2, { code: "x" })])).toBe(false);
  expect(diagnosticsEqual(before, [{ ...problem("a", 1, { code: "x" }), ...{ tags: [1] } }])).toBe(
    true,
  );
});
