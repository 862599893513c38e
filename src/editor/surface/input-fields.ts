/**
 * The phone's own text fields under the editor's coloured text. A text area gets slow with the lines
 * that it holds, so each holds only a part of the text: one the lines around the caret and, when those
 * are scrolled away, another the lines in view, so that a finger always meets a real field.
 *
 * Keyboards compose a word in the field and count on finding there what they left. So nothing is written
 * before the word is finished. And after an event they set the caret once more, by offsets from before
 * it: a selection that was written is then written again, and only then may a field get other lines.
 *
 * The way of a key: what was typed here goes through `typing.ts`, which brings brackets, indentation and the
 * linked places of a snippet along, to `editor-core.ts`, the one owner of the open file's text, caret and
 * selection. Text layer and keys draw from its state in the same frame; a moment later the workspace gets the text.
 */
import { diffRange } from "../../workspace/model/changed-range.ts";
import { countLines } from "../../workspace/model/large-file.ts";
import { offsetForLineColumn } from "../../workspace/model/text-position.ts";
import { type CaretRecord, cursorForOffset } from "../text/caret.ts";
import type { TextSelection } from "../text/text-selection.ts";
import { type HistoryStep, isCommand, pageOfKey, stepOfKey } from "./field-keys.ts";
import {
  grown,
  holds,
  type LineRange,
  type TextWindow,
  union,
  windowOfLines,
} from "./text-window.ts";

/** The editor as its fields see it. */
export interface InputOwner {
  readonly selection: TextSelection;
  readonly caret: CaretRecord;
  /** The user made `after` of `before`, in place of the selection `replaced`, and is at `caret` now. */
  onEdit(before: string, after: string, replaced: TextSelection, caret: number): void;
  /** A word is being composed. The whole change is told when it is finished. */
  onCompose(text: string, selection: TextSelection): void;
  /** What had to wait for a word may now be shown. */
  onSettled(): void;
  onSelect(selection: TextSelection): void;
  onFocus(): void;
  onBlur(): void;
  /** The system's own keys and menus for undo and redo. */
  onStep(step: HistoryStep): void;
  /** Whether it had a use for a key. */
  onKey(event: KeyboardEvent): boolean;
  onClipboard(event: ClipboardEvent): void;
}

/** The part of the text that the user sees. */
export interface InputView {
  linesInView(): LineRange;
  scrollLines(lines: number): void;
}

interface Field {
  readonly element: HTMLTextAreaElement;
  /** Null while the field is not shown. */
  window: TextWindow | null;
  /** What the element's value is; to ask it takes longer. */
  value: string;
  /** Its inline style, which is nobody else's. */
  place: string;
}

/** Lines held beyond those that are needed, in both directions. */
const ROOM = 20;
/** With fewer left in one direction a field gets other lines. */
const LEAST_ROOM = 8;
/** With so many more than it needs too: every key would wait for them. */
const MOST_ROOM = 200;
/** A caret so near to the lines in view is in one field with them. */
const NEAR = 60;
/** Height of a field beyond its lines: too low a field scrolls before it can grow. */
const SPARE_LINES = 3;

/**
 * What every key brings. They are caught before anybody else hears of them: React would look for
 * listeners all the way up, each time, and there are none.
 */
const TYPING_EVENTS = ["keydown", "keypress", "beforeinput", "textInput", "input", "keyup"];

export class InputFields {
  readonly #place: HTMLElement;
  readonly #view: InputView;
  #owner: InputOwner;
  #caretField: Field;
  #otherField: Field;
  #text = "";
  #isComposing = false;
  /** Text and selection before the word, until the whole change has been told. */
  #openEdit: { readonly before: string; readonly replaced: TextSelection } | null = null;
  /** Was written into the field, and the keyboard may still change it. */
  #written: TextSelection | null = null;
  /** Something waits for the keyboard. */
  #isUnsettled = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isRefocusing = false;
  /** The Shift key is down: the next click may select from the caret to wherever the user has scrolled. */
  #isExtending = false;
  /** The mouse button is down, and may select beyond the lines in view. */
  #isDragging = false;

  /** `place` holds two text areas. */
  constructor(place: HTMLElement, owner: InputOwner, view: InputView) {
    const [caretField, otherField] = [...place.querySelectorAll("textarea")].map(
      (element): Field => ({ element, window: null, value: element.value, place: "" }),
    );
    this.#place = place;
    this.#owner = owner;
    this.#view = view;
    this.#caretField = caretField;
    this.#otherField = otherField;
    hide(otherField);
  }

  /**
   * Another file's text takes the fields. The keyboard stays as it is: for the phone this is the field
   * that it was typing into. Whoever had them has finished its word.
   */
  open(owner: InputOwner, text: string): void {
    this.#owner = owner;
    this.#text = text;
    this.#openEdit = null;
    this.#isComposing = false;
    hide(this.#otherField);
    this.#hold(this.#caretField, this.#linesOfCaret());
    if (document.activeElement === this.#caretField.element) owner.onFocus();
    this.#settleLater();
  }

  /** Returns the way out. */
  listen(): () => void {
    const ended = new AbortController();
    const { signal } = ended;
    const place = this.#place;
    for (const name of TYPING_EVENTS) {
      window.addEventListener(name, (event) => this.#onTyping(event), { signal, capture: true });
    }
    const onSelectionChange = (event: Event) => this.#onSelectionChange(event);
    window.addEventListener("selectionchange", onSelectionChange, { signal, capture: true });
    place.addEventListener("compositionstart", () => this.#onCompositionStart(), { signal });
    place.addEventListener("compositionend", () => this.#onCompositionEnd(), { signal });
    place.addEventListener("focusin", (event) => this.#onFocusIn(event), { signal });
    place.addEventListener("focusout", (event) => this.#onFocusOut(event), { signal });
    place.addEventListener("scroll", scrollBack, { signal, capture: true });
    place.addEventListener("pointerdown", (event) => this.#onPointerDown(event), { signal });
    for (const name of ["pointerup", "pointercancel"]) {
      window.addEventListener(name, () => this.#endDrag(), { signal, capture: true });
    }
    for (const name of ["copy", "cut", "paste"] as const) {
      place.addEventListener(name, (event) => this.#owner.onClipboard(event), { signal });
    }
    return () => {
      ended.abort();
      clearTimeout(this.#timer);
    };
  }

  /** While true, only what the user asks for may be shown. */
  get isComposing(): boolean {
    return this.#openEdit !== null;
  }

  /** Whoever changes text or selection for the user calls this first, before reading them. */
  finishComposition(): void {
    if (this.#isComposing) {
      // Nothing else makes both the browser and the keyboard let go of the word.
      this.#isRefocusing = true;
      this.#caretField.element.blur();
      this.focus();
      this.#isRefocusing = false;
    }
    this.#settle();
    this.#report();
  }

  focus(): void {
    this.#caretField.element.focus({ preventScroll: true });
  }

  /** Without a selection the field's own one stands. */
  show(text: string, selection: TextSelection | null): void {
    if (text === this.#text && !selection) return;
    if (text !== this.#text) this.#take(text);
    const { window } = this.#caretField;
    if (selection && !(window && window.start <= selection.start && selection.end <= window.end)) {
      this.#hold(this.#caretField, this.#linesOfCaret());
    } else if (selection) this.#select(selection);
    this.#settleLater();
  }

  /** Gives the fields the lines around the caret and those in view. */
  arrange(): void {
    const inView = this.#view.linesInView();
    // A field in which a word is being composed keeps its lines.
    if (!this.isComposing) {
      const needed = this.#linesOfCaret();
      if (!this.#isFit(this.#caretField, needed)) this.#hold(this.#caretField, needed);
      this.#written = null;
    }
    const { window } = this.#caretField;
    if (window && holds(this.#text, window, inView, LEAST_ROOM)) hide(this.#otherField);
    else if (!this.#isFit(this.#otherField, inView)) this.#hold(this.#otherField, inView);
  }

  /** While the mouse selects, the field grows with what scrolls into view. */
  followScroll(): void {
    if (!this.#isDragging) return;
    this.#report();
    this.arrange();
  }

  #onKeyDown(event: KeyboardEvent): void {
    this.#settle();
    // A key that is held may move the caret faster than the browser tells of it.
    const isMoved = !this.isComposing && this.#report();
    this.#isExtending = event.shiftKey;
    if (isMoved || event.key === "Shift") this.arrange();
    if (this.#answer(event)) event.preventDefault();
  }

  /** Whether the key was meant for the text and is done with. */
  #answer(event: KeyboardEvent): boolean {
    const step = stepOfKey(event);
    const page = this.isComposing ? 0 : pageOfKey(event);
    if (step) this.#owner.onStep(step);
    else if (page !== 0) this.#turnPage(page, event.shiftKey);
    else return this.#owner.onKey(event);
    return true;
  }

  /** The caret goes along, and stays where it is on the screen. */
  #turnPage(direction: number, isSelecting: boolean): void {
    const { element } = this.#caretField;
    const { selection, caret } = this.#owner;
    const isBackward = element.selectionDirection === "backward";
    const head = isBackward ? selection.start : selection.end;
    const { line, col } = cursorForOffset(this.#text, head, caret);
    const { first, last } = this.#view.linesInView();
    const lines = direction * Math.max(1, last - first - 2);
    const { offset } = offsetForLineColumn(this.#text, Math.max(1, line + lines), col);
    const anchor = !isSelecting ? offset : isBackward ? selection.end : selection.start;
    this.#view.scrollLines(lines);
    const next = { start: Math.min(anchor, offset), end: Math.max(anchor, offset) };
    this.#owner.onSelect(next);
    this.#hold(this.#caretField, this.#linesOfCaret());
    element.setSelectionRange(
      element.selectionStart,
      element.selectionEnd,
      offset < anchor ? "backward" : "forward",
    );
    this.#settleLater();
  }

  #onPointerDown({ pointerType, button, shiftKey }: PointerEvent): void {
    this.#isExtending = shiftKey;
    this.#isDragging = pointerType === "mouse" && button === 0;
  }

  #endDrag(): void {
    if (!this.#isDragging) return;
    this.#report();
    this.#isDragging = false;
    this.#settleLater();
  }

  #onTyping(event: Event): void {
    if (!(event.target instanceof Node && this.#place.contains(event.target))) return;
    const { type } = event;
    if (type === "keydown" && event instanceof KeyboardEvent) {
      this.#onKeyDown(event);
      if (isCommand(event)) return;
    }
    event.stopPropagation();
    if (type === "input") this.#onInput();
    else if (type === "beforeinput" && event instanceof InputEvent) this.#onBeforeInput(event);
    else if (type === "keyup")
      this.#isExtending &&= event instanceof KeyboardEvent && event.shiftKey;
  }

  #onBeforeInput(event: InputEvent): void {
    if (event.inputType === "historyUndo" || event.inputType === "historyRedo") {
      // The field's own history knows nothing of what was written into it.
      event.preventDefault();
      this.#owner.onStep(event.inputType === "historyUndo" ? "undo" : "redo");
      return;
    }
    // Not every keyboard ends its word before a line break, which must find it told: it is indented.
    if (event.inputType === "insertLineBreak") this.#isComposing = false;
    if (this.#isComposing) return;
    this.#catchUp();
    this.#report();
  }

  #onInput(): void {
    const field = this.#caretField;
    const { value } = field.element;
    if (!field.window || value === field.value) return;
    const { start, end, first, last: oldLast } = field.window;
    const before = this.#text;
    const after = before.slice(0, start) + value + before.slice(end);
    this.#text = after;
    field.value = value;
    // What the other one holds may have moved.
    hide(this.#otherField);
    const last = first + countLines(value) - 1;
    this.#lay(field, { first, last, start, end: start + value.length });
    if (this.isComposing) this.#owner.onCompose(after, this.#nativeSelection());
    else this.#tell(before, this.#owner.selection);
    if (this.#written) this.#written = this.#owner.selection;
    else this.#report();
    // A letter more or less leaves the field with its lines.
    if (last !== oldLast) this.#settleLater();
  }

  #onCompositionStart(): void {
    if (!this.isComposing) this.#report();
    this.#written = null;
    this.#isComposing = true;
    this.#openEdit ??= { before: this.#text, replaced: this.#owner.selection };
  }

  #onCompositionEnd(): void {
    this.#isComposing = false;
    this.#settleLater();
  }

  #onFocusIn({ target }: FocusEvent): void {
    if (target === this.#otherField.element) {
      // A tap far from the caret: from now on it is here.
      [this.#caretField, this.#otherField] = [this.#otherField, this.#caretField];
      hide(this.#otherField);
      if (this.#caretField.window) this.#lay(this.#caretField, this.#caretField.window);
    }
    if (this.#isRefocusing) return;
    this.#owner.onFocus();
    this.#settleLater();
  }

  #onFocusOut({ relatedTarget }: FocusEvent): void {
    if (this.#isRefocusing || relatedTarget === this.#otherField.element) return;
    this.#isComposing = false;
    this.#settle();
    this.#owner.onBlur();
  }

  /** Some browsers tell it of the document, not of the field. */
  #onSelectionChange(event: Event): void {
    if (!this.#place.contains(document.activeElement)) return;
    event.stopPropagation();
    if (!this.#written && this.#report() && !this.isComposing) this.#settleLater();
  }

  /** Tells the owner what the user has selected. True when it is something new. */
  #report(): boolean {
    if (document.activeElement !== this.#caretField.element) return false;
    const selection = this.#nativeSelection();
    const { start, end } = this.#owner.selection;
    if (selection.start === start && selection.end === end) return false;
    this.#owner.onSelect(selection);
    return true;
  }

  /**
   * The edge of a field is never in view unless it is the text's. A selection that reaches it was made
   * by "select all" or by a key that goes to the start or end, and means the text.
   */
  #nativeSelection(): TextSelection {
    const { element, window, value } = this.#caretField;
    if (!window) return this.#owner.selection;
    const inText = (offset: number) => {
      if (this.isComposing || this.#isDragging) return window.start + offset;
      if (offset === 0) return 0;
      return offset === value.length ? this.#text.length : window.start + offset;
    };
    return { start: inText(element.selectionStart), end: inText(element.selectionEnd) };
  }

  #settleLater(): void {
    if (!this.#isUnsettled) this.#timer = setTimeout(() => this.#settle());
    this.#isUnsettled = true;
  }

  /** Does what had to wait for the keyboard. */
  #settle(): void {
    if (!this.#isUnsettled) return;
    clearTimeout(this.#timer);
    this.#isUnsettled = false;
    // The end of the word settles the rest.
    if (this.#isComposing) return;
    this.#catchUp();
    this.#written = null;
    this.#report();
    this.#owner.onSettled();
    this.arrange();
  }

  /** What the next change builds on: the last word as one change, and the selection as it was written. */
  #catchUp(): void {
    if (this.#openEdit) {
      const { before, replaced } = this.#openEdit;
      this.#openEdit = null;
      if (before !== this.#text) this.#tell(before, replaced);
    }
    if (this.#written) this.#select(this.#written);
  }

  #tell(before: string, replaced: TextSelection): void {
    this.#owner.onEdit(before, this.#text, replaced, this.#nativeSelection().start);
  }

  /** Follows a text that was not made in the field. */
  #take(text: string): void {
    const { a, b, ins } = diffRange(this.#text, text);
    this.#text = text;
    hide(this.#otherField);
    const field = this.#caretField;
    if (!field.window || a < field.window.start || b > field.window.end) {
      this.#hold(field, this.#linesOfCaret());
      return;
    }
    const { start, end, first } = field.window;
    const value = text.slice(start, end + ins - (b - a));
    this.#write(field, value, {
      first,
      last: first + countLines(value) - 1,
      start,
      end: start + value.length,
    });
  }

  #linesOfCaret(): LineRange {
    const { selection, caret } = this.#owner;
    const first = cursorForOffset(this.#text, selection.start, caret).line;
    const last = cursorForOffset(this.#text, selection.end, caret).line;
    const inView = this.#view.linesInView();
    const isNear = first <= inView.last + NEAR && last >= inView.first - NEAR;
    const isRange = selection.start !== selection.end || this.#isExtending;
    return isNear || isRange ? union({ first, last }, inView) : { first, last };
  }

  #isFit({ window }: Field, lines: LineRange): boolean {
    if (!window || !holds(this.#text, window, lines, LEAST_ROOM)) return false;
    return window.last - window.first <= lines.last - lines.first + MOST_ROOM;
  }

  #hold(field: Field, lines: LineRange): void {
    const window = windowOfLines(this.#text, grown(lines, ROOM));
    this.#write(field, this.#text.slice(window.start, window.end), window);
  }

  #write(field: Field, value: string, window: TextWindow): void {
    // Another value forgets which end of the selection the user moves.
    const { selectionDirection } = field.element;
    if (value !== field.value) field.element.value = value;
    field.value = value;
    this.#lay(field, window);
    if (field === this.#caretField) this.#select(this.#owner.selection, selectionDirection);
  }

  #select(selection: TextSelection, direction?: HTMLTextAreaElement["selectionDirection"]): void {
    const { element, window } = this.#caretField;
    if (!window) return;
    this.#written = selection;
    const start = selection.start - window.start;
    const end = selection.end - window.start;
    if (element.selectionStart === start && element.selectionEnd === end) return;
    element.setSelectionRange(start, end, direction);
  }

  /** Puts the field over the place of its lines; the last one reaches down to the end of the surface. */
  #lay(field: Field, window: TextWindow): void {
    field.window = window;
    const top = `calc(var(--line-height) * ${window.first - 1})`;
    const lines = window.last - window.first + 1 + SPARE_LINES;
    const isLast = window.end === this.#text.length;
    const height = isLast ? `calc(100% - ${top})` : `calc(var(--line-height) * ${lines})`;
    // Where both have lines in view, a finger meets the one that has them all.
    const layer = field === this.#caretField ? 0 : 1;
    place(field, `top:${top};height:${height};z-index:${layer}`);
  }
}

function hide(field: Field): void {
  field.window = null;
  place(field, "display:none");
}

/** Writing a style costs even when it says what it said. */
function place(field: Field, style: string): void {
  if (field.place === style) return;
  field.place = style;
  field.element.style.cssText = style;
}

/** The coloured text can't follow a field that scrolls by itself. */
function scrollBack({ target }: Event): void {
  if (target instanceof Element) target.scrollTo(0, 0);
}
