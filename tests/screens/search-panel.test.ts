/*
 * Checks the search panel from its input fields to replacing a result. The first tests cover plain
 * functions for parsing, stepping, labels and scopes, then finding a result again by its place.
 * The last group runs a SearchSession whose worker calls the real search functions in this thread,
 * with an owner that keeps its files in a plain object. A test changes that object and calls
 * follow to tell the session about it.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { replaceCurrent } from "../../src/screens/search/replace-actions.ts";
import { indexFromPlace } from "../../src/screens/search/result-place.ts";
import {
  flattenResults,
  isWrapStep,
  limitRenderedGroups,
  parseExcludeDirsInput,
  parseExtensionsInput,
  resultLabel,
  selectScopeFiles,
  splitScope,
  stepGlobalIndex,
} from "../../src/screens/search/search-panel-model.ts";
import {
  type SearchPanelOwner,
  SearchSession,
  type SearchWorker,
} from "../../src/screens/search/search-session.ts";
import { matchingLines } from "../../src/search/matching-lines.ts";
import { planReplaceAll } from "../../src/search/replace-plan.ts";
import { replaceOne } from "../../src/search/replacement.ts";
import { searchInFiles } from "../../src/search/search-files.ts";

// Blanks, commas and semicolons all separate. Leading dots go, case is lowered, and indo, named
// twice, is kept once.
test.each([
  ["indo ts,.MD; ..indo", ["indo", "ts", "md"]],
  [" ,; ", []],
])("extensions in %j", (text, expected) => expect(parseExtensionsInput(text)).toEqual(expected));

test("folders may have blanks in their names", () => {
  // Here a blank does not separate, and slashes around a name are dropped, so /build/ and build
  // are one folder.
  expect(parseExcludeDirsInput("/build/, hasil akhir;build")).toEqual(["build", "hasil akhir"]);
});

// -1 stands for no current result: a step forward then leads to the first, a step back to the
// last, and neither counts as a wrap. Going from 2 to 0 of 3 does. A single result stepping onto
// itself does not, and without results the index stays -1.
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

// current counts from 0 and the label from 1. The 9 lies past the end and is shown as 3 of 3,
// while -1 leaves the position out.
test.each([
  [-1, 0, 0, 0, "Tidak ada hasil"],
  [-1, 3, 2, 1, "3 hasil di 2 berkas · 1 berkas dilewati"],
  [9, 3, 2, 0, "3 dari 3 hasil di 2 berkas"],
])("result %i of %i in %i files", (current, total, files, skipped, label) => {
  expect(resultLabel({ current, total, files, skipped })).toBe(label);
});

test("the files of a scope, without those that are too large to search", () => {
  // b is one byte over the limit of 1048576, the size of c is unknown, and a is listed twice.
  const files = [
    { path: "a", size: 1 },
    { path: "b", size: 1048577 },
    { path: "c", size: undefined },
    { path: "a", size: 2 },
  ];
  const paths = (...parameters: Parameters<typeof selectScopeFiles>) =>
    selectScopeFiles(...parameters).map(({ path }) => path);
  // Choosing the scope drops the second a but looks at no sizes; that is left to splitScope.
  expect(paths("workspace", files, "b", [])).toEqual(["a", "b", "c"]);
  expect(paths("aktif", files, "b", ["a"])).toEqual(["b"]);
  expect(paths("aktif", files, null, ["a"])).toEqual([]);
  // The order is that of the files, not that in which they were selected.
  expect(paths("dipilih", files, "b", ["c", "a"])).toEqual(["a", "c"]);
  // Each of the last three entries has exactly one reason to be set aside. dist is ignored even
  // though the options name no folders.
  const scope = [...files.slice(0, 3), { path: "dist/a", size: 1 }];
  const { paths: searched, setAside } = splitScope(scope, {});
  expect(searched).toEqual(["a"]);
  expect(setAside.map(({ message }) => message)).toEqual([
    "Dilewati: ukuran berkas melewati batas 1048576 byte.",
    "Dilewati: ukuran berkas tidak diketahui dari indeks.",
    'Dilewati: berada di direktori terabaikan "dist".',
  ]);
});

describe("places of results", () => {
  const find = (files: Record<string, string>, query: string) =>
    searchInFiles(
      Object.entries(files).map(([path, text]) => ({ path, text })),
      { query, regex: true },
    ).perFile;

  // The results are numbered 0 in a, 1 and 2 in b at offsets 0 and 2, and 3 in c. From offset 1 in
  // b the next is therefore 2, and past offset 2 it is 3 in c.
  test.each([
    ["the next one in the file", "b", 1, 2],
    ["one right at the place", "b", 2, 2],
    ["the next file", "b", 3, 3],
    ["the next file, when the place's has no results left", "bb", 0, 3],
    ["none up to the end", "c", 1, -1],
  ])("%s", (_, path, start, expected) => {
    const results = flattenResults(find({ a: "x", b: "x x", c: "x" }, "x"));
    // The path order is passed along because bb has no results: only this list tells that c comes
    // after it.
    expect(indexFromPlace(results, { path, start }, ["a", "b", "bb", "c"])).toBe(expected);
  });

  test("never the line's end that has just been replaced", () => {
    // $ matches emptily at 5, before the line break, and at 9, the end of the text. A place at 5
    // must lead to the second, or putting text at a line's end would find that same end again and
    // again.
    const results = flattenResults(find({ a: "satu;\ndua" }, "$"));
    expect(indexFromPlace(results, { path: "a", start: 5 }, ["a"])).toBe(1);
  });

  test("only the first rows are drawn", () => {
    const perFile = find({ a: "xxx", b: "xxx", c: "x" }, "x");
    // The limit of 4 counts results across files: a takes 3, b gets the 1 that is left, and c has
    // no group. entryBase is the index of a group's first result in the flat list.
    const groups = limitRenderedGroups(perFile, 4).map(({ shown, entryBase }) => [
      shown.length,
      entryBase,
    ]);
    expect(groups).toEqual([
      [3, 0],
      [1, 3],
    ]);
  });
});

describe("SearchSession", () => {
  // The session asks for its work by name, so these keys have to match the names it passes to run.
  const WORK = { searchInFiles, planReplaceAll, replaceOne, matchingLines };
  const worker: SearchWorker = {
    start: () => ({}) as Worker,
    // Being async, it answers with a promise, and an error thrown by the work becomes a rejection.
    run: async (name, ...parameters) => Reflect.apply(WORK[name], null, parameters),
    stop: () => {},
    close: () => {},
  };

  // The files object stays shared with the test: getFiles reads its present texts and
  // onApplyChanges writes into it. The sizes in owner.files are taken once, when the session
  // opens.
  function open(files: Record<string, string>, given: Partial<SearchPanelOwner> = {}) {
    const jumps: string[] = [];
    const owner: SearchPanelOwner = {
      visible: true,
      workspaceName: "toko",
      activePath: "a",
      files: Object.entries(files).map(([path, text]) => ({ path, size: text.length })),
      getFiles: (paths) =>
        paths.flatMap((path) => {
          const content = files[path];
          // A path without a text is left out of the answer.
          return content === undefined ? [] : [{ path, content }];
        }),
      onJump: (path, { line, column }) => jumps.push(`${path}:${line}:${column}`),
      onApplyChanges: (changes) => {
        for (const { path, after } of changes) files[path] = after;
        return { ok: true };
      },
      ...given,
    };
    const start = { initialQuery: "x", initialScope: "workspace" } as const;
    const session = new SearchSession(owner, start, worker);
    // Registered here so that the session is closed even when an expectation fails.
    onTestFinished(() => session.close());
    return {
      session,
      owner,
      jumps,
      settled: () => vi.waitFor(() => expect(session.state.searching).toBe(false), 30_000),
    };
  }

  // A refusal is shown in its own words, while a rejected promise gets a sentence in front of its
  // message.
  test.each([
    [async () => ({ ok: false, message: "Sedang berjalan." }) as const, "Sedang berjalan."],
    [() => Promise.reject(new Error("putus")), "Penggantian gagal: putus"],
  ])("says why nothing was replaced", async (onApplyChanges, text) => {
    const { session, settled } = open({ a: "x" }, { onApplyChanges });
    await settled();
    // Makes a result the current one; without it the first press would just show a result and
    // replace nothing.
    session.step(1);
    await replaceCurrent(session);
    expect(session.state.status).toEqual({ kind: "error", text });
  });

  test("the first press only shows a result; a text that changed since is not touched", async () => {
    const files: Record<string, string> = { a: "x", b: "x" };
    const { session, jumps, settled } = open(files);
    await settled();
    await replaceCurrent(session);
    expect([jumps, files.a]).toEqual([["a:1:1"], "x"]);
    // The x moves from offset 0 to 1 and the session is not told, so its result no longer fits the
    // text it is about to change.
    files.a = "yx";
    await replaceCurrent(session);
    expect([session.state.status?.text, files.a]).toEqual([
      expect.stringMatching("Hasil pencarian sudah tidak sesuai"),
      "yx",
    ]);
  });

  test.each([
    [-1, "b:1:1"],
    [1, "b:1:5"],
  ] as const)(
    "from a result that is gone a step of %i leads to its neighbour",
    async (step, to) => {
      const files: Record<string, string> = { a: "x", b: "x x x", c: "x" };
      const { session, owner, jumps, settled } = open(files);
      await settled();
      // The flat list is a:0, b:0, b:2, b:4, c:0, so this is the middle x of b, in column 3.
      session.show(session.flatResults()[2]);
      // The middle x is gone, while those at offsets 0 and 4 stay. They are the neighbours in
      // columns 1 and 5 that the two steps must reach.
      files.b = "x   x";
      // The entries are the old ones, sizes included; a new list is the sign that texts may have
      // changed.
      session.follow({ ...owner, files: [...owner.files] });
      await vi.waitFor(() => expect(session.state.results.totalCount).toBe(4), 30_000);
      session.step(step);
      expect(jumps).toEqual(["b:1:3", to]);
    },
  );

  test("keeps whole results in view while changed texts are searched again", async () => {
    const files: Record<string, string> = { a: "x", b: "x" };
    const { session, owner, settled } = open(files);
    await settled();
    session.step(1);
    // Collects each total that subscribers get to see. It begins after the step, so that the
    // step's own change does not count.
    const counts = new Set<number>();
    session.store.subscribe(() => counts.add(session.state.results.totalCount));
    files.b = "x x";
    session.follow({ ...owner, files: [...owner.files] });
    await vi.waitFor(() => expect(session.state.results.totalCount).toBe(3), 30_000);
    // Neither the old 2 nor an empty or half-finished total may be announced on the way to 3.
    expect([...counts]).toEqual([3]);
    expect(session.state.place).toEqual({ path: "a", start: 0 });
  });

  test("another workspace begins with its own active file", async () => {
    const { session, owner, settled } = open({ a: "x", b: "x" });
    // Both the selection and the place are set first, so that the change of workspace has
    // something to clear.
    session.choose({ selectedPaths: ["a", "b"] });
    await settled();
    session.step(1);
    session.follow({ ...owner, workspaceName: "lain", activePath: "b" });
    expect(session.state).toMatchObject({ selectedPaths: ["b"], place: null });
  });
});
