/**
 * The line that is typed into one console pane: its history, its completion, and the sticky Ctrl and
 * Alt, under which the next letter of the soft keyboard is a key and no text.
 */
import { createStore } from "../../platform/store.ts";
import type * as workspace from "../../workspace/store.ts";
import {
  applyModifier,
  backspace,
  type CursorDirection,
  type InputLine,
  insertText,
  isOneCharacter,
  type LineEditResult,
  type ModifierState,
  moveCursor,
} from "./line-editing.ts";

/** The text field, which owns the text. */
export interface LineField {
  read(): InputLine;
  /** Also ends a composition: the keyboard would put its letters in again. */
  write(line: InputLine): void;
}

/** What a console pane asks of the workspace. */
export type ConsoleCommands = Pick<
  typeof workspace,
  "clearConsole" | "completeLine" | "historyOf" | "pushInfo" | "runCommand" | "stopRun"
> & { isRunning: () => boolean };

const NO_MODIFIERS: ModifierState = { ctrl: false, alt: false };
const EMPTY_LINE: InputLine = { text: "", start: 0, end: 0 };

export class ConsoleInput {
  /** At most one is on. */
  readonly modifiers = createStore(NO_MODIFIERS);
  private readonly field: LineField;
  private readonly commands: ConsoleCommands;
  /** The line as it stood before the change that the field reports next. */
  private before = EMPTY_LINE;
  /** Which entry of the history is shown; null when none is. */
  private entry: number | null = null;
  /** What was being typed when the browsing began. */
  private draft = "";
  /** Entries that were changed after they had been recalled, until a line is sent or dropped. */
  private readonly edited = new Map<number, string>();

  constructor(field: LineField, commands: ConsoleCommands) {
    this.field = field;
    this.commands = commands;
  }

  /** The cursor has come to another place. */
  hasMoved(): void {
    this.before = this.field.read();
  }

  /** The soft keyboard has changed the text. */
  hasChanged(): void {
    const { text } = this.field.read();
    const { ctrl, alt } = this.modifiers.get();
    const key = ctrl || alt ? keyBetween(this.before, text) : null;
    if (key === null) {
      this.release();
      this.rememberEdit(text);
    } else if (key.kind === "typed") {
      this.pressWithModifier(key.character);
    } else {
      const line = { text: this.before.text, start: key.end, end: key.end };
      this.apply(backspace(line, { ctrl, alt }), line);
    }
    this.before = this.field.read();
  }

  toggle(modifier: keyof ModifierState): void {
    const isOn = this.modifiers.get()[modifier];
    this.modifiers.set({ ...NO_MODIFIERS, [modifier]: !isOn });
  }

  release(): void {
    this.modifiers.set(NO_MODIFIERS);
  }

  /** A modifier turns the arrows from characters to words. */
  move(direction: CursorDirection): void {
    const { ctrl, alt } = this.modifiers.get();
    const byWord = (ctrl || alt) && (direction === "left" || direction === "right");
    this.apply(moveCursor(this.field.read(), byWord ? `word-${direction}` : direction));
  }

  insert(text: string): void {
    this.apply(insertText(this.field.read(), text));
  }

  /** A key of a real keyboard; false when it means nothing here. */
  pressKey(key: string, modifiers: ModifierState): boolean {
    const line = this.field.read();
    const result = applyModifier(key, line, modifiers, this.commands.isRunning());
    if (result.kind === "none") return false;
    this.carryOut(result, line);
    return true;
  }

  submit(): void {
    const { text } = this.field.read();
    if (text.trim() === "") return;
    if (this.commands.isRunning()) {
      this.commands.pushInfo(
        "Perintah sedang berjalan; tunggu selesai atau hentikan (Ctrl+C), lalu kirim lagi.",
      );
      return;
    }
    this.dropLine();
    void this.send(text);
  }

  /** A refused line comes back, unless its user types the next one already: then the history has it. */
  private async send(text: string): Promise<void> {
    const code = await this.commands.runCommand(text);
    const isFree = this.field.read().text === "" && this.entry === null;
    if (code === null && isFree) this.write({ text, start: text.length, end: text.length });
  }

  dropLine(): void {
    this.release();
    this.entry = null;
    this.draft = "";
    this.edited.clear();
    this.write(EMPTY_LINE);
  }

  /** Towards older entries with -1, back with 1. */
  browse(direction: -1 | 1): void {
    this.release();
    const history = this.commands.historyOf();
    if (history.length === 0 || (this.entry === null && direction === 1)) return;
    if (this.entry === null) this.draft = this.field.read().text;
    const entry = Math.max(0, (this.entry ?? history.length) + direction);
    this.entry = entry < history.length ? entry : null;
    const text = this.entry === null ? this.draft : (this.edited.get(entry) ?? history[entry]);
    this.write({ text, start: text.length, end: text.length });
  }

  complete(): void {
    this.release();
    const { text, start: cursor } = this.field.read();
    const { dari, sampai, pilihan } = this.commands.completeLine(text, cursor);
    if (pilihan.length === 0) return;
    const [only] = pilihan;
    const isOnly = pilihan.length === 1;
    const common = isOnly ? only : commonBeginning(pilihan);
    if (!isOnly && common.length <= cursor - dari) {
      this.commands.pushInfo(pilihan.join("  "));
      return;
    }
    const rest = text.slice(sampai);
    const blank = isOnly && !only.endsWith("/") && !/^\s/.test(rest) ? " " : "";
    const typed = text.slice(0, dari) + common + blank;
    this.write({ text: typed + rest, start: typed.length, end: typed.length });
    this.rememberEdit(typed + rest);
  }

  private pressWithModifier(character: string): void {
    const line = this.before;
    const running = this.commands.isRunning();
    this.carryOut(applyModifier(character, line, this.modifiers.get(), running), line);
  }

  private carryOut(result: LineEditResult, line: InputLine): void {
    switch (result.kind) {
      case "abort":
        this.commands.stopRun();
        this.commands.pushInfo("^C");
        break;
      case "clear":
        this.commands.clearConsole();
        break;
      case "cancel":
        this.dropLine();
        this.commands.pushInfo("^C");
        return;
    }
    this.apply(result, line);
  }

  /** Where the result has no text of its own, that of `line` stays or comes back. */
  private apply(result: LineEditResult, line = this.field.read()): void {
    this.release();
    if (result.kind === "edit") this.write(result);
    else if (result.kind === "cursor") this.write({ ...result, text: line.text });
    else this.write(line);
  }

  private write(line: InputLine): void {
    this.field.write(line);
    this.before = line;
  }

  private rememberEdit(text: string): void {
    if (this.entry !== null) this.edited.set(this.entry, text);
  }
}

type Key = { kind: "typed"; character: string } | { kind: "erased"; end: number };

/** The one key that explains the change; null for a paste or a correction of the keyboard's. */
function keyBetween(before: InputLine, text: string): Key | null {
  const start = Math.min(before.start, before.end);
  const rest = before.text.slice(Math.max(before.start, before.end));
  const typed = text.slice(start, text.length - rest.length);
  if (isOneCharacter(typed) && text === before.text.slice(0, start) + typed + rest) {
    return { kind: "typed", character: typed };
  }
  const longer = before.text;
  let same = 0;
  while (same < text.length && text[same] === longer[same]) same++;
  const end = same + longer.length - text.length;
  const isErased = isOneCharacter(longer.slice(same, end)) && longer.endsWith(text.slice(same));
  return isErased ? { kind: "erased", end } : null;
}

function commonBeginning(choices: readonly string[]): string {
  let [common] = choices;
  while (!choices.every((choice) => choice.startsWith(common))) common = common.slice(0, -1);
  // Not half a character.
  return common.replace(/[\ud800-\udbff]$/, "");
}
