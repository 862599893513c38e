/*
 * Checks the plain functions behind the search panel: reading its fields, stepping through
 * results, wording the count, and choosing which files are searched. None of them needs a session
 * or a worker.
 */
import { expect, test } from "vitest";
import {
  isWrapStep,
  parseExcludeDirsInput,
  parseExtensionsInput,
  resultLabel,
  selectScopeFiles,
  splitScope,
  stepGlobalIndex,
} from "../../../src/screens/search/search-panel-model.ts";

// Input of separators alone gives an empty list, not one with empty names.
test.each([
  ["indo ts,.MD; ..indo", ["indo", "ts", "md"]],
  [" ,; ", []],
])("extensions in %j", (text, expected) => expect(parseExtensionsInput(text)).toEqual(expected));

test("folders may have blanks in their names", () => {
  expect(parseExcludeDirsInput("/build/, hasil akhir;build")).toEqual(["build", "hasil akhir"]);
});

// A wrap is reported when a step passes an end of the list, as from 2 to 0 of 3. Starting from -1,
// or staying on a single result, is none.
test.each([
  [-1, 3, 1, 0, false],
  [-1, 3, -1, 2, false],
  [2, 3, 1, 0, true],
  [0, 3, -1, 2, true],
  [1, 3, 1, 2, false],
  [0, 1, 1, 0, false],
  [0, 0, 1, -1, false],
] as const)("from result %i of %i by %i comes %i", (from, total, direction, to, wraps) => {
  expect(stepGlobalIndex(from, total, direction)).toBe(to);
  expect(isWrapStep(from, to, total, direction)).toBe(wraps);
});

// An index past the end is held at the last result, and skipped files are mentioned when there are
// some.
test.each([
  [-1, 0, 0, 0, "Tidak ada hasil"],
  [-1, 3, 2, 1, "3 hasil di 2 berkas · 1 berkas dilewati"],
  [9, 3, 2, 0, "3 dari 3 hasil di 2 berkas"],
])("result %i of %i in %i files", (current, total, files, skipped, label) => {
  expect(resultLabel({ current, total, files, skipped })).toBe(label);
});

test("the files of a scope, without those that are too large to search", () => {
  const files = [
    { path: "a", size: 1 },
    { path: "b", size: 1048577 },
    { path: "c", size: undefined },
    { path: "a", size: 2 },
  ];
  const paths = (...parameters: Parameters<typeof selectScopeFiles>) =>
    selectScopeFiles(...parameters).map(({ path }) => path);
  // b and c are still there: too large or unknown sizes are sorted out afterwards by splitScope,
  // which gives a message for each.
  expect(paths("workspace", files, "b", [])).toEqual(["a", "b", "c"]);
  expect(paths("aktif", files, "b", ["a"])).toEqual(["b"]);
  // Without an active file this scope is empty; the selection does not step in.
  expect(paths("aktif", files, null, ["a"])).toEqual([]);
  expect(paths("dipilih", files, "b", ["c", "a"])).toEqual(["a", "c"]);
  // The slice leaves out the second a, so that one file is searched and three are set aside.
  const scope = [...files.slice(0, 3), { path: "dist/a", size: 1 }];
  const { paths: searched, setAside } = splitScope(scope, {});
  expect(searched).toEqual(["a"]);
  expect(setAside.map(({ message }) => message)).toEqual([
    "Dilewati: ukuran berkas melewati batas 1048576 byte.",
    "Dilewati: ukuran berkas tidak diketahui dari indeks.",
    'Dilewati: berada di direktori terabaikan "dist".',
  ]);
});
