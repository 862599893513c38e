// @test long
import { beforeEach, describe, expect, it, vi } from "vitest";
import { type OpenStore, Phone } from "../open-store.ts";
import { linesOf, openConsole } from "./console.ts";

const phone = new Phone();
let store: OpenStore;
beforeEach(async () => {
  store = await openConsole(phone);
});
const lines = () => linesOf(store);

describe("the active file", () => {
  it.each([
    ["a.indo", null],
    ["k.kwg", "Komponen .kwg dirender oleh halaman .indo"],
    ["rute.kwg", "Buka Pratinjau untuk melihat berandanya"],
    ["toko/rute.kwg", "Buka Pratinjau untuk melihat berandanya"],
    [null, "Tidak ada berkas aktif."],
  ])("%s runs, or says why not", async (path, reason) => {
    if (path === null) for (const tab of store.getState().openTabs) await store.closeTab(tab);
    else await store.openFile(path);
    expect(store.gateActive()).toEqual(
      reason === null ? { ok: true } : { ok: false, reason: expect.stringContaining(reason) },
    );
  });

  it("runs under its exact name, with its latest text, and tells the result", async () => {
    await store.openFile("it's.indo");
    store.registerEditorFlusher("it's.indo", () => store.setContent("it's.indo", "lempar 1;"));
    await expect(store.runActive()).resolves.toEqual({ ok: true });
    const printed = await lines();
    expect(printed[0]).toBe("~ $ kwg run '/workspace/it'\\''s.indo'");
    expect(printed.at(-1)).toMatch(/^✖ Gagal \(kode 1\) · \d+ ms$/);
  });

  it("has its own project's commands, wherever the console stands, also after a reload", async () => {
    phone.terminal.write("toko kita/rute.kwg", "");
    store = await phone.load();
    store.clearConsole();
    await store.openFile("toko kita/rute.kwg");
    await store.runInActiveProject("pwd");
    await store.runInActiveProject("pwd");
    expect(await lines()).toEqual([
      "~ $ cd ~/'toko kita' && pwd",
      "/workspace/toko kita",
      "~/toko kita $ pwd",
      "/workspace/toko kita",
    ]);
    await vi.waitFor(
      () => expect(phone.record("console-lines")).toContain('"prompt":"~/toko kita"'),
      { timeout: 10_000 },
    );
    store = await phone.load();
    await store.runCommand("pwd");
    expect((await lines()).at(-1)).toBe("/workspace/toko kita");

    phone.terminal.delete("toko kita");
    store = await phone.load();
    await store.runCommand("pwd");
    expect((await lines()).at(-1)).toBe("/workspace");
  });
});
