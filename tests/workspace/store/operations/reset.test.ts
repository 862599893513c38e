// @test long
import { beforeEach, describe, expect, it } from "vitest";
import { type OpenStore, Phone } from "../open-store.ts";

const PAGE = "halaman/beranda.indo";
const phone = new Phone();
const { terminal } = phone;
let store: OpenStore;

const lines = async () => {
  await Promise.resolve();
  return store.getState().consoleLines.map(({ text }) => text);
};

describe("a reset", () => {
  beforeEach(async () => {
    store = await phone.install({ "a.indo": "A" });
  });

  it("leaves the example and nothing else, not even what is still being written", async () => {
    await store.setContent("a.indo", "A2");
    await store.runCommand("echo x");
    store.pushInfo("sebelum reset");
    const { getActiveVfs } = await import("../../../../src/host/vfs.ts");
    const old = getActiveVfs();
    await expect(store.resetWorkspace()).resolves.toBe(true);
    expect(() => old.writeText("/workspace/hantu.md", "x")).toThrow("sudah ditutup");
    expect(store.getState()).toMatchObject({ workspaceName: "contoh-proyek", openTabs: [PAGE] });
    expect(store.getState().files).not.toContain("a.indo");
    expect(await lines()).toEqual([expect.stringContaining("ketik bantuan")]);
    expect(store.historyOf()).toEqual([]);
  });

  it("waits for terminals and transfers, and they for each other", async () => {
    store.setTerminalSessionRunning(true);
    await expect(store.resetWorkspace()).resolves.toBe(false);
    store.setTerminalSessionRunning(false);
    const first = store.beginTransfer("Ekspor ZIP");
    expect(store.beginTransfer("Impor folder")).toEqual({
      ok: false,
      message: "Ekspor ZIP masih berjalan. Tunggu sampai selesai, lalu coba lagi.",
    });
    await expect(store.resetWorkspace()).rejects.toThrow("Ekspor ZIP masih berjalan");
    expect(terminal.read("a.indo")).toBe("A");
    if (first.ok) first.end();
    expect(store.beginTransfer("Impor folder").ok).toBe(true);
  });

  it("during a start waits for it, and leaves nothing of what that has read", async () => {
    const { publish } = await import("../../../../src/workspace/store/state.ts");
    publish({ ready: false });
    const started = store.initWorkspace();
    await store.resetWorkspace();
    await started;
    expect(store.getState()).toMatchObject({ ready: true, workspaceName: "contoh-proyek" });
    expect(store.getState().files).not.toContain("a.indo");
  });

  it("that cannot delete the folder says so and shows what is left", async () => {
    phone.fail({ call: "renameSync", code: "EROFS", path: "workspace" });
    await expect(store.resetWorkspace()).rejects.toThrow("penyimpanan hanya dapat dibaca.");
    expect(store.getState()).toMatchObject({ ready: true, files: ["a.indo"] });
  });
});
