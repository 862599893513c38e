// @test long
/** The terminal, git and programs change the project as well. */
import { mkdirSync, renameSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { isLink } from "../../../../src/workspace/disk/disk-scan.ts";
import { setVisible } from "../../../platform/page-globals.ts";
import { type OpenStore, Phone } from "../open-store.ts";

const phone = new Phone();
const { terminal } = phone;
let store: OpenStore;

beforeEach(async () => {
  store = await phone.install({ "a.indo": "A", "b.indo": "B", "c.md": "C" });
  for (const path of ["a.indo", "b.indo", "c.md"]) await store.openFile(path);
});

const lines = async () => {
  await Promise.resolve();
  return store.getState().consoleLines.map(({ text }) => text);
};

describe("what the terminal did", () => {
  it("shows as soon as the user comes back, and can be undone", async () => {
    setVisible(false);
    terminal.write("baru/dalam/x.md", "x");
    terminal.write("c.md", "");
    await store.refreshFromDisk();
    terminal.write("c.md", "dari terminal");
    setVisible(true);
    await vi.waitFor(() => expect(store.getText("c.md")).toBe("dari terminal"), 10_000);
    const { files, dirs, activePath } = store.getState();
    expect({ files, dirs, activePath }).toEqual({
      files: ["a.indo", "b.indo", "baru/dalam/x.md", "c.md"],
      dirs: ["baru", "baru/dalam"],
      activePath: "c.md",
    });
    await store.undoContent();
    expect(terminal.read("c.md")).toBe("C");
  });

  it("shows without any sign of the user, also in folders that are new", async () => {
    terminal.write("baru/x.md", "x");
    await vi.waitFor(() => expect(store.getState().files).toContain("baru/x.md"), 10_000);
    terminal.write("baru/y.md", "y");
    await vi.waitFor(() => expect(store.getState().files).toContain("baru/y.md"), 10_000);
  });

  it("shows also while a program writes without a pause", async () => {
    const program = setInterval(() => terminal.write("catatan.log", `${Date.now()}`), 20);
    try {
      terminal.write("lain.md", "x");
      await vi.waitFor(() => expect(store.getState().files).toContain("lain.md"), 30_000);
    } finally {
      clearInterval(program);
    }
  });

  it("costs no step and no version of a file that it deletes and brings back, as git does", async () => {
    const { listHistory } = await import(
      "../../../../src/workspace/store/records/local-history.ts"
    );
    await store.setContent("c.md", "milik pengguna");
    terminal.delete("c.md");
    await store.refreshFromDisk();
    await vi.waitFor(() => expect(phone.record("undo-steps")).toContain("milik pengguna"), 30_000);
    store = await phone.load();
    terminal.write("c.md", "cabang lain");
    await store.refreshFromDisk();
    const versions = await listHistory("Workspace", "c.md");
    expect(versions.map(({ text }) => text)).toContain("milik pengguna");
    for (const text of ["milik pengguna", "C"]) {
      await store.undoContent("c.md");
      expect(terminal.read("c.md")).toBe(text);
    }
  });

  it("leaves the tab that was used last when it deletes the active file", async () => {
    await store.openFile("a.indo");
    await store.openFile("c.md");
    terminal.delete("c.md");
    await store.refreshFromDisk();
    const { activePath, openTabs } = store.getState();
    expect({ activePath, openTabs }).toEqual({
      activePath: "a.indo",
      openTabs: ["a.indo", "b.indo"],
    });
  });

  it("is no false alarm for a file that is changed without being open", async () => {
    await store.setContent("a.indo", "A2");
    await store.closeTab("a.indo");
    terminal.write("a.indo", "dari terminal");
    await store.refreshFromDisk();
    const change = { path: "a.indo", before: "dari terminal", after: "diganti" };
    expect(await store.applyTextChanges([change])).toEqual({ ok: true });
  });

  it("reaches the language server, also for files whose tabs are closed", async () => {
    const { isDocumentOpen } = await import(
      "../../../../src/workspace/store/texts/language-documents.ts"
    );
    await store.lspSymbols("a.indo");
    await store.closeTab("a.indo");
    expect(isDocumentOpen("a.indo")).toBe(true);
    terminal.write("a.indo", "fungsi dariTerminal() {}");
    await store.refreshFromDisk();
    await expect(store.lspSymbols("a.indo")).resolves.toMatchObject([{ name: "dariTerminal" }]);
    terminal.delete("a.indo");
    await store.refreshFromDisk();
    expect(isDocumentOpen("a.indo")).toBe(false);
  });

  it("is news to all who show texts, also in a file that nobody has opened, but not in a record of programs", async () => {
    terminal.write("gaya.css", "a");
    await store.refreshFromDisk();
    const isNews = async (change: () => unknown) => {
      const { textVersion } = store.getState();
      await change();
      await store.refreshFromDisk();
      return store.getState().textVersion > textVersion;
    };
    expect([
      await isNews(() => terminal.write("gaya.css", "lain")),
      await isNews(() => terminal.write("foto.png", "x")),
      await isNews(() => store.renamePath("gaya.css", "gaya2.css")),
      await isNews(() => terminal.delete("gaya2.css")),
      await isNews(() => terminal.write("data/utama.sqlite", "x")),
      await isNews(() => terminal.write("data/utama.sqlite-wal", "x")),
      await isNews(() => terminal.write("server.log", "x")),
      await isNews(() => {}),
    ]).toEqual([true, true, true, true, false, false, false, false]);
  });

  it("is told of the file in the editor, and what its user does there himself is not", async () => {
    const told: (string | undefined)[] = [];
    store.activeFileNews.subscribe(() => told.push(store.activeFileNews.get()?.text));
    await store.setContent("c.md", "milik pengguna");
    await store.renamePath("c.md", "d.md");
    await store.applyTextChanges([{ path: "d.md", before: "milik pengguna", after: "lain" }]);
    terminal.write("a.indo", "tidak terlihat");
    await store.refreshFromDisk();
    await store.deletePath("d.md");
    expect(told).toEqual([]);
    terminal.write("b.indo", "dari terminal");
    await store.refreshFromDisk();
    terminal.write("b.indo", Uint8Array.of(0xe9, 0x41));
    await store.refreshFromDisk();
    terminal.delete("a.indo");
    await store.refreshFromDisk();
    expect(told).toEqual([
      "b.indo diubah di luar editor.",
      "b.indo ditutup: isinya berubah di luar editor.",
      "a.indo dihapus atau dipindahkan di luar editor.",
    ]);
  });

  it("is refused by the editor where it is no text any more, with the reason", async () => {
    terminal.write("a.indo", Uint8Array.of(0xe9, 0x41));
    terminal.write("b.indo", "x".repeat(2 * 1024 * 1024 + 1));
    terminal.write("d.md", Uint8Array.of(0x41, 0));
    terminal.write("e.md", `pendek\n${"x".repeat(300_000)}\npendek`);
    terminal.write("f.md", `${"x".repeat(200_000)}\n`.repeat(3));
    await store.refreshFromDisk();
    for (const path of ["d.md", "e.md", "f.md"]) await store.openFile(path);
    await store.closeTab("f.md");
    expect(store.getState().openTabs).toEqual(["c.md"]);
    expect(await lines()).toEqual(
      expect.arrayContaining([
        "⚠ a.indo tidak dibuka editor (biner/bukan UTF-8); berkas tetap ada di disk.",
        "⚠ b.indo tidak dibuka editor (berkas besar 2 MB); berkas tetap ada di disk.",
        "⚠ d.md tidak dibuka editor (biner/bukan UTF-8); berkas tetap ada di disk.",
        "⚠ e.md tidak dibuka editor (ada baris yang terlalu panjang); berkas tetap ada di disk.",
      ]),
    );
    terminal.write("d.md", "café · “teks”");
    await store.refreshFromDisk();
    await store.openFile("d.md");
    expect(store.getState().activePath).toBe("d.md");
  });

  it("changes nothing in the lists when the folder cannot be read", async () => {
    const aside = join(phone.data, "aside");
    renameSync(terminal.root, aside);
    await store.refreshFromDisk();
    expect(store.getState()).toMatchObject({
      openTabs: ["a.indo", "b.indo", "c.md"],
      files: ["a.indo", "b.indo", "c.md"],
      save: {
        status: "error",
        message: "Gagal membaca workspace dari disk: folder proyek tidak ada.",
      },
    });
    renameSync(aside, terminal.root);
    terminal.write("c.md", "C2");
    await store.refreshFromDisk();
    expect(store.getState().save.status).toBe("saved");
  });

  it("forgets that the device did not answer as soon as it does, also when nothing has changed", async () => {
    const disk = store.getDiskWorkspace();
    if (disk === null) throw new Error("There is no project.");
    const fail = () => {
      throw new Error("perangkat tidak menjawab");
    };
    vi.spyOn(disk, "fetchChanges").mockImplementationOnce(fail);
    await store.refreshFromDisk();
    expect(store.getState().save.status).toBe("error");
    await store.refreshFromDisk();
    expect(store.getState().save.status).toBe("saved");
  });
});

describe("what the editor doesn't open", () => {
  it("is listed with the reason, told once, and stays listed while programs write files", async () => {
    mkdirSync(join(terminal.root, "node_modules/x"), { recursive: true });
    symlinkSync(terminal.root, join(terminal.root, "tautan"));
    terminal.write("foto.png", "x");
    await store.refreshFromDisk();
    const skipped = () => store.getState().skippedFiles.map(({ path }) => path);
    expect(skipped().sort()).toEqual(["foto.png", "node_modules", "tautan"]);
    expect(store.getState().skippedFiles.filter(isLink)).toMatchObject([{ path: "tautan" }]);
    const told = (await lines()).filter((line) => line.startsWith("⚠")).length;
    await store.runCommand("echo x > d.md");
    expect(store.getState().files).toContain("d.md");
    terminal.write("e.md", "x");
    await store.refreshFromDisk();
    expect(skipped().sort()).toEqual(["foto.png", "node_modules", "tautan"]);
    expect((await lines()).filter((line) => line.startsWith("⚠"))).toHaveLength(told);
    expect(store.storageStats()).toMatchObject({
      editorFiles: 5,
      indexedFiles: 6,
      skippedEntries: 3,
    });
  });
});

it("shows at once what a program wrote into an open file, and one undo brings the old text", async () => {
  await store.setContent("c.md", "milik pengguna");
  await store.runCommand("echo dari program > c.md");
  expect(store.getText("c.md")).toBe("dari program\n");
  await store.undoContent();
  expect(terminal.read("c.md")).toBe("milik pengguna");
});
