import { beforeEach, describe, expect, it, vi } from "vitest";

type Listener = (event: { sessionId: string; data: string; exitCode: number }) => void;

const listeners: Record<string, Set<Listener>> = { onOutput: new Set(), onExit: new Set() };
const terminal = {
  start: vi.fn(async () => "s1"),
  write: vi.fn(async (_session: string, base64: string) => atob(base64).length),
  resize: vi.fn(async () => {}),
  stop: vi.fn(async () => {}),
  addListener(name: string, listener: Listener) {
    listeners[name]?.add(listener);
    return { remove: () => listeners[name]?.delete(listener) };
  },
  release: vi.fn(),
  lstatKind: vi.fn((): unknown => "dir"),
  deleteTreeNoFollow: vi.fn((): unknown => true),
  scanSafChildren: vi.fn(async (): Promise<unknown> => []),
};
let present: object | null = terminal;
vi.mock("../../../src/platform/native.ts", () => ({ findNativeModule: () => present }));

beforeEach(() => {
  vi.resetModules();
  present = terminal;
  vi.clearAllMocks();
});
const bridge = () => import("../../../src/workspace/disk/native-bridge.ts");
const files = () => import("../../../src/workspace/disk/native-files.ts");

describe("the native bridge", () => {
  it("starts, feeds and hears one session", async () => {
    const { startTerminal, subscribeTerminal, writeTerminal } = await bridge();
    await startTerminal({ rows: 0, cols: Number.NaN }, " /proyek// ");
    expect(terminal.start).toHaveBeenCalledWith(1, 80, "/proyek");
    await startTerminal({ rows: 24.9, cols: 5000 }, "relatif");
    expect(terminal.start).toHaveBeenLastCalledWith(24, 1000, "");

    expect(await writeTerminal("s1", "x".repeat(40_000))).toBe(40_000);
    const sizes = terminal.write.mock.calls.map(([, base64]) => atob(base64).length);
    expect(sizes).toEqual([16384, 16384, 7232]);
    expect(await writeTerminal("s1", "")).toBe(0);
    terminal.write.mockResolvedValueOnce(1);
    await expect(writeTerminal("s1", "abc")).rejects.toThrow("hanya menerima 1 dari 3 byte");

    const heard: unknown[] = [];
    const subscription = subscribeTerminal("s1", {
      onOutput: (bytes) => heard.push(new TextDecoder().decode(bytes)),
      onExit: (code) => heard.push(code),
    });
    expect(terminal.release).toHaveBeenCalledWith("s1");
    const tell = (sessionId: string) => {
      for (const name of ["onOutput", "onExit"]) {
        for (const listener of listeners[name] ?? []) {
          listener({ sessionId, data: btoa("hai"), exitCode: 3 });
        }
      }
    };
    tell("s2");
    tell("s1");
    subscription.remove();
    tell("s1");
    expect(heard).toEqual(["hai", 3]);
  });

  it("says what is missing", async () => {
    const { isTerminalAvailable, jalankanGitNative } = await bridge();
    expect(isTerminalAvailable()).toBe(true);
    await expect(jalankanGitNative("/", [])).rejects.toThrow(
      "Git belum terpasang di perangkat ini",
    );
    present = null;
    vi.resetModules();
    const without = await bridge();
    expect(without.isTerminalAvailable()).toBe(false);
    expect(() => without.subscribeTerminal("s1", {})).toThrow("Terminal sistem tidak tersedia");
    await expect(without.stopTerminal("s1")).rejects.toThrow("Terminal sistem tidak tersedia");
  });

  it.each([
    [
      Object.assign(new Error("x"), { code: "ERR_TERMINAL_CLOSED" }),
      "Sesi terminal sudah berakhir.",
    ],
    ["gagal: ERR_TERMINAL_CWD", /^Folder awal terminal tidak dapat dibuka/],
    [new Error("a Caused by: b Caused by:  Memori habis "), "Memori habis"],
    [new Error("forkpty(3) failed"), "Terjadi galat pada terminal. Coba lagi."],
    [Object.assign(new Error("constructor"), { code: "constructor" }), "constructor"],
    ["x".repeat(201), "Terjadi galat pada terminal. Coba lagi."],
    [null, "Terjadi galat pada terminal. Coba lagi."],
  ])("puts %s into words", async (error, text) => {
    expect((await bridge()).describeTerminalError(error)).toMatch(text);
  });

  it("starts only in folders that the device knows", async () => {
    const { normalizeTerminalCwd } = await bridge();
    const folders = ["/", "//", "/a\tb", "a", 7].map(normalizeTerminalCwd);
    expect(folders).toEqual(["/", null, null, null, null]);
  });
});

describe("native file operations", () => {
  it.each([
    ["file:///a/b/", "/a/b"],
    ["file:///", "/"],
    ["file:///a%20b", "/a b"],
    ["file:///a%2", null],
    ["content://a/b", null],
  ])("the path of %s is %s", async (uri, path) => {
    expect((await files()).uriToFsPath(uri)).toBe(path);
  });

  it("take only plain answers", async () => {
    const { deleteTreeNoFollow, isSymlink, lstatKind } = await files();
    expect(lstatKind("file:///a")).toBe("dir");
    terminal.lstatKind.mockReturnValueOnce("socket").mockReturnValueOnce("symlink");
    expect(lstatKind("file:///a")).toBeNull();
    expect(isSymlink("file:///a")).toBe(true);
    terminal.deleteTreeNoFollow.mockReturnValueOnce(1);
    expect(deleteTreeNoFollow("file:///a")).toBe(false);
    expect(deleteTreeNoFollow("file:///a")).toBe(true);
  });

  it("list granted folders, or fail on a malformed answer", async () => {
    const { scanSafChildren } = await files();
    const child = { name: "a", uri: "content://a", isDirectory: false };
    terminal.scanSafChildren.mockResolvedValueOnce([{ ...child, size: Number.NaN, lain: 1 }]);
    expect(await scanSafChildren("content://")).toEqual([{ ...child, size: -1 }]);
    for (const wrong of [null, [null], [{ ...child, isDirectory: "true" }]]) {
      terminal.scanSafChildren.mockResolvedValueOnce(wrong);
      await expect(scanSafChildren("content://")).rejects.toThrow(
        "Hasil pindai folder tidak valid.",
      );
    }
    present = { lstatKind: () => "dir" };
    vi.resetModules();
    const without = await files();
    expect(await without.scanSafChildren("content://")).toBeNull();
    expect(without.lstatKind("file:///a")).toBeNull();
  });
});
