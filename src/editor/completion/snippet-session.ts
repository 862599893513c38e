import { type ChangedRange, diffRange } from "../../workspace/model/changed-range.ts";
import { endsValue, isQuote, lacksCloser } from "../text/pairing.ts";
import { lineStartAt } from "../text/text-selection.ts";
import type { SnippetExpansion, StopRange } from "./snippet-expansion.ts";

/** The tab stops of an inserted snippet while the user fills them in. Offsets into the editor's text. */
export type SnippetSession = {
  /** By number; never empty. */
  readonly stops: readonly StopRange[];
  readonly mirrors: readonly StopRange[];
  /** Place of the active stop in `stops`; -1 when it was removed and none before it is left. */
  readonly index: number;
  readonly finalStop: number | null;
  /** The lines of the snippet as it was inserted, without its mirrors: they change with their stops. */
  readonly lines: readonly string[];
};

/** What the editor shows after a change. `cursor` is `null` when the caret stays where it is. */
export type SnippetEdit = {
  readonly text: string;
  readonly session: SnippetSession | null;
  readonly cursor: number | null;
};

/** A session of `null` has ended. */
export type SnippetMove = {
  readonly session: SnippetSession | null;
  readonly selectStart: number;
  readonly selectEnd: number;
};

export type SnippetProgress = {
  readonly current: number;
  readonly next: number;
  readonly total: number;
  readonly isLast: boolean;
};

const MAX_SESSION_STOPS = 100;
const MAX_SESSION_MIRRORS = 500;
/** Longest content that is still repeated into the mirrors. */
const MAX_MIRROR_TEXT = 256;

/** The session of a snippet that was inserted at `offset`, when it has stops and not too many. */
export function snippetSessionAt(
  { text, stops, mirrors, finalStop }: SnippetExpansion,
  offset: number,
): SnippetSession | null {
  if (stops.length === 0 || stops.length > MAX_SESSION_STOPS) return null;
  if (mirrors.length > MAX_SESSION_MIRRORS) return null;
  return {
    stops: stops.map((stop) => moved(stop, offset)),
    mirrors: mirrors.map((mirror) => moved(mirror, offset)),
    index: 0,
    finalStop: finalStop === null ? null : finalStop + offset,
    lines: withoutMirrors(text, mirrors).split("\n"),
  };
}

/**
 * Follows a change of the text, and repeats a change of the active stop in its mirrors. `caret` is where the
 * user is in `after`: perhaps elsewhere by now, and else behind the change. The texts alone don't tell that
 * "kopi" has taken the place of all of "kondisi".
 */
export function applySnippetEdit(
  session: SnippetSession,
  before: string,
  after: string,
  caret?: number,
  change = diffRange(before, after),
): SnippetEdit {
  if (before === after) return { text: after, session, cursor: null };
  const active = session.stops[session.index];
  const isMirrored = active && session.mirrors.some(({ n }) => n === active.n);
  if (!isMirrored) return { text: after, session: follow(session, change), cursor: null };
  const edit = mirroredEdit(session, active, before, after, change, caret);
  if (edit !== null) return edit;
  const followed = follow(session, change);
  const { a, b } = change;
  const isWithin = a >= active.start && b <= active.end;
  const overlaps = a < active.end && b > active.start;
  if (followed === null || !(isWithin || overlaps)) {
    return { text: after, session: followed, cursor: null };
  }
  // The copies no longer hold the same text, so they stop following the stop.
  const mirrors = followed.mirrors.filter(({ n }) => n !== active.n);
  return { text: after, session: { ...followed, mirrors }, cursor: null };
}

/** Moves the session along a change without repeating it; `null` when no stop is left. */
export function adjustSnippetSession(
  session: SnippetSession,
  before: string,
  after: string,
): SnippetSession | null {
  return before === after ? session : follow(session, diffRange(before, after));
}

/** To the next stop, and after the last one to the end of the session. */
export function advanceSnippetSession(session: SnippetSession): SnippetMove {
  const next = moveTo(session, session.index + 1);
  if (next !== null) return next;
  const end = session.finalStop ?? session.stops[session.stops.length - 1].end;
  return { session: null, selectStart: end, selectEnd: end };
}

export function retreatSnippetSession(session: SnippetSession): SnippetMove | null {
  return moveTo(session, session.index - 1);
}

/**
 * Whoever has filled in a place may go on to write what the snippet has written behind it, such as the ") {" of a
 * condition: then his caret goes through it, to the next place in the end. Null when he writes anything else.
 */
export function writeThroughSnippet(
  session: SnippetSession,
  text: string,
  caret: number,
  typed: string,
): SnippetMove | null {
  const { stops, mirrors, index, finalStop, lines } = session;
  const next = stops[index + 1]?.start ?? finalStop ?? 0;
  const head = text.slice(lineStartAt(text, caret), caret);
  const [rest] = text.slice(caret).split("\n", 1);
  const written = withoutMirrors(text, mirrors, caret, caret + rest.length);
  if (typed === "\n") {
    const isBeforeNext = next > caret && text.slice(caret, next).trim() === "";
    if (isBeforeNext) return advanceSnippetSession(session);
    // Whoever ends the line of a condition or a `kasus` goes on below it, and does not tear the ") {" off. Behind a "dan"
    // or before what he has written himself he means to break it.
    const signs = written.replace(/^["'`)\]}]+(?=\))/, "");
    const isHeadDone = /[(:]$/.test(head) || endsValue(head);
    const isWaiting = /[{:]$/.test(rest) && lines.some((line) => line.endsWith(signs));
    return isHeadDone && isWaiting ? moveBelow(session, text, caret, caret + rest.length) : null;
  }
  // Not everybody puts a space before a brace, or writes the bracket that waits there behind his condition.
  const skipped = /(?:[\p{L}\p{N}_\]]|[^\s(]["'`]) $|\) ?$/u.test(head) ? /^\)? (?={)/ : /^ (?={)/;
  const at = typed === "{" ? (skipped.exec(rest)?.[0].length ?? 0) : 0;
  // The ")" of a function that was offered is none of the snippet's, but waits for him as well.
  const isWaiting = ")]}".includes(typed) || lines.some((line) => line.endsWith(written));
  if (!rest.startsWith(typed, at) || !isWaiting) return null;
  // The ")" of `ada(kopi)` in a condition is his own.
  if (lacksCloser(head + rest, rest[0])) return null;
  // Between two quotes he writes the first of them.
  const isOpening = isQuote(typed) && head.endsWith(typed);
  const end = isOpening ? caret : caret + at + typed.length;
  return end === next
    ? advanceSnippetSession(session)
    : { session, selectStart: end, selectEnd: end };
}

/**
 * To a place behind the caret in its line that holds its example, such as `daftar`, or else to one on the next line, if
 * nobody has written there.
 */
function moveBelow(
  session: SnippetSession,
  text: string,
  caret: number,
  lineEnd: number,
): SnippetMove | null {
  const move = advanceSnippetSession(session);
  const { selectStart: start, selectEnd: end } = move;
  if (start > lineEnd) {
    const [line] = text.slice(lineEnd + 1).split("\n", 1);
    const isNext = start - lineEnd - 1 <= line.length;
    return isNext && session.lines.includes(line) ? move : null;
  }
  if (caret < start && start < end) return move;
  return move.session && moveBelow(move.session, text, caret, lineEnd);
}

export function snippetProgress(index: number, total: number): SnippetProgress {
  const last = Math.max(1, total);
  return {
    current: Math.min(Math.max(index + 1, 1), last),
    next: Math.min(index + 2, last),
    total,
    isLast: index >= 0 && index + 1 >= total,
  };
}

function withoutMirrors(
  text: string,
  mirrors: readonly StopRange[],
  from = 0,
  to = text.length,
): string {
  let result = "";
  let at = from;
  for (const { start, end } of mirrors) {
    if (end <= at || start >= to) continue;
    result += text.slice(at, Math.max(at, start));
    at = end;
  }
  return result + text.slice(at, to);
}

function moved({ n, start, end }: StopRange, by: number): StopRange {
  return { n, start: start + by, end: end + by };
}

function moveTo(session: SnippetSession, index: number): SnippetMove | null {
  const stop = session.stops[index];
  if (stop === undefined) return null;
  return { session: { ...session, index }, selectStart: stop.start, selectEnd: stop.end };
}

function follow(session: SnippetSession, change: ChangedRange): SnippetSession | null {
  const { a, b, ins } = change;
  const growth = ins - (b - a);
  const stops: StopRange[] = [];
  let index = session.index;
  for (const [i, stop] of session.stops.entries()) {
    const outside = movedPast(stop, change);
    if (outside !== null) stops.push(outside);
    else if (a <= stop.start && b >= stop.end) stops.push({ n: stop.n, start: a, end: a + ins });
    else if (i <= session.index) index--;
  }
  if (stops.length === 0) return null;
  const mirrors = session.mirrors.flatMap((mirror) => movedPast(mirror, change) ?? []);
  let { finalStop } = session;
  if (finalStop !== null && b <= finalStop) finalStop += growth;
  else if (finalStop !== null && a <= finalStop) finalStop = a + ins;
  return { ...session, stops, mirrors, index, finalStop };
}

/** The range after a change that lies wholly before or behind it, else `null`. */
function movedPast(range: StopRange, { a, b, ins }: ChangedRange): StopRange | null {
  if (b <= range.start) return moved(range, ins - (b - a));
  return a >= range.end ? range : null;
}

/** Repeats a change inside the active stop in all its copies; `null` when that cannot be done. */
function mirroredEdit(
  session: SnippetSession,
  active: StopRange,
  before: string,
  after: string,
  { a, b, ins }: ChangedRange,
  caret = a + ins,
): SnippetEdit | null {
  if (a < active.start || b > active.end) return null;
  const copies = [active, ...session.mirrors.filter(({ n }) => n === active.n)].sort(
    (one, other) => one.start - other.start || one.end - other.end,
  );
  const oldValue = before.slice(active.start, active.end);
  const newValue =
    before.slice(active.start, a) + after.slice(a, a + ins) + before.slice(b, active.end);
  if (newValue.includes("\n") || newValue.length > MAX_MIRROR_TEXT) return null;
  if (!areApart(copies, before.length)) return null;
  if (copies.some(({ start, end }) => before.slice(start, end) !== oldValue)) return null;

  const growth = newValue.length - oldValue.length;
  const newCopies = new Map<StopRange, StopRange>();
  const pieces: string[] = [];
  let copied = 0;
  for (const [i, copy] of copies.entries()) {
    pieces.push(before.slice(copied, copy.start), newValue);
    copied = copy.end;
    // Only the copies before it push a copy along.
    const start = copy.start + i * growth;
    newCopies.set(copy, { n: copy.n, start, end: start + newValue.length });
  }
  pieces.push(before.slice(copied));
  const follows = (range: StopRange) =>
    newCopies.get(range) ?? movedByCopies(range, copies, growth);
  const stops = session.stops.map(follows);
  const removedBefore = stops.slice(0, session.index).filter((stop) => stop === null).length;
  const newStart = newCopies.get(active)?.start ?? active.start;
  const inCopy = caret - active.start;
  const isInCopy = inCopy >= 0 && inCopy <= newValue.length;
  return {
    text: pieces.join(""),
    session: {
      ...session,
      stops: stops.filter((stop) => stop !== null),
      mirrors: session.mirrors.flatMap((mirror) => follows(mirror) ?? []),
      index: session.index - removedBefore,
      finalStop:
        session.finalStop === null
          ? null
          : offsetAfterGrowth(session.finalStop, copies, newValue.length, growth),
    },
    cursor: isInCopy
      ? newStart + inCopy
      : offsetAfterGrowth(inCopy < 0 ? caret : caret - growth, copies, newValue.length, growth),
  };
}

/** At an empty copy that touches another it is unknown which of the two a change belongs to. */
function areApart(copies: readonly StopRange[], textLength: number): boolean {
  return copies.every(({ start, end }, i) => {
    if (start < 0 || start > end || end > textLength) return false;
    const previous = copies[i - 1];
    if (previous === undefined || start > previous.end) return true;
    return start === previous.end && previous.start < previous.end && start < end;
  });
}

/** A range of another stop after every copy grew; `null` when a copy overlaps it. */
function movedByCopies(
  range: StopRange,
  copies: readonly StopRange[],
  growth: number,
): StopRange | null {
  let by = 0;
  for (const copy of copies) {
    if (copy.end <= range.start) by += growth;
    else if (copy.start >= range.end) break;
    else return null;
  }
  return moved(range, by);
}

/** An offset of the old text after every copy grew. One inside a copy goes to its end. */
function offsetAfterGrowth(
  offset: number,
  copies: readonly StopRange[],
  valueLength: number,
  growth: number,
): number {
  let by = 0;
  for (const copy of copies) {
    if (offset >= copy.end) by += growth;
    else if (offset > copy.start) return copy.start + by + valueLength;
    else break;
  }
  return offset + by;
}
