// @test alone long
/**
 * A project's files have many writers, and each may come at any moment of another one's work. Whatever anybody has
 * written is somewhere afterwards, and the user is asked only where somebody else has been at his file.
 */
import fs, { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { beforeAll, describe, expect, it, vi } from "vitest";
import { temporaryFolder } from "../../../device/host.ts";
import { KillableDevice } from "../../../platform/killable-device.ts";
import { enterPage, setVisible } from "../../../platform/page-globals.ts";

interface Case {
  path: string;
  /** Holds the text "asal". */
  other: string;
  /** A new text of its own. */
  word: () => string;
  editor: import("../../../../src/editor/editor-core.ts").EditorCore;
}

type Writer = (one: Case) => unknown;

const data = temporaryFolder();
const root = join(data, "documents/kawung-ide/workspace");
const device = new KillableDevice(data);
let store: typeof import("../../../../src/workspace/store.ts");
let core: typeof import("../../../../src/editor/editor-core.ts");
let listHistory: typeof import("../../../../src/workspace/store/records/local-history.ts").listHistory;
let historyOfFile: typeof import("../../../../src/workspace/store/texts/histories.ts").historyOfFile;

/** Changes that travel: the next one waits where the test wants it. */
const CHANGE = /^(?:upload\?|file\.(?:replaceTexts|move|copy|deleteAll|write)$)/;
type Moment = "is on its way" | "waits for its answer" | "is lost" | "loses its answer";
let moment: Moment | null = null;
let goOn: (() => void) | null = null;

beforeAll(async () => {
  vi.spyOn(fs, "fsyncSync").mockImplementation(() => {});
  syncBuiltinESMExports();
  await device.start();
  await enterPage(device);
  vi.stubGlobal("fetch", async (address: string, { body }: { body: string }) => {
    const method = address.replace(/^.*\/device\//, "");
    const now = CHANGE.test(method) && !address.includes("workspace.meta") ? moment : null;
    if (now !== null) moment = null;
    const release = () => new Promise<void>((resolve) => (goOn = resolve));
    if (now === "is on its way" || now === "is lost") await release();
    const answer =
      now === "is lost" ? null : device.answer(method, await new Response(body).text());
    if (now === "waits for its answer" || now === "loses its answer") await release();
    if (answer === null || now === "loses its answer") throw new TypeError("Failed to fetch");
    return new Response(Buffer.from(answer.bytes), { status: answer.status });
  });
  store = await import("../../../../src/workspace/store.ts");
  core = await import("../../../../src/editor/editor-core.ts");
  ({ listHistory } = await import("../../../../src/workspace/store/records/local-history.ts"));
  ({ historyOfFile } = await import("../../../../src/workspace/store/texts/histories.ts"));
  await store.initWorkspace();
  await store.refreshFromDisk();
});

const terminal = {
  read: (path: string) => readFileSync(join(root, path), "utf8"),
  write: (path: string, text: string) => writeFileSync(join(root, path), text),
};

const said = async (result: Promise<{ ok: boolean }>, word: string) => {
  if (!(await result).ok) given.delete(word);
};
/** What somebody has written and was not told that it failed. */
const given = new Set<string>();

const OWN: Record<string, Writer> = {
  "the user types": ({ editor, word }) => {
    editor.applyLocalText(`${editor.text}// ${word()}\n`);
    editor.flushCommit();
  },
  "the user types and looks away": ({ editor, word }) => {
    editor.applyLocalText(`${editor.text}// ${word()}\n`);
    setVisible(false);
    setVisible(true);
  },
  undo: () => store.undoContent(),
  Format: () => store.formatActive(),
  "Ganti semua": async ({ path, other, word }) => {
    const one = word();
    const changes = [path, other].map((name) => {
      const before = store.getText(name);
      return { path: name, before, after: `// ${one}\n${before}` };
    });
    await said(store.applyTextChanges(changes), one);
  },
  "Coba di editor": async ({ path, word }) => {
    await store.setContent(path, `${store.getText(path)}// ${word()}\n`);
  },
  ">>": ({ path, word }) => run((one) => `echo // ${one} >> ${path}`, word),
  ">": ({ path, word }) => run((one) => `echo // ${one} > ${path}`, word),
  "kwg format": ({ path }) => store.runCommand(`kwg format ${path}`),
  cp: ({ path, word }) => {
    const from = write(word(), path);
    return store.runCommand(`cp ${from} ${path}`);
  },
  mv: ({ path, word }) => {
    const from = write(word(), path);
    return store.runCommand(`mv ${from} ${path}`);
  },
  "Ganti nama": ({ path }) => store.renamePath(path, `${path.slice(0, -5)}-baru.indo`),
  Duplikat: ({ path }) => store.duplicatePath(path),
};
const OTHERS: Record<string, Writer> = {
  "the terminal writes": ({ path, word }) => terminal.write(path, `// ${word()}\n`),
  "the terminal writes and is seen": async ({ path, word }) => {
    terminal.write(path, `// ${word()}\n`);
    await store.refreshFromDisk();
  },
  "the terminal deletes": ({ path }) => rmSync(join(root, path), { force: true }),
};

/** A file of its own. */
function write(word: string, path: string): string {
  const name = `${word}-${path}`;
  terminal.write(name, `// ${word}\n`);
  return name;
}

/** They leave what others have written in the file. */
const ADDING = new Set([
  "the user types",
  "the user types and looks away",
  "Ganti semua",
  "Coba di editor",
  ">>",
  "Format",
  "kwg format",
  "Ganti nama",
  "Duplikat",
]);

async function run(line: (word: string) => string, word: () => string): Promise<void> {
  const one = word();
  if ((await store.runCommand(line(one))) !== 0) given.delete(one);
}

let count = 0;

async function play(
  first: Writer,
  second: Writer,
  when: Moment,
  isAdding: boolean,
): Promise<string> {
  const number = ++count;
  const path = `b${number}.indo`;
  const other = `l${number}.indo`;
  let words = 0;
  given.clear();
  const word = () => {
    const one = `kata${number}x${++words}x`;
    given.add(one);
    return one;
  };
  terminal.write(path, "tetap   a=1;\n");
  terminal.write(other, "tetap b = 1;\n");
  await store.refreshFromDisk();
  await store.openFile(path);
  await store.setContent(path, "tetap   a=1;\ntetap c = 2;\n");
  const editor = new core.EditorCore({
    path,
    language: "Kawung",
    readOnly: false,
    readText: () => store.getText(path),
    onChange: (text, isOngoing, seen) => store.typeText(path, text, isOngoing, seen),
  });
  const leave = editor.open();
  const unsubscribe = store.subscribeWorkspace(() => editor.adopt());
  const one: Case = { path, other, word, editor };

  moment = when;
  goOn = null;
  const work = Promise.resolve(first(one)).catch((error) => given.add(`first: ${error}`));
  for (let i = 0; i < 200 && goOn === null; i++) await new Promise((next) => setImmediate(next));
  const isHeld = goOn !== null;
  moment = null;
  const others = Promise.resolve(second(one)).catch((error) => given.add(`second: ${error}`));
  for (let i = 0; i < 20; i++) await new Promise((next) => setImmediate(next));
  (goOn as (() => void) | null)?.();
  await Promise.all([work, others]);
  await store.editsSaved();
  await store.refreshFromDisk();
  await store.editsSaved();
  unsubscribe();
  leave();
  await store.editsSaved();

  const paths = readdirSync(root).filter((name) => name.includes(`${number}`));
  const { externalConflicts, workspaceName, save } = store.getState();
  const places = new Set([path, ...paths, ...externalConflicts.keys()]);
  const kept = paths.map(terminal.read);
  for (const name of places) {
    const { undo, redo } = historyOfFile(name);
    const versions = await listHistory(workspaceName, name);
    kept.push(store.getText(name), ...undo, ...redo, ...versions.map(({ text }) => text));
  }
  const lost = [...given].filter((word) => !kept.some((text) => text.includes(word)));
  const missing = [...given].filter(
    (word) => !paths.some((name) => terminal.read(name).includes(word)),
  );
  const shown = existsSync(join(root, path)) ? terminal.read(path) : null;
  const isAsked = externalConflicts.size > 0;
  const isStale = !isAsked && shown !== null && store.getText(path) !== shown;
  const faults = [
    lost.length > 0 && `lost ${lost}`,
    isStale && `shows ${JSON.stringify(store.getText(path))} instead of ${JSON.stringify(shown)}`,
    isAsked && "asks",
    isAdding && missing.length > 0 && `${missing} not in the file`,
    !isAsked && save.status !== "saved" && `says ${JSON.stringify(save)}`,
  ];
  for (const name of externalConflicts.keys()) await store.resolveExternalConflict(name, "disk");
  for (const name of paths) await store.deletePath(name);
  return faults.filter(Boolean).join("; ") || (isHeld ? "well" : "never");
}

const MOMENTS: Moment[] = ["is on its way", "waits for its answer", "is lost", "loses its answer"];

describe.each(Object.entries(OWN))("while this is under way: %s", (name, first) => {
  it.each(MOMENTS)("and %s", async (when) => {
    const results: Record<string, string> = {};
    for (const [other, second] of Object.entries({ ...OWN, ...OTHERS })) {
      results[other] = await play(first, second, when, ADDING.has(name) && ADDING.has(other));
    }
    const faults = Object.entries(results).filter(([other, result]) =>
      other in OTHERS ? /lost|shows|says/.test(result) : !/^(?:well|never)$/.test(result),
    );
    expect({ name, when, faults: Object.fromEntries(faults) }).toEqual({ name, when, faults: {} });
  });
});
