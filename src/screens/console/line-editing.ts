/**
 * What the keys of a terminal do to the line that is being typed. Pure: each function gets the line and
 * says what is to be done.
 */

/** Positions are offsets in UTF-16 units. The ends may stand either way round, or outside the text. */
export interface InputLine {
  text: string;
  start: number;
  end: number;
}

export interface ModifierState {
  ctrl: boolean;
  alt: boolean;
}

export type LineEditResult =
  | { kind: "cursor"; start: number; end: number }
  | { kind: "edit"; text: string; start: number; end: number }
  /** The key means nothing here. */
  | { kind: "none" }
  /** Stop the running command. */
  | { kind: "abort" }
  /** Drop the line. */
  | { kind: "cancel" }
  /** Empty the console. */
  | { kind: "clear" };

export type CursorDirection = "left" | "right" | "word-left" | "word-right" | "home" | "end";

interface Character {
  index: number;
  segment: string;
}

/** Characters above it take two units. */
const LAST_SINGLE_UNIT = 0xffff;

/** A path, an option or "~/halaman" is one word. */
const WORD_UNIT = /[A-Za-z0-9_./\\~-]/;

/** The start of the word before the position. */
export function wordLeft(text: string, position: number): number {
  let p = clamp(position, text);
  while (p > 0 && !WORD_UNIT.test(text[p - 1])) p--;
  while (p > 0 && WORD_UNIT.test(text[p - 1])) p--;
  return p;
}

/** The end of the word behind the position. */
export function wordRight(text: string, position: number): number {
  let p = clamp(position, text);
  while (p < text.length && !WORD_UNIT.test(text[p])) p++;
  while (p < text.length && WORD_UNIT.test(text[p])) p++;
  return p;
}

export function moveCursor(line: InputLine, direction: CursorDirection): LineEditResult {
  const { text, start, end } = normalized(line);
  switch (direction) {
    case "left":
      return cursorAt(start < end ? start : characterStart(text, start));
    case "right":
      return cursorAt(start < end ? end : characterEnd(text, end));
    case "word-left":
      return cursorAt(wordLeft(text, start));
    case "word-right":
      return cursorAt(wordRight(text, end));
    case "home":
      return cursorAt(0);
    case "end":
      return cursorAt(text.length);
  }
}

export function insertText(line: InputLine, insertion: string): LineEditResult {
  const { text, start, end } = normalized(line);
  const cursor = start + insertion.length;
  return {
    kind: "edit",
    text: text.slice(0, start) + insertion + text.slice(end),
    start: cursor,
    end: cursor,
  };
}

/** Without a modifier and a selection it is the input's own business. */
export function backspace(line: InputLine, { ctrl, alt }: ModifierState): LineEditResult {
  const { text, start, end } = normalized(line);
  if (start < end) return without(text, start, end);
  return ctrl || alt ? without(text, wordLeft(text, start), start) : { kind: "none" };
}

/** Of both modifiers Ctrl counts. `running`: a command runs in the console. */
export function applyModifier(
  key: string,
  line: InputLine,
  { ctrl, alt }: ModifierState,
  running: boolean,
): LineEditResult {
  const letter = key.toLowerCase();
  if (ctrl) return applyCtrl(letter, line, running);
  return alt ? applyAlt(letter, line) : { kind: "none" };
}

function applyCtrl(letter: string, line: InputLine, running: boolean): LineEditResult {
  const { text, start, end } = normalized(line);
  switch (letter) {
    case "a":
      return moveCursor(line, "home");
    case "e":
      return moveCursor(line, "end");
    case "b":
      return moveCursor(line, "word-left");
    case "f":
      return moveCursor(line, "word-right");
    case "c":
      return { kind: running ? "abort" : "cancel" };
    case "l":
      return { kind: "clear" };
    case "u":
      return without(text, 0, start);
    case "k":
      return without(text, start, text.length);
    case "w":
      return without(text, wordLeft(text, start), start);
    case "d":
      if (start < end) return without(text, start, end);
      return start < text.length
        ? without(text, start, characterEnd(text, start))
        : { kind: "none" };
    default:
      return { kind: "none" };
  }
}

function applyAlt(letter: string, line: InputLine): LineEditResult {
  const { text, start, end } = normalized(line);
  switch (letter) {
    case "b":
      return moveCursor(line, "word-left");
    case "f":
      return moveCursor(line, "word-right");
    case "d":
      return without(text, start, start < end ? end : wordRight(text, end));
    default:
      return { kind: "none" };
  }
}

function normalized({ text, start, end }: InputLine): InputLine {
  const ends = [clamp(start, text), clamp(end, text)];
  return { text, start: Math.min(...ends), end: Math.max(...ends) };
}

function clamp(position: number, text: string): number {
  return Math.min(Math.max(0, position), text.length);
}

function cursorAt(position: number): LineEditResult {
  return { kind: "cursor", start: position, end: position };
}

function without(text: string, start: number, end: number): LineEditResult {
  return { kind: "edit", text: text.slice(0, start) + text.slice(end), start, end: start };
}

function characterStart(text: string, position: number): number {
  return characterAt(text, position - 1)?.index ?? 0;
}

function characterEnd(text: string, position: number): number {
  const character = characterAt(text, position);
  return character ? character.index + character.segment.length : text.length;
}

/** What people see as one character can be several units: an accent, a skin tone, a flag. */
function characterAt(text: string, position: number): Character | undefined {
  if ("Segmenter" in Intl) {
    const segmenter = new Intl.Segmenter(undefined, { granularity: "grapheme" });
    return segmenter.segment(text).containing(position);
  }
  // Older browsers only tell which two units belong together.
  const index = (text.codePointAt(position - 1) ?? 0) > LAST_SINGLE_UNIT ? position - 1 : position;
  const code = text.codePointAt(index);
  return code === undefined ? undefined : { index, segment: String.fromCodePoint(code) };
}

/** One character as people see it, whatever its length. */
export function isOneCharacter(text: string): boolean {
  return text !== "" && characterEnd(text, 0) === text.length;
}
