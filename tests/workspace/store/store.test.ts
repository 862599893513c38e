import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { buildHost, Host, temporaryFolder } from "../../device/host.ts";
import { type OpenStore, openStore, setVisible, Terminal } from "./open-store.ts";

const PAGE = "halaman/beranda.indo";

let built: Awaited<ReturnType<typeof buildHost>>;
let host: Host;
let store: OpenStore;
let terminal: Terminal;

beforeAll(async () => {
  built = await buildHost();
});
beforeEach(async () => {
  await host?.stop();
  const data = temporaryFolder();
  host = await Host.start(built.programs, data);
  terminal = new Terminal(data);
  store = await openStore(host);
  await store.initWorkspace();
});
afterAll(async () => {
  await host.stop();
  built.remove();
});

describe("the first start", () => {
  it("opens the example's first page, greets, and can run lines", async () => {
    const state = store.getState();
    expect(state).toMatchObject({ ready: true, activePath: PAGE, openTabs: [PAGE] });
    expect(state.workspaceName).toBe("contoh-proyek");
    expect(state.files).toContain("rute.kwg");
    await expect(store.runCommand("pwd")).resolves.toBe(0);
    await Promise.resolve();
    expect(store.getState().consoleLines.map(({ text }) => text)).toEqual([
      expect.stringContaining("ketik bantuan"),
      "~ $ pwd",
      expect.any(String),
    ]);
  });

  it("tells the language server of the open page", async () => {
    store.setContent(PAGE, "tetap x = ;");
    await expect(store.complete(PAGE, 0, 0)).resolves.not.toEqual([]);
    await vi.waitFor(() => expect(store.getState().diagnostics.get(PAGE)).toHaveLength(1));
  });
});

describe("writing", () => {
  it("reaches the disk at once and can be undone and redone", () => {
    const before = store.getText(PAGE);
    expect(store.setContent(PAGE, "baru")).toBe(true);
    expect(terminal.read(PAGE)).toBe("baru");
    expect(store.getState()).toMatchObject({ canUndo: true, canRedo: false });
    store.undoContent();
    expect(terminal.read(PAGE)).toBe(before);
    store.redoContent();
    expect(terminal.read(PAGE)).toBe("baru");
  });

  it("never replaces what the terminal has written", () => {
    terminal.write(PAGE, "dari terminal");
    expect(store.setContent(PAGE, "dari editor")).toBe(false);
    expect(terminal.read(PAGE)).toBe("dari terminal");
    expect(store.getText(PAGE)).toBe("dari editor");
    expect(store.resolveExternalConflict(PAGE, "disk")).toEqual({ ok: true });
    expect(store.getText(PAGE)).toBe("dari terminal");
    store.undoContent();
    expect(terminal.read(PAGE)).toBe("dari editor");
  });

  it("shows what the terminal did when the user comes back", () => {
    setVisible(false);
    terminal.write("baru/catatan.md", "x");
    terminal.write(PAGE, "dari terminal");
    terminal.delete("rute.kwg");
    setVisible(true);
    expect(store.getState().files).toContain("baru/catatan.md");
    expect(store.getState().files).not.toContain("rute.kwg");
    expect(store.getText(PAGE)).toBe("dari terminal");
  });
});
