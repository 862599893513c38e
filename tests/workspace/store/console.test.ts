/*
 * Drives the console of a store on a simulated phone: its panel of lines, its command line and the
 * running of the active file. Each test gets a new installation with four small files and an
 * emptied panel. Printed lines reach the state a moment later, so tests read them through a helper
 * that waits for one microtask. The tests also follow the record of entered commands over a
 * restart.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { type OpenStore, Phone } from "./open-store.ts";

const phone = new Phone();
let store: OpenStore;

beforeEach(async () => {
  store = await phone.install({ "a.indo": "A", "it's.indo": "", "k.kwg": "", "rute.kwg": "" });
  // Lines that the installation printed have to arrive before they can be cleared, or they would
  // turn up in the first test.
  await Promise.resolve();
  store.clearConsole();
});

/**
 * Lines printed in one go reach the state together, so reading it without the wait would miss
 * them.
 */
const lines = async () => {
  await Promise.resolve();
  return store.getState().consoleLines.map(({ text }) => text);
};

describe("the panel", () => {
  const print = (count: number) => {
    for (let i = 1; i <= count; i++) store.pushInfo(String(i));
  };
  // One of the 800 places goes to this notice, so its count is the number of printed lines less
  // 799.
  const notice = (count: number) =>
    `… ${count} baris awal tidak ditampilkan (batas 800 baris panel)`;

  it.each([
    [800, 800, "1", "800"],
    [801, 800, notice(2), "801"],
    [5000, 800, notice(4201), "5000"],
  ])("shows of %i lines printed at once %i", async (printed, shown, first, last) => {
    print(printed);
    const all = await lines();
    expect([all.length, all[0], all.at(-1)]).toEqual([shown, first, last]);
  });

  it("goes on counting what it leaves out until it is cleared, and changes once a step", async () => {
    print(900);
    await lines();
    let changes = 0;
    // Subscribing comes after the first batch is shown, so that the single change belongs to the
    // ten lines alone.
    store.subscribeWorkspace(() => changes++);
    print(10);
    expect((await lines())[0]).toBe(notice(111));
    expect(changes).toBe(1);
    await store.runCommand("clear");
    print(1);
    expect(await lines()).toEqual(["1"]);
  });
});

describe("a command line", () => {
  it("runs alone, and says how it ended", async () => {
    // Not awaited, because the next two lines need a command that is still running.
    const first = store.runCommand("echo satu");
    expect(store.getState().running).toBe(true);
    // A refused line gives null, which can't be mistaken for an exit code. The first command goes
    // on undisturbed and ends with 0.
    await expect(store.runCommand("echo dua")).resolves.toBeNull();
    await expect(first).resolves.toBe(0);
    expect(store.getState().running).toBe(false);
    // 127 is the usual code of a shell for a command it can't find.
    await expect(store.runCommand("tidak-ada")).resolves.toBe(127);
    expect(await lines()).toEqual(
      expect.arrayContaining([expect.stringContaining("✖ Perintah sedang berjalan")]),
    );
  });

  it("is remembered over a restart, with the prompt back at the top", async () => {
    await store.runCommand("cd / && cd ~");
    // The folder has to exist before the command line can change into it.
    store.createFolder("d");
    await store.runCommand("cd d");
    expect(store.getState().prompt).toBe("~/d");
    // The record is written some time after the command has ended. Loading the app earlier could
    // lose the last line.
    await vi.waitFor(() => expect(phone.record("console-history")).toContain("cd d"), 30_000);
    store = await phone.load();
    expect(store.historyOf()).toEqual(["cd / && cd ~", "cd d"]);
    // Only the lines are remembered and not the folder, so the prompt is no longer ~/d.
    expect(store.getState().prompt).toBe("~");
    // The two numbers give the part of the line that a choice replaces, here both letters of "ec".
    expect(store.completeLine("ec", 2)).toEqual({ dari: 0, sampai: 2, pilihan: ["echo"] });
  });
});

describe("the active file", () => {
  it.each([
    ["a.indo", null],
    ["k.kwg", "Komponen .kwg dirender oleh halaman .indo"],
    ["rute.kwg", "rute.kwg dibaca oleh server pengembangan"],
    [null, "Tidak ada berkas aktif."],
  ])("%s runs, or says why not", async (path, reason) => {
    // Without any open tab there is no active file.
    if (path === null) for (const tab of store.getState().openTabs) store.closeTab(tab);
    else store.openFile(path);
    expect(store.gateActive()).toEqual(
      reason === null ? { ok: true } : { ok: false, reason: expect.stringContaining(reason) },
    );
  });

  it("runs under its exact name, with its latest text, and tells the result", async () => {
    store.openFile("it's.indo");
    // The file was installed empty, and the failing text exists only in this flusher. The failure
    // below therefore shows that the run fetched the editor's text first.
    store.registerEditorFlusher("it's.indo", () => store.setContent("it's.indo", "lempar 1;"));
    // A program that fails still counts as run. Its failure is told in the panel.
    await expect(store.runActive()).resolves.toEqual({ ok: true });
    const printed = await lines();
    // A single quote can't stand inside single quotes in a shell, so the quoting ends, an escaped
    // quote follows, and the quoting starts again.
    expect(printed[0]).toBe("~ $ kwg run '/workspace/it'\\''s.indo'");
    // The time differs from run to run, so only its form is checked.
    expect(printed.at(-1)).toMatch(/^✖ Gagal \(kode 1\) · \d+ ms$/);
  });
});
