// @test long
/** The git panel over the whole way: store, device host, the real git, and a server to clone from. */
import { execFileSync } from "node:child_process";
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { MAX_WORKSPACE_FILE_BYTES } from "../../../src/platform/file-limits.ts";
import type { GitPanel } from "../../../src/screens/git/git-panel.ts";
import type * as Dialogs from "../../../src/ui/dialog/queue.ts";
import { buildHost, Host, temporaryFolder } from "../../device/host.ts";
import { type OpenStore, openStore, Terminal } from "../../workspace/store/open-store.ts";
import { GitServer } from "./git-server.ts";

const URL_TOKO = "https://git.test/toko.git";

let built: Awaited<ReturnType<typeof buildHost>>;
let server: GitServer;
let settings: string;
let host: Host;
let base: string;
let terminal: Terminal;
let store: OpenStore;
let dialogs: typeof Dialogs;
let panel: GitPanel;
let closePanel: () => void;

beforeAll(async () => {
  built = await buildHost();
  server = await GitServer.start(temporaryFolder());
  server.add("toko.git", { "utama.indo": "kembalikan 1;\n", "baca.md": "Toko\n" });
  settings = join(temporaryFolder(), "gitconfig");
  server.writeSettings(settings);
});
beforeEach(async () => {
  await host?.stop();
  const data = temporaryFolder();
  host = await Host.start(built.programs, data, { environment: { GIT_CONFIG_GLOBAL: settings } });
  base = join(data, "documents", "kawung-ide");
  terminal = new Terminal(data);
  store = await openStore(host);
  await store.initWorkspace();
  dialogs = await import("../../../src/ui/dialog/queue.ts");
  const module = await import("../../../src/screens/git/git-panel.ts");
  panel = new module.GitPanel();
  closePanel = panel.open();
});
afterAll(async () => {
  await host.stop();
  server.stop();
  built.remove();
});

const state = () => panel.store.get();
const entries = () => state().status?.entries.map(({ path, index }) => `${index} ${path}`);
const stagings = () => readdirSync(base).filter((name) => name.startsWith("staging-"));

/** Waits for the question with this title and presses the button. */
async function press(title: RegExp, button: string): Promise<void> {
  await vi.waitFor(() => expect(dialogs.currentAppDialog()?.title).toMatch(title), 30_000);
  const found = dialogs.currentAppDialog()?.buttons.find(({ text }) => text === button);
  if (!found) throw new Error(`No button "${button}".`);
  dialogs.pressAppDialogButton(found);
}

const confirmClone = () => press(/^Clone toko\?$/, "Clone & ganti workspace");

async function clone(): Promise<void> {
  const done = panel.clone(` ${URL_TOKO} `);
  await confirmClone();
  expect(await done).toBe(true);
  await panel.load();
}

test("from a clone to a commit of a part of the changes", async () => {
  await clone();
  expect(state().notice).toBe('Clone selesai: workspace "toko" (belum dipercaya).');
  expect(store.getState()).toMatchObject({ workspaceName: "toko", trusted: false });
  expect(state()).toMatchObject({ isRepository: true, status: { branch: "main", entries: [] } });

  await store.setContent("utama.indo", "kembalikan 2;\n");
  terminal.write("baru.md", "Baru\n");
  expect(await panel.stage("baru.md")).toBe(false);
  expect(state().error).toBe(
    "Workspace belum dipercaya, jadi git hanya menampilkan status dan diff.",
  );

  store.trustWorkspace();
  await panel.load();
  await panel.saveIdentity("Ayu", "ayu@contoh.id");
  await panel.stage("baru.md");
  await panel.load();
  expect(entries()).toEqual(["A baru.md", ". utama.indo"]);
  const changed = state().status?.entries[1];
  if (!changed) throw new Error("The change is missing.");
  await panel.toggleDiff(changed, false);
  expect(state().diff?.content.lines.map(({ text }) => text)).toContain("+kembalikan 2;");
  expect(await panel.commit("Tambah baru")).toBe(true);
  await panel.load();
  expect(entries()).toEqual([". utama.indo"]);
  const log = execFileSync("git", ["log", "--format=%an %s"], { cwd: terminal.root });
  expect(String(log)).toBe("Ayu Tambah baru\nAyu Awal\n");
  await store.replaceWorkspace({ "a.txt": "a" }, "lain");
  expect(state().notice).toBeNull();
});

test("the open panel shows what is saved", async () => {
  await clone();
  const stopFollowing = panel.follow();
  store.trustWorkspace();
  expect(state().notice).toBeNull();
  await store.setContent("utama.indo", "kembalikan 2;\n");
  await vi.waitFor(() => expect(entries()).toEqual([". utama.indo"]));
  const [changed] = state().status?.entries ?? [];
  if (!changed) throw new Error("The change is missing.");
  await panel.toggleDiff(changed, false);
  const lastLine = () => state().diff?.content.lines.at(-1)?.text;
  expect(lastLine()).toBe("+kembalikan 2;");

  await store.setContent("utama.indo", "kembalikan 3;\n");
  await vi.waitFor(() => expect(lastLine()).toBe("+kembalikan 3;"));
  expect(await panel.stage("utama.indo")).toBe(true);

  stopFollowing();
  await panel.load();
  expect(entries()).toEqual(["M utama.indo"]);
});

test("no other repository is made in the place of a damaged one", async () => {
  await clone();
  terminal.write(".git/HEAD", "");
  store.trustWorkspace();
  expect(await panel.init()).toBe(false);
  expect(state().error).toMatch(/ini rusak/);
});

test("nothing is staged or committed while a text of its user is not in its file", async () => {
  await clone();
  store.trustWorkspace();
  await panel.saveIdentity("Ayu", "ayu@contoh.id");
  await store.setContent("utama.indo", "kembalikan 2;\n");
  await panel.stage("utama.indo");
  terminal.write("baca.md", "Toko teman\n");
  expect(await store.setContent("baca.md", "Toko saya\n")).toBe(false);
  expect(await store.setContent("utama.indo", "x".repeat(MAX_WORKSPACE_FILE_BYTES + 1))).toBe(
    false,
  );
  const both =
    "Belum dilakukan. Pilih dulu versi yang dipakai dari baca.md. Tulisan Anda di utama.indo belum tersimpan di disk.";
  for (const [job, error] of [
    [() => panel.commit("Dua"), both],
    [() => panel.stageAll(), both],
    [() => panel.stage("baca.md"), "Belum dilakukan. Pilih dulu versi yang dipakai dari baca.md."],
  ] as const) {
    expect(await job()).toBe(false);
    expect(state().error).toBe(error);
  }
  await store.resolveExternalConflict("baca.md", "editor");
  await store.setContent("utama.indo", "kembalikan 3;\n");
  expect(await panel.stageAll()).toBe(true);
  expect(await panel.commit("Dua")).toBe(true);
  const log = execFileSync("git", ["show", "HEAD:baca.md", "HEAD:utama.indo"], {
    cwd: terminal.root,
  });
  expect(String(log)).toBe("Toko saya\nkembalikan 3;\n");
});

test("a clone from a server that says nothing can be called off, also in another panel", async () => {
  server.gate = new Promise(() => {});
  const done = panel.clone(URL_TOKO);
  await confirmClone();
  const { cancelRunningClone } = await import("../../../src/screens/git/running-clone.ts");
  await vi.waitFor(() => expect(cancelRunningClone.get()).not.toBeNull());
  closePanel();
  cancelRunningClone.get()?.();
  expect(await done).toBe(false);
  expect(dialogs.currentAppDialog()).toBeNull();
  expect(state()).toMatchObject({ isBusy: false, error: null });
  expect(store.getState().workspaceName).toBe("contoh-proyek");
  server.gate = Promise.resolve();
  panel.open();
  await clone();
});

test("a clone that fails leaves everything as it was", async () => {
  const before = terminal.read("rute.kwg");
  const done = panel.clone("https://git.test/hilang.git");
  await press(/^Clone hilang\?$/, "Clone & ganti workspace");
  expect(await done).toBe(false);
  expect(state()).toMatchObject({
    isBusy: false,
    error: expect.stringMatching(
      /^Repositori tidak ditemukan.*'https:\/\/git\.test\/hilang\.git'$/s,
    ),
  });
  expect(store.getState()).toMatchObject({ workspaceName: "contoh-proyek", trusted: true });
  expect(terminal.read("rute.kwg")).toBe(before);
  await vi.waitFor(() => expect(stagings()).toEqual([]), 30_000);
});

test("whoever keeps his terminal waits for no clone", async () => {
  const registry = await import("../../../src/workspace/store/services/terminal-registry.ts");
  registry.setTerminalSessionRunning(true);
  const done = panel.clone(URL_TOKO);
  await confirmClone();
  await press(/^Terminal sistem masih berjalan$/, "Batal");
  expect(await done).toBe(false);
  expect([state().error, stagings()]).toEqual([null, []]);
});

test("a double tap asks once, and reading the status lets no second clone in", async () => {
  const first = panel.clone(URL_TOKO);
  const second = panel.clone(URL_TOKO);
  await panel.load();
  const third = panel.clone(URL_TOKO);
  expect([await second, await third]).toEqual([false, false]);
  await press(/^Clone toko\?$/, "Batal");
  expect(await first).toBe(false);
  expect(dialogs.currentAppDialog()).toBeNull();
  expect(state()).toMatchObject({ isBusy: false, error: null });
});

test.each([
  ["the user went on editing", () => void store.setContent("rute.kwg", "// baru\n")],
  ["a program has stored something", () => terminal.write("data/utama.sqlite", "baris baru")],
  ["the panel was closed", () => closePanel()],
])("a finished clone asks again when %s", async (_, change) => {
  let open = () => {};
  server.gate = new Promise((resolve) => {
    open = resolve;
  });
  const done = panel.clone(URL_TOKO);
  await confirmClone();
  await vi.waitFor(() => expect(stagings()).toHaveLength(1), 30_000);
  change();
  open();
  await press(/^Clone toko selesai$/, "Buang hasil clone");
  expect(await done).toBe(false);
  expect(store.getState().workspaceName).toBe("contoh-proyek");
  expect(terminal.read("halaman/beranda.indo")).toContain("Warung");
  await vi.waitFor(() => expect(stagings()).toEqual([]), 30_000);
  expect(dialogs.currentAppDialog()).toBeNull();
});
