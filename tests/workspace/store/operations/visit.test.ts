// @test long
import { expect, it, vi } from "vitest";
import { parseConsole, serializeConsole } from "../../../../src/workspace/model/console-record.ts";
import { parseSteps, serializeSteps } from "../../../../src/workspace/model/step-record.ts";
import { setVisible } from "../../../platform/page-globals.ts";
import { Phone } from "../open-store.ts";

const phone = new Phone();

const isStored = (name: string, part: string) =>
  vi.waitFor(() => expect(phone.record(name)).toContain(part), { timeout: 30_000 });

it("undoes and redoes after the page was ended, also what a terminal has written meanwhile", async () => {
  let store = await phone.install({ "a.indo": "satu", "b.indo": "B" });
  for (const text of ["satu dua tiga", "satu dua tiga empat lima", "enam tujuh"]) {
    expect(store.setContent("a.indo", text)).toBe(true);
  }
  await store.undoContent("a.indo");
  store.setContent("b.indo", "isi yang panjang");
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

it("brings the user's version of a file in conflict back by one undo after the page was ended", async () => {
  let store = await phone.install({ "a.indo": "satu" });
  phone.terminal.write("a.indo", "dari terminal");
  expect(store.setContent("a.indo", "dari pengguna")).toBe(false);
  await isStored("undo-steps", "dari pengguna");
  store = await phone.load();
  expect(store.getText("a.indo")).toBe("dari terminal");
  await store.undoContent("a.indo");
  expect(phone.terminal.read("a.indo")).toBe("dari pengguna");
});

it("keeps a text that the disk has refused as a step, whether or not the file takes it in the end", async () => {
  let store = await phone.install({ "a.indo": "satu" });
  const refuse = async (text: string) => {
    phone.fail({ call: "openSync", code: "ENOSPC", path: "workspace/" });
    expect(store.setContent("a.indo", text)).toBe(false);
    await isStored("undo-steps", text);
  };
  await refuse("dua");
  phone.heal();
  store = await phone.load();
  expect(store.getText("a.indo")).toBe("satu");
  await store.undoContent("a.indo");
  expect(phone.terminal.read("a.indo")).toBe("dua");

  await refuse("tiga");
  setVisible(false);
  phone.heal();
  await vi.waitFor(() => expect(phone.terminal.read("a.indo")).toBe("tiga"));
  store = await phone.load();
  await store.undoContent("a.indo");
  expect(phone.terminal.read("a.indo")).toBe("dua");
});

it("undoes in a renamed file after the page was ended", async () => {
  let store = await phone.install({ "a.indo": "satu" });
  store.setContent("a.indo", "satu dua tiga");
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

it("keeps of long records what was used or printed last", () => {
  const long = (letter: string) => letter.repeat(400_000);
  const files = ["a", "b", "c"].map((path) => ({ path, text: long(path), undo: ["x"], redo: [] }));
  const steps = [long("1"), long("2"), long("3"), "baru"];
  const kept = [{ ...files[0], path: "besar", text: long("a").repeat(3) }, ...files];
  expect(parseSteps(serializeSteps("p", kept), "p").map(({ path }) => path)).toEqual(["a", "b"]);
  const record = serializeSteps("p", [{ path: "a", text: "", undo: steps, redo: [] }]);
  expect(parseSteps(record, "p")[0]?.undo).toEqual(steps.slice(1));

  const lines = ["a", "b"].map((letter) => ({
    kind: "out" as const,
    text: long(letter).slice(0, 150_000),
  }));
  expect(parseConsole(serializeConsole("p", { dropped: 2, lines, running: true }), "p")).toEqual({
    dropped: 3,
    lines: lines.slice(1),
    running: true,
  });
});

it.each([
  ["nothing", ""],
  ["another workspace", '{"workspaceName":"q","files":[],"lines":[]}'],
  ["no lists", '{"workspaceName":"p","files":{},"lines":{}}'],
  [
    "steps outside the text",
    '{"workspaceName":"p","files":[{"path":"a","text":"","undo":[[0,9,""]],"redo":[]}],"lines":[{"kind":"x","text":""}]}',
  ],
])("makes nothing of a record with %s", (_, record) => {
  expect([parseSteps(record, "p"), parseConsole(record, "p")]).toEqual([[], null]);
});
