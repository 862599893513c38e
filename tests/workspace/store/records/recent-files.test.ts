import { beforeEach, expect, test, vi } from "vitest";

vi.mock("react", () => ({
  useMemo: (make: () => unknown) => make(),
  useSyncExternalStore: (_: unknown, read: () => unknown) => read(),
}));

const storage = { get: vi.fn(), set: vi.fn(), remove: vi.fn() };
vi.mock("../../../../src/platform/key-value.ts", () => ({ keyValue: storage }));

/** A device that keeps one text, and gives it when it is told to. */
let stored: string | null;
let answer: () => void;
beforeEach(() => {
  const told = new Promise<void>((resolve) => {
    answer = resolve;
  });
  storage.get.mockReset().mockImplementation(async () => {
    await told;
    return stored;
  });
  storage.set.mockReset().mockImplementation(async (_, text) => {
    stored = text;
  });
  storage.remove.mockReset().mockImplementation(async () => {
    stored = null;
  });
});

async function startStore(text: string | null) {
  stored = text;
  vi.resetModules();
  return import("../../../../src/workspace/store/records/recent-files.ts");
}
/** The device answers, and all that waited for it is done. */
async function settle() {
  answer();
  await new Promise((resolve) => setImmediate(resolve));
}
const record = (workspaceName: string, ...paths: string[]) =>
  JSON.stringify({ workspaceName, paths });

test("files touched before the stored ones arrive come first, and none is lost", async () => {
  const store = await startStore(record("w", "a", "b"));
  store.pruneRecentFiles(["a", "b", "c"], "w");
  store.touchRecent("b", "w");
  store.touchRecent("c", "w");
  await settle();
  expect(store.useRecentFiles("w")).toEqual(["c", "b", "a"]);
  expect(stored).toBe(record("w", "c", "b", "a"));

  store.pruneRecentFiles(["b", "c"], "w");
  await settle();
  expect(stored).toBe(record("w", "c", "b"));
  storage.set.mockClear();
  store.touchRecent("c", "w");
  store.pruneRecentFiles(["b", "c"], "w");
  await settle();
  expect(storage.set).not.toHaveBeenCalled();
});

test("another workspace starts a list of its own", async () => {
  const store = await startStore(record("lama", "a"));
  store.touchRecent("x", "baru");
  await settle();
  expect(store.useRecentFiles("baru")).toEqual(["x"]);
  expect(store.useRecentFiles("lama")).toBe(store.useRecentFiles("lain"));
  expect(stored).toBe(record("baru", "x"));
});

test("what was cleared stays away, even when the stored list arrives later", async () => {
  const store = await startStore(record("w", "a"));
  store.touchRecent("b", "w");
  store.clearRecentFiles();
  await settle();
  expect(store.useRecentFiles("w")).toEqual([]);
  expect(stored).toBeNull();
});

test("storage that fails leaves the list in memory", async () => {
  const store = await startStore(null);
  storage.get.mockRejectedValue(new Error("penuh"));
  storage.set.mockRejectedValue(new Error("penuh"));
  for (let i = 0; i < 21; i++) store.touchRecent(`${i}`, "w");
  await settle();
  expect(store.useRecentFiles("w")).toHaveLength(20);
  expect(store.useRecentFiles("w").at(-1)).toBe("1");
});
