/**
 * What is seen of the Editor tab where a phone's window has no room for all of it, least of all beside the soft
 * keyboard. Each part asks for a height in the order of what matters, and one that finds no room gives way:
 *
 * 1. a question, the field that is typed into, two lines of code, what was opened last, the top bar
 * 2. some lines of the code that is typed, the commands and tools, what was opened before
 * 3. enough room to work in, and the other bars
 * 4. what is left, for the part that is looked at and the code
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
  /** As they were drawn last. */
  drawn?: DrawnHeights;
}

/** Of what is as high as what stands in it, and of a line of the code. */
export type DrawnHeights = Readonly<
  Record<"question" | "card" | "find" | "tools" | "keys" | "line", number>
>;

type Bar = "top" | "tabs" | "actions" | "tools" | "keys";
type Part = OpenPart | Bar | "text";
type LargePart = (typeof LARGE_PARTS)[number];

/**
 * The height of each part, 0 for those that give way, and for what is not open the least that it needs.
 * The text also has what nobody asks for.
 */
export type Room = Readonly<Record<Part, number>>;

/** Of the bars around the editor, and of the app's own tabs below it. */
export const BARS = {
  normal: { top: 52, tabs: 44, actions: 56, appTabs: 56 },
  compact: { top: 44, tabs: 44, actions: 48, appTabs: 44 },
} as const;
/** Before they have been drawn. */
export const USUAL_HEIGHTS: DrawnHeights = {
  question: 132,
  card: 132,
  find: 53,
  tools: 45,
  keys: 45,
  line: 22,
};
const LARGE_PARTS = ["find", "answer", "panel", "search"] as const;
/** Without this height a part is of no use, and with the other one it is at ease. */
const LEAST = { answer: 96, panel: 154, search: 106 };
const GOOD = { answer: 160, panel: 260, search: 320 };
/** With a line that is typed, the keys for it and what it is about. */
const PANEL_TYPED_INTO = 210;
/** In so many lines code is typed at ease. */
const LINES_TO_TYPE = 8;
const TEXT_MARGIN = 8;
/** Of what is left, the part that is looked at takes this much, and the text the rest. */
const SHARE = 0.6;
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
  const { width, height, keyboard, typing, drawn = USUAL_HEIGHTS } = situation;
  const isTyping = keyboard > 0;
  const bars = BARS[isCompactHeight(height - keyboard) ? "compact" : "normal"];
  const lines = (count: number) => count * drawn.line + TEXT_MARGIN;
  let left = height - keyboard - (isTyping ? 0 : bars.appTabs);

  // A panel that would leave too few lines to the code that is typed waits for the keyboard to go.
  const isCodeTyped = isTyping && !situation.open.some((part) => part === typing);
  const allBars = bars.top + bars.actions + drawn.tools + drawn.keys;
  const besideCode = left - allBars - lines(5);
  const isPanelAway = isSidePanelLayout(width, height) || (isCodeTyped && besideCode < LEAST.panel);
  const isHere = (part: OpenPart) => part !== "panel" || !isPanelAway;
  const open = situation.open.filter(isHere);
  const hasPanel = open.includes("panel");
  const newestFirst = open.filter(isLarge).reverse();
  const [newest] = newestFirst;
  const written = isTyping ? newestFirst.find((part) => part === typing) : undefined;
  const panel = written === "panel" ? PANEL_TYPED_INTO : LEAST.panel;
  const least = { ...LEAST, panel, find: drawn.find };
  const good = { ...GOOD, find: drawn.find };

  const room: Record<Part, number> = { ...NOTHING };
  // A part that is about to open begins with the least, since a field in a hidden one would not get the focus.
  const closed = LARGE_PARTS.filter((part) => isHere(part) && !situation.open.includes(part));
  for (const part of closed) room[part] = least[part];
  /** Makes a part so high in all: one that stands already as far as there is room, any other whole or not at all. */
  const give = (part: Part, size: number) => {
    const wanted = Math.max(0, size - room[part]);
    const given = room[part] > 0 ? Math.min(wanted, left) : wanted;
    if (given > left) return;
    room[part] += given;
    left -= given;
  };

  // Beside a panel the card is a question, too: it says why nothing runs there, and has the button that changes it.
  const isCardAsking = !isTyping && newest === "panel" && open.includes("card");
  const question = open.includes("question") ? "question" : isCardAsking ? "card" : null;
  if (question) {
    room[question] = drawn[question];
    left = Math.max(0, left - drawn[question]);
  }
  if (newest === "search") {
    // Its card has a head of its own, and stands in the place of all else but the lines around the result.
    room.text = lines(3);
    const size = Math.max(GOOD.search, Math.round(left * SHARE));
    room.search = Math.max(LEAST.search, Math.min(size, left - room.text));
    return room;
  }

  // 1. Without these nothing can be done.
  if (written) give(written, Math.min(least[written], left));
  give("text", lines(2));
  if (newest) give(newest, least[newest]);
  if (isCodeTyped) give("keys", drawn.keys);
  give("top", bars.top);

  // 2. What is wanted next.
  // Beside an answer stands the button that asked for it. Nobody types while he reads one.
  const isAnswered = open.includes("answer");
  if (isAnswered) give("tools", drawn.tools);
  if (isCodeTyped && newest !== "answer") give("text", lines(4));
  // Held sideways, the phone has no room for commands and tools beside anything else.
  if (!isCompactHeight(height) || !(isTyping || hasPanel)) {
    give("actions", bars.actions);
    give("tools", drawn.tools);
  }
  for (const part of newestFirst) give(part, least[part]);

  // 3. Enough room to work in.
  const main = written ?? newest;
  if (main) give(main, good[main]);
  give("text", lines(isAnswered ? 3 : 5));
  for (const part of newestFirst) give(part, good[part]);
  if (open.includes("card")) give("card", drawn.card);
  if (isCodeTyped) give("text", lines(LINES_TO_TYPE));
  give("tabs", bars.tabs);
  if (!hasPanel) {
    give("text", lines(LINES_TO_TYPE));
    give("keys", drawn.keys);
  }

  // 4. The rest. Below an answer that comes and goes the panel keeps its place, as far as it can.
  const rising = hasPanel && room.panel > 0 ? "panel" : main;
  const share = isAnswered && hasPanel ? 1 : SHARE;
  if (rising && good[rising] > least[rising]) {
    give(rising, room[rising] + Math.round(left * share));
  }
  return room;
}

function isLarge(part: OpenPart): part is LargePart {
  return part !== "question" && part !== "card";
}
