import { expect, test } from "vitest";
import {
  divideRoom,
  type OpenPart,
  type Room,
  USUAL_HEIGHTS,
} from "../../../src/ui/layout/room.ts";

const SMALL = { width: 360, height: 568, keyboard: 0 };
const LARGE = { width: 412, height: 915, keyboard: 0 };
const LOW = { width: 568, height: 360, keyboard: 0 };
const KEYBOARD = { ...SMALL, keyboard: 250 };
const USUAL_KEYBOARD = { width: 360, height: 680, keyboard: 290 };
const LARGE_KEYBOARD = { ...LARGE, keyboard: 300 };
const LOW_KEYBOARD = { ...LOW, keyboard: 180 };

/** What is seen, and the height that the text has in the end. */
function seen(room: Room, total: number, open: readonly OpenPart[]) {
  const parts = Object.entries(room).filter(
    ([part, height]) =>
      height > 0 && (open.some((name) => name === part) || !/find|answer|panel|search/.test(part)),
  );
  const others = parts.filter(([part]) => part !== "text").reduce((sum, [, size]) => sum + size, 0);
  return { parts: parts.map(([part]) => part).join(" "), text: total - others };
}

test.each([
  ["a small phone", SMALL, [], "code", "text top tabs actions tools keys", 270],
  ["a small phone with news", SMALL, ["card"], "code", "card text top tabs actions tools", 183],
  ["eight lines and commands", USUAL_KEYBOARD, [], "code", "text top actions tools keys", 208],
  ["commands on a small phone", KEYBOARD, [], "code", "text top actions tools keys", 136],
  ["a question while writing", KEYBOARD, ["question"], "code", "question text top keys", 97],
  ["code in a panel's place", KEYBOARD, ["panel"], "code", "text top actions tools keys", 136],
  ["code and a panel", LARGE_KEYBOARD, ["panel"], "code", "panel text top actions tools keys", 157],
  ["a line in a panel", KEYBOARD, ["panel"], "panel", "panel text top", 52],
  ["a panel without keyboard", SMALL, ["panel"], "code", "panel text top actions tools", 99],
  [
    "why a panel runs nothing",
    SMALL,
    ["card", "panel"],
    "code",
    "card panel text top actions tools",
    52,
  ],
  ["the same in a low window", LOW, ["card", "panel"], "code", "card panel text top", 52],
  ["a late answer", KEYBOARD, ["panel", "answer"], "code", "answer text top tools keys", 52],
  ["a late panel", SMALL, ["answer", "panel"], "code", "answer panel text top actions tools", 52],
  ["a result of the search card", KEYBOARD, ["search"], "search", "search text", 74],
  [
    "a large phone hides nothing",
    LARGE,
    ["panel"],
    "code",
    "panel text top tabs actions tools",
    232,
  ],
  ["a low window", LOW, ["panel"], "code", "panel text top", 52],
  ["code in a low window", LOW_KEYBOARD, ["panel"], "code", "text top keys", 91],
  ["a line in a panel in a low window", LOW_KEYBOARD, ["panel"], "panel", "panel", 0],
  [
    "a question in a low window",
    LOW_KEYBOARD,
    ["find", "question"],
    "find",
    "question find text",
    53,
  ],
] as const)("%s", (_name, window, open, typing, parts, text) => {
  // Where the window is wide, the buttons of a question or card stand beside its text.
  const words = window.width > 500 ? { question: 74, card: 65 } : {};
  const room = divideRoom({ ...window, open, typing, drawn: { ...USUAL_HEIGHTS, ...words } });
  const { height, keyboard } = window;
  const appTabs = keyboard > 0 ? 0 : height < 480 ? 44 : 56;
  expect(seen(room, height - keyboard - appTabs, open)).toEqual({ parts, text });
});

test("lines and bars count as high as they are drawn", () => {
  const situation = { ...USUAL_KEYBOARD, open: [], typing: "code" } as const;
  const drawn = { ...USUAL_HEIGHTS, line: 29 };
  const usual = divideRoom({ ...situation, drawn });
  expect([usual.text, usual.tools, usual.keys]).toEqual([208, 45, 45]);
  const large = divideRoom({ ...situation, drawn: { ...drawn, tools: 49, keys: 49 } });
  expect([large.text, large.tools, large.keys]).toEqual([200, 49, 49]);
  // With large text, too, a panel leaves the commands in place.
  const beside = divideRoom({ ...SMALL, open: ["panel"], typing: "code", drawn });
  expect([beside.actions, beside.tools]).toEqual([56, 45]);
});
