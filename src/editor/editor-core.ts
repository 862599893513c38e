/**
 * One open file in the editor: its text, caret and selection. The text is the editor's own until it is
 * handed to the workspace, a moment after the last change or when somebody asks for it.
 */
import { formatCount } from "../platform/numbers.ts";
import { createStore } from "../platform/store.ts";
import { noticeAppDialog } from "../ui/dialog/queue.ts";
import {
  bringsTooLongLine,
  LARGE_FILE_CHARS,
  LARGE_FILE_LINES,
  MAX_LINE_CHARS,
} from "../workspace/model/large-file.ts";
import { offsetForLineColumn } from "../workspace/model/text-position.ts";
import {
  currentEditorEpoch,
  cursorFor,
  getState,
  noteUnsaved,
  registerEditorFlusher,
  rememberCursor,
  seenTexts,
  tellOfEditorEdit,
} from "../workspace/store.ts";
import type { CompletionItem } from "./completion/completion.ts";
import type { SnippetSession } from "./completion/snippet-session.ts";
import type { RevealTarget } from "./reveal-target.ts";
import { type Caret, type CaretRecord, cursorForOffset } from "./text/caret.ts";
import { LeftTexts } from "./text/left-texts.ts";
import { editorText, storedText } from "./text/line-ends.ts";
import { selectionAfterChange } from "./text/selection-after-change.ts";
import { extentAfterEdit, type TextExtent, textExtent } from "./text/text-extent.ts";
import { clampOffset, type EditResult, type TextSelection } from "./text/text-selection.ts";

export interface EditorState {
  readonly text: string;
  readonly extent: TextExtent;
  /** Such a text is drawn in one colour, and the language server doesn't know it. */
  readonly isLarge: boolean;
  readonly caret: CaretRecord;
  readonly selection: TextSelection;
  /** The text field shows the selection itself. */
  readonly focused: boolean;
  readonly snippet: SnippetSession | null;
  readonly completions: CompletionList | null;
  readonly find: FindState;
}

/** What the language server offered for one text and caret. */
export interface CompletionList {
  readonly text: string;
  readonly offset: number;
  readonly items: readonly CompletionItem[];
  /** Also those that are not among the items. */
  readonly total: number;
}

export interface FindState {
  readonly open: boolean;
  readonly query: string;
  readonly caseSensitive: boolean;
  /** How often the user has asked for it. */
  readonly asked: number;
}

/** The file that an editor is made for, and its way to the workspace. */
export interface EditorFile {
  readonly path: string;
  /** Display name of the language. */
  readonly language: string;
  readonly readOnly: boolean;
  /** The text as the workspace has it now, with its own line ends and byte-order mark. */
  readonly readText: () => string;
  /**
   * Hands the workspace a text. `isOngoing`: one undo takes it back together with the last one. `seen` tells from
   * which text the user has typed on, see `seenTexts`.
   */
  readonly onChange: (text: string, isOngoing: boolean, seen: number) => void;
  readonly onNavigate?: OnNavigate;
}

/** What a completion has selected in which text, and where it stands there itself. */
interface AcceptedCompletion extends TextSelection {
  readonly text: string;
  readonly from: number;
  readonly to: number;
  /** A blank was typed behind it. */
  readonly isSpaced?: boolean;
}

interface EndedLine {
  /** What was there before it. */
  readonly text: string;
  readonly offset: number;
  readonly snippet: SnippetSession | null;
  /** What is there since, and what Backspace makes of it. */
  readonly ended: string;
  readonly deleted: string;
}

export type OnNavigate = (
  path: string,
  line: number,
  column: number,
  endColumn: number | null,
) => void;

/** The text field; nothing is shown before there is one. */
export interface EditorInput {
  readonly isComposing: boolean;
  finishComposition(): void;
  show(text: string, selection: TextSelection | null): void;
  focus(): void;
}

/** Brings a caret into view that is not, and `columns` behind it. */
export type ShowCaret = (caret: Caret, isJump: boolean, columns?: number) => void;

export const COMMIT_DEBOUNCE_MS = 400;
/** Whoever types without a pause has his text saved so long after the first key that is not. */
const MAX_PENDING_MS = 1000;

export class EditorCore {
  readonly state;
  file: EditorFile;
  input: EditorInput | null = null;
  showCaret: ShowCaret | null = null;
  /** The last text that completions were thought of for, or that shall have none. */
  seenText: string;
  /** The last completion that was taken. */
  accepted: AcceptedCompletion | null = null;
  /** The Enter that has just led past signs that waited there. */
  endedLine: EndedLine | null = null;
  /**
   * Not yet handed to the workspace; an empty text is one too. Without it the text is the workspace's, who
   * is asked anew each time: an answer from before the last key would take the key back.
   */
  #pending: string | null = null;
  readonly #leftTexts = new LeftTexts();
  #pause: ReturnType<typeof setTimeout> | undefined;
  #limit: ReturnType<typeof setTimeout> | undefined;
  #isOngoing = false;
  /** The last wish that was carried out: the screen tells of it again whenever it comes back to the front. */
  #revealed = 0;
  #epoch = currentEditorEpoch();
  #workspace = getState().workspaceName;
  #seen = seenTexts();
  #unregister: (() => void) | null = null;

  constructor(file: EditorFile) {
    const text = editorText(file.readText());
    const offset = clampOffset(text, cursorFor(this.#workspace, file.path) ?? 0);
    this.file = file;
    this.seenText = text;
    this.state = createStore<EditorState>({
      ...textFields(text),
      caret: { ...cursorForOffset(text, offset), text },
      selection: { start: offset, end: offset },
      focused: false,
      snippet: null,
      completions: null,
      find: { open: false, query: "", caseSensitive: false, asked: 0 },
    });
  }

  get text(): string {
    return this.state.get().text;
  }

  get selection(): TextSelection {
    return this.state.get().selection;
  }

  get caret(): CaretRecord {
    return this.state.get().caret;
  }

  /** From now on the workspace can ask for the text. Returns the function that ends it and hands the text over. */
  open(): () => void {
    this.#register();
    return () => {
      this.flushCommit();
      clearTimeout(this.#pause);
      this.#remember();
      this.#unregister?.();
    };
  }

  publish(fields: Partial<EditorState>): void {
    this.state.set({ ...this.state.get(), ...fields });
  }

  /** Whoever changes text or selection for the user calls this first, before reading them. */
  finishTyping(): void {
    this.input?.finishComposition();
  }

  /** The only way in which the editor changes its text. It keeps the one that it has when a line would be too long. */
  applyLocalText(text: string, fields: Partial<EditorState> = {}): void {
    const { text: before, extent } = this.state.get();
    if (bringsTooLongLine(before, text)) {
      this.showSelection(this.selection);
      noticeAppDialog(
        "Baris terlalu panjang",
        `Satu baris paling panjang ${formatCount(MAX_LINE_CHARS)} karakter. Teks tetap seperti sebelumnya.`,
      );
      return;
    }
    const next = text === before ? extent : extentAfterEdit(extent, before, text);
    if (next.lineCount > extent.lineCount) this.#endStep();
    if (this.#pending === null) this.#leaveText();
    this.#pending = text;
    noteUnsaved(this, true);
    if (text !== before) {
      this.publish({ ...textFields(text, next), ...fields });
      tellOfEditorEdit();
    } else this.publish(fields);
    clearTimeout(this.#pause);
    this.#pause = setTimeout(() => this.#endStep(), COMMIT_DEBOUNCE_MS);
    this.#limit ??= setTimeout(() => this.flushCommit(), MAX_PENDING_MS);
  }

  /** Takes what the text field has already. All of it changes at once: this runs with every key. */
  followField(text: string, selection: TextSelection): void {
    const caret = { ...cursorForOffset(text, selection.start, this.caret), text };
    this.applyLocalText(text, { selection, caret });
    this.scrollCaretIntoView();
  }

  /**
   * From here on the text is the workspace's to keep, also when its file cannot take it: offered once
   * more it could replace the version of the file that the user has chosen instead.
   */
  flushCommit(): void {
    const text = this.#pending;
    this.#forgetPending();
    // The workspace that the text was typed for may be gone.
    if (text !== null && currentEditorEpoch() === this.#epoch) {
      this.file.onChange(storedText(text, this.file.readText()), this.#isOngoing, this.#seen);
      this.#seen = seenTexts();
      this.#isOngoing = true;
      this.#remember();
    }
    noteUnsaved(this, false);
  }

  /** Takes the text that the workspace has, unless there is one for it. */
  adopt(): void {
    // A word that is being composed is in the field; the text can wait for its end.
    if (this.input?.isComposing) return;
    const text = editorText(this.file.readText());
    const isReplaced = currentEditorEpoch() !== this.#epoch;
    if (isReplaced) {
      this.#epoch = currentEditorEpoch();
      this.#workspace = getState().workspaceName;
      this.#register();
    }
    if (isReplaced || this.#pending === text) {
      this.#forgetPending();
      noteUnsaved(this, false);
    }
    if (this.#pending === null) this.#seen = seenTexts();
    if (isReplaced && text !== this.text) this.#show(text, { start: 0, end: 0 });
    else if (this.#pending === null && text !== this.text) {
      const known = this.#leftTexts.selectionIn(text);
      this.#leaveText();
      this.#show(text, known ?? selectionAfterChange(this.text, text, this.selection));
      this.#remember();
    }
  }

  setCaretAt(offset: number): void {
    const { text } = this;
    this.publish({ caret: { ...cursorForOffset(text, offset, this.caret), text } });
  }

  /** Without a selection the text field's own one stands. */
  showSelection(wanted: TextSelection | null): void {
    const { text } = this;
    const selection = wanted && {
      start: clampOffset(text, wanted.start),
      end: clampOffset(text, wanted.end),
    };
    if (selection) this.publish({ selection });
    this.input?.show(text, selection);
  }

  scrollCaretIntoView(caret: Caret = this.caret): void {
    this.showCaret?.(caret, false);
  }

  focus(): void {
    this.input?.focus();
  }

  /** The result of a command: its text and selection, the caret at the selection's end. */
  applyEdit({ text, selection }: EditResult): void {
    const { text: before, selection: selected } = this;
    this.publish({ snippet: null, completions: null });
    this.applyLocalText(text);
    // Whoever takes the command back may want another one for the same lines.
    this.#leftTexts.leave(before, selected);
    this.select(selection);
  }

  /** Selects for the user, who goes on in the text. */
  select(selection: TextSelection): void {
    this.setCaretAt(selection.end);
    this.showSelection(selection);
    this.scrollCaretIntoView(cursorForOffset(this.text, selection.start, this.caret));
    this.focus();
  }

  /** The user has selected in the text field. */
  follow(selection: TextSelection): void {
    // He has gone elsewhere.
    this.endedLine = null;
    const { start, end } = this.selection;
    this.publish({ selection });
    this.setCaretAt(selection.start);
    this.#remember();
    // All is selected to be copied or replaced, and what was in view stays there.
    if (selection.start === 0 && selection.end === this.text.length) return;
    // Whoever pulls the end of a selection beyond the screen wants to see that end.
    const isEndMoved = selection.start === start && selection.end !== end;
    const seen = isEndMoved ? selection.end : selection.start;
    this.scrollCaretIntoView(cursorForOffset(this.text, seen, this.caret));
  }

  reveal({ path, line, column, endColumn, nonce, focus }: RevealTarget): void {
    if (path !== this.file.path || nonce === this.#revealed) return;
    this.#revealed = nonce;
    if (line !== null) {
      this.finishTyping();
      this.publish({ snippet: null, completions: null });
      if (focus || this.state.get().focused) this.goToStart(line, column, endColumn);
      else this.goToRange(line, column, endColumn);
    }
    if (focus) this.focus();
  }

  /** For a user who goes on in the text: all of the range is in view, but the next key takes none of it away. */
  goToStart(line: number, column: number | null, endColumn: number | null): void {
    this.goToRange(line, column, endColumn);
    const { offset } = this.caret;
    this.showSelection({ start: offset, end: offset });
  }

  /** Lines and columns count from 1; what the text doesn't have becomes the nearest place. */
  goToRange(line: number, column: number | null, endColumn: number | null): void {
    const place = offsetForLineColumn(this.text, line, column);
    const hasEnd = endColumn !== null && endColumn > place.column;
    const end = hasEnd
      ? offsetForLineColumn(this.text, place.line, endColumn).offset
      : place.offset;
    this.goTo({ start: place.offset, end }, true);
  }

  /** To something that was looked for on one line: all of it comes into view. */
  goTo({ start, end }: TextSelection, isJump = false): void {
    this.endedLine = null;
    this.setCaretAt(start);
    this.showSelection({ start, end });
    this.showCaret?.(this.caret, isJump, end - start);
  }

  /** One undo takes back what is typed from here on: after a pause, and with a new line. */
  #endStep(): void {
    this.flushCommit();
    this.#isOngoing = false;
  }

  /** What was selected and then typed over is not selected again: the next key would take it away once more. */
  #leaveText(): void {
    const { end } = this.selection;
    this.#leftTexts.leave(this.text, { start: end, end });
  }

  #show(text: string, selection: TextSelection): void {
    this.seenText = text;
    this.publish({ ...textFields(text), snippet: null, completions: null });
    this.setCaretAt(selection.start);
    this.showSelection(selection);
    this.scrollCaretIntoView();
  }

  #forgetPending(): void {
    clearTimeout(this.#limit);
    this.#limit = undefined;
    this.#pending = null;
  }

  #register(): void {
    this.#unregister?.();
    this.#unregister = registerEditorFlusher(this.file.path, ({ endsWord }) => {
      if (endsWord) this.finishTyping();
      this.flushCommit();
      if (endsWord) this.adopt();
    });
  }

  #remember(): void {
    rememberCursor(this.#workspace, this.file.path, this.caret.offset);
  }
}

function textFields(
  text: string,
  extent = textExtent(text),
): Pick<EditorState, "text" | "extent" | "isLarge"> {
  const isLarge = text.length > LARGE_FILE_CHARS || extent.lineCount > LARGE_FILE_LINES;
  return { text, extent, isLarge };
}
