/** How a project begins, and how another takes its place. */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { type OpenStore, Phone } from "./open-store.ts";

const PAGE = "halaman/beranda.indo";
const phone = new Phone();
const { terminal, data } = phone;
const base = join(data, "documents", "kawung-ide");
let store: OpenStore;

const lines = async () => {
  await Promise.resolve();
  return store.getState().consoleLines.map(({ text }) => text);
};
const snapshot = (name: string) =>
  JSON.stringify({ versi: 1, berkas: { "lama.md": "L" }, folder: [], namaWorkspace: name });

describe("a start", () => {
  it("on a new phone opens the example's first page, once, and greets", async () => {
    store = await phone.install();
    expect(store.getState()).toMatchObject({
      ready: true,
      initError: null,
      workspaceName: "contoh-proyek",
      trusted: true,
      openTabs: [PAGE],
      activePath: PAGE,
      save: { status: "saved" },
    });
    expect(await lines()).toEqual([expect.stringContaining("ketik bantuan")]);
    await store.initWorkspace();
    expect(await lines()).toHaveLength(1);
    await vi.waitFor(() => expect(store.lspSession()).not.toBeNull(), 30_000);
  });

  it("shows the tabs of the last visit, or the first page when none of them is left", async () => {
    store = await phone.install({ "a.indo": "A", "b.md": "B", "c.md": "C" });
    expect(store.getState().openTabs).toEqual(["a.indo"]);
    for (const path of ["b.md", "c.md", "b.md"]) store.openFile(path);
    const visit = { openTabs: ["a.indo", "b.md", "c.md"], activePath: "b.md" };
    await vi.waitFor(
      () => expect(JSON.parse(phone.record("editor-session"))).toMatchObject(visit),
      30_000,
    );
    terminal.delete("a.indo");
    store = await phone.load();
    expect(store.getState()).toMatchObject({ openTabs: ["b.md", "c.md"], activePath: "b.md" });
    for (const path of ["b.md", "c.md"]) terminal.delete(path);
    terminal.write("z.txt", "");
    store = await phone.load();
    expect(store.getState().openTabs).toEqual(["z.txt"]);
  });

  it("takes over what an earlier version has stored, and keeps a copy", async () => {
    store = await phone.install({}, { workspace: snapshot("toko") });
    expect(store.getState()).toMatchObject({ workspaceName: "toko", files: ["lama.md"] });
    expect(readFileSync(`${phone.recordFile("workspace").slice(0, -4)}.backup.txt`, "utf8")).toBe(
      snapshot("toko"),
    );
    expect(existsSync(phone.recordFile("workspace"))).toBe(false);
    expect((await lines()).at(-1)).toContain("Workspace lama dimigrasikan");
  });

  it("trusts no import because the file with its name is damaged", async () => {
    store = await phone.install();
    expect(store.replaceWorkspace({ "a.indo": "A" }, "toko")).toEqual({ ok: true });
    writeFileSync(join(base, "workspace.meta.json"), "{rusak");
    for (const start of ["first", "second"]) {
      store = await phone.load();
      const { workspaceName, trusted } = store.getState();
      expect({ start, workspaceName, trusted }).toEqual({
        start,
        workspaceName: "Workspace",
        trusted: false,
      });
    }
  });

  it("makes no example over a stored project that it cannot read", async () => {
    store = await phone.install();
    for (const name of readdirSync(base)) terminal.delete(join("..", name));
    mkdirSync(phone.recordFile("workspace"));
    store = await phone.load();
    expect(store.getState()).toMatchObject({
      ready: false,
      initError: expect.stringContaining("Workspace contoh tidak dibuat"),
    });
    expect(existsSync(terminal.root)).toBe(false);
    terminal.write("a.md", "A");
    await store.initWorkspace();
    expect(store.getState()).toMatchObject({ ready: true, initError: null, files: ["a.md"] });
    expect(await lines()).toContainEqual(
      expect.stringContaining("Snapshot lama tidak dapat dibaca"),
    );
  });

  it("trusts nobody but the example when the decision cannot be read", async () => {
    store = await phone.install({ "a.md": "" });
    expect(store.getState().trusted).toBe(true);
    mkdirSync(phone.recordFile("workspace-trust"));
    store = await phone.load();
    expect(store.getState().trusted).toBe(false);
  });
});

describe("an imported project", () => {
  const files = { "README.md": "R", "src/a.indo": "I" };

  beforeEach(async () => {
    store = await phone.install({ "a.indo": "A", "src/a.indo": "lama" });
  });

  it("takes the place of the old one, and nothing of that is left", async () => {
    store.setContent("a.indo", "A2");
    store.openFile("src/a.indo");
    const late = vi.fn(() => store.setContent("src/a.indo", "milik yang lama"));
    store.registerEditorFlusher("src/a.indo", late);
    const epoch = store.currentEditorEpoch();
    expect(store.replaceWorkspace(files, "toko")).toEqual({ ok: true });
    expect(store.currentEditorEpoch()).toBe(epoch + 1);
    late.mockClear();
    store.flushPendingEditorEdits();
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

  it("runs nothing until the user trusts it, whatever quotes hide the command", async () => {
    store.replaceWorkspace(files, "contoh-proyek");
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

  it("is not taken when its mark cannot be stored, and the old one stays as it was", () => {
    phone.fail({ call: "openSync", code: "ENOSPC", path: "records/" });
    expect(store.replaceWorkspace(files, "toko")).toEqual({
      ok: false,
      message: expect.stringMatching(/^Impor dibatalkan, workspace lama tidak berubah: .*habis\.$/),
    });
    phone.heal();
    phone.fail({ call: "renameSync", code: "EACCES", path: "staging-" });
    expect(store.replaceWorkspace(files, "toko")).toMatchObject({ ok: false });
    expect(store.getState()).toMatchObject({ trusted: true, files: ["a.indo", "src/a.indo"] });
    expect(JSON.parse(phone.record("workspace-trust"))).toMatchObject({
      name: "Workspace",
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
    expect(store.replaceWorkspace(files, "toko")).toEqual({ ok: false, message });
    expect(store.getState()).toMatchObject({ ready: false, initError: message });
    await store.initWorkspace();
    expect(store.getState()).toMatchObject({ ready: true, workspaceName: "toko", trusted: false });
  });

  it("waits for commands and terminals, and must be what was announced", async () => {
    const { staging, id } = store.beginImportStaging();
    writeFileSync(join(staging.path, "x.md"), "X");
    const commit = (totalBytes: number) =>
      store.commitImportStaging(staging, id, "toko", { count: 1, totalBytes });
    const command = store.runCommand("ls");
    expect(commit(1)).toMatchObject({
      message: expect.stringContaining("Perintah sedang berjalan"),
    });
    await command;
    store.setTerminalSessionRunning(true);
    expect(commit(1)).toMatchObject({ message: expect.stringContaining("Terminal sistem masih") });
    store.setTerminalSessionRunning(false);
    expect(commit(1)).toEqual({ ok: true });
    expect(store.getState().files).toEqual(["x.md"]);
    const second = store.beginImportStaging();
    expect(
      store.commitImportStaging(second.staging, second.id, "x", { count: 1, totalBytes: 1 }),
    ).toMatchObject({ message: expect.stringContaining("Verifikasi impor gagal") });
    expect(store.getState().files).toEqual(["x.md"]);
  });

  it("may come as a new folder beside what is there", () => {
    expect(store.importProjectFiles("toko", { "z.md": "", "b/x.indo": "X" }, ["kosong"])).toEqual({
      ok: true,
    });
    expect(store.getState()).toMatchObject({ activePath: "toko/b/x.indo", trusted: true });
    expect(store.getState().dirs).toEqual(["src", "toko", "toko/b", "toko/kosong"]);
    expect(store.importProjectFiles("Toko", files)).toEqual({
      ok: false,
      message: "Folder toko sudah ada. Pilih nama proyek lain.",
    });
    expect(store.importProjectFiles("con", files)).toMatchObject({ ok: false });
    expect(store.importProjectFiles("x", {})).toMatchObject({ ok: false });
  });
});

describe("a reset", () => {
  beforeEach(async () => {
    store = await phone.install({ "a.indo": "A" });
  });

  it("leaves the example and nothing else, not even what is still being written", async () => {
    store.setContent("a.indo", "A2");
    await store.runCommand("echo x");
    store.pushInfo("sebelum reset");
    const { getActiveVfs } = await import("../../../src/host/vfs.ts");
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
    const { publish } = await import("../../../src/workspace/store/state.ts");
    publish({ ready: false });
    const started = store.initWorkspace();
    await store.resetWorkspace();
    await started;
    expect(store.getState()).toMatchObject({ ready: true, workspaceName: "contoh-proyek" });
    expect(store.getState().files).not.toContain("a.indo");
  });

  it("that cannot delete the folder says so and shows what is left", async () => {
    phone.fail({ call: "rmSync", code: "EROFS", path: "workspace" });
    await expect(store.resetWorkspace()).rejects.toThrow("Gagal menghapus workspace");
    expect(store.getState()).toMatchObject({ ready: true, files: ["a.indo"] });
  });
});
