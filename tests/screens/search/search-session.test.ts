/*
 * Checks a SearchSession through its whole round: searching on opening, stepping, replacing, and
 * following an owner whose files, visibility or workspace change. The worker runs the real search
 * functions in this thread, and the owner's files are a plain object that tests edit behind the
 * session's back. Several tests swap getFiles for one that fails or that changes the session while
 * texts are being read, which puts a user's action right into the waiting time.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { replaceCurrent } from "../../../src/screens/search/replace-actions.ts";
import {
  type SearchPanelOwner,
  SearchSession,
  type SearchWorker,
} from "../../../src/screens/search/search-session.ts";
import { matchingLines } from "../../../src/search/matching-lines.ts";
import { planReplaceAll } from "../../../src/search/replace-plan.ts";
import { replaceOne } from "../../../src/search/replacement.ts";
import { searchInFiles } from "../../../src/search/search-files.ts";

describe("SearchSession", () => {
  const WORK = { searchInFiles, planReplaceAll, replaceOne, matchingLines };
  const worker: SearchWorker = {
    start: () => ({}) as Worker,
    // The name picks the function, and async turns both its result and its errors into a promise.
    run: async (name, ...parameters) => Reflect.apply(WORK[name], null, parameters),
    stop: () => {},
    close: () => {},
  };

  // Tests hold on to the files object they pass in, so writing to it changes what getFiles will
  // answer next. Entries in given replace the defaults because they are spread last.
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
          return content === undefined ? [] : [{ path, content }];
        }),
      onJump: (path, { line, column }) => jumps.push(`${path}:${line}:${column}`),
      watchUser: () => () => true,
      onApplyChanges: (changes) => {
        for (const { path, after } of changes) files[path] = after;
        return { ok: true };
      },
      ...given,
    };
    const start = { initialQuery: "x", initialScope: "workspace" } as const;
    const session = new SearchSession(owner, start, worker);
    onTestFinished(() => session.close());
    return {
      session,
      owner,
      jumps,
      // Waits for the search to end; results read before that may not be there yet.
      settled: () => vi.waitFor(() => expect(session.state.searching).toBe(false), 30_000),
    };
  }

  test.each([
    [async () => ({ ok: false, message: "Sedang berjalan." }) as const, "Sedang berjalan."],
    [() => Promise.reject(new Error("putus")), "Penggantian gagal: putus"],
  ])("says why nothing was replaced", async (onApplyChanges, text) => {
    const { session, settled } = open({ a: "x" }, { onApplyChanges });
    await settled();
    // A replacement needs a current result, which this step provides.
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
    // Changed without follow, so the session still holds the result at offset 0, where there is
    // now a y.
    files.a = "yx";
    await replaceCurrent(session);
    expect([session.state.status?.text, files.a]).toEqual([
      expect.stringMatching("Hasil pencarian sudah tidak sesuai"),
      "yx",
    ]);
  });

  test("a replacement is about what stood in the fields when it was asked for", async () => {
    const files: Record<string, string> = { a: "x y" };
    const { session, owner, jumps, settled } = open(files);
    await settled();
    session.step(1);
    session.set({ replacement: "baru" });
    // Changes the field in the middle of the replacement, while its texts are being fetched. The
    // result must still be "baru" and not "baru sete".
    const getFiles = async (paths: readonly string[]) => {
      session.set({ replacement: "baru sete" });
      return owner.getFiles(paths);
    };
    // Set directly and not through follow, so the session is not told of a change.
    session.owner = { ...owner, getFiles };
    await replaceCurrent(session);
    expect(files.a).toBe("baru y");

    // The search for it has not begun.
    session.edit({ query: "y" });
    // This press has to find y first, and like any first press it shows the result without
    // replacing it: y stands at offset 5 of "baru y", which is column 6.
    await replaceCurrent(session);
    expect([files.a, jumps.at(-1)]).toEqual(["baru y", "a:1:6"]);
  });

  test.each<[string, (session: SearchSession) => void]>([
    ["types on", (session) => session.set({ replacement: "baru sete" })],
    ["chooses another result", (session) => session.set({ place: { path: "a", start: 2 } })],
  ])("nothing is replaced when its user %s before the results are there", async (_, goOn) => {
    // Two results, so that the user can move to the one at offset 2.
    const files: Record<string, string> = { a: "x x" };
    const { session, owner, settled } = open(files);
    await settled();
    session.step(1);
    session.set({ replacement: "baru" });
    // The panel is hidden and then shown with the new getFiles, so goOn runs as the texts are read
    // and the change comes before the results do. Here the replacement must be given up, since
    // what the user now sees is no longer what was asked for.
    session.follow({ ...owner, visible: false });
    const getFiles = async (paths: readonly string[]) => {
      goOn(session);
      return owner.getFiles(paths);
    };
    session.follow({ ...owner, getFiles });
    await replaceCurrent(session);
    expect(files.a).toBe("x x");
  });

  test("a search that could not read the files is made again by Enter, and when they change", async () => {
    const files: Record<string, string> = { a: "x" };
    const getFiles = vi.fn(() => Promise.reject(new Error("Perangkat tidak menjawab.")));
    const { session, owner, jumps, settled } = open(files, { getFiles });
    // A function, because the state has to be read anew at each check.
    const found = () => session.state.results.totalCount;
    await vi.waitFor(() => expect(session.state.error).toBe("Perangkat tidak menjawab."), 30_000);
    // A second session is opened just to borrow a getFiles that answers.
    const answering = open(files).owner;
    session.follow({ ...owner, getFiles: answering.getFiles, files: [...owner.files] });
    await vi.waitFor(() => expect(found()).toBe(1), 30_000);
    // The owner's own getFiles rejects, so this new list brings the error back.
    session.follow({ ...owner, files: [...owner.files] });
    await vi.waitFor(() => expect(session.state.error).not.toBeNull(), 30_000);
    // Assigned without follow, so nothing starts a search until submit does.
    session.owner = { ...owner, getFiles: answering.getFiles };
    await session.submit();
    await settled();
    // Enter repeated the search and also went to its first result.
    expect([found(), jumps]).toEqual([1, ["a:1:1"]]);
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
      // Index 2 of a:0, b:0, b:2, b:4, c:0 is the x in column 3 of b, which the next line removes.
      session.show(session.flatResults()[2]);
      files.b = "x   x";
      session.follow({ ...owner, files: [...owner.files] });
      // Four results are left, one fewer than before, which shows that the new search is in.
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
    // A set of the totals seen by subscribers from here on; a single 3 in it means that the
    // results were exchanged in one go.
    const counts = new Set<number>();
    session.store.subscribe(() => counts.add(session.state.results.totalCount));
    files.b = "x x";
    session.follow({ ...owner, files: [...owner.files] });
    await vi.waitFor(() => expect(session.state.results.totalCount).toBe(3), 30_000);
    expect([...counts]).toEqual([3]);
    // The place is kept as path and offset, so the added result in b does not move it.
    expect(session.state.place).toEqual({ path: "a", start: 0 });
  });

  test("another workspace begins with its own active file", async () => {
    const { session, owner, settled } = open({ a: "x", b: "x" });
    session.choose({ selectedPaths: ["a", "b"] });
    await settled();
    session.step(1);
    // The new name is what makes this another workspace: the selection falls back to its active
    // file b, and the place, which belonged to the old files, is cleared.
    session.follow({ ...owner, workspaceName: "lain", activePath: "b" });
    expect(session.state).toMatchObject({ selectedPaths: ["b"], place: null });
  });
});
