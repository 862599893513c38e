import { AWAL_TEKS, NILAI } from "../../engine/inti/garis-miring.ts";
import { jejakRegexBaru } from "../../engine/inti/regex.ts";

/** The kinds of text that the editor colours apart; each theme has a colour for every one. */
export type TokenKind =
  "plain" | "comment" | "string" | "keyword" | "number" | "tag" | "heading" | "key" | "variable";

/** The texts of a line's tokens, joined, are the line; neighbours differ in kind. */
export type HighlightToken = { readonly text: string; readonly type: TokenKind };

const BACKSLASH = 0x5c;

/** What is still open at the start of a line. */
export type LineState =
  "code" | "blockComment" | "htmlComment" | "template" | "tag" | "markdownFence";

/**
 * One pass over one line. Every scan takes the text from the current position on, so nothing is
 * left out or taken twice. Texts of one kind grow into one token.
 */
export class LineScanner {
  readonly line: string;
  readonly tokens: HighlightToken[] = [];
  /** Everything before it is taken. */
  at = 0;
  /** State at the end of the line. */
  state: LineState = "code";
  /** The last name or sign of the line and the one before it, as they count for a slash. */
  last = AWAL_TEKS;
  beforeLast = AWAL_TEKS;
  /** Tables for the whole line, made when the first construct asks for them. */
  expressionEnds: Int32Array | null = null;
  regexEnds: Int32Array | null = null;
  readonly regexTrace = jejakRegexBaru();

  #kind: TokenKind = "plain";
  #tokenStart = 0;
  /** The last answer for each pattern, -1 for none. */
  readonly #found = new Map<RegExp, number>();

  constructor(line: string) {
    this.line = line;
  }

  /** Takes the text up to `end`. */
  take(end: number, kind: TokenKind): void {
    if (end === this.at) return;
    if (kind !== this.#kind) {
      this.#endToken();
      this.#kind = kind;
    }
    this.at = end;
  }

  takeRest(kind: TokenKind): void {
    this.take(this.line.length, kind);
  }

  takeOperand(end: number, kind: TokenKind, text = NILAI): void {
    this.take(end, kind);
    this.mark(text);
  }

  mark(text: string): void {
    this.beforeLast = this.last;
    this.last = text;
  }

  /**
   * Says that a construct stays open at the end of the line. It is said when the construct is met,
   * so the outermost one comes first, and it is the one that the next line goes on with.
   */
  leaveOpen(state: LineState): void {
    if (this.state === "code") this.state = state;
  }

  /**
   * Finds a pattern with the flag "g" at or after an offset. The offsets of one pattern never go
   * down, so all its searches together read the line once.
   */
  find(pattern: RegExp, from: number): number {
    const last = this.#found.get(pattern);
    if (last !== undefined && (last < 0 || last >= from)) return last;
    pattern.lastIndex = from;
    const found = pattern.exec(this.line)?.index ?? -1;
    this.#found.set(pattern, found);
    return found;
  }

  finish(): HighlightToken[] {
    this.#endToken();
    return this.tokens;
  }

  #endToken(): void {
    if (this.at > this.#tokenStart) {
      this.tokens.push({ text: this.line.slice(this.#tokenStart, this.at), type: this.#kind });
    }
    this.#tokenStart = this.at;
  }
}

/** Where the quoted string that starts at `at` ends, `bound` at the latest. A backslash escapes. */
export function quotedEnd(line: string, at: number, bound: number): number {
  const quote = line.charCodeAt(at);
  for (let end = at + 1; end < bound; end++) {
    const code = line.charCodeAt(end);
    if (code === quote) return end + 1;
    if (code === BACKSLASH) end++;
  }
  return bound;
}

/** The end of what a pattern with the flag "y" matches at an offset; 0 when it does not. */
export function matchEnd(pattern: RegExp, line: string, at: number): number {
  pattern.lastIndex = at;
  return pattern.test(line) ? pattern.lastIndex : 0;
}
