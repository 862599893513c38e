/** What becomes of the user's typing, in the text field and on the editor's own keys. */
import { type ChangedRange, diffRange } from "../workspace/model/changed-range.ts";
import {
  applySnippetEdit,
  type SnippetSession,
  writeThroughSnippet,
} from "./completion/snippet-session.ts";
import { indent } from "./controls/line-actions.ts";
import type { EditorCore } from "./editor-core.ts";
import { predictedCursorOffset } from "./text/caret.ts";
import { type AutoIndentResult, autoIndentAt, autoIndentEdit } from "./text/indentation.ts";
import { behindClosers, CLOSING_BRACKETS, pairEdit } from "./text/pairing.ts";
import { lineStartAt, selectedRange, type TextSelection } from "./text/text-selection.ts";

export interface Insertion {
  readonly from: number;
  readonly to: number;
  /** What is selected of the inserted text; without it the caret goes behind it. */
  readonly selected?: TextSelection;
  /** False for a text that the running snippet has no part in. */
  readonly throughSnippet?: boolean;
}

const INDENTATION = "  ";
const BEGINS_NO_LINE = /^(?:[-+*%,?:&|<>=]|(?:dan|atau)\s*$)/;

/**
 * A bracket brings its partner along, but not in a snippet, and a new line its indentation. `caretNow` may be
 * elsewhere: whoever has typed a word can tap on another place before it is told.
 */
export function typeText(
  editor: EditorCore,
  before: string,
  after: string,
  replaced: TextSelection,
  caretNow: number,
): void {
  if (typeBack(editor, before, after, replaced)) return;
  if (typeIntoCall(editor, before, after, replaced)) return;
  if (typeBehindWord(editor, before, after, replaced)) return;
  if (typeIntoSnippet(editor, before, after, replaced, caretNow)) return;
  if (typeLineEnd(editor, before, after, replaced)) return;
  /** Only what Backspace takes away has its partner go along. */
  const isDeletedAhead = after.length < before.length && caretNow === replaced.end;
  if (!isDeletedAhead) {
    const paired = pairEdit(before, after, editor.file.language, replaced);
    if (paired) {
      editor.applyLocalText(paired.text);
      placeCaret(editor, paired.selection);
      return;
    }
    const caret = replaced.start === replaced.end ? replaced.start : null;
    const indented = autoIndentEdit(before, after, caret);
    if (indented) {
      editor.applyLocalText(indented.text);
      placeCaret(editor, { start: indented.cursor, end: indented.cursor });
      return;
    }
  }
  // A word that was composed has been shown letter by letter, and its caret is known.
  if (editor.text === after) return;
  const caret = predictedCursorOffset(before, after, replaced);
  editor.followField(after, { start: caret, end: caret });
}

/** Puts a text in place of `from` to `to`. */
export function insert(
  editor: EditorCore,
  inserted: string,
  { from, to, selected, throughSnippet = true }: Insertion,
): void {
  const before = editor.text;
  const { low, high } = selectedRange(before, { start: from, end: to });
  const after = before.slice(0, low) + inserted + before.slice(high);
  editor.publish({ completions: null });
  const change = { a: low, b: high, ins: inserted.length };
  const cursor = throughSnippet ? followSnippet(editor, before, after, change) : null;
  if (!throughSnippet) editor.applyLocalText(after);
  const { start, end } = selected ?? { start: inserted.length, end: inserted.length };
  editor.select(
    cursor === null ? { start: low + start, end: low + end } : { start: cursor, end: cursor },
  );
}

/** Indents the selected lines; without any it writes the indentation. */
export function pressIndentKey(editor: EditorCore): void {
  editor.finishTyping();
  const { start, end } = editor.selection;
  if (start === end) pressInsertKey(editor, INDENTATION);
  else indent(editor);
}

/** Writes a sign as if it had been typed. A selected text gets its brackets. */
export function pressInsertKey(editor: EditorCore, sign: string): void {
  editor.finishTyping();
  const { text, selection, caret } = editor.state.get();
  const { low, high } = selectedRange(text, selection);
  const replaced = text.slice(0, low) + sign + text.slice(high);
  if (
    typeBack(editor, text, replaced, selection) ||
    typeIntoCall(editor, text, replaced, selection) ||
    typeBehindWord(editor, text, replaced, selection) ||
    typeIntoSnippet(editor, text, replaced, selection, low + sign.length)
  ) {
    editor.focus();
    return;
  }
  const paired = pairEdit(text, replaced, editor.file.language, selection);
  if (paired) editor.applyEdit(paired);
  else insert(editor, sign, { from: caret.offset, to: caret.offset });
}

/**
 * The thumb that has missed Backspace and met Enter is back in front of the signs that Enter has led past. But whoever
 * has come back for a ";" means the line, and not what he has written in it. And whoever goes on with "+ nama)", or with
 * a "]" that doesn't wait below, has broken his line in the middle.
 */
function typeBack(
  editor: EditorCore,
  before: string,
  after: string,
  { start, end }: TextSelection,
): boolean {
  const { endedLine } = editor;
  // Whoever writes on has meant his Enter.
  if (after.length > before.length) editor.endedLine = null;
  if (!endedLine || start !== end) return false;
  const { text, offset, snippet, ended, deleted } = endedLine;
  if (after === deleted) {
    editor.applyLocalText(text, { snippet });
    placeCaret(editor, { start: offset, end: offset });
    return true;
  }
  const typed = after.slice(start, start + after.length - before.length);
  const isCloser = /^[)\]]$/.test(typed) && text[offset] === typed;
  const isBroken = isCloser
    ? !ended.slice(start).trimStart().startsWith(typed)
    : BEGINS_NO_LINE.test(typed);
  if (before === ended && start !== offset && isBroken) {
    const { text: broken, cursor } = brokenAt(text, offset);
    const caret = cursor + typed.length;
    const rest = broken.slice(isCloser ? caret : cursor);
    editor.applyLocalText(broken.slice(0, cursor) + typed + rest, { snippet: null });
    placeCaret(editor, { start: caret, end: caret });
    return true;
  }
  if (before !== text || start !== offset || typed !== ";") return false;
  const at = behindClosers(text, offset, editor.file.language);
  if (at === offset || ";{".includes(text[at - 1])) return false;
  insert(editor, ";", { from: at, to: at });
  return true;
}

/**
 * A function that was taken has brought its "()" along, and `dari` its quotes. Whoever writes a program off a page types
 * the "(" once more, and goes on between them. The one after it is his own, as in `bulatkan((a + b) / 2)`.
 */
function typeIntoCall(
  editor: EditorCore,
  before: string,
  after: string,
  { start, end }: TextSelection,
): boolean {
  const { accepted } = editor;
  const isBetween = accepted?.text === before && accepted.end === start && start === end;
  const pair = before.slice(start - 1, start + 1);
  if (!isBetween || (pair !== "()" && pair !== '""')) return false;
  if (after !== before.slice(0, start) + pair[0] + before.slice(start)) return false;
  editor.accepted = null;
  editor.applyLocalText(before);
  placeCaret(editor, { start, end });
  return true;
}

/**
 * Whoever takes `jika` may go on as behind a word of his own: " (sisa > 3) {". The blank is there already, and what he
 * has to fill in stays. Only with his bracket he shows that he writes the rest, too.
 */
function typeBehindWord(
  editor: EditorCore,
  before: string,
  after: string,
  { start, end }: TextSelection,
): boolean {
  const { accepted } = editor;
  // Whoever has written "x" over the "x" that was selected leaves the text as it was.
  if (accepted?.text !== before || accepted.start !== start || accepted.end !== end) return false;
  const typed = after.slice(start, start + 1);
  if (typed === "" || after !== before.slice(0, start) + typed + before.slice(end)) return false;
  // A page has braces of its own.
  const word = /^(?!.*\bhtml )[\p{L}_ ]+(?: [({]?|:)/u.exec(before.slice(accepted.from, start));
  if (!word) return false;
  const [head] = word;
  // These bring code of their own, such as a constructor or `berhenti;`, which whoever copies a page writes as well.
  if (typed === " " && !/^(?:ambil|kasus|kelas|pakai|pembangkit) /.test(head)) {
    editor.accepted = { ...accepted, isSpaced: true };
    editor.applyLocalText(before);
    placeCaret(editor, { start, end });
    return true;
  }
  // A condition may begin with a bracket as well: `(a + b) > 3`.
  const isOwnSign = head.endsWith(typed) && (accepted.isSpaced || before[end] !== ")");
  if (typed !== " " && !isOwnSign) return false;
  const kept = typed === " " ? head.replace(/[({]$/, "") : head;
  const caret = accepted.from + kept.length;
  const rest = (CLOSING_BRACKETS.get(kept.slice(-1)) ?? "") + before.slice(accepted.to);
  editor.applyLocalText(before.slice(0, caret) + rest, { snippet: null });
  placeCaret(editor, { start: caret, end: caret });
  return true;
}

/**
 * Lets a running snippet follow what is typed. It ends when somebody begins a new line, types on one without its
 * places, or deletes them with what is around them: there brackets have their partners again, and lines their
 * indentation. False when there is none any more.
 */
function typeIntoSnippet(
  editor: EditorCore,
  before: string,
  after: string,
  replaced: TextSelection,
  caretNow: number,
): boolean {
  const { snippet, text } = editor.state.get();
  if (!snippet) return false;
  const change = typedChange(before, after, replaced);
  const { a, b, ins } = change;
  const typed = after.slice(a, a + ins);
  const isThrough = typed !== "" && (a === b || typed === "\n");
  const through = isThrough ? writeThroughSnippet(snippet, before, b, typed) : null;
  if (through) {
    const { selectStart: start, selectEnd: end } = through;
    if (typed === "\n") {
      const deleted = before.slice(0, start - 1) + before.slice(end);
      editor.endedLine = { text: before, offset: b, snippet, ended: before, deleted };
    }
    editor.applyLocalText(before, { snippet: through.session });
    placeCaret(editor, { start, end });
    return true;
  }
  const line = lineStartAt(before, a);
  const isLeft = snippet.stops.every(({ start }) => lineStartAt(before, start) !== line);
  const isGone = snippet.stops.every(({ start, end }) => a < start && end < b);
  if (typed === "\n" || isLeft || isGone) {
    editor.publish({ snippet: null });
    return false;
  }
  const cursor = followSnippet(editor, before, after, change, caretNow);
  const caret = cursor ?? a + ins;
  // A word that was composed has its caret already.
  if (cursor !== null || text !== after) placeCaret(editor, { start: caret, end: caret });
  return true;
}

/** Whoever ends his line in `konsol.catat("Halo|")` has never typed the signs behind his caret. */
function typeLineEnd(
  editor: EditorCore,
  before: string,
  after: string,
  { start, end }: TextSelection,
): boolean {
  if (start !== end || after[start] !== "\n" || after.length !== before.length + 1) return false;
  const at = behindClosers(before, start, editor.file.language);
  if (at === start) return false;
  const { text, cursor } = brokenAt(before, at);
  editor.endedLine = { text: before, offset: start, snippet: null, ended: text, deleted: before };
  editor.applyLocalText(text);
  placeCaret(editor, { start: cursor, end: cursor });
  return true;
}

function brokenAt(text: string, at: number): AutoIndentResult {
  const unindented = { text: `${text.slice(0, at)}\n${text.slice(at)}`, cursor: at + 1 };
  return autoIndentAt(text, at) ?? unindented;
}

/** What somebody has typed in place of his selection, also when it begins with the same letter. */
function typedChange(before: string, after: string, replaced: TextSelection): ChangedRange {
  const { low, high } = selectedRange(before, replaced);
  const ins = after.length - before.length + high - low;
  const isTyped =
    ins >= 0 && after.startsWith(before.slice(0, low)) && after.endsWith(before.slice(high));
  return isTyped ? { a: low, b: high, ins } : diffRange(before, after);
}

/** Where the caret goes when the snippet has written the change into linked places too; else null. */
function followSnippet(
  editor: EditorCore,
  before: string,
  after: string,
  change: ChangedRange,
  caret = change.a + change.ins,
): number | null {
  const { snippet } = editor.state.get();
  if (!snippet) {
    editor.applyLocalText(after);
    return null;
  }
  const filledIn = wholePlace(snippet, change);
  const { text, session, cursor } = applySnippetEdit(snippet, before, after, caret, filledIn);
  editor.applyLocalText(text, { snippet: session });
  return cursor;
}

/** Whoever corrects "nilaii" fills in the whole place anew. A place that loses a part would be none any more. */
function wholePlace({ stops }: SnippetSession, change: ChangedRange): ChangedRange {
  const { a, b, ins } = change;
  const place = stops.find(({ start, end }) => start <= a && b <= end && a < end && start < b);
  if (!place) return change;
  const { start, end } = place;
  return { a: start, b: end, ins: ins + (a - start) + (end - b) };
}

function placeCaret(editor: EditorCore, selection: TextSelection): void {
  editor.setCaretAt(selection.end);
  editor.showSelection(selection);
  editor.scrollCaretIntoView();
}
