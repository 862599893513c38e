// @test long
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { type OpenStore, Phone } from "../open-store.ts";

const phone = new Phone();
let store: OpenStore;

const lines = async () => {
  await Promise.resolve();
  return store.getState().consoleLines.map(({ text }) => text);
};

const agreed = async () => true;

describe("an imported project", () => {
  const files = { "README.md": "R", "src/a.indo": "I" };

  beforeEach(async () => {
    store = await phone.install({ "a.indo": "A", "src/a.indo": "lama" });
  });

  it("takes the place of the old one, and nothing of that is left", async () => {
    await store.setContent("a.indo", "A2");
    await store.openFile("src/a.indo");
    const late = vi.fn(() => store.setContent("src/a.indo", "milik yang lama"));
    store.registerEditorFlusher("src/a.indo", late);
    const epoch = store.currentEditorEpoch();
    expect(await store.replaceWorkspace(files, "toko")).toEqual({ ok: true });
    expect(store.currentEditorEpoch()).toBe(epoch + 1);
    late.mockClear();
    await store.editsSaved();
    expect(late).not.toHaveBeenCalled();
    expect(store.getState()).toMatchObject({
      workspaceName: "toko",
      files: ["README.md", "src/a.indo"],
      openTabs: ["src/a.indo"],
      canUndo: false,
      trusted: false,
    });
    expect(await lines()).toEqual([expect.stringContaining("ketik bantuan")]);
    store = await phone.load();
    expect(store.getState()).toMatchObject({ workspaceName: "toko", trusted: false });
  });

  it("is trusted at no moment, nor by a command that was given before it was there", async () => {
    const seen = new Set<boolean>();
    store.subscribeWorkspace(() => {
      const { files, trusted } = store.getState();
      if (files.includes("README.md")) seen.add(trusted);
    });
    const replaced = store.replaceWorkspace(files, "toko");
    expect(await store.runCommand("kwg run src/a.indo")).toBeNull();
    expect(await replaced).toEqual({ ok: true });
    expect([...seen]).toEqual([false]);
  });

  it("runs nothing until the user trusts it, whatever quotes hide the command", async () => {
    await store.replaceWorkspace(files, "contoh-proyek");
    expect(store.getState()).toMatchObject({
      workspaceName: "contoh-proyek-impor",
      trusted: false,
    });
    for (const line of ["kwg run src/a.indo", 'ls && kwg "run" src/a.indo']) {
      await expect(store.runCommand(line)).resolves.toBeNull();
    }
    await expect(store.runCommand("ls")).resolves.toBe(0);
    store.trustWorkspace();
    await expect(store.runCommand("kwg run README.md")).resolves.not.toBeNull();
  });

  it("is not taken when its mark cannot be stored, and the old one stays as it was", async () => {
    phone.fail({ call: "openSync", code: "ENOSPC", path: "records/" });
    expect(await store.replaceWorkspace(files, "toko")).toEqual({
      ok: false,
      message: expect.stringMatching(/^Impor dibatalkan, workspace lama tidak berubah: .*habis\.$/),
    });
    phone.heal();
    phone.fail({ call: "renameSync", code: "EACCES", path: "staging-" });
    expect(await store.replaceWorkspace(files, "toko")).toMatchObject({ ok: false });
    expect(store.getState()).toMatchObject({ trusted: true, files: ["a.indo", "src/a.indo"] });
    expect(JSON.parse(phone.record("tree-trust"))).toMatchObject({
      tree: store.getDiskWorkspace()?.treeId,
      trusted: true,
    });
  });

  it("that cannot be shown after all is in place, and comes up when the start is tried again", async () => {
    const disk = store.getDiskWorkspace();
    if (disk === null) throw new Error("The project is not open.");
    vi.spyOn(disk, "scanIndex").mockImplementation(() => {
      throw new Error("tidak dapat dibaca");
    });
    const message = "Workspace baru sudah terpasang, tetapi gagal dimuat: tidak dapat dibaca";
    expect(await store.replaceWorkspace(files, "toko")).toEqual({ ok: false, message });
    expect(store.getState()).toMatchObject({ ready: false, initError: message });
    await store.initWorkspace();
    expect(store.getState()).toMatchObject({ ready: true, workspaceName: "toko", trusted: false });
  });

  it("takes nothing away that its user has typed since he agreed, unless he is asked again", async () => {
    await store.openFile("a.indo");
    const hasWritten = await store.noteWorkspace();
    const { staging, id } = await store.beginImportStaging();
    writeFileSync(join(staging.path, "x.md"), "X");
    const commit = (isAgreed: () => Promise<boolean>) =>
      store.commitImportStaging(staging, id, "toko", { count: 1, totalBytes: 1 }, isAgreed);
    store.typeText("a.indo", "kata terakhir");
    expect(await commit(async () => !(await hasWritten()))).toMatchObject({ ok: false });
    expect(phone.terminal.read("a.indo")).toBe("kata terakhir");
    const typeOn = async () => {
      store.typeText("a.indo", "selagi ditukar");
      return true;
    };
    const { workspaceName } = store.getState();
    expect(await commit(typeOn)).toEqual({ ok: true });
    const versions = await store.listHistory(workspaceName, "a.indo");
    expect(versions.map(({ text }) => text)).toContain("selagi ditukar");
  });

  it("waits for commands and terminals, and must be what was announced", async () => {
    const { staging, id } = await store.beginImportStaging();
    writeFileSync(join(staging.path, "x.md"), "X");
    const commit = (totalBytes: number) =>
      store.commitImportStaging(staging, id, "toko", { count: 1, totalBytes }, agreed);
    const command = store.runCommand("ls");
    expect(await commit(1)).toMatchObject({
      message: expect.stringContaining("Perintah sedang berjalan"),
    });
    await command;
    store.setTerminalSessionRunning(true);
    expect(await commit(1)).toMatchObject({
      message: expect.stringContaining("Terminal sistem masih"),
    });
    store.setTerminalSessionRunning(false);
    expect(await commit(1)).toEqual({ ok: true });
    expect(store.getState().files).toEqual(["x.md"]);
    const second = await store.beginImportStaging();
    expect(
      await store.commitImportStaging(
        second.staging,
        second.id,
        "x",
        { count: 1, totalBytes: 1 },
        agreed,
      ),
    ).toMatchObject({ message: expect.stringContaining("Verifikasi impor gagal") });
    expect(store.getState().files).toEqual(["x.md"]);
  });

  it("is spared what was asked of the old one meanwhile", async () => {
    const disk = store.getDiskWorkspace();
    if (disk === null) throw new Error("The workspace is not open.");
    const commitTree = disk.commitTree.bind(disk);
    disk.commitTree = async (...tree) => {
      const notes = await commitTree(...tree);
      void store.trustWorkspace();
      return notes;
    };
    const [imported, ...others] = await Promise.all([
      store.replaceWorkspace(files, "toko"),
      store.deletePath("src/a.indo"),
      store.renamePath("src/a.indo", "b.indo"),
      store.importProjectFiles("lain", files),
    ]);
    expect(imported).toEqual({ ok: true });
    for (const other of others) {
      expect(other).toEqual({ ok: false, message: store.WORKSPACE_CHANGED });
    }
    expect(store.getState().files).toEqual(["README.md", "src/a.indo"]);
    store = await phone.load();
    expect(store.getState()).toMatchObject({ workspaceName: "toko", trusted: false });
  });

  it("may come as a new folder beside what is there", async () => {
    expect(
      await store.importProjectFiles("toko", { "z.md": "", "b/x.indo": "X" }, ["kosong"]),
    ).toEqual({
      ok: true,
    });
    expect(store.getState()).toMatchObject({ activePath: "toko/b/x.indo", trusted: true });
    expect(store.getState().dirs).toEqual(["src", "toko", "toko/b", "toko/kosong"]);
    expect(await store.importProjectFiles("Toko", files)).toEqual({
      ok: false,
      message: "Folder toko sudah ada. Pilih nama proyek lain.",
    });
    const front = "halaman/beranda.indo";
    await store.importProjectFiles("warung", { "data/a.indo": "", [front]: "" });
    expect(store.getState().activePath).toBe(`warung/${front}`);
    expect(await store.importProjectFiles("con", files)).toMatchObject({ ok: false });
    expect(await store.importProjectFiles("x", {})).toMatchObject({ ok: false });
  });
});
