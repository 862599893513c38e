// @test long
/** Files that have symbolic links beside them, which the terminal makes. */
import {
  linkSync,
  lstatSync,
  mkdirSync,
  readlinkSync,
  rmSync,
  symlinkSync,
  utimesSync,
} from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { type OpenStore, Phone } from "./open-store.ts";

const phone = new Phone();
const { terminal } = phone;
let store: OpenStore;

const link = (target: string, path: string) => symlinkSync(target, join(terminal.root, path));

beforeEach(async () => {
  store = await phone.install({ "a.indo": "cetak 1\n", "d/b.md": "B", "c.md": "C" });
  link("a.indo", "tautan.indo");
  link("tautan.indo", "tautan-lagi.indo");
  await store.refreshFromDisk();
});

const tabs = () => {
  const { openTabs, activePath } = store.getState();
  return [openTabs, activePath];
};

describe("a file and its links", () => {
  it("have one tab and one text, which nobody overwrites under another name", async () => {
    for (const path of ["a.indo", "tautan.indo", "tautan-lagi.indo"]) {
      await store.openFile(path);
      expect(tabs()).toEqual([["a.indo"], "a.indo"]);
    }
    store.typeText("a.indo", "cetak 2\n");
    await store.editsSaved();
    expect(store.getText("tautan.indo")).toBe("cetak 2\n");
    await store.runCommand("echo dari konsol > tautan-lagi.indo");
    expect(store.getText("a.indo")).toBe("dari konsol\n");
    expect(terminal.read("a.indo")).toBe("dari konsol\n");
    expect(lstatSync(join(terminal.root, "tautan.indo")).isSymbolicLink()).toBe(true);
    await store.undoContent();
    expect(terminal.read("tautan.indo")).toBe("cetak 2\n");
  });

  it("are one, too, where a folder above is the link", async () => {
    link("d", "folder");
    await store.refreshFromDisk();
    await store.openFile("d/b.md");
    expect(await store.runCommand("echo konsol >> folder/b.md")).toBe(0);
    expect(store.getText("d/b.md")).toBe("Bkonsol\n");
    await store.openFile("folder/b.md");
    expect(tabs()).toEqual([["a.indo", "d/b.md"], "d/b.md"]);
    expect(await store.setContent("d/b.md", "B")).toBe(true);
  });

  it("stay one when the link takes the place of an open file, and part when a file takes the link's", async () => {
    // Files that were written together often have the same size and time.
    for (const path of ["c.md", "d/b.md"]) utimesSync(join(terminal.root, path), 1, 1);
    await store.refreshFromDisk();
    for (const path of ["a.indo", "c.md", "d/b.md"]) await store.openFile(path);
    terminal.delete("c.md");
    link("d/b.md", "c.md");
    await store.refreshFromDisk();
    expect(tabs()).toEqual([["a.indo", "d/b.md"], "d/b.md"]);
    terminal.delete("c.md");
    terminal.write("c.md", "sendiri");
    await store.refreshFromDisk();
    await store.openFile("c.md");
    expect(tabs()).toEqual([["a.indo", "d/b.md", "c.md"], "c.md"]);
    expect(store.getText("c.md")).toBe("sendiri");
  });

  it("are in conflict when the link came under what was typed, before anybody could see it", async () => {
    for (const path of ["a.indo", "c.md"]) await store.openFile(path);
    store.typeText("a.indo", "cetak 2\n");
    await store.editsSaved();
    terminal.delete("c.md");
    link("a.indo", "c.md");
    store.typeText("c.md", "diketik");
    await store.editsSaved();
    expect(terminal.read("a.indo")).toBe("cetak 2\n");
    const conflict = { diskText: "cetak 2\n", editorText: "diketik" };
    expect(store.getState().externalConflicts.get("c.md")).toEqual(conflict);
    for (const path of ["a.indo", "c.md"]) {
      await store.openFile(path);
      expect(tabs()).toEqual([["a.indo", "c.md"], path]);
    }
    expect(await store.resolveExternalConflict("c.md", "disk")).toEqual({ ok: true });
    await store.openFile("c.md");
    expect(tabs()[1]).toBe("a.indo");
  });

  it("keep their tab over a start", async () => {
    await store.openFile("c.md");
    await store.openFile("d/b.md");
    await vi.waitFor(() => expect(phone.record("editor-session")).toContain("d/b.md"), 10_000);
    terminal.delete("c.md");
    link("d/b.md", "c.md");
    store = await phone.load();
    expect(tabs()).toEqual([["a.indo", "d/b.md"], "d/b.md"]);
  });

  it("are two texts when the link is a hard one, and neither is lost", async () => {
    linkSync(join(terminal.root, "c.md"), join(terminal.root, "keras.md"));
    await store.refreshFromDisk();
    for (const path of ["c.md", "keras.md"]) {
      await store.openFile(path);
      store.typeText(path, `milik ${path}`);
      await store.editsSaved();
    }
    expect([terminal.read("c.md"), terminal.read("keras.md")]).toEqual([
      "milik c.md",
      "milik keras.md",
    ]);
  });
});

describe("links lead where they led", () => {
  it.each([
    ["a link", "tautan.indo", "d/dalam/tautan.indo"],
    ["the file", "a.indo", "d/baru.indo"],
    ["a folder with links", "f", "d/g"],
  ])("when %s is moved", async (_what, from, to) => {
    mkdirSync(join(terminal.root, "f"));
    link("../a.indo", "f/keluar.indo");
    link("keluar.indo", "f/dalam.indo");
    link(join(terminal.root, "a.indo"), "f/mutlak.indo");
    await store.openFile("tautan.indo");
    expect(await store.renamePath(from, to)).toEqual({ ok: true });
    const moved = (path: string) =>
      path === from || path.startsWith(`${from}/`) ? to + path.slice(from.length) : path;
    const links = ["tautan.indo", "tautan-lagi.indo", "f/keluar.indo", "f/dalam.indo"].map(moved);
    for (const path of [...links, moved("f/mutlak.indo")]) {
      expect(terminal.read(path), path).toBe("cetak 1\n");
      await store.openFile(path);
    }
    expect(tabs()).toEqual([["a.indo"].map(moved), moved("a.indo")]);
    expect(readlinkSync(join(terminal.root, moved("tautan.indo")))).not.toContain(terminal.root);
  });

  it("or are shown as broken, and can be deleted", async () => {
    await store.openFile("a.indo");
    expect(await store.deletePath("tautan-lagi.indo")).toEqual({ ok: true });
    expect(tabs()).toEqual([["a.indo"], "a.indo"]);
    expect(await store.deletePath("a.indo")).toEqual({ ok: true });
    const { files, skippedFiles } = store.getState();
    expect(files).toEqual(["c.md", "d/b.md"]);
    const reason = "tautan simbolik ke berkas yang tidak ada";
    expect(skippedFiles).toEqual([{ path: "tautan.indo", reason }]);
    expect(await store.createFile("tautan.indo")).toMatchObject({ ok: false });
    expect(await store.deletePath("tautan.indo")).toEqual({ ok: true });
    expect(await store.createFile("tautan.indo")).toEqual({ ok: true });
  });
});

it("duplicates a link as a file with the text that is shown", async () => {
  await store.openFile("a.indo");
  terminal.write("a.indo", "terminal");
  store.typeText("a.indo", "diketik");
  await store.editsSaved();
  expect(store.getState().externalConflicts.size).toBe(1);
  const copy = "tautan salinan.indo";
  expect(await store.duplicatePath("tautan.indo")).toEqual({ ok: true, message: copy });
  expect(lstatSync(join(terminal.root, copy)).isFile()).toBe(true);
  expect(terminal.read(copy)).toBe("diketik");
  rmSync(join(terminal.root, copy));
});
