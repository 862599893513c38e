// @test long
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, describe, expect, it, vi } from "vitest";
import { parseConsole, serializeConsole } from "../../../../src/workspace/model/console-record.ts";
import { parseSteps, serializeSteps } from "../../../../src/workspace/model/step-record.ts";
import { setVisible } from "../../../platform/page-globals.ts";
import { type OpenStore, Phone } from "../open-store.ts";

const phone = new Phone();

const isStored = (name: string, part: string) =>
  vi.waitFor(() => expect(phone.record(name)).toContain(part), { timeout: 30_000 });

it("undoes and redoes after the page was ended, also what a terminal has written meanwhile", async () => {
  let store = await phone.install({ "a.indo": "satu", "b.indo": "B" });
  for (const text of ["satu dua tiga", "satu dua tiga empat lima", "enam tujuh"]) {
    expect(await store.setContent("a.indo", text)).toBe(true);
  }
  await store.undoContent("a.indo");
  await store.setContent("b.indo", "isi yang panjang");
  await isStored("undo-steps", "isi yang panjang");

  phone.terminal.write("b.indo", "dari terminal");
  store = await phone.load();
  const steps = (path: string, step: (path: string) => void, count: number) =>
    Array.from({ length: count }, () => {
      step(path);
      return store.getText(path);
    });
  expect(store.getState().canRedo).toBe(true);
  expect(steps("a.indo", store.redoContent, 1)).toEqual(["enam tujuh"]);
  expect(steps("a.indo", store.undoContent, 4)).toEqual([
    "satu dua tiga empat lima",
    "satu dua tiga",
    "satu",
    "satu",
  ]);
  expect(steps("b.indo", store.undoContent, 2)).toEqual(["isi yang panjang", "B"]);
});

it("asks again about files in conflict after the page was ended, however long the user's texts are", async () => {
  const long = "baris yang panjang\n".repeat(60_000);
  const files = { "a.md": long, "b.indo": "B", "c.indo": "C", "d.indo": "D" };
  let store = await phone.install(files);
  for (const [path, text] of Object.entries(files)) {
    await store.openFile(path);
    phone.terminal.write(path, "dari terminal");
    expect(await store.setContent(path, `${text}2`)).toBe(false);
  }
  await store.closeTab("d.indo");
  store.typeText("a.md", `${long}2\nbaris terakhir`);
  await isStored("conflicts", "baris terakhir");
  await isStored("editor-session", '"c.indo"]');
  phone.terminal.delete("b.indo");
  phone.terminal.write("c.indo", "C2");

  for (const _ of ["the page ends", "and ends again"]) store = await phone.load();
  expect(store.getState()).toMatchObject({
    openTabs: ["b.indo", "a.md", "c.indo"],
    save: { status: "error", message: expect.stringContaining("Konflik: ") },
  });
  const asked = [...store.getState().externalConflicts].map(([path, conflict]) => [
    path,
    conflict.diskText,
    conflict.editorText === store.getText(path) && conflict.editorText.slice(-16),
  ]);
  expect(asked).toEqual([
    ["a.md", "dari terminal", "\nbaris terakhir".padStart(16, "2")],
    ["b.indo", null, "B2"],
    ["d.indo", "dari terminal", "D2"],
  ]);
  expect(phone.terminal.read("a.md")).toBe("dari terminal");

  store.typeText("a.md", "dari pengguna");
  await isStored("conflicts", "dari pengguna");
  store = await phone.load();
  for (const path of ["a.md", "b.indo"]) await store.resolveExternalConflict(path, "editor");
  expect(phone.terminal.read("a.md")).toBe("dari pengguna");
  expect(phone.terminal.read("b.indo")).toBe("B2");
  await store.resolveExternalConflict("d.indo", "disk");
  await vi.waitFor(() => expect(phone.record("conflicts")).toBe(""), 30_000);
  store = await phone.load();
  expect(store.getState().externalConflicts.size).toBe(0);
  const versions = await store.listHistory("Workspace", "d.indo");
  expect(versions.map(({ text }) => text)).toContain("D2");
});

it("brings back a text that a full disk has refused, and saves it once there is room", async () => {
  let store = await phone.install({ "a.indo": "satu", "b.indo": "B" });
  const refuse = async (path: string, text: string) => {
    phone.fail({ call: "renameSync", code: "ENOSPC", path: "workspace/" });
    expect(await store.setContent(path, text)).toBe(false);
    for (const record of ["conflicts", "undo-steps"]) await isStored(record, text);
  };
  await refuse("a.indo", "dua");
  await refuse("b.indo", "B2");
  phone.terminal.write("b.indo", "dari terminal");
  store = await phone.load();
  expect([store.getText("a.indo"), phone.terminal.read("a.indo")]).toEqual(["dua", "satu"]);
  expect([...store.getState().externalConflicts.keys()]).toEqual(["b.indo"]);
  expect(await store.deletePath("b.indo")).toEqual({ ok: true });
  expect(store.getState().externalConflicts.size).toBe(0);
  phone.heal();
  await vi.waitFor(() => expect(phone.terminal.read("a.indo")).toBe("dua"), 30_000);
  await store.undoContent("a.indo");
  expect(phone.terminal.read("a.indo")).toBe("satu");

  await refuse("a.indo", "enam");
  setVisible(false);
  phone.heal();
  await vi.waitFor(() => expect(phone.terminal.read("a.indo")).toBe("enam"));
  store = await phone.load();
  await store.undoContent("a.indo");
  expect(phone.terminal.read("a.indo")).toBe("satu");
});

it("keeps on a full phone also what is typed after the first refusal", async () => {
  let store = await phone.install({ "a.indo": "satu" });
  const reserve = join(phone.data, "records", "cadangan");
  writeFileSync(reserve, "");
  phone.fail({ code: "ENOSPC", call: "openSync", while: reserve });
  for (const text of ["dua", "tiga"]) {
    expect(await store.setContent("a.indo", text)).toBe(false);
    await isStored("conflicts", text);
  }
  store = await phone.load();
  expect([store.getText("a.indo"), phone.terminal.read("a.indo")]).toEqual(["tiga", "satu"]);
});

it("undoes in a renamed file after the page was ended", async () => {
  let store = await phone.install({ "a.indo": "satu" });
  await store.setContent("a.indo", "satu dua tiga");
  await isStored("undo-steps", "satu dua tiga");
  expect(await store.renamePath("a.indo", "b.indo")).toEqual({ ok: true });
  await isStored("undo-steps", "b.indo");
  store = await phone.load();
  await store.undoContent("b.indo");
  expect(store.getText("b.indo")).toBe("satu");
});

it("shows the console's lines again, and greets nobody twice", async () => {
  let store = await phone.install({ "a.indo": "", "gambar.png": "x" });
  const texts = () => store.getState().consoleLines.map(({ text }) => text);
  await store.runCommand("echo halo");
  await isStored("console-lines", "halo");
  const before = texts();
  store = await phone.load();
  await Promise.resolve();
  expect(texts()).toEqual(before);
});

it("says that a command has ended with the page", async () => {
  const before = await phone.install({ "a.indo": "a" });
  // A search that never ends.
  vi.stubGlobal(
    "Worker",
    class extends EventTarget {
      postMessage() {}
      terminate() {}
    },
  );
  void before.runCommand("grep a a.indo");
  await isStored("console-lines", '"running":true');
  const after = await phone.load();
  before.stopRun();
  const texts = () => after.getState().consoleLines.map(({ text }) => text);
  await vi.waitFor(() =>
    expect(texts().at(-1)).toBe("■ Perintah ini berakhir karena aplikasi dimuat ulang."),
  );
});

it("stores only what is new, however much has gathered", async () => {
  const files = Object.fromEntries(
    Array.from({ length: 40 }, (_, i) => [`b${i}.indo`, `${i}${"x".repeat(20_000)}`]),
  );
  const entries = Object.entries(files);
  const versions = (text: string) =>
    Array.from({ length: 2 }, (_, i) => ({ at: 9 - i, text: text + i }));
  const gathered = {
    "undo-steps": JSON.stringify({
      workspaceName: "Workspace",
      files: entries.map(([path, text]) => ({ path, text, undo: [[0, 1, "y"]], redo: [] })),
    }),
    "local-history": JSON.stringify(
      Object.fromEntries(entries.map(([path, text]) => [`Workspace\0${path}`, versions(text)])),
    ),
  };
  let store = await phone.install({ ...files, "a.indo": "A" }, gathered);
  for (const text of ["A satu", "A satu dua"]) {
    store.typeText("a.indo", text);
    await isStored("undo-steps", text.slice(-4));
  }
  await isStored("local-history", "a.indo");
  for (const [name, before] of Object.entries(gathered)) {
    const after = phone.record(name);
    expect({ name, isKept: after.startsWith(before) }).toEqual({ name, isKept: true });
    expect(after.length - before.length).toBeLessThan(1000);
  }
  store = await phone.load();
  await store.undoContent("b7.indo");
  await store.undoContent("a.indo");
  expect(store.getText("b7.indo").slice(0, 2)).toBe("yx");
  expect(store.getText("a.indo")).toBe("A satu");
  expect(await store.listHistory("Workspace", "b8.indo")).toHaveLength(2);
});

it("writes a long text into its records once, however long somebody types and whatever page he does it in", async () => {
  const long = "baris yang panjang\n".repeat(8000);
  let store = await phone.install({ "a.md": long });
  const type = async (word: string) => {
    store.typeText("a.md", long + word);
    await isStored("undo-steps", word);
    await store.snapshotHistory("Workspace", "a.md", long + word, true);
  };
  await type("satu");
  const names = ["undo-steps", "local-history"];
  const before = names.map(phone.record, phone);
  await type("dua");
  await type("enam");
  store = await phone.load();
  await type("tujuh");
  for (const [i, name] of names.entries()) {
    const after = phone.record(name);
    expect({ name, isKept: after.startsWith(before[i] ?? "") }).toEqual({ name, isKept: true });
    expect(after.length - (before[i]?.length ?? 0)).toBeLessThan(2000);
  }
  const versions = await store.listHistory("Workspace", "a.md");
  expect(versions.map(({ text }) => text.slice(long.length))).toEqual([
    "tujuh",
    "enam",
    "dua",
    "satu",
    "",
  ]);
});

describe("a user who often looks away", () => {
  const START = 1.7e12;
  const old = Array.from({ length: 18 }, (_, i) => ({
    at: START - (i + 1) * 1e6,
    text: `lama${i}`,
  }));
  const record = { "local-history": JSON.stringify({ "Workspace\0a.md": old }) };
  // Fake timers would go on with each look at the device, and so with its pace.
  const clock = vi.spyOn(Date, "now");
  afterAll(() => clock.mockRestore());
  const at = (seconds: number) => clock.mockReturnValue(START + seconds * 1000);
  const versions = async (store: OpenStore) =>
    (await store.listHistory("Workspace", "a.md")).map(({ text }) => text);
  const leaveWith = async (store: OpenStore, text: string) => {
    store.typeText("a.md", text);
    setVisible(false);
    await vi.waitFor(() => expect(phone.terminal.read("a.md")).toBe(text), 30_000);
    // What is still on its way when a page is loaded anew comes too late for that one.
    await isStored("local-history", `"at":${Date.now()}`);
  };
  const open = async (store: OpenStore) => {
    setVisible(true);
    await store.openFile("a.md");
    return store;
  };

  it.each([
    ["comes back", false],
    ["loads the page anew", true],
  ])("and %s keeps the old versions, and each half minute one", async (_, isReloaded) => {
    at(0);
    let store = await open(await phone.install({ "a.md": "lama0" }, record));
    for (let i = 0; i <= 20; i++) {
      at(i * 2.9);
      await leaveWith(store, `baru${i}`);
      store = await open(isReloaded ? await phone.load() : store);
    }
    const kept = ["baru20", "baru11", "baru0", ...old.map(({ text }) => text)].slice(0, 20);
    expect(await versions(store)).toEqual(kept);

    // The day after.
    at(1e5);
    await leaveWith(store, "besok");
    expect((await versions(store)).slice(0, 3)).toEqual(["besok", "baru20", "baru11"]);
  });

  it("finds each text again that something else than his typing has replaced", async () => {
    at(0);
    let store = await open(await phone.install({ "a.md": "lama0" }, record));
    await leaveWith(store, "satu");
    at(1);
    await leaveWith(await open(store), "dua");
    phone.terminal.write("a.md", "");
    store = await open(await phone.load());
    at(2);
    await leaveWith(store, "tiga");
    at(3);
    await open(store);
    const change = { path: "a.md", before: "tiga", after: "dipulihkan" };
    expect(await store.applyTextChanges([change])).toMatchObject({ ok: true });
    setVisible(false);
    const kept = ["dipulihkan", "tiga", "dua", "satu", "lama0"];
    await vi.waitFor(async () => expect((await versions(store)).slice(0, 5)).toEqual(kept), 30_000);
  });
});

const readSteps = (record: string) => [...(parseSteps(record)?.files.values() ?? [])];

it("keeps of long records what was used or printed last", () => {
  const long = (letter: string) => letter.repeat(400_000);
  const files = ["a", "b", "c"].map((path) => ({ path, text: long(path), undo: ["x"], redo: [] }));
  const steps = [long("1"), long("2"), long("3"), "baru"];
  const kept = [{ ...files[0], path: "besar", text: long("a").repeat(3) }, ...files];
  expect(readSteps(serializeSteps("p", kept).whole).map(({ path }) => path)).toEqual(["b", "a"]);
  const { whole } = serializeSteps("p", [{ path: "a", text: "", undo: steps, redo: [] }]);
  expect(readSteps(whole)[0]?.undo).toEqual(steps.slice(1));

  const lines = ["a", "b"].map((letter) => ({
    kind: "out" as const,
    text: long(letter).slice(0, 150_000),
  }));
  const printed = { workspaceName: "p", dropped: 2, lines, running: true, prompt: "~/toko" };
  expect(parseConsole(serializeConsole(printed))).toEqual({
    ...printed,
    dropped: 3,
    lines: lines.slice(1),
  });
});

it.each([
  ["nothing", ""],
  ["half of it", '{"workspaceName":"q","files":[],"li'],
  ["no lists", '{"workspaceName":"p","files":{},"lines":{}}'],
  ["no workspace", '{"files":[],"lines":[{"kind":"x","text":""}]}'],
])("takes a record with %s for damaged", (_, record) => {
  expect([parseSteps(record), parseConsole(record)]).toEqual([null, null]);
});

it("leaves out a file whose steps make no sense", () => {
  const file = (path: string, a: number) => ({ path, text: "", undo: [[a, a, ""]], redo: [] });
  const record = JSON.stringify({ workspaceName: "p", files: [file("a", 9), file("b", 0)] });
  expect(readSteps(record).map(({ path }) => path)).toEqual(["b"]);
});
