// @test long
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it, vi } from "vitest";
import { type OpenStore, Phone } from "../open-store.ts";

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
    for (const path of ["b.md", "c.md", "b.md"]) await store.openFile(path);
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
    expect(await store.replaceWorkspace({ "a.indo": "A" }, "toko")).toEqual({ ok: true });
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

  it.each(["", '{"name":"toko","trus'])(
    "trusts no import whose decision is damaged: %j",
    async (left) => {
      store = await phone.install();
      expect(await store.replaceWorkspace({ "a.indo": "A" }, "toko")).toEqual({ ok: true });
      writeFileSync(phone.recordFile("tree-trust"), left);
      for (const start of ["first", "second"]) {
        store = await phone.load();
        expect({ start, trusted: store.getState().trusted }).toEqual({ start, trusted: false });
        expect((await lines()).join("\n")).toContain("Catatan kepercayaan workspace gagal dibaca");
      }
      store.trustWorkspace();
      await vi.waitFor(() => expect(phone.record("tree-trust")).toContain("true"), 30_000);
      store = await phone.load();
      expect(store.getState().trusted).toBe(true);
    },
  );

  it("keeps damaged records beside the new ones, and says so once", async () => {
    const damaged = {
      "local-history": '{"toko\0a": [{"at": 1, "text": "naskah la',
      "undo-steps": "naskah",
      "console-lines": "[]",
      "editor-session": '"',
      "recent-files": "",
      "console-history": '["ls", "pw',
    };
    store = await phone.install({ "a.indo": "A" }, damaged);
    await store.listHistory("toko", "a");
    store.touchRecent("a.indo", "toko");
    const kept = () =>
      Object.entries(damaged).map(([name]) => {
        const start = `kawung-ide.${name}.v1.rusak-`;
        const files = readdirSync(join(data, "records")).filter((file) => file.startsWith(start));
        return [name, ...files.map((file) => readFileSync(join(data, "records", file), "utf8"))];
      });
    await vi.waitFor(() => expect(kept()).toEqual(Object.entries(damaged)), 30_000);
    const said = async () =>
      (await lines()).filter((line) => line.includes("rusak dan dimulai baru"));
    await vi.waitFor(async () => expect(await said()).toHaveLength(6), 30_000);
    const dialog = async () =>
      (await import("../../../../src/ui/dialog/queue.ts")).currentAppDialog()?.message;
    expect(await dialog()).toContain("Langkah urungkan rusak dan dimulai baru");
    await vi.waitFor(() => expect(phone.record("console-lines")).toContain("rusak"), 30_000);
    store = await phone.load();
    expect(await said()).toHaveLength(6);
    expect(await dialog()).toBeUndefined();
  });

  it("trusts nobody but the example when the decision cannot be read", async () => {
    store = await phone.install({ "a.md": "" });
    expect(store.getState().trusted).toBe(true);
    mkdirSync(phone.recordFile("tree-trust"));
    store = await phone.load();
    expect(store.getState().trusted).toBe(false);
  });
});
