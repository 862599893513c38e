/**
 * Who stands in the height that a phone's window has left beside the soft keyboard. Everybody claims
 * what he needs, in the order of what matters: the question that waits for an answer, the line that is
 * being written, what was opened last, and the bars. Who finds no room gives way until there is some.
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
}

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
const KEYS = 45;
const TOOLS = 45;
/** Without this height a part is of no use, and with the other one it is at ease. */
const LEAST = { find: 53, answer: 96, panel: 154, search: 200 };
const LARGE_PARTS = ["find", "answer", "panel", "search"] as const;
const GOOD = { find: 53, answer: 160, panel: 260, search: 320 };
/** Of what nobody has claimed, the part that is looked at takes this much, and the text the rest. */
const SHARE = 0.6;
const LINE = 22;
const TEXT_MARGIN = 8;
/** A question or card. In a wide window its buttons stand beside its text. */
const WORDS = { height: 132, wideFrom: 540, wideHeight: 74 };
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
  const isTyping = keyboard > 0;
  const bars = BARS[isCompactHeight(height - keyboard) ? "compact" : "normal"];
  const isPanelBeside = isSidePanelLayout(width, height);
  const open = situation.open.filter((part) => part !== "panel" || !isPanelBeside);
  const newestFirst = open.filter(isLarge).reverse();
  const [newest] = newestFirst;
  const written = isTyping ? newestFirst.find((part) => part === typing) : undefined;
  const words = (width < WORDS.wideFrom ? WORDS.height : WORDS.wideHeight) * textScale;

  const room: Record<Part, number> = { ...NOTHING };
  let left = height - keyboard - (isTyping ? 0 : bars.appTabs);
  /** All of it or nothing. */
  const claim = (part: Part, size: number) => {
    if (size > left) return;
    room[part] += size;
    left -= size;
  };
  /** Up to that height as far as there is room, but only for what stands already. */
  const grow = (part: Part, size: number) => {
    if (room[part] > 0) claim(part, Math.min(Math.max(0, size - room[part]), left));
  };
  const show = (part: LargePart) => {
    if (room[part] === 0) claim(part, LEAST[part]);
  };

  if (open.includes("question")) {
    room.question = words;
    left = Math.max(0, left - words);
  }
  if (written) claim(written, Math.min(LEAST[written], left));
  // A place that was found is seen in its surroundings.
  claim("text", lines(newest === "search" ? 3 : 2));
  if (newest) show(newest);
  if (isTyping && !written) claim("keys", KEYS);
  // The search card has a head of its own, and stands in the place of all bars.
  if (newest !== "search") claim("top", bars.top);
  newestFirst.forEach(show);

  const main = written ?? newest;
  const isCodeFirst = isTyping && typing === "code" && main === "panel";
  if (isCodeFirst) grow("text", lines(5));
  if (main) grow(main, GOOD[main]);
  const isShared = main !== undefined && main !== "find";
  grow("text", lines(isShared ? 5 : isTyping ? 8 : 3));
  if (newest !== "search") {
    if (isTyping && written !== "panel" && room.keys === 0) claim("keys", KEYS);
    if (!isTyping) claim("actions", bars.actions);
    if (open.includes("card")) claim("card", words);
    claim("tools", TOOLS);
    grow("text", lines(5));
    claim("tabs", bars.tabs);
    grow("text", lines(isShared ? 5 : 8));
    if (isTyping) claim("actions", bars.actions);
    else if (!newestFirst.includes("panel")) claim("keys", KEYS);
  }
  if (main && main !== "find") grow(main, room[main] + Math.round(left * SHARE));
  // What is about to open begins in view, or its field would not get the focus.
  const closed = LARGE_PARTS.filter((part) => !situation.open.includes(part));
  for (const part of closed) room[part] = LEAST[part];
  return room;
}

function isLarge(part: OpenPart): part is LargePart {
  return part !== "question" && part !== "card";
}

function lines(count: number): number {
  return count * LINE + TEXT_MARGIN;
}
