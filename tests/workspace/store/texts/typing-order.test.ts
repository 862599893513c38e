// @test alone long
/**
 * Keys, answers of the device and whoever else looks at the files come in any order. Here they come in
 * every order: what the user sees is always what he has typed.
 */
import fs, { readFileSync, rmSync, writeFileSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { afterEach, beforeAll, expect, it, vi } from "vitest";
import { pengacak } from "../../../bantuan/acak.ts";
import { temporaryFolder } from "../../../device/host.ts";
import { KillableDevice } from "../../../platform/killable-device.ts";
import { enterPage, setVisible } from "../../../platform/page-globals.ts";

type Step = () => unknown;

const FILE = "a.md";
const TEXTS = /^upload\?/;
const TEXTS_AND_LISTS = /^(?:upload\?|file\.tree$)/;

const data = temporaryFolder();
const device = new KillableDevice(data);
let store: typeof import("../../../../src/workspace/store.ts");
let core: typeof import("../../../../src/editor/editor-core.ts");
/** What comes next for each request that is under way: it reaches the device, or the answer the page. */
const underWay = new Set<Step>();
/** Requests that travel as long as a test wants; all others are answered at once. */
let held: RegExp | null = null;
let tellOfChange: Step = () => {};

beforeAll(async () => {
  // Most of the time would go into making sure that the files outlive a loss of power.
  vi.spyOn(fs, "fsyncSync").mockImplementation(() => {});
  syncBuiltinESMExports();
  await device.start();
  await enterPage(device);
  vi.stubGlobal("fetch", (address: string, { body }: { body: string }) => {
    const method = address.replace(/^.*\/device\//, "");
    if (!held?.test(method)) return Promise.resolve(answer(method, body));
    return new Promise((arrive) => {
      onceUnderWay(() => {
        const response = answer(method, body);
        onceUnderWay(() => arrive(response));
      });
    });
  });
  vi.doMock("../../../../src/platform/folder-watch.ts", () => ({
    watchFolders(_folders: unknown, onChange: Step) {
      tellOfChange = onChange;
      return { remove() {} };
    },
  }));
  store = await import("../../../../src/workspace/store.ts");
  core = await import("../../../../src/editor/editor-core.ts");
  await store.initWorkspace();
  await store.createFile(FILE);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(() => {
  held = null;
  underWay.clear();
});

it.each<[string, Step]>([
  [
    "the device tells of a change in the folder",
    () => {
      tellOfChange();
      vi.advanceTimersByTime(300);
    },
  ],
  ["the user comes back to the app", () => store.refreshFromDisk()],
  ["a program needs the files", () => store.editsSaved()],
  ["somebody asks for the text", () => store.handOverEdits()],
])("a letter that was typed and erased stays erased, whenever %s", async (_, interrupt) => {
  await inEveryOrder(async (choose) => {
    held = null;
    await store.setContent(FILE, "lama");
    held = TEXTS_AND_LISTS;
    const editor = newEditor();
    // The screen may follow at any moment, also while the text is being handed over.
    const follow = () => editor.adopt();
    const ends = [store.subscribeWorkspace(follow), store.subscribeEditorEdits(follow)];
    ends.push(editor.open());
    let typed = "lama";
    const type = (text: string) => {
      typed = text;
      editor.applyLocalText(text);
    };
    const pause = () => vi.advanceTimersByTime(core.COMMIT_DEBOUNCE_MS);

    const user = [() => type("xlama"), pause, () => type("lama")];
    const others = [interrupt];
    for (;;) {
      const own = [user, others].filter(({ length }) => length > 0);
      const steps = [...own.map((steps) => () => steps.shift()?.()), ...underWay];
      if (steps.length === 0) break;
      choose(steps)();
      await new Promise((resolve) => setImmediate(resolve));
      expect(editor.text).toBe(typed);
    }
    held = null;
    pause();
    await store.editsSaved();
    for (const end of ends) end();
    vi.advanceTimersByTime(1000);
    const { externalConflicts, save } = store.getState();
    expect([externalConflicts.size, save.status]).toEqual([0, "saved"]);
    expect(readFileSync(join(data, "documents/kawung-ide/workspace", FILE), "utf8")).toBe(typed);
  });
});

it("a text is told as saved only once the device has it, and not with each key anew", async () => {
  const editor = newEditor();
  const leave = editor.open();
  const told: string[] = [store.getState().save.status];
  const unsubscribe = store.subscribeWorkspace(() => {
    const { status } = store.getState().save;
    if (told.at(-1) !== status) told.push(status);
  });
  const pass = async (milliseconds: number) => {
    for (let passed = 0; passed < milliseconds; passed += 100) {
      vi.advanceTimersByTime(100);
      await turns();
    }
  };
  for (let i = 0; i < 50; i++) {
    editor.applyLocalText(`${editor.text}x`);
    await pass(100);
  }
  expect(told).toEqual(["saved", "saving"]);
  await pass(1000);
  expect(told).toEqual(["saved", "saving", "saved"]);

  held = TEXTS_AND_LISTS;
  editor.applyLocalText(`${editor.text}y`);
  await pass(500);
  expect(told.slice(3)).toEqual(["saving"]);
  await pass(2300);
  expect(told.slice(3)).toEqual(["saving"]);
  while (underWay.size > 0) {
    for (const step of [...underWay]) step();
    await pass(100);
  }
  await pass(500);
  expect(told.slice(3)).toEqual(["saving", "saved"]);
  unsubscribe();
  leave();
});

it("a letter that was typed, erased and typed again while the device slept stays", async () => {
  await store.setContent(FILE, "lama");
  held = TEXTS_AND_LISTS;
  for (const text of ["lamax", "lama", "lamax"]) {
    store.typeText(FILE, text);
    setVisible(false);
    setVisible(true);
    await turns();
  }
  expect(underWay.size).toBeGreaterThan(2);
  for (const request of [...underWay]) {
    request();
    // Its answer.
    [...underWay].at(-1)?.();
    await turns();
    expect(store.getText(FILE)).toBe("lamax");
  }
  held = null;
  for (const step of underWay) step();
  await store.editsSaved();
});

it("a text is told as saved, also when an earlier one arrives long after it and is refused", async () => {
  await store.setContent(FILE, "lama");
  held = TEXTS_AND_LISTS;
  for (const text of ["satu", "satu dua"]) {
    store.typeText(FILE, text);
    setVisible(false);
    setVisible(true);
    await turns();
  }
  held = null;
  const [earlier, ...later] = underWay;
  for (const request of [...later.reverse(), earlier]) {
    if (request === earlier) vi.advanceTimersByTime(3000);
    request?.();
    // Its answer.
    [...underWay].at(-1)?.();
    await turns();
  }
  expect(readFileSync(join(data, "documents/kawung-ide/workspace", FILE), "utf8")).toBe("satu dua");
  expect(store.getState().save.status).toBe("saved");
});

it("nobody is asked about his own earlier texts, however late a busy device answers", async () => {
  const file = join(data, "documents/kawung-ide/workspace", FILE);
  for (let seed = 1; seed <= 250; seed++) {
    const random = pengacak(seed);
    await store.setContent(FILE, "lama");
    held = TEXTS;
    const texts = ["a", "ab", "abc", "abcd", "abcde"];
    const type = () => {
      store.typeText(FILE, texts.shift() ?? "");
      setVisible(false);
      setVisible(true);
    };
    while (texts.length + underWay.size > 0) {
      const steps = [...(texts.length > 0 ? [type] : []), ...underWay];
      steps[Math.floor(random() * steps.length)]?.();
      await turns();
    }
    held = null;
    await store.editsSaved();
    const { externalConflicts, save } = store.getState();
    expect([externalConflicts.size, save.status], `order ${seed}`).toEqual([0, "saved"]);
    expect(readFileSync(file, "utf8")).toBe("abcde");
  }
});

it("what is shown is in the file, also when a letter was typed and erased while it was replaced", async () => {
  await store.setContent(FILE, "lama");
  held = /^file\.replaceTexts$/;
  const replaced = store.applyTextChanges([{ path: FILE, before: "lama", after: "baru" }]);
  while (underWay.size === 0) await turns();
  for (const text of ["lamax", "lama"]) await store.setContent(FILE, text);
  held = null;
  // A set tells also of what comes while it is gone through: the answer.
  for (const step of underWay) step();
  expect(await replaced).toEqual({ ok: true });
  const file = join(data, "documents/kawung-ide/workspace", FILE);
  expect([store.getText(FILE), readFileSync(file, "utf8")]).toEqual(["baru", "baru"]);
});

it("nobody is asked about a file that git has deleted and made anew before the answer", async () => {
  await store.setContent(FILE, "lama");
  const file = join(data, "documents/kawung-ide/workspace", FILE);
  held = TEXTS_AND_LISTS;
  rmSync(file);
  store.typeText(FILE, "lama dan baru");
  const saved = store.editsSaved();
  await turns();
  for (const request of [...underWay]) request();
  const answers = [...underWay];
  held = null;
  writeFileSync(file, "lama");
  await store.refreshFromDisk();
  for (const step of answers) step();
  await saved;
  expect(store.getState().externalConflicts.size).toBe(0);
  expect(readFileSync(file, "utf8")).toBe("lama dan baru");
});

it("nothing is said to have failed once a late answer tells that the text is saved", async () => {
  await store.setContent(FILE, "lama");
  const answering = fetch;
  let answerLate: Step = () => {};
  vi.stubGlobal("fetch", (address: string, request: { body: string }) => {
    if (address.endsWith("file.tree")) return answering(address, request);
    if (request.body !== "satu dua") return Promise.reject(new TypeError("Failed to fetch"));
    return new Promise((arrive) => {
      answerLate = () => arrive(answering(address, request));
    });
  });
  for (const text of ["satu", "satu dua"]) {
    store.typeText(FILE, text);
    setVisible(false);
    setVisible(true);
  }
  for (let i = 0; i < 30; i++) {
    vi.advanceTimersByTime(100);
    await turns();
  }
  expect(store.getState().save.status).toBe("error");
  answerLate();
  await turns();
  expect(store.getState().save.status).toBe("saved");
  vi.stubGlobal("fetch", answering);
});

it("a text that could not be saved all night is saved in the morning", async () => {
  const answering = fetch;
  const addresses: string[] = [];
  let isAwake = false;
  vi.stubGlobal("fetch", (address: string, request: { body: string }) => {
    if (!isAwake) return Promise.reject(new TypeError("Failed to fetch"));
    addresses.push(address);
    return answering(address, request);
  });
  for (let i = 0; i < 50; i++) {
    store.typeText(FILE, `malam ${i}`);
    for (let second = 0; second < 5; second++) {
      vi.advanceTimersByTime(1000);
      await turns();
    }
  }
  isAwake = true;
  await store.editsSaved();
  vi.stubGlobal("fetch", answering);
  expect(store.getState().save.status).toBe("saved");
  // A host reads no endless ones.
  for (const address of addresses) expect(address.length).toBeLessThan(500);
});

async function turns(): Promise<void> {
  for (let i = 0; i < 10; i++) await new Promise((resolve) => setImmediate(resolve));
}

function newEditor() {
  return new core.EditorCore({
    path: FILE,
    language: "Markdown",
    readOnly: false,
    readText: () => store.getText(FILE),
    onChange: (text, isOngoing, seen) => store.typeText(FILE, text, isOngoing, seen),
  });
}

function onceUnderWay(step: Step): void {
  const once = () => {
    underWay.delete(once);
    step();
  };
  underWay.add(once);
}

function answer(method: string, body: string): Response {
  const { status = 500, bytes } = device.answer(method, body) ?? {};
  return new Response(Buffer.from(bytes ?? []), { status });
}

/** Calls `play` once for each way in which its choices can fall. */
async function inEveryOrder(
  play: (choose: (steps: readonly Step[]) => Step) => Promise<void>,
): Promise<void> {
  /** What was chosen, and from how many. */
  const choices: { chosen: number; count: number }[] = [];
  do {
    let at = 0;
    await play((steps) => {
      const choice = choices[at] ?? { chosen: 0, count: steps.length };
      choices[at++] = choice;
      return steps[choice.chosen] ?? (() => {});
    });
    while (choices.at(-1)?.chosen === (choices.at(-1)?.count ?? 0) - 1) choices.pop();
    const last = choices.at(-1);
    if (last) last.chosen++;
  } while (choices.length > 0);
}
