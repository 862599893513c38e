import { readFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, it, vi } from "vitest";
import { setVisible } from "../../../platform/page-globals.ts";
import { type OpenStore, Phone } from "../open-store.ts";

const phone = new Phone();
/** Small ones are in memory before anybody asks for them. */
const LONG = "baris\n".repeat(100_000);
let store: OpenStore;
beforeEach(async () => {
  store = await phone.install({ "a.md": "satu", "b.md": LONG, "c.md": LONG });
});

const tabs = () => {
  const { activePath, openTabs } = store.getState();
  return { activePath, openTabs };
};

it("shows the file that was chosen last, whichever text comes first", async () => {
  const chosen = [store.openFile("b.md"), store.openFile("c.md"), store.openFile("c.md")];
  expect(tabs().activePath).toBe("a.md");
  expect(await Promise.all(chosen)).toEqual([false, true, true]);
  expect(tabs()).toEqual({ activePath: "c.md", openTabs: ["a.md", "c.md"] });
});

it("shows at once what is in memory, and nothing that was chosen before", async () => {
  const late = store.openFile("b.md");
  void store.openFile("a.md");
  expect(await late).toBe(false);
  expect(tabs()).toEqual({ activePath: "a.md", openTabs: ["a.md"] });
});

it("leaves a tab closed that was closed while its text was on the way", async () => {
  await store.openFile("b.md");
  await store.openFile("a.md");
  await vi.waitFor(() => expect(phone.record("editor-session")).toContain("b.md"), 10_000);
  store = await phone.load();
  const late = store.openFile("b.md");
  await store.closeTab("b.md");
  await late;
  expect(tabs()).toEqual({ activePath: "a.md", openTabs: ["a.md"] });
});

it.each<[string, () => Promise<unknown>, string]>([
  ["is renamed", () => store.renamePath("b.md", "d.md"), "d.md"],
  ["is deleted", () => store.deletePath("b.md"), "a.md"],
  ["goes with its project", () => store.replaceWorkspace({ "b.md": "lain" }, "lain"), "b.md"],
])("opens no wrong file when the chosen one %s meanwhile", async (_what, change, active) => {
  const opened = store.openFile("b.md");
  await Promise.all([change(), opened]);
  expect(tabs().activePath).toBe(active);
  expect(store.getState().files).toContain(active);
});

it("closes a tab of the last visit, too, whose file is no text any more", async () => {
  await store.openFile("b.md");
  await store.openFile("a.md");
  await vi.waitFor(() => expect(phone.record("editor-session")).toContain("b.md"), 10_000);
  const bytes = Buffer.from([0xff, 0xfe, 0, 1, 2, 0x80]);
  phone.terminal.write("b.md", bytes);
  store = await phone.load();
  expect(tabs()).toEqual({ activePath: "a.md", openTabs: ["a.md", "b.md"] });
  await store.closeTab("a.md");
  expect(tabs()).toEqual({ activePath: null, openTabs: [] });
  expect(readFileSync(join(phone.terminal.root, "b.md"))).toEqual(bytes);
});

it("trusts no imported project whose user has looked away while it came up", async () => {
  let isHidden = false;
  store.subscribeWorkspace(() => {
    if (isHidden || store.getState().workspaceName !== "contoh-proyek") return;
    isHidden = true;
    setTimeout(() => setVisible(false));
  });
  expect(await store.replaceWorkspace({ "a.md": "lain" }, "lain")).toEqual({ ok: true });
  await store.getDiskWorkspace()?.root.flush();
  expect(isHidden).toBe(true);
  store = await phone.load();
  expect(store.getState()).toMatchObject({ workspaceName: "lain", trusted: false });
});
