// @test long
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { type OpenStore, Phone } from "../open-store.ts";

const phone = new Phone();
const { terminal } = phone;
let store: OpenStore;

beforeEach(async () => {
  store = await phone.install({
    "README.md": "R",
    "halaman/a.indo": "A",
    "halaman/b.indo": "B",
    "halaman/foto.png": Uint8Array.of(0xff, 0xd8),
    "node_modules/x/y.js": "",
  });
});

describe("a place", () => {
  const NAME = "Nama tidak valid";
  it.each([
    ["baru/../x.indo", NAME],
    ["a//b", NAME],
    ["a\\b", NAME],
    ["__kwg__/x", NAME],
    [Array(129).fill("a").join("/"), "Jalur terlalu dalam"],
    ["a\u0007b", 'tidak bisa dipakai: "a\\u0007b".'],
    ["folder./x", 'berakhiran spasi atau titik: "folder.".'],
    [`${"é".repeat(128)}.md`, "Nama terlalu panjang"],
    ["Halaman/x.indo", "Halaman/x.indo bertabrakan dengan halaman yang sudah ada"],
    ["readme.md", "bertabrakan dengan README.md"],
    ["README.md/x", "README.md adalah berkas, bukan folder"],
    ["node_modules/z.js", "tidak dibuka editor: node_modules"],
    ["halaman/target/z.indo", 'folder bernama "target" tidak ditampilkan editor'],
    ["halaman/FOTO.png", "tidak dibuka editor: halaman/foto.png"],
    ["README.md", "README.md sudah ada"],
  ])("is refused: %s", async (path, message) => {
    for (const operation of [store.createFile, store.createFolder]) {
      expect(await operation(path)).toEqual({
        ok: false,
        message: expect.stringContaining(message),
      });
    }
    expect(await store.renamePath("halaman/a.indo", path)).toMatchObject({ ok: false });
  });

  it("is one under which the editor opens the file again", async () => {
    const refusal = { ok: false, message: expect.stringContaining("Beri akhiran .indo") };
    expect(await store.createFile("catatan")).toEqual(refusal);
    expect(await store.renamePath("halaman/a.indo", "halaman/a")).toEqual(refusal);
    expect(await store.createFolder("catatan")).toEqual({ ok: true });
  });

  it("is trimmed, and its file becomes the active one", async () => {
    expect(await store.createFile("  /baru/x.indo ")).toEqual({ ok: true });
    expect(await store.createFolder("/folder/")).toEqual({ ok: true });
    expect(store.getState()).toMatchObject({
      activePath: "baru/x.indo",
      dirs: ["baru", "folder", "halaman", "node_modules"],
    });
    expect(terminal.read("baru/x.indo")).toBe("");
  });
});

it("copies a file under the next free name, byte for byte, and no folder", async () => {
  writeFileSync(join(terminal.root, ".env"), "X=1");
  const copies = await Promise.all(
    ["halaman/a.indo", "halaman/a.indo", "halaman/foto.png", ".env"].map(store.duplicatePath),
  );
  expect(copies.map(({ message }) => message)).toEqual([
    "halaman/a salinan.indo",
    "halaman/a salinan 2.indo",
    "halaman/foto salinan.png",
    ".env salinan",
  ]);
  expect(store.getState().activePath).toBe(".env salinan");
  expect(terminal.read("halaman/foto salinan.png")).toBe(terminal.read("halaman/foto.png"));
  expect(await store.duplicatePath("halaman")).toMatchObject({ ok: false });
  expect(await store.duplicatePath("tidak-ada")).toMatchObject({ ok: false });
});

it("deletes a folder with its tabs, its conflicts and its steps, and what the editor doesn't open", async () => {
  await store.openFile("README.md");
  await store.openFile("halaman/a.indo");
  await store.setContent("halaman/a.indo", "A2");
  terminal.write("halaman/b.indo", "T");
  await store.setContent("halaman/b.indo", "U");
  const asked = new Set<unknown>();
  const unsubscribe = store.subscribeWorkspace(() => {
    asked.add(store.getState().externalConflicts.get("halaman/b.indo")?.isDeleted);
  });
  expect(await store.deletePath("halaman")).toEqual({ ok: true });
  unsubscribe();
  expect([...asked]).toEqual([undefined]);
  expect(await store.deletePath("node_modules")).toEqual({ ok: true });
  expect(store.getState()).toMatchObject({
    files: ["README.md"],
    dirs: [],
    skippedFiles: [],
    openTabs: ["halaman/beranda.indo", "README.md"].filter((path) => path === "README.md"),
    activePath: "README.md",
    externalConflicts: new Map(),
    save: { status: "saved" },
  });
  expect(await store.deletePath("halaman")).toEqual({
    ok: false,
    message: "halaman sudah tidak ada.",
  });
  await store.createFile("halaman/a.indo");
  expect(store.getState().canUndo).toBe(false);
  const kept = await store.listHistory(store.getState().workspaceName, "halaman/b.indo");
  expect(kept.map(({ text }) => text)).toEqual(["U"]);
});

describe("a move", () => {
  it("takes tabs, steps, conflicts and unsaved texts along", async () => {
    for (const path of ["halaman/a.indo", "README.md", "halaman/b.indo"])
      await store.openFile(path);
    await store.setContent("halaman/a.indo", "tetap x = ;");
    await store.lspSymbols("halaman/a.indo");
    const problems = (path: string) => store.getState().diagnostics.get(path);
    await vi.waitFor(() => expect(problems("halaman/a.indo")).toHaveLength(1), 30_000);
    terminal.write("halaman/b.indo", "T");
    await store.setContent("halaman/b.indo", "U");
    expect(await store.renamePath("halaman", " situs/depan/ ")).toEqual({ ok: true });
    expect(store.getState()).toMatchObject({
      files: ["README.md", "situs/depan/a.indo", "situs/depan/b.indo"],
      openTabs: ["situs/depan/a.indo", "README.md", "situs/depan/b.indo"],
      activePath: "situs/depan/b.indo",
    });
    expect([...store.getState().externalConflicts.keys()]).toEqual(["situs/depan/b.indo"]);
    expect(problems("situs/depan/a.indo")).toHaveLength(1);
    await store.undoContent("situs/depan/a.indo");
    expect(terminal.read("situs/depan/a.indo")).toBe("A");
  });

  it("takes along what is typed while the device is at it", async () => {
    await store.openFile("halaman/a.indo");
    const disk = store.getDiskWorkspace();
    if (disk === null) throw new Error("The project is not open.");
    const move = disk.moveSoon.bind(disk);
    vi.spyOn(disk, "moveSoon").mockImplementation(async (from, to) => {
      await move(from, to);
      store.typeText("halaman/a.indo", "A diketik");
    });
    expect(await store.renamePath("halaman", "situs")).toEqual({ ok: true });
    await store.editsSaved();
    expect(terminal.read("situs/a.indo")).toBe("A diketik");
    expect(store.getState().externalConflicts).toEqual(new Map());
  });

  it("goes to no place where only the editor still has a text, and finds nothing of a deleted file", async () => {
    await store.openFile("README.md");
    await store.setContent("README.md", "R2");
    terminal.delete("README.md");
    await store.refreshFromDisk();
    expect(await store.renamePath("halaman/a.indo", "README.md")).toEqual({ ok: true });
    expect(store.getState().canUndo).toBe(false);
    await store.openFile("halaman/b.indo");
    terminal.delete("halaman/b.indo");
    await store.setContent("halaman/b.indo", "hanya di editor");
    for (const result of [
      store.renamePath("README.md", "halaman/b.indo"),
      store.createFile("halaman/b.indo"),
    ]) {
      expect(await result).toMatchObject({ message: expect.stringContaining("halaman/b.indo") });
    }
    expect(store.getText("halaman/b.indo")).toBe("hanya di editor");
  });

  it("may change only the case of letters, also around folded folders", async () => {
    terminal.write("halaman/node_modules/x.js", "");
    await store.refreshFromDisk();
    expect(await store.renamePath("halaman", "Halaman")).toEqual({ ok: true });
    expect(await store.renamePath("Halaman/a.indo", "Halaman/A.indo")).toEqual({ ok: true });
    expect(store.getState().files).toEqual(["Halaman/A.indo", "Halaman/b.indo", "README.md"]);
  });

  it.each([
    ["halaman", "halaman/dalam", "tidak bisa dipindahkan ke dalam dirinya sendiri"],
    ["tidak-ada", "x", "tidak-ada sudah tidak ada"],
    ["README.md", "halaman/a.indo", "halaman/a.indo sudah ada."],
    ["halaman", "build", 'folder bernama "build" tidak ditampilkan editor'],
  ])("is refused: %s to %s", async (from, to, message) => {
    const result = await store.renamePath(from, to);
    expect(result).toEqual({ ok: false, message: expect.stringContaining(message) });
  });
});
