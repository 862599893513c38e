/**
 * What is seen of the Editor tab where a phone's window has no room for all of it, least of all beside the soft
 * keyboard. Each part claims a height, and one that finds no room gives way until there is some. They come in the
 * order of what matters:
 *
 * 1. the least that each needs: a question, the field that is typed into, two lines of code, what was opened last,
 *    the top bar, what was opened before
 * 2. some lines of the code that is typed and the commands, then what was opened last and the code with enough
 *    room to work in, and between them the other bars
 * 3. all that is left, for these two
 */
import { isCompactHeight, isSidePanelLayout } from "./metrics.ts";

/** What can be open beside the code. */
export type OpenPart =
  /** A file in conflict. */
  | "question"
  /** Says something that can wait. */
  | "card"
  | "find"
  /** Of the language server. */
  | "answer"
  /** Console, problems, git or preview. */
  | "panel"
  /** "Cari & Ganti", while it shows a result in the code. */
  | "search";

/** All sizes are CSS pixels. */
export interface Situation {
  width: number;
  height: number;
  /** 0 while it is hidden. */
  keyboard: number;
  /** The newest last. */
  open: readonly OpenPart[];
  /** What holds the field that the user types into. */
  typing: OpenPart | "code";
  /** How much larger than usual the device draws text. */
  textScale?: number;
  text?: TextSize;
  /** As they were measured last. */
  bars?: BarHeights;
}

/** Of the text that is edited. */
export interface TextSize {
  readonly lineHeight: number;
  readonly lineCount: number;
}

/** Bars that are as high as what stands in them. */
export type BarHeights = Readonly<Record<"find" | "tools" | "keys", number>>;

type Bar = "top" | "tabs" | "actions" | "tools" | "keys";
type Part = OpenPart | Bar | "text";
type LargePart = (typeof LARGE_PARTS)[number];

/**
 * The height of each part, 0 for those that give way, and for what is not open the least that it needs.
 * The text also has what nobody claims.
 */
export type Room = Readonly<Record<Part, number>>;

/** Of the bars around the editor, and of the app's own tabs below it. */
export const BARS = {
  normal: { top: 52, tabs: 44, actions: 56, appTabs: 56 },
  compact: { top: 44, tabs: 44, actions: 48, appTabs: 44 },
} as const;
/** All that is left of a panel beside code that is being typed, where there is no room for more. */
export const PANEL_TABS = 46;
/** Before they have been drawn. */
export const USUAL_BARS: BarHeights = { find: 53, tools: 45, keys: 45 };
export const USUAL_TEXT: TextSize = { lineHeight: 22, lineCount: 1000 };
/** Without this height a part is of no use, and with the other one it is at ease. */
const LEAST = { answer: 96, panel: 154, search: 200 };
/** The head of the search card and its first field. */
const SEARCH_FIELD = 106;
const LARGE_PARTS = ["find", "answer", "panel", "search"] as const;
const GOOD = { answer: 160, panel: 260, search: 320 };
/** With a line that is typed, the keys for it and what it is about. */
const PANEL_TYPED_INTO = 210;
/** Of what nobody has claimed, the part that is looked at takes this much, and the text the rest. */
const SHARE = 0.6;
/** In so many lines code is typed at ease. */
const LINES_TO_TYPE = 8;
const TEXT_MARGIN = 8;
/** In a wide window the buttons of a question or card stand beside its text. */
const WIDE_FROM = 540;
const WORDS = { question: { narrow: 132, wide: 74 }, card: { narrow: 132, wide: 65 } };
const NOTHING: Room = {
  question: 0,
  card: 0,
  find: 0,
  answer: 0,
  panel: 0,
  search: 0,
  text: 0,
  top: 0,
  tabs: 0,
  actions: 0,
  tools: 0,
  keys: 0,
};

export function divideRoom(situation: Situation): Room {
  const { width, height, keyboard, typing, textScale = 1 } = situation;
  const { text = USUAL_TEXT, bars: measured = USUAL_BARS } = situation;
  const isTyping = keyboard > 0;
  const bars = BARS[isCompactHeight(height - keyboard) ? "compact" : "normal"];
  const isPanelBeside = isSidePanelLayout(width, height);
  const open = situation.open.filter((part) => part !== "panel" || !isPanelBeside);
  const newestFirst = open.filter(isLarge).reverse();
  const [newest] = newestFirst;
  const written = isTyping ? newestFirst.find((part) => part === typing) : undefined;
  const heightOf = (words: keyof typeof WORDS) =>
    WORDS[words][width < WIDE_FROM ? "narrow" : "wide"] * textScale;
  const lines = (count: number) => count * text.lineHeight + TEXT_MARGIN;

  const room: Record<Part, number> = { ...NOTHING };
  let left = height - keyboard - (isTyping ? 0 : bars.appTabs);
  const isCodeTyped = isTyping && typing === "code";
  const leftBesideCode = left - bars.top - measured.keys - lines(LINES_TO_TYPE);
  const hasPanelNoRoom = isCodeTyped && leftBesideCode < LEAST.panel;
  const isPanelFolded = newest === "panel" && hasPanelNoRoom;
  /** Held sideways, the phone has no room for the commands beside anything else. */
  const isCrowded = isCompactHeight(height) && (isTyping || open.includes("panel"));
  const least = { ...LEAST, find: measured.find };
  if (isPanelFolded) least.panel = PANEL_TABS;
  const good = { ...GOOD, find: measured.find };
  const take = (part: Part, size: number) => {
    room[part] += size;
    left -= size;
  };
  /** All of it or nothing, and no more than once. */
  const claim = (part: Part, size: number) => {
    if (room[part] === 0 && size <= left) take(part, size);
  };
  /** Up to that height as far as there is room, but only for what stands already. */
  const grow = (part: Part, size: number) => {
    if (room[part] > 0) take(part, Math.min(Math.max(0, size - room[part]), left));
  };
  const show = (part: LargePart) => claim(part, least[part]);

  // 1. The least.

  // Beside a panel the card is a question, too: it says why nothing runs there, and has the button that changes it.
  const isCardAsking = !isTyping && newest === "panel" && open.includes("card");
  const question = open.includes("question") ? "question" : isCardAsking ? "card" : null;
  if (question) {
    room[question] = heightOf(question);
    left = Math.max(0, left - room[question]);
  }
  // Of a result of the search one wants to see the lines around it, too.
  const leastText = lines(newest === "search" ? 3 : 2);
  if (written === "search")
    least.search = Math.min(LEAST.search, Math.max(left - leastText, SEARCH_FIELD));
  if (written) claim(written, Math.min(least[written], left));
  claim("text", leastText);
  if (newest) show(newest);
  if (isTyping && !written) claim("keys", measured.keys);
  // The search card has a head of its own, and stands in the place of all bars.
  const hasBars = newest !== "search";
  if (hasBars) claim("top", bars.top);
  newestFirst.forEach(show);
  if (question === "card") claim("actions", bars.actions);

  // 2. Enough to work in.

  const main = isPanelFolded ? undefined : (written ?? newest);
  const isShared = main !== undefined && main !== "find";
  // Nobody types while he reads an answer: a short text needs no room for lines that it doesn't have.
  const isAnswer = main === "answer";
  const linesInText = isAnswer ? text.lineCount + 1 : Number.POSITIVE_INFINITY;
  const growText = (count: number) => grow("text", lines(Math.min(count, linesInText)));
  if (hasBars) {
    // Beside an answer stands the button that asked for it.
    if (room.answer > 0) claim("tools", measured.tools);
    if (isCodeTyped) growText(5);
    if (written === "panel") grow("panel", PANEL_TYPED_INTO);
    if (!isCrowded) claim("actions", bars.actions);
  }
  if (main) grow(main, good[main]);
  if (hasBars) claim("tools", measured.tools);
  growText(isTyping || isShared ? 5 : 3);
  // The answer may be about a problem in the list.
  if (isAnswer) grow("panel", GOOD.panel);
  if (hasBars) {
    if (isTyping && written !== "panel") claim("keys", measured.keys);
    if (open.includes("card")) claim("card", heightOf("card"));
    growText(isTyping && !isShared ? LINES_TO_TYPE : 5);
    claim("tabs", bars.tabs);
    growText(isShared ? 5 : LINES_TO_TYPE);
    if (!isTyping && !newestFirst.includes("panel")) claim("keys", measured.keys);
  }

  // 3. The rest.

  if (main && main !== "find") {
    const isTextShort = room.text >= lines(linesInText);
    if (isTextShort) grow("panel", room.panel + left);
    grow(main, room[main] + (isTextShort ? left : Math.round(left * SHARE)));
  }
  // A part that is about to open begins with the least, since a field in a hidden one would not get the focus.
  const closed = LARGE_PARTS.filter((part) => !situation.open.includes(part));
  for (const part of closed) room[part] = least[part];
  if (hasPanelNoRoom && !open.includes("panel")) room.panel = PANEL_TABS;
  return room;
}

function isLarge(part: OpenPart): part is LargePart {
  return part !== "question" && part !== "card";
}
