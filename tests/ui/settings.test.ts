import { afterEach, beforeEach, expect, test, vi } from "vitest";

vi.mock("react", () => ({
  useMemo: (make: () => unknown) => make(),
  useSyncExternalStore: (_: unknown, read: () => unknown) => read(),
}));

const storage = { get: vi.fn(), set: vi.fn() };
vi.mock("../../src/platform/key-value.ts", () => ({ keyValue: storage }));

const CANONICAL =
  '{"editorFontSize":14,"largeTargets":false,"themePreference":"gelap","onboardingSeen":false,"terminalReadAloud":false}';
const written = () => storage.set.mock.calls.map(([, text]) => text);

/** The store starts loading as soon as its module does. */
async function startStore(stored: string | null | Error) {
  storage.get.mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve));
    if (stored instanceof Error) throw stored;
    return stored;
  });
  vi.resetModules();
  return import("../../src/ui/settings.ts");
}

beforeEach(() => {
  vi.useFakeTimers();
  storage.get.mockReset();
  storage.set.mockReset().mockResolvedValue(undefined);
});
afterEach(() => {
  vi.useRealTimers();
});

test.each([
  ["nothing stored", null, []],
  ["the canonical record", CANONICAL, []],
  ["another layout", CANONICAL.replace(",", ", "), [CANONICAL]],
  ["a damaged record", '{"editorFontSize":18,', [CANONICAL]],
  [
    "wrong values beside a valid one",
    '{"editorFontSize":"14","themePreference":"Terang","largeTargets":true,"x":1}',
    [CANONICAL.replace('"largeTargets":false', '"largeTargets":true')],
  ],
])("loading %s writes back only what differs", async (_, stored, expected) => {
  const store = await startStore(stored);
  await vi.runAllTimersAsync();
  expect(written()).toEqual(expected);
  expect(store.useShowOnboarding()).toBe(true);
});

test("a choice made before loading wins over the stored one", async () => {
  const stored = '{"editorFontSize":12,"themePreference":"terang"}';
  const store = await startStore(stored);
  store.changeSetting(store.SETTINGS.editorFontSize, 18);
  expect(store.useSetting(store.SETTINGS.editorFontSize)).toBe(18);
  await vi.runAllTimersAsync();
  expect(store.useSetting(store.SETTINGS.editorFontSize)).toBe(18);
  expect(store.useSetting(store.SETTINGS.theme)).toBe("terang");
  expect(written()).toHaveLength(1);
  expect(JSON.parse(written()[0])).toMatchObject({ editorFontSize: 18, themePreference: "terang" });
});

test("storage that cannot be read is tried three times, then the app goes on and says so", async () => {
  const store = await startStore(new Error("tidak menjawab"));
  await vi.advanceTimersByTimeAsync(1199);
  expect(store.useSettingsLoaded()).toBe(false);
  await vi.advanceTimersByTimeAsync(10);
  expect(store.useSettingsLoaded()).toBe(true);
  expect(store.useSettingsPersistError()).toBe(
    "Preferensi tersimpan gagal dibaca (tidak menjawab). Pilihan yang tampil mungkin bukan pilihan tersimpanmu.",
  );
  store.changeSetting(store.SETTINGS.largeTargets, true);
  await vi.runAllTimersAsync();
  expect(store.useSettingsPersistError()).toBeNull();
});

test("writes follow one another, and only the latest outcome counts", async () => {
  const store = await startStore(CANONICAL);
  await vi.runAllTimersAsync();
  storage.set.mockRejectedValueOnce(new Error("penuh"));
  store.changeSetting(store.SETTINGS.editorFontSize, 16);
  store.changeSetting(store.SETTINGS.editorFontSize, 16);
  store.changeSetting(store.SETTINGS.editorFontSize, 18);
  await vi.runAllTimersAsync();
  expect(written().map((text) => JSON.parse(text).editorFontSize)).toEqual([16, 18]);
  expect(store.useSettingsPersistError()).toBeNull();

  storage.set.mockRejectedValueOnce(new Error("penuh"));
  store.changeSetting(store.SETTINGS.editorFontSize, 11);
  await vi.runAllTimersAsync();
  expect(store.useSetting(store.SETTINGS.editorFontSize)).toBe(11);
  expect(store.useSettingsPersistError()).toBe(
    "Preferensi belum tersimpan (penuh). Pilihan berlaku sesi ini. Ubah lagi untuk menyimpan ulang.",
  );
});
