/** What the IDE remembers beside the files, over a device whose storage can fail. */
import { beforeEach, describe, expect, test, vi } from "vitest";

const records = new Map<string, string>();
let isBroken = false;
function device<T>(answer: () => T): T {
  if (isBroken) throw new Error("penyimpanan rusak");
  return answer();
}
const keyValue = {
  get: async (key: string) => device(() => records.get(key) ?? null),
  set: async (key: string, value: string) => void device(() => records.set(key, value)),
  append: async (key: string, value: string) =>
    void device(() => records.set(key, `${records.get(key)}${value}`)),
  setAside: async (key: string, as: string) =>
    void device(() => {
      records.set(as, records.get(key) ?? "");
      records.delete(key);
    }),
  remove: async (key: string) => void device(() => records.delete(key)),
  setSync: (key: string, value: string) => void device(() => records.set(key, value)),
};
vi.mock("../../../src/platform/key-value.ts", () => ({ keyValue }));

beforeEach(() => {
  records.clear();
  isBroken = false;
  vi.resetModules();
  vi.useRealTimers();
});
const paths = (count: number, prefix = "f") => Array.from({ length: count }, (_, i) => prefix + i);

describe("the editor session", () => {
  const start = () => import("../../../src/workspace/store/records/editor-session.ts");
  const format = () => import("../../../src/workspace/model/editor-session-format.ts");

  test("comes back with its tabs and carets, and only for its own workspace", async () => {
    vi.useFakeTimers();
    const before = await start();
    before.rememberCursor("toko", "a", 5);
    before.saveEditorSession("toko", ["2024", "constructor", "a"], "constructor");
    before.rememberCursor("toko", "constructor", 12.7);
    before.rememberCursor("toko", "hilang", 3);
    before.rememberCursor("toko", "a", Number.POSITIVE_INFINITY);
    before.rememberCursor("lain", "a", 1);
    vi.advanceTimersByTime(500);

    vi.resetModules();
    const after = await start();
    const { restoreSession } = await format();
    const stored = await after.loadEditorSession();
    expect(restoreSession(stored, "toko", ["2024", "constructor"])).toEqual({
      workspaceName: "toko",
      openTabs: ["2024", "constructor"],
      activePath: "constructor",
      cursors: new Map([["constructor", 12]]),
    });
    expect(restoreSession(stored, "toko", ["hilang"])).toBeNull();
    expect(restoreSession(stored, "lain", ["a"])).toBeNull();
    expect(["a", "constructor"].map((path) => after.cursorFor("toko", path))).toEqual([null, 12]);
    expect(after.cursorFor("lain", "constructor")).toBeNull();
  });

  test("keeps the active one of too many tabs, and drops what is no path of the workspace", async () => {
    const { normalizeSession } = await format();
    const many = normalizeSession({ workspaceName: "w", openTabs: paths(31), activePath: "f0" });
    expect(many?.openTabs).toEqual(["f0", ...paths(31).slice(2)]);
    expect(many?.activePath).toBe("f0");
    const unsafe = ["/etc", "a/../b", "a//b", "a\\b", "", 7, "a".repeat(513)];
    const session = normalizeSession({
      workspaceName: "w",
      openTabs: [...unsafe, "b", "b"],
      activePath: "a/../b",
      cursors: { "/etc": 1, b: 2e9, c: -1 },
    });
    expect(session).toMatchObject({ openTabs: ["b"], activePath: "b" });
    expect(session?.cursors).toEqual(new Map([["b", 10_000_000]]));
  });

  test("lets the oldest carets go first, and follows renamed and deleted files", async () => {
    const { saveEditorSession, rememberCursor, cursorFor } = await start();
    const { forgetPaths, movePaths } = await import("../../../src/workspace/store/path-memory.ts");
    saveEditorSession("w", ["tab"], "tab");
    for (const path of ["tab", ...paths(119), "f0", "f200"]) rememberCursor("w", path, 1);
    const known = ["tab", ...paths(201)].filter((path) => cursorFor("w", path) !== null);
    expect(known).toEqual(["f0", ...paths(119).slice(61), "f200"]);

    rememberCursor("w", "a/x", 4);
    movePaths((path) => path.replace(/^a\//, "b/"));
    expect([cursorFor("w", "a/x"), cursorFor("w", "b/x")]).toEqual([null, 4]);
    forgetPaths((path) => path.startsWith("b/"));
    expect([cursorFor("w", "b/x"), cursorFor("w", "f0")]).toEqual([null, 1]);
  });
});

test("the console history keeps its newest usable lines", async () => {
  const start = () => import("../../../src/workspace/store/records/console-history.ts");
  const { loadConsoleHistory, saveConsoleHistory } = await start();
  saveConsoleHistory(["ls", " ", "ls", "pwd", "ls", "x".repeat(1001), ...paths(198)]);
  expect(await loadConsoleHistory()).toEqual(["pwd", "ls", ...paths(198)]);
  for (const text of ["{", '{"a":1}', ""]) {
    records.set("kawung-ide.console-history.v1", text);
    expect(await loadConsoleHistory()).toEqual([]);
  }
  isBroken = true;
  expect(await loadConsoleHistory()).toEqual([]);
  saveConsoleHistory(["ls"]);
});

describe("a record that grows", () => {
  const KEY = "catatan";
  const start = async (list: string[] = []) => {
    vi.resetModules();
    const { GrowingRecord } = await import(
      "../../../src/workspace/store/records/growing-record.ts"
    );
    const record = new GrowingRecord<string>(KEY, "Catatan", () => JSON.stringify(list));
    const stored = await record.read<string[]>(
      (whole) => (whole.endsWith("]") ? JSON.parse(whole) : null),
      (state, change) => typeof change === "string" && state.push(change) > 0,
    );
    list.push(...(stored ?? []));
    const add = (...changes: string[]) => {
      list.push(...changes);
      return record.add(changes);
    };
    return { stored, add, record };
  };
  const aside = () => [...records.keys()].filter((key) => key.startsWith(`${KEY}.rusak-`));

  test("is sound wherever a crash has cut its last addition, and grows on", async () => {
    const { add } = await start();
    await add("satu");
    await add("dua", "tiga");
    const before = records.get(KEY) ?? "";
    await add("empat");
    const after = records.get(KEY) ?? "";
    expect(after.startsWith(before)).toBe(true);
    for (let length = before.length; length <= after.length; length++) {
      records.set(KEY, after.slice(0, length));
      const { stored, add } = await start();
      const whole = ["satu", "dua", "tiga", ...(length === after.length ? ["empat"] : [])];
      expect(stored).toEqual(whole);
      await add("lima");
      expect((await start()).stored).toEqual([...whole, "lima"]);
    }
    expect(aside()).toEqual([]);
  });

  test("takes additions in their order, and up to the first that is missing", async () => {
    const lines = ["[]", '[1,"b"]', '[0,"a"]', '[2,"c"]'];
    records.set(KEY, lines.join("\n"));
    expect((await start()).stored).toEqual(["a", "b", "c"]);
    const damaged = lines.toSpliced(1, 1, "[1,");
    records.set(KEY, damaged.join("\n"));
    const { stored, add } = await start();
    expect(stored).toEqual(["a"]);
    expect(aside().map((key) => records.get(key))).toEqual([damaged.join("\n")]);
    await add("d");
    expect((await start()).stored).toEqual(["a", "d"]);
  });

  test("brings everything with the next change after one that failed, and when it has grown long", async () => {
    const { add, record } = await start();
    await add("satu");
    isBroken = true;
    await add("dua");
    isBroken = false;
    await add("tiga");
    expect(records.get(KEY)).toBe('["satu","dua","tiga"]');
    const long = "x".repeat(100_000);
    await add(long);
    expect(records.get(KEY)).toContain("\n");
    // What comes while it is written anew follows.
    await Promise.all([add("empat"), add("lima")]);
    expect(records.get(KEY)).toBe(`["satu","dua","tiga","${long}","empat"]\n[0,"lima"]`);
    record.outdate();
    await add();
    expect(JSON.parse(records.get(KEY) ?? "")).toHaveLength(6);
  });
});

describe("the local history", () => {
  const KEY = "kawung-ide.local-history.v1";
  const start = () => import("../../../src/workspace/store/records/local-history.ts");
  const at = (seconds: number) => vi.setSystemTime(1e12 + seconds * 1000);
  beforeEach(() => vi.useFakeTimers());

  test("takes a version each half minute, and at once when it must", async () => {
    const { snapshotHistory, listHistory } = await start();
    const take = async (second: number, text: string, isForced?: boolean) => {
      at(second);
      await snapshotHistory("w", "a", text, isForced);
    };
    await take(0, "satu");
    await take(10, "dua");
    await take(11, "tiga", true);
    await take(12, "tiga", true);
    await take(41, "empat");
    await take(42, "lima");
    await take(43, "x".repeat(262_145), true);
    const texts = async () => (await listHistory("w", "a")).map(({ text }) => text);
    expect(await texts()).toEqual(["lima", "tiga", "satu"]);
    for (let i = 0; i < 21; i++) await take(100 + i, `v${i}`, true);
    expect(await texts()).toEqual(paths(21, "v").reverse().slice(0, 20));
    expect(await listHistory("lain", "a")).toEqual([]);
  });

  test("takes and keeps versions also when the clock was set back", async () => {
    const load = () => {
      vi.resetModules();
      return start();
    };
    const year = 365 * 24 * 3600;
    for (let i = 0; i < 25; i++) {
      at(i < 12 ? year + i : i);
      // Now and then by another page, but the first one after the change by the same.
      const { snapshotHistory } = await (i % 3 === 1 ? load() : start());
      await snapshotHistory("w", "a", `v${i}`, i !== 12);
    }
    at(100);
    const versions = await (await load()).listHistory("w", "a");
    expect(versions.map(({ text }) => text)).toEqual(paths(25, "v").reverse().slice(0, 20));
    const times = versions.map((version) => version.at);
    expect(times).toEqual(times.toSorted((a, b) => b - a));
    expect(times[0]).toBe(1e12 + 24_000);
  });

  test("lets the oldest versions of all files go when it grows too large", async () => {
    const { snapshotHistory, ...page } = await start();
    const large = "x".repeat(262_000);
    for (const [i, path] of ["tua", "a", "a", "b", "b", "b", "a", "a", "b"].entries()) {
      at(i);
      await snapshotHistory("w", path, large + i, true);
    }
    vi.resetModules();
    for (const { listHistory } of [page, await start()]) {
      const kept = await Promise.all(["tua", "a", "b"].map((path) => listHistory("w", path)));
      expect(kept.map((versions) => versions.length)).toEqual([0, 4, 4]);
    }
  });

  test("follows files that move, and forgets those that go", async () => {
    const { snapshotHistory, listHistory, ...store } = await start();
    const folders = ["a/x", "b/x", "b/y", "b2", "c"];
    for (const [i, path] of folders.entries()) {
      at(i);
      await snapshotHistory("w", path, path);
    }
    await snapshotHistory("lain", "b/x", "lain");
    void store.remapHistory("w", (path) => path.replace(/^a\//, "b/"));
    expect((await listHistory("w", "b/x")).length).toBe(1);
    expect((await listHistory("w", "b/x")).map(({ text }) => text)).toEqual(["b/x", "a/x"]);
    await store.purgeHistory("w", (path) => path === "c" || path.startsWith("b/"));
    const left = Object.keys(JSON.parse(records.get(KEY) ?? ""));
    expect(left).toEqual(["w\0b2", "lain\0b/x"]);
    await store.clearAllHistory();
    expect([records.has(KEY), await listHistory("w", "b2")]).toEqual([false, []]);
  });

  test("survives storage that fails, and data that is damaged", async () => {
    records.set(KEY, JSON.stringify({ "w\0a": [{ at: 1, text: "lama" }] }));
    const { snapshotHistory, listHistory } = await start();
    isBroken = true;
    await snapshotHistory("w", "a", "x");
    expect(await listHistory("w", "a")).toEqual([]);
    isBroken = false;
    await snapshotHistory("w", "a", "baru");
    expect((await listHistory("w", "a")).map(({ text }) => text)).toEqual(["baru", "lama"]);

    const { parseHistory } = await import("../../../src/workspace/model/local-history.ts");
    const version = (time: unknown, text: unknown) => ({ at: time, text });
    const list = [
      version(1, "a"),
      version(3, "b"),
      version(2, "b"),
      version(0, "c"),
      version(4, 5),
    ];
    expect(parseHistory(JSON.stringify({ x: list, y: [null], z: 1 }))?.files).toEqual(
      new Map([["x", [version(3, "b"), version(1, "a")]]]),
    );
    expect(["[1,2]", "{", ""].map(parseHistory)).toEqual([null, null, null]);
  });
});

describe("the snapshot of an earlier version", () => {
  const KEY = "kawung-ide.workspace.v1";
  const start = () => import("../../../src/workspace/store/records/legacy-snapshot.ts");
  const snapshot = { versi: 1, berkas: { "a.indo": "x" }, folder: ["b"], namaWorkspace: " toko" };

  test.each([
    ["{", "JSON snapshot tidak dapat dibaca"],
    [JSON.stringify({ ...snapshot, versi: 2 }), "versi snapshot tidak dikenal"],
    [JSON.stringify({ ...snapshot, berkas: [] }), "daftar berkas snapshot tidak valid"],
    [JSON.stringify({ ...snapshot, folder: [1] }), "daftar folder snapshot tidak valid"],
    [JSON.stringify({ ...snapshot, berkas: { a: 1 } }), "Isi berkas tidak valid: a"],
    [" ".repeat(4_194_305), "snapshot melewati batas lama 4 MB"],
  ])("is refused when damaged (%#)", async (raw, reason) => {
    records.set(KEY, raw);
    expect(await (await start()).loadLegacySnapshot()).toEqual({ kind: "corrupt", raw, reason });
  });

  test("moves to its backup, and goes only when the backup is whole", async () => {
    const { loadLegacySnapshot, backupAndClearLegacy } = await start();
    const raw = JSON.stringify(snapshot);
    records.set(KEY, raw);
    const loaded = {
      kind: "ok",
      raw,
      name: " toko",
      data: { files: snapshot.berkas, dirs: ["b"] },
    };
    expect(await loadLegacySnapshot()).toEqual(loaded);
    isBroken = true;
    expect(await loadLegacySnapshot()).toMatchObject({ kind: "error" });
    expect(await backupAndClearLegacy(raw, false)).toMatchObject({ reason: "penyimpanan rusak" });
    isBroken = false;
    const set = vi.spyOn(keyValue, "set").mockResolvedValue(undefined);
    expect(await backupAndClearLegacy(raw, false)).toMatchObject({ ok: false });
    set.mockRestore();
    expect(records.get(KEY)).toBe(raw);
    expect(await backupAndClearLegacy(raw, true)).toEqual({ ok: true });
    expect([...records]).toEqual([[`${KEY}.corrupt`, raw]]);
    expect(await loadLegacySnapshot()).toEqual({ kind: "none" });
  });
});

describe("the trust in a workspace", () => {
  const start = () => import("../../../src/workspace/store/records/workspace-trust.ts");

  test("an import is untrusted before it takes its place, whatever happens next", async () => {
    const { markImported, loadTrustRecordState, isTrusted, saveTrustRecord } = await start();
    const trusted = async (...trees: string[]) => {
      const stored = await loadTrustRecordState();
      return trees.map((tree) => isTrusted(stored, tree, "toko"));
    };
    const named = (tree: string) => ({ tree, name: `toko ${tree}` });
    expect(await trusted("1")).toEqual([true]);
    await markImported(named("2"), { ...named("1"), trusted: true });
    // Where the version before looks.
    expect(JSON.parse(records.get("kawung-ide.workspace-trust.v1") ?? "")).toMatchObject({
      name: "toko 2",
      trusted: false,
      replaces: { name: "toko 1", trusted: true },
    });
    expect(await trusted("1", "2", "3")).toEqual([true, false, false]);

    // The host is killed before the third has taken the place of the second.
    const undo = await markImported(named("3"), { ...named("2"), trusted: false });
    expect(await trusted("2", "3")).toEqual([false, false]);
    await undo();
    saveTrustRecord({ tree: "2", trusted: true, at: 1 }, "toko 2");
    expect(await trusted("1", "2")).toEqual([false, true]);
    await (await markImported(named("3"), { ...named("2"), trusted: true }))();
    expect(await trusted("2", "3")).toEqual([true, false]);
    expect(isTrusted(await loadTrustRecordState(), "4", "contoh-proyek")).toBe(true);

    isBroken = true;
    await expect(markImported(named("3"), { ...named("2"), trusted: true })).rejects.toThrow(
      "penyimpanan rusak",
    );
    expect(await loadTrustRecordState()).toEqual({
      record: null,
      earlier: [],
      readFailed: true,
    });
  });

  test("what an earlier version has decided by name holds until there is a decision by tree", async () => {
    const { isTrusted, loadTrustRecordState, saveTrustRecord } = await start();
    const OLD = "kawung-ide.workspace-trust.v1";
    const replaces = { name: "kedai", trusted: false };
    records.set(OLD, JSON.stringify({ name: "toko", trusted: true, at: 1, replaces }));
    const stored = await loadTrustRecordState();
    const names = ["toko", "kedai", "baru", "Workspace", "contoh-proyek"];
    expect(names.map((name) => isTrusted(stored, "1", name))).toEqual([
      true,
      false,
      true,
      true,
      true,
    ]);
    records.set(OLD, '{"name":"toko","trus');
    expect(await loadTrustRecordState()).toMatchObject({ readFailed: true });
    saveTrustRecord({ tree: "1", trusted: false, at: 1 }, "toko");
    expect(isTrusted(await loadTrustRecordState(), "1", "toko")).toBe(false);
  });

  test("a damaged record is none", async () => {
    const { parseTrustRecord } = await start();
    const texts = [
      "",
      "{",
      "null",
      '{"name":"a","trusted":true,"at":1}',
      '{"tree":"a","trusted":1,"at":1}',
      '{"tree":"a","trusted":true}',
    ];
    expect(texts.map(parseTrustRecord)).toEqual(texts.map(() => null));
  });
});
