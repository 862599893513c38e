/**
 * What the user types into: the phone's own text fields, under the coloured text. Keyboard, caret, handles and menus
 * are the phone's, and three things about them explain all that follows here.
 *
 * 1. Long fields are slow. So one text area holds only the lines around the caret. Has the user scrolled away from them,
 *    another one holds the lines that he sees: his finger always meets a real field, which then has the caret.
 * 2. A keyboard writes words, not letters. While he types "harga", it replaces "har" by "harg", and counts on finding
 *    there what it left. So nothing else is written into the field until it lets go of the word. The editor shows each
 *    letter, but is told of the word once, as one change: one undo takes it back.
 * 3. A keyboard has the last word on the caret. He types "(", the editor makes "()" of it and goes between them, and then
 *    the keyboard sets the caret to where it expects it. So the editor's place is set once more when the event is over,
 *    and only then may a field get other lines.
 *
 * The way of a key: what was typed here goes through `typing.ts`, which brings brackets, indentation and the
 * linked places of a snippet along, to `editor-core.ts`, the one owner of the open file's text, caret and
 * selection. Text layer and keys draw from its state in the same frame; a moment later the workspace gets the text.
 */
import { type CaretRecord, cursorForOffset } from "../text/caret.ts";
import type { TextSelection } from "../text/text-selection.ts";
import { type HistoryStep, isCommand, pageOfKey, stepOfKey, turnPage } from "./field-keys.ts";
import { LineField } from "./line-field.ts";
import { grown, holds, type LineRange, union, windowOfLines } from "./text-window.ts";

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

/** Lines held beyond those that are needed, in both directions. */
const ROOM = 20;
/** With fewer left in one direction a field gets other lines. */
const LEAST_ROOM = 8;
/** With so many more than it needs it gets others, too: every key would wait for them. */
const MOST_ROOM = 200;
/** A caret so near to the lines in view is in one field with them. */
const NEAR = 60;

/**
 * What every key brings. They are caught before anybody else hears of them: React would look for
 * listeners all the way up, each time, and there are none.
 */
const TYPING_EVENTS = ["keydown", "keypress", "beforeinput", "textInput", "input", "keyup"];

export class InputFields {
  readonly #place: HTMLElement;
  readonly #view: InputView;
  #owner: InputOwner;
  #text = "";
  /** Has the caret, also while it is scrolled away. */
  #caretField: LineField;
  /** Has the lines in view when the other one hasn't. */
  #otherField: LineField;

  /** The text and what was selected before the word that is being written, until the editor has been told of it. */
  #word: { readonly before: string; readonly replaced: TextSelection } | null = null;
  /** The keyboard may still rewrite that word. */
  #isWordOpen = false;

  /** What the editor has selected, while the keyboard may still set the caret elsewhere. */
  #selected: TextSelection | null = null;
  /** Runs when the event is over, and does what had to wait for the keyboard. */
  #afterEvent: ReturnType<typeof setTimeout> | undefined;

  /** The field is left and entered again at once, which means nothing to the editor. */
  #isRefocusing = false;
  /** The Shift key is down: the next click may select from the caret to wherever the user has scrolled. */
  #isExtending = false;
  /** The mouse button is down, and may select beyond the lines in view. */
  #isDragging = false;

  /** `place` holds two text areas. */
  constructor(place: HTMLElement, owner: InputOwner, view: InputView) {
    const [caretField, otherField] = [...place.querySelectorAll("textarea")].map(
      (element) => new LineField(element),
    );
    this.#place = place;
    this.#owner = owner;
    this.#view = view;
    this.#caretField = caretField;
    this.#otherField = otherField;
    otherField.layer = 1;
  }

  /**
   * Another file's text takes the fields. The keyboard stays as it is: for the phone this is the field
   * that it was typing into. Whoever had them has finished its word.
   */
  open(owner: InputOwner, text: string): void {
    this.#owner = owner;
    this.#text = text;
    this.#word = null;
    this.#isWordOpen = false;
    this.#otherField.hide();
    this.#holdCaret();
    if (this.#caretField.hasFocus) owner.onFocus();
    this.#settleLater();
  }

  /** Returns the function that ends it. */
  listen(): () => void {
    const ended = new AbortController();
    const { signal } = ended;
    const place = this.#place;
    for (const name of TYPING_EVENTS) {
      window.addEventListener(name, (event) => this.#onTyping(event), { signal, capture: true });
    }
    const onSelectionChange = (event: Event) => this.#onSelectionChange(event);
    window.addEventListener("selectionchange", onSelectionChange, { signal, capture: true });
    place.addEventListener("compositionstart", () => this.#onWordStart(), { signal });
    place.addEventListener("compositionend", () => this.#onWordEnd(), { signal });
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
      clearTimeout(this.#afterEvent);
      this.#afterEvent = undefined;
    };
  }

  // What the editor asks for.

  /** A word is being written. Meanwhile only what the user himself asks for may be shown. */
  get isComposing(): boolean {
    return this.#word !== null;
  }

  /** Whoever changes text or selection for the user calls this first, before reading them. */
  finishComposition(): void {
    if (this.#isWordOpen) {
      // Nothing else makes both the browser and the keyboard let go of the word.
      this.#isRefocusing = true;
      this.#caretField.element.blur();
      this.focus();
      this.#isRefocusing = false;
    }
    this.#settle();
    this.#tellSelection();
  }

  focus(): void {
    this.#caretField.element.focus({ preventScroll: true });
  }

  /** Without a selection the field's own one stands. */
  show(text: string, selection: TextSelection | null): void {
    if (text === this.#text && !selection) return;
    if (text !== this.#text) this.#take(text);
    if (selection && this.#caretField.holds(selection)) this.#select(selection);
    else if (selection) this.#holdCaret();
    this.#settleLater();
  }

  /** Gives the fields the lines around the caret and those in view. */
  arrange(): void {
    const inView = this.#view.linesInView();
    // A field in which a word is being written keeps its lines.
    if (!this.isComposing) {
      if (!this.#isFit(this.#caretField, this.#linesOfCaret())) this.#holdCaret();
      this.#selected = null;
    }
    const { lines } = this.#caretField;
    if (lines && holds(this.#text, lines, inView, LEAST_ROOM)) this.#otherField.hide();
    else if (!this.#isFit(this.#otherField, inView)) this.#hold(this.#otherField, inView);
  }

  // A key, from the keyboard of a phone or of a computer.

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

  #onKeyDown(event: KeyboardEvent): void {
    this.#settle();
    // A key that is held may move the caret faster than the browser tells of it.
    const isMoved = !this.isComposing && this.#tellSelection();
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

  #turnPage(direction: number, isSelecting: boolean): void {
    const { element } = this.#caretField;
    const { lines, selection, isBackward } = turnPage(this.#text, this.#owner, {
      direction,
      isSelecting,
      wasBackward: element.selectionDirection === "backward",
      inView: this.#view.linesInView(),
    });
    this.#view.scrollLines(lines);
    this.#owner.onSelect(selection);
    this.#holdCaret();
    const { selectionStart, selectionEnd } = element;
    element.setSelectionRange(selectionStart, selectionEnd, isBackward ? "backward" : "forward");
    this.#settleLater();
  }

  #onBeforeInput(event: InputEvent): void {
    if (event.inputType === "historyUndo" || event.inputType === "historyRedo") {
      // The field's own history knows nothing of what was written into it.
      event.preventDefault();
      this.#owner.onStep(event.inputType === "historyUndo" ? "undo" : "redo");
      return;
    }
    // Not every keyboard ends its word before a line break, which must find it told: it is indented.
    if (event.inputType === "insertLineBreak") this.#isWordOpen = false;
    if (this.#isWordOpen) return;
    this.#catchUp();
    this.#tellSelection();
  }

  #onInput(): void {
    const lastLine = this.#caretField.lines?.last;
    const before = this.#text;
    const after = this.#caretField.takeTyped(before);
    if (after === null) return;
    this.#text = after;
    // What the other one holds may have moved.
    this.#otherField.hide();
    if (this.isComposing) this.#owner.onCompose(after, this.#selectionInField());
    else this.#tellEdit(before, this.#owner.selection);
    // Where the editor has put the caret itself, as between "()", it stays. Else it is where the user has typed.
    if (this.#selected) this.#selected = this.#owner.selection;
    else this.#tellSelection();
    // A letter more or less leaves the field with its lines.
    if (this.#caretField.lines?.last !== lastLine) this.#settleLater();
  }

  // A word, from its first letter until the editor has been told of it.

  #onWordStart(): void {
    if (!this.isComposing) this.#tellSelection();
    this.#selected = null;
    this.#isWordOpen = true;
    this.#word ??= { before: this.#text, replaced: this.#owner.selection };
  }

  #onWordEnd(): void {
    this.#isWordOpen = false;
    this.#settleLater();
  }

  #settleLater(): void {
    this.#afterEvent ??= setTimeout(() => this.#settle());
  }

  /** Does what had to wait for the keyboard, if anything has. */
  #settle(): void {
    if (this.#afterEvent === undefined) return;
    clearTimeout(this.#afterEvent);
    this.#afterEvent = undefined;
    // The end of the word settles the rest.
    if (this.#isWordOpen) return;
    this.#catchUp();
    this.#selected = null;
    this.#tellSelection();
    this.#owner.onSettled();
    this.arrange();
  }

  /** Before the next change the editor is told of the last word, and has its selection back. */
  #catchUp(): void {
    if (this.#word) {
      const { before, replaced } = this.#word;
      this.#word = null;
      if (before !== this.#text) this.#tellEdit(before, replaced);
    }
    if (this.#selected) this.#select(this.#selected);
  }

  #tellEdit(before: string, replaced: TextSelection): void {
    this.#owner.onEdit(before, this.#text, replaced, this.#selectionInField().start);
  }

  // The caret: where a finger, a key or the editor puts it.

  #onFocusIn({ target }: FocusEvent): void {
    if (target === this.#otherField.element) {
      // A tap far from the caret: from now on it is here.
      [this.#caretField, this.#otherField] = [this.#otherField, this.#caretField];
      this.#caretField.layer = 0;
      this.#otherField.layer = 1;
      this.#otherField.hide();
      // The same lines, in the other layer.
      if (this.#caretField.lines) this.#caretField.hold(this.#text, this.#caretField.lines);
    }
    if (this.#isRefocusing) return;
    this.#owner.onFocus();
    this.#settleLater();
  }

  #onFocusOut({ relatedTarget }: FocusEvent): void {
    if (this.#isRefocusing || relatedTarget === this.#otherField.element) return;
    this.#isWordOpen = false;
    this.#settle();
    this.#owner.onBlur();
  }

  /** Some browsers tell it of the document, not of the field. */
  #onSelectionChange(event: Event): void {
    if (!this.#place.contains(document.activeElement)) return;
    event.stopPropagation();
    if (!this.#selected && this.#tellSelection() && !this.isComposing) this.#settleLater();
  }

  /** Tells the editor what the user has selected. True when it is something new. */
  #tellSelection(): boolean {
    if (!this.#caretField.hasFocus) return false;
    const selection = this.#selectionInField();
    const { start, end } = this.#owner.selection;
    if (selection.start === start && selection.end === end) return false;
    this.#owner.onSelect(selection);
    return true;
  }

  /**
   * The edge of a field is never in view unless it is the text's. A selection that reaches it was made
   * by "select all" or by a key that goes to the start or end, and means the text.
   */
  #selectionInField(): TextSelection {
    const { element, lines } = this.#caretField;
    if (!lines) return this.#owner.selection;
    const inText = (offset: number) => {
      const place = lines.start + offset;
      if (this.isComposing || this.#isDragging) return place;
      if (offset === 0) return 0;
      return place === lines.end ? this.#text.length : place;
    };
    return { start: inText(element.selectionStart), end: inText(element.selectionEnd) };
  }

  /** `direction` is the end that the user moves: a field forgets it when it gets another value. */
  #select(selection: TextSelection, direction?: HTMLTextAreaElement["selectionDirection"]): void {
    if (!this.#caretField.lines) return;
    this.#selected = selection;
    this.#caretField.select(selection, direction);
  }

  // With a mouse.

  #onPointerDown({ pointerType, button, shiftKey }: PointerEvent): void {
    this.#isExtending = shiftKey;
    this.#isDragging = pointerType === "mouse" && button === 0;
  }

  /** While the mouse selects, the field grows with what scrolls into view. */
  followScroll(): void {
    if (!this.#isDragging) return;
    this.#tellSelection();
    this.arrange();
  }

  #endDrag(): void {
    if (!this.#isDragging) return;
    this.#tellSelection();
    this.#isDragging = false;
    this.#settleLater();
  }

  // Which lines the fields hold.

  /** Follows a text that was not made in the field. */
  #take(text: string): void {
    const before = this.#text;
    const { selectionDirection } = this.#caretField.element;
    this.#text = text;
    this.#otherField.hide();
    if (!this.#caretField.follow(before, text)) this.#holdCaret();
    else this.#select(this.#owner.selection, selectionDirection);
  }

  #holdCaret(): void {
    this.#hold(this.#caretField, this.#linesOfCaret());
  }

  #hold(field: LineField, lines: LineRange): void {
    const { selectionDirection } = field.element;
    field.hold(this.#text, windowOfLines(this.#text, grown(lines, ROOM)));
    if (field === this.#caretField) this.#select(this.#owner.selection, selectionDirection);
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

  #isFit({ lines }: LineField, needed: LineRange): boolean {
    if (!lines || !holds(this.#text, lines, needed, LEAST_ROOM)) return false;
    return lines.last - lines.first <= needed.last - needed.first + MOST_ROOM;
  }
}

/** The coloured text can't follow a field that scrolls by itself. */
function scrollBack({ target }: Event): void {
  if (target instanceof Element) target.scrollTo(0, 0);
}
