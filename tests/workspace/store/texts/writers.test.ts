// @test alone long
/**
 * A project's files have many writers, and each may come at any moment of another one's work. Whatever anybody has
 * written is somewhere afterwards, and the user is asked only where somebody else has been at his file.
 */
import fs, {
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { beforeAll, expect, it, vi } from "vitest";
import type { EditorCore } from "../../../../src/editor/editor-core.ts";
import { temporaryFolder } from "../../../device/host.ts";
import { KillableDevice } from "../../../platform/killable-device.ts";
import { enterPage, setVisible } from "../../../platform/page-globals.ts";

/** What a writer works on: a file in the editor, and another one. */
interface Files {
  readonly path: string;
  readonly other: string;
  readonly editor: EditorCore;
  /** Gives a comment that nobody has written yet. It counts unless its writer is told that he has failed. */
  note: () => string;
  forget: (note: string) => void;
  forgetAll: () => void;
}

interface Writer {
  /** Before anything is held. */
  prepare?: (files: Files) => unknown;
  write: (files: Files) => unknown;
  /** Once the other one is done. */
  end?: (files: Files) => unknown;
  /** What others have written stays in the file. */
  isAdding?: true;
}

const MOMENTS = {
  "the change is on its way": { isDone: false, isAnswered: true },
  "the answer is on its way": { isDone: true, isAnswered: true },
  "the host ends before the change": { isDone: false, isAnswered: false },
  "the host ends before the answer": { isDone: true, isAnswered: false },
};
const CHANGE = /^(?:upload\?|file\.(?:replaceTexts|move|copy|deleteAll)$)/;

const data = temporaryFolder();
const root = join(data, "documents/kawung-ide/workspace");
const device = new KillableDevice(data);
let store: typeof import("../../../../src/workspace/store.ts");
let core: typeof import("../../../../src/editor/editor-core.ts");
let steps: typeof import("../../../../src/workspace/store/texts/histories.ts");
interface Held {
  readonly isDone: boolean;
  readonly isAnswered: boolean;
  /** Null until the change is there. */
  goOn: (() => void) | null;
}

/** For the next change. */
let next: Held | null = null;

beforeAll(async () => {
  // Most of the time would go into making sure that the files outlive a loss of power.
  vi.spyOn(fs, "fsyncSync").mockImplementation(() => {});
  syncBuiltinESMExports();
  await device.start();
  await enterPage(device);
  vi.stubGlobal("fetch", async (address: string, { body }: { body: string }) => {
    const method = address.replace(/^.*\/device\//, "");
    const own = CHANGE.test(method) && !address.includes("meta") ? next : null;
    if (own) next = null;
    const wait = () => new Promise<void>((resolve) => own && (own.goOn = resolve));
    if (own && !own.isDone) await wait();
    const isLost = own && !own.isAnswered && !own.isDone;
    const answer = isLost ? null : device.answer(method, await new Response(body).text());
    if (own?.isDone) await wait();
    if (answer === null || own?.isAnswered === false) throw new TypeError("Failed to fetch");
    return new Response(Buffer.from(answer.bytes), { status: answer.status });
  });
  store = await import("../../../../src/workspace/store.ts");
  core = await import("../../../../src/editor/editor-core.ts");
  steps = await import("../../../../src/workspace/store/texts/histories.ts");
  await store.initWorkspace();
});

const read = (path: string) => readFileSync(join(root, path), "utf8");
const write = (path: string, text: string) => writeFileSync(join(root, path), text);
const turn = () => new Promise((resolve) => setImmediate(resolve));

function type({ editor, note }: Files): void {
  editor.applyLocalText(`${editor.text}${note()}`);
}

function lookAway(): void {
  setVisible(false);
  setVisible(true);
}

async function run(line: string, files: Files, note: string): Promise<void> {
  if ((await store.runCommand(line)) !== 0) files.forget(note);
}

/** From a new file. */
async function bring(command: string, files: Files): Promise<void> {
  const note = files.note();
  const from = `dari-${/\d+x\d+/.exec(note)}.indo`;
  write(from, note);
  await run(`${command} ${from} ${files.path}`, files, note);
}

async function askUser({ path, editor, note }: Files): Promise<void> {
  write(path, note());
  await store.setContent(path, `${editor.text}${note()}`);
}

const OWN: Record<string, Writer> = {
  "the user types": {
    write(files) {
      type(files);
      files.editor.flushCommit();
    },
    isAdding: true,
  },
  "the user types and looks away, twice": {
    write(files) {
      for (let i = 0; i < 2; i++) {
        type(files);
        lookAway();
      }
    },
    isAdding: true,
  },
  "the keyboard holds a word": {
    async write(files) {
      const { editor } = files;
      const finishComposition = () => {
        editor.input = null;
        editor.adopt();
      };
      editor.input = { isComposing: true, finishComposition, show() {}, focus() {} };
      type(files);
      editor.flushCommit();
      for (let i = 0; i < 10; i++) await turn();
      type(files);
      editor.flushCommit();
    },
    end(files) {
      // The editor goes along with a file that moves.
      if (store.getState().files.includes(files.path)) type(files);
      files.editor.input = null;
      files.editor.flushCommit();
    },
    isAdding: true,
  },
  undo: {
    write({ path, editor, forget }) {
      const before = editor.text;
      const saved = store.undoContent();
      // Whoever types on cannot do it again.
      for (const note of before.match(/\/\/.*\n/g) ?? []) {
        if (!store.getText(path).includes(note)) forget(note);
      }
      return saved;
    },
  },
  Format: { write: () => store.formatActive(), isAdding: true },
  "Ganti semua": {
    async write({ path, other, note, forget }) {
      const one = note();
      const changes = [path, other].map((name) => {
        const before = store.getText(name);
        return { path: name, before, after: `${one}${before}` };
      });
      if (!(await store.applyTextChanges(changes)).ok) forget(one);
    },
    isAdding: true,
  },
  "Coba di editor": {
    write({ path, note }) {
      // From another screen, where the keyboard lets go of its word.
      store.handOverEdits({ endsWord: true });
      return store.setContent(path, `${store.getText(path)}${note()}`);
    },
    isAdding: true,
  },
  ">>": {
    write(files) {
      const note = files.note();
      return run(`echo ${note.trim()} >> ${files.path}`, files, note);
    },
    isAdding: true,
  },
  ">> through a link": {
    prepare({ path }) {
      rmSync(join(root, "tautan.indo"), { force: true });
      symlinkSync(path, join(root, "tautan.indo"));
      return store.refreshFromDisk();
    },
    write(files) {
      const note = files.note();
      return run(`echo ${note.trim()} >> tautan.indo`, files, note);
    },
    isAdding: true,
  },
  ">": {
    write(files) {
      const note = files.note();
      return run(`echo ${note.trim()} > ${files.path}`, files, note);
    },
  },
  "kwg format": { write: ({ path }) => store.runCommand(`kwg format ${path}`), isAdding: true },
  cp: { write: (files) => bring("cp", files) },
  mv: { write: (files) => bring("mv", files) },
  "Ganti nama": {
    write: ({ path }) => store.renamePath(path, path.replace(".", "-baru.")),
    isAdding: true,
  },
  Hapus: {
    async write({ path, forgetAll }) {
      if ((await store.deletePath(path)).ok) forgetAll();
    },
  },
  rm: { write: ({ path }) => store.runCommand(`rm ${path}`) },
  Duplikat: { write: ({ path }) => store.duplicatePath(path), isAdding: true },
};
const ANSWERS: Record<string, Writer> = {
  "the user keeps his own version": {
    prepare: askUser,
    write: ({ path }) => store.resolveExternalConflict(path, "editor"),
  },
  "the user takes the other version": {
    prepare: askUser,
    write: ({ path }) => store.resolveExternalConflict(path, "disk"),
  },
};
const OTHERS: Record<string, Writer> = {
  "the terminal writes": { write: ({ path, note }) => write(path, note()) },
  "the terminal writes and is seen": {
    write({ path, note }) {
      write(path, note());
      return store.refreshFromDisk();
    },
  },
  "the terminal brings an older file": {
    write({ path, note }) {
      write(path, note());
      utimesSync(join(root, path), 1, 1);
    },
  },
  "the terminal deletes": { write: ({ path }) => rmSync(join(root, path), { force: true }) },
};

/** Who types in the same file at that moment is asked. */
const WRITE_UNSEEN = new Set([">", ">>", ">> through a link", "cp", "Ganti semua", "Ganti nama"]);

let plays = 0;

/** Gives what is wrong afterwards. */
async function play(
  first: Writer,
  second: Writer,
  moment: { isDone: boolean; isAnswered: boolean },
  mayAsk: boolean,
): Promise<string[]> {
  const number = ++plays;
  const path = `a${number}.indo`;
  const other = `b${number}.indo`;
  write(path, "tetap x = 1;\n");
  write(other, "tetap y = 1;\n");
  await store.refreshFromDisk();
  await store.openFile(path);
  await store.setContent(path, "tetap   x=1;\n");
  const editor = new core.EditorCore({
    path,
    language: "Kawung",
    readOnly: false,
    readText: () => store.getText(path),
    onChange: (...change) => store.typeText(path, ...change),
  });
  const ends = [editor.open(), store.subscribeWorkspace(() => editor.adopt())];
  const notes = new Set<string>();
  let written = 0;
  const note = () => {
    const one = `// catatan${number}x${written++}x\n`;
    notes.add(one);
    return one;
  };
  const files: Files = {
    path,
    other,
    editor,
    note,
    forget: (one) => notes.delete(one),
    forgetAll: () => notes.clear(),
  };

  await first.prepare?.(files);
  await second.prepare?.(files);
  const held: Held = { ...moment, goOn: null };
  next = held;
  const works = [first.write(files)];
  for (let i = 0; i < 100 && !held.goOn; i++) await turn();
  next = null;
  works.push(second.write(files));
  for (let i = 0; i < 20; i++) await turn();
  held.goOn?.();
  await Promise.all(works);
  await first.end?.(files);
  await second.end?.(files);
  for (const end of ends.reverse()) end();
  for (let i = 0; i < 2; i++) {
    await store.editsSaved();
    await store.refreshFromDisk();
  }

  const { externalConflicts, workspaceName, save } = store.getState();
  const names = readdirSync(root).filter((name) => /\d+/.exec(name)?.[0] === `${number}`);
  const inFiles = names.map(read);
  const kept = [...inFiles];
  for (const name of new Set([path, ...names])) {
    const { undo, redo } = steps.historyOfFile(name);
    const versions = await store.listHistory(workspaceName, name);
    kept.push(store.getText(name), ...undo, ...redo, ...versions.map(({ text }) => text));
  }
  const missingIn = (texts: readonly string[]) =>
    [...notes].filter((one) => !texts.some((text) => text.includes(one.trim())));
  const isAsked = externalConflicts.size > 0;
  const faults = [
    ...missingIn(kept).map((one) => `${one.trim()} is lost`),
    ...(first.isAdding && second.isAdding && !isAsked ? missingIn(inFiles) : []).map(
      (one) => `${one.trim()} is in no file`,
    ),
    ...(isAsked && !mayAsk ? ["the user is asked"] : []),
    ...(isAsked || save.status === "saved" ? [] : [`the state is ${JSON.stringify(save)}`]),
    ...names.flatMap((name) =>
      externalConflicts.has(name) || store.getText(name) === read(name)
        ? []
        : [`${name} is shown with another text`],
    ),
  ];
  for (const name of externalConflicts.keys()) await store.resolveExternalConflict(name, "disk");
  for (const name of names) await store.deletePath(name);
  return faults;
}

it.each(Object.entries({ ...OWN, ...ANSWERS }))(
  "nobody loses a text, whoever comes while this is under way: %s",
  async (name, first) => {
    const faults: string[] = [];
    for (const [when, moment] of Object.entries(MOMENTS)) {
      for (const [other, second] of Object.entries({ ...OWN, ...OTHERS })) {
        const isDeleted = name === "rm" || other === "rm";
        // What has been in a file between two looks at it nobody knows.
        if (name.startsWith(">") && other === "the terminal writes and is seen") continue;
        // Whoever deletes a file deletes what it holds.
        if (name === "rm" && other in OTHERS) continue;
        const mayAsk = isDeleted || other in OTHERS || name in ANSWERS || WRITE_UNSEEN.has(name);
        for (const fault of await play(first, second, moment, mayAsk)) {
          faults.push(`${when}, ${other}: ${fault}`);
        }
      }
    }
    expect(faults).toEqual([]);
  },
);
