/**
 * A user with an impatient thumb and a terminal beside the app. Every text that anybody writes is new
 * and written down by path, so that it can be said of each file whose text it holds, and of the user's
 * latest text for each file where it is.
 */
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { expect } from "vitest";
import { pengacak } from "../../bantuan/acak.ts";
import { Host, temporaryFolder } from "../../device/host.ts";
import { setVisible } from "../../platform/page-globals.ts";
import { type OpenStore, openStore, Terminal } from "./open-store.ts";

/**
 * The name "d" is also the folder of two others, so some operations meet a folder where they want
 * a file, and must fail without harm.
 */
const NAMES = ["a.indo", "b.kwg", "c.md", "d/e.indo", "d/f.json", "g/h/i.css", "G.md", "d"];
const preload = fileURLToPath(new URL("../../device/faults.mjs", import.meta.url));

/** As an editor does it: typed text waits, and the store's text is taken while none does. */
class Editor {
  private pending: string | null = null;
  /**
   * The store's epoch when this editor was opened. Text typed in an older epoch is dropped and not
   * handed over.
   */
  private readonly epoch: number;
  private readonly leave: () => void;
  readonly path: string;
  private readonly store: OpenStore;
  private readonly handOver: (path: string, text: string) => void;

  constructor(store: OpenStore, path: string, handOver: (path: string, text: string) => void) {
    this.store = store;
    this.path = path;
    this.handOver = handOver;
    this.epoch = store.currentEditorEpoch();
    // The store can call for the waiting text itself whenever it needs the latest one.
    this.leave = store.registerEditorFlusher(path, () => this.flush());
  }

  get text(): string {
    return this.pending ?? this.store.getText(this.path);
  }

  type(addition: string): string {
    // Builds on text that still waits, so several additions can go over together. At most four old
    // lines are kept and one is added, which keeps the texts short however long the user lives.
    const lines = this.text.split("\n").slice(-4);
    this.pending = [...lines, addition].join("\n");
    return this.pending;
  }

  flush(): void {
    const text = this.pending;
    // Emptied before the handover, so that a flush during it finds nothing to hand over twice.
    this.pending = null;
    if (text === null || this.epoch !== this.store.currentEditorEpoch()) return;
    this.handOver(this.path, text);
  }

  close(): void {
    // Waiting text has to go over while the editor is still registered.
    this.flush();
    this.leave();
  }
}

/**
 * One user lives through one run: live() does everything and throws when a text is lost, and
 * stop() has to follow in any case. The host and the store are replaced at each kill, while the
 * folder, the terminal and the books stay the same.
 */
export class ImpatientUser {
  private readonly random: () => number;
  private readonly programs: string;
  /**
   * Has to stay above the terminal and the faults, since fields get their values in this order and
   * both need the folder.
   */
  private readonly data = temporaryFolder();
  private readonly terminal = new Terminal(this.data);
  private readonly faults = join(this.data, "faults.json");
  /**
   * This and the next three fields are set by start(), and again after each kill.
   */
  private host!: Host;
  private store!: OpenStore;
  private history!: typeof import("../../../src/workspace/store/records/local-history.ts");
  private steps!: typeof import("../../../src/workspace/store/texts/histories.ts");
  private editor: Editor | null = null;
  /**
   * Counts the texts written so far. It never goes back, which makes each new text unique.
   */
  private texts = 0;
  /** Every text that somebody wrote for the path. */
  private authored = new Map<string, Set<string>>();
  /** The user's latest text for each file, unless the user has given it up. */
  private mine = new Map<string, string>();
  /** What the terminal or a program wrote last: only they may make it disappear. */
  private theirs = new Map<string, string>();
  /** The terminal wrote these, and the store has not looked since. */
  private readonly unseen = new Set<string>();
  /**
   * Every action, with what it wrote or moved, for reading after a failure.
   */
  readonly log: string[] = [];

  constructor(programs: string, seed: number) {
    this.programs = programs;
    this.random = pengacak(seed);
  }

  /**
   * Each step does one random action, lets the editor follow the active file and checks every file
   * on the disk. Whether texts were lost is checked only after a kill and at the end, because that
   * has to wait for the local history.
   */
  async live(steps: number): Promise<void> {
    await this.start();
    // The files of the first start were written by nobody here. Without this note the first check
    // would refuse them.
    for (const path of this.files()) this.note(path, this.terminal.read(path));
    const actions: [weight: number, action: () => unknown][] = [
      [20, () => this.type()],
      [8, () => this.editor?.flush()],
      [8, () => this.step("undoContent")],
      [4, () => this.step("redoContent")],
      [8, () => this.store.openFile(this.pick(this.files()))],
      [3, () => this.store.closeTab(this.pick(this.store.getState().openTabs))],
      [4, () => this.create()],
      [5, () => this.rename()],
      [2, () => this.duplicate()],
      [2, () => this.delete()],
      [5, () => this.replaceTexts()],
      [12, () => this.writeOutside()],
      [3, () => this.moveOutside()],
      [2, () => this.deleteOutside()],
      [3, () => this.runProgram()],
      [5, () => this.store.refreshFromDisk()],
      [3, () => this.lookAway()],
      [8, () => this.resolve()],
      [3, () => this.fillDisk()],
      [1, () => this.importProject()],
      [1, () => this.replaceProject()],
      [2, () => this.kill()],
      [3, () => this.killWithin()],
    ];
    // The weights add up to 115, so typing is chosen in about 17 of 100 steps.
    const total = actions.reduce((sum, [weight]) => sum + weight, 0);
    for (let i = 0; i < steps; i++) {
      let at = this.random() * total;
      // Takes away one weight after another until the number falls below zero. For example, 25
      // becomes 5 after typing and -3 after the flush, so the flush is chosen.
      const action = actions.find(([weight]) => (at -= weight) < 0)?.[1];
      // The source of the arrow function serves as its name, without the beginning that all of
      // them share.
      this.log.push(`${i} ${String(action).replace(/^\(\) => this\./, "")}`);
      // Some actions return a function for settling the books after a kill. Here nothing was cut
      // off, so it is ignored.
      await action?.();
      // The change of editor comes before the check, so text it hands over is already in the
      // books.
      this.followTabs();
      this.checkAuthors();
    }
    // A disk that is still full would keep the last edits from being saved.
    rmSync(this.faults, { force: true });
    await this.store.editsSaved();
    await this.store.refreshFromDisk();
    // The store has looked at the disk just now, so the last check may leave out nothing that the
    // terminal wrote.
    this.unseen.clear();
    await this.checkTexts();
  }

  stop(): Promise<void> {
    return this.host.stop("SIGKILL");
  }

  private async start(): Promise<void> {
    const environment = { FAULTS: this.faults };
    this.host = await Host.start(this.programs, this.data, { preload, environment });
    this.store = await openStore(this.host);
    // Loaded after the store has been opened, and again at each start, so that the checks ask the
    // modules that are current then.
    this.history = await import("../../../src/workspace/store/records/local-history.ts");
    this.steps = await import("../../../src/workspace/store/texts/histories.ts");
    await this.store.initWorkspace();
    expect(this.store.getState().initError).toBeNull();
    // The new store has just read the disk, so nothing on it is unseen.
    this.unseen.clear();
    // The old editor is dropped without a flush, for its waiting text ended with the app. That
    // text was never entered as the user's latest, so nobody looks for it.
    this.editor = null;
    this.followTabs();
  }

  // What the user does.

  private type(): void {
    const { editor } = this;
    // Noted already while it waits, because the store may fetch it and write it at any moment from
    // now on.
    if (editor) this.note(editor.path, editor.type(this.newText("u")));
  }

  /**
   * Only here does typed text become one that must not be lost. Half of the texts go over by
   * setContent and the others by typeText, so both ways get mixed. Being an arrow function, it can
   * be given to an editor and still find its user.
   */
  private readonly handOver = (path: string, text: string): void => {
    this.mine.set(path, text);
    const isAwaited = this.random() < 0.5;
    if (isAwaited) this.store.setContent(path, text);
    else this.store.typeText(path, text);
    this.log.push(`   ${path} ${isAwaited ? "gets" : "will get"} ${JSON.stringify(text)}`);
  };

  private async step(operation: "undoContent" | "redoContent"): Promise<void> {
    const { editor } = this;
    if (!editor) return;
    const before = editor.text;
    // The promise is kept and not awaited yet, because the text after the step is read at once.
    // Awaiting it only half of the time lets the next action begin while this one is being saved.
    const saved = this.store[operation]();
    const after = editor.text;
    // Where there was no step to take, the terminal may have written what is shown.
    if (after !== before && this.mine.has(editor.path)) this.mine.set(editor.path, after);
    if (this.random() < 0.5) await saved;
  }

  /** Like the other operations that can be cut off it gives what the books need when it was. */
  private typeAndSave(): () => void {
    // Without an editor the path is empty, and nothing is typed or flushed below.
    const path = this.editor?.path ?? "";
    const before = this.mine.get(path);
    this.type();
    this.editor?.flush();
    return () => {
      // If the disk still has the earlier text, the kill came before the save and that text is
      // owed again. If it has anything else, the new text may or may not have arrived, so the
      // books ask for neither.
      if (before === undefined || this.read(path) !== before) this.mine.delete(path);
      else this.mine.set(path, before);
      this.theirs.delete(path);
    };
  }

  private async create(): Promise<void> {
    const path = this.pick(NAMES);
    // The empty text has to be noted, or the next check would take the new file for one that
    // nobody wrote. It isn't entered as the user's latest.
    if ((await this.store.createFile(path)).ok) this.note(path, "");
  }

  private async rename(): Promise<() => void> {
    const { files, dirs } = this.store.getState();
    const from = this.pick([...files, ...dirs]);
    const to = this.pick(NAMES);
    // The target may be taken or lie inside the source. The books follow only a rename that
    // succeeded.
    const isMoved = from !== undefined && (await this.store.renamePath(from, to)).ok;
    if (isMoved) this.moved(from, to);
    return () => {
      // The old path is still there, so the disk shows no move to settle.
      if (!from || existsSync(join(this.terminal.root, from))) return;
      // The move was done but its answer was cut off, so the books catch up now.
      if (!isMoved) this.moved(from, to);
      // The local history may not have heard of the new path.
      for (const texts of [this.mine, this.theirs]) {
        for (const path of [...texts.keys()]) {
          if (path === to || path.startsWith(`${to}/`)) texts.delete(path);
        }
      }
    };
  }

  private async duplicate(): Promise<void> {
    const from = this.pick(this.files());
    // On success the message is used as the path of the copy. The copy may hold any text that its
    // source could hold, so all of them are noted.
    const { ok, message } = await this.store.duplicatePath(from);
    if (ok && message) for (const text of this.authored.get(from) ?? []) this.note(message, text);
  }

  private async delete(): Promise<void> {
    const path = this.pick(this.files());
    // What the user deletes is no longer owed, whoever wrote it.
    if (path && (await this.store.deletePath(path)).ok) this.giveUp(path);
  }

  private async replaceTexts(): Promise<() => void> {
    // Edits that are still on their way have to arrive first, so that the texts given as the old
    // ones are settled.
    await this.store.editsSaved();
    const { files } = this.store.getState();
    // Three picks with repeats removed give one to three files. Without files there is nothing to
    // pick, and the list stays empty.
    const paths = new Set(files.length > 0 ? [1, 2, 3].map(() => this.pick(files)) : []);
    const changes = [...paths].map((path) => {
      const after = this.newText("r");
      // Noted before the operation, since a kill may leave the new text on the disk without any
      // answer.
      this.note(path, after);
      return { path, before: this.store.getText(path), after };
    });
    const { ok } = await this.store.applyTextChanges(changes);
    if (ok) for (const { path, after } of changes) this.mine.set(path, after);
    return () => {
      // Where the new text has arrived, the books let go of the path. Elsewhere the old text is
      // still on the disk, and what the books say stays owed.
      for (const { path, after } of changes) if (this.read(path) === after) this.giveUp(path);
    };
  }

  private async lookAway(): Promise<void> {
    setVisible(false);
    setVisible(true);
    // The app looks at the disk as well, but nobody waits for that.
    await this.store.refreshFromDisk();
    this.unseen.clear();
  }

  private async resolve(): Promise<void> {
    // Without a conflict the pick gives undefined, and the next check ends the action.
    const path = this.pick([...this.store.getState().externalConflicts.keys()]);
    const choice = this.random() < 0.5 ? "disk" : "editor";
    if (!path || !(await this.store.resolveExternalConflict(path, choice)).ok) return;
    // Choosing the disk gives up the user's text. Choosing the editor gives up nothing: what the
    // terminal wrote has to be found somewhere still.
    if (choice === "disk") this.mine.delete(path);
  }

  private async runProgram(): Promise<void> {
    const path = this.pick(NAMES);
    const text = this.newText("p");
    // echo ends its text with a line break. The note comes before the run, because the file may be
    // written even if the command then fails.
    this.note(path, `${text}\n`);
    const code = await this.store.runCommand(`echo ${text} > '${path}'`);
    // The user's own text for this path stays in the books, so it has to survive being
    // overwritten, for instance in the local history.
    if (code === 0) this.theirs.set(path, `${text}\n`);
  }

  private async importProject(): Promise<void> {
    const files = { "x.indo": this.newText("i"), "y/z.md": this.newText("i") };
    // The counter has just moved on twice, so the name is new each time.
    const name = `proyek${this.texts}`;
    for (const [path, text] of Object.entries(files)) this.note(`${name}/${path}`, text);
    await this.store.importProjectFiles(name, files);
  }

  private async replaceProject(): Promise<() => void> {
    const files = { "a.indo": this.newText("i"), "d/e.indo": this.newText("i") };
    const name = `w${this.texts}`;
    const before = this.files();
    const { ok: isDone } = await this.store.replaceWorkspace(files, name);
    // The old project's texts are no longer owed, and from now on a file may hold only what the
    // new project brought.
    const begin = () => {
      this.mine.clear();
      this.theirs.clear();
      this.unseen.clear();
      this.authored = new Map(Object.entries(files).map(([path, text]) => [path, new Set([text])]));
    };
    if (isDone) begin();
    return () => {
      // After a kill the name of the workspace decides which project should be there. The files
      // must then be exactly the new ones or exactly the old ones, never a mixture.
      const isNew = this.store.getState().workspaceName === name;
      if (isNew) begin();
      expect(this.files()).toEqual(isNew ? Object.keys(files) : before);
    };
  }

  // What happens beside the app.

  private writeOutside(): void {
    // Existing files stand in the list beside the fixed names, so overwriting is more likely than
    // creating.
    const path = this.pick([...this.files(), ...NAMES]);
    const text = this.newText("t");
    try {
      // Fails for instance where a folder has the name. Then nothing was written, and nothing goes
      // into the books.
      this.terminal.write(path, text);
    } catch {
      return;
    }
    this.note(path, text);
    this.theirs.set(path, text);
    // Until the store looks at the disk, nothing but the disk can have this text, so checkTexts
    // passes over the path.
    this.unseen.add(path);
  }

  private moveOutside(): void {
    const from = this.pick(this.files());
    const to = this.pick(NAMES);
    // A rename would replace a file at the target without a trace, and no one could be blamed for
    // losing it.
    if (!from || existsSync(join(this.terminal.root, to))) return;
    try {
      renameSync(join(this.terminal.root, from), join(this.terminal.root, to));
    } catch {
      return;
    }
    // Comes before the move in the books. Afterwards the texts would stand under the new path and
    // would not be found here. What the file may hold still moves along.
    this.giveUp(from);
    this.moved(from, to);
    this.unseen.add(to);
  }

  private deleteOutside(): void {
    const path = this.pick(this.files());
    if (!path) return;
    const text = this.terminal.read(path);
    this.terminal.delete(path);
    // Only the text on the disk disappears with the file. If the user's latest text is another
    // one, it was not here to be deleted and is still owed.
    if (this.mine.get(path) === text) this.mine.delete(path);
    this.theirs.delete(path);
  }

  private fillDisk(): void {
    // Called in turn it fills the disk and frees it again. While the file exists, it asks for
    // opening files in the workspace to fail for lack of space.
    if (existsSync(this.faults)) rmSync(this.faults);
    else {
      const fault = { call: "openSync", code: "ENOSPC", path: "workspace/" };
      writeFileSync(this.faults, JSON.stringify(fault));
    }
  }

  /** The user has left the app, and the system ends everything. */
  private async kill(): Promise<void> {
    rmSync(this.faults, { force: true });
    // Not awaited, so the page is hidden again while the refresh is still under way.
    this.lookAway();
    setVisible(false);
    // What is already on its way to the local history has to get there, since the kill comes right
    // after it.
    await this.stored();
    await this.restart();
    await this.checkTexts();
  }

  /**
   * The device's program is killed in the middle of something. What it was about to change is old or
   * new, and nothing else has changed.
   */
  private async killWithin(): Promise<void> {
    rmSync(this.faults, { force: true });
    this.lookAway();
    await this.stored();
    // Written only after everything earlier is stored, so the kill strikes the operation chosen
    // below and no save from before.
    writeFileSync(this.faults, JSON.stringify({ kill: 1 + Math.floor(this.random() * 30) }));
    // Picks one operation and runs it at once. Each returns the function that corrects the books,
    // which can't be called before the disk can be read again.
    const settle = await this.pick<() => (() => void) | Promise<() => void>>([
      () => this.typeAndSave(),
      () => this.replaceTexts(),
      () => this.rename(),
      () => this.replaceProject(),
    ])();
    // Has to go before the restart, because the next host is given the same path for its faults.
    rmSync(this.faults, { force: true });
    await this.restart();
    // Some corrections ask the new store and the disk, and the check needs their result, so they
    // belong between the restart and the check.
    settle();
    await this.checkTexts();
  }

  private async restart(): Promise<void> {
    await this.host.stop("SIGKILL");
    await this.start();
  }

  /** Changes of the local history run in turn, and whoever reads its record waits for the last one's way there. */
  private async stored(): Promise<void> {
    await this.history.purgeHistory("", () => false);
    const { keyValue } = await import("../../../src/platform/key-value.ts");
    await keyValue.get("kawung-ide.local-history.v1");
  }

  // The books.

  private note(path: string, text: string): void {
    // Texts are only added, because an undo or a late save can bring back any earlier one.
    this.log.push(`   ${path} may hold ${JSON.stringify(text)}`);
    const texts = this.authored.get(path) ?? new Set();
    this.authored.set(path, texts.add(text));
  }

  private moved(from: string, to: string): void {
    // The slash keeps apart names that merely begin alike: when d moves to b.kwg, d/e.indo becomes
    // b.kwg/e.indo, but a file d2 would stay.
    const map = (path: string) =>
      path === from || path.startsWith(`${from}/`) ? to + path.slice(from.length) : path;
    this.log.push(`   ${from} is ${to} now`);
    // Runs over a copy, since new paths are added on the way. The old path keeps its texts, and
    // the new one gets them beside those it had.
    for (const [path, texts] of [...this.authored]) {
      const place = map(path);
      this.authored.set(place, new Set([...texts, ...(this.authored.get(place) ?? [])]));
    }
    this.mine = new Map([...this.mine].map(([path, text]) => [map(path), text]));
    this.theirs = new Map([...this.theirs].map(([path, text]) => [map(path), text]));
  }

  /**
   * A folder or a missing file gives null and is not read.
   */
  private read(path: string): string | null {
    return this.files().includes(path) ? this.terminal.read(path) : null;
  }

  private giveUp(path: string): void {
    this.mine.delete(path);
    this.theirs.delete(path);
  }

  /**
   * The letter tells who wrote it and the number makes it unique, as in u00001 for the user's
   * first text.
   */
  private newText(author: string): string {
    return `${author}${String(++this.texts).padStart(5, "0")}`;
  }

  private pick<T>(list: readonly T[]): T {
    // An empty list gives undefined in spite of the type, so callers that may meet one have to
    // check.
    return list[Math.floor(this.random() * list.length)] as T;
  }

  private files(): string[] {
    // Gives paths relative to the workspace. They are sorted so that a random number picks the
    // same file whatever order the folder is read in.
    return readdirSync(this.terminal.root, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map((entry) => join(entry.parentPath, entry.name).slice(this.terminal.root.length + 1))
      .sort();
  }

  /** A new editor for each file that is shown, as the screen does it. */
  private followTabs(): void {
    const { activePath } = this.store.getState();
    if (this.editor?.path === activePath) return;
    // Closing hands over the waiting text, which can change the store. That is why the active path
    // is read again afterwards.
    this.editor?.close();
    const shown = this.store.getState().activePath;
    this.editor = shown === null ? null : new Editor(this.store, shown, this.handOver);
  }

  private checkAuthors(): void {
    for (const path of this.files()) {
      const text = readFileSync(join(this.terminal.root, path), "utf8");
      // The whole text has to match one that was written for this very path, so half a text or
      // another file's text is found at once.
      const isAuthored = this.authored.get(path)?.has(text) ?? false;
      expect({ path, text, isAuthored }).toEqual({ path, text, isAuthored: true });
    }
  }

  private async checkTexts(): Promise<void> {
    // The versions are asked for below, so those still being written have to arrive first.
    await this.stored();
    const { workspaceName, externalConflicts } = this.store.getState();
    for (const texts of [this.mine, this.theirs]) {
      for (const [path, text] of texts) {
        // Nobody misses an empty text.
        if (text === "" || this.unseen.has(path)) continue;
        // Versions are looked up under the path the books have now, so history that did not follow
        // a rename would be missed.
        const versions = await this.history.listHistory(workspaceName, path);
        const places = {
          disk: this.read(path),
          shown: this.store.getText(path),
          conflict: externalConflicts.get(path),
          history: versions.map((version) => version.text),
          // A kill may cut off the answer to a save. The steps bring back what the user has replaced.
          steps: texts === this.theirs ? Object.values(this.steps.historyOfFile(path)).flat() : [],
        };
        const { disk, shown, conflict, history, steps } = places;
        // One place is enough, because the text can still be brought back from there.
        const isKept = [disk, shown, conflict?.diskText, ...history, ...steps].includes(text);
        // The places take part in the comparison only to be shown when it fails.
        expect({ path, text, isKept, places }).toEqual({ path, text, isKept: true, places });
      }
    }
  }
}
