/** What is open beside the code, and where the user types: whoever opens something says so here. */
import { useLayoutEffect, useMemo } from "react";
import { fontScale } from "../../platform/font-scale.ts";
import { useInsets } from "../../platform/insets.ts";
import { createStore, useStore } from "../../platform/store.ts";
import { mayBeEditing, useWindowSize } from "../../platform/window.ts";
import { useKeyboardHeight } from "./keyboard.ts";
import {
  type BarHeights,
  divideRoom,
  type OpenPart,
  type Room,
  type Situation,
  USUAL_BARS,
  USUAL_TEXT,
} from "./room.ts";

/** The newest last. */
const opened = createStore<readonly OpenPart[]>([]);
const typing = createStore<Situation["typing"]>("code");
const textSize = createStore(USUAL_TEXT);
const barHeights = createStore(USUAL_BARS);
/** Says on an element which part its text fields belong to. */
const PART = "data-typing-part";
/** More than are ever asked for: whoever writes on in a long file changes nothing here. */
const MOST_LINES = 10;
let isListening = false;

/** The height that each part of the Editor tab has at this moment. */
export function useRoom(): Room {
  followFocus();
  const { width, height } = useWindowSize();
  const { top, bottom } = useInsets();
  const keyboard = useKeyboardHeight(bottom);
  const open = useStore(opened);
  const typedInto = useStore(typing);
  const text = useStore(textSize);
  const bars = useStore(barHeights);
  return useMemo(() => {
    const free = height - top - (keyboard > 0 ? 0 : bottom);
    const textScale = fontScale();
    const situation = { width, height: free, keyboard, open, typing: typedInto, textScale };
    return divideRoom({ ...situation, text, bars });
  }, [width, height, top, bottom, keyboard, open, typedInto, text, bars]);
}

/** Tells that a part is open, unless its content is null. Another content is news, too. */
export function useOpenPart(part: OpenPart, content: unknown): void {
  useLayoutEffect(() => {
    if (content === null) return;
    opened.set([...opened.get(), part]);
    return () => opened.set(opened.get().filter((other) => other !== part));
  }, [part, content]);
}

/** For the element around a part's text fields. */
export function tellOfTyping(part: Situation["typing"]) {
  return { [PART]: part };
}

/** How high the lines of the text are, and how many it has. */
export function useTextSize(lineHeight: number, lineCount: number): void {
  const counted = Math.min(lineCount, MOST_LINES);
  useLayoutEffect(() => textSize.set({ lineHeight, lineCount: counted }), [lineHeight, counted]);
}

/** For the element around a bar, as a reference to it. While the bar is hidden its last height holds. */
export function measureBar(bar: keyof BarHeights) {
  return (element: HTMLElement | null) => {
    if (!element) return;
    const sizes = new ResizeObserver(() => {
      const height = element.offsetHeight;
      const known = barHeights.get();
      if (height > 0 && height !== known[bar]) barHeights.set({ ...known, [bar]: height });
    });
    sizes.observe(element);
    return () => sizes.disconnect();
  };
}

/** Not by React, which hears of no focus that moves while it draws, such as that of a field that goes. */
function followFocus(): void {
  if (isListening) return;
  isListening = true;
  const note = (focused: EventTarget | null) => {
    if (!(focused instanceof Element) || !mayBeEditing(focused)) return;
    const part = focused.closest(`[${PART}]`)?.getAttribute(PART);
    if (part) typing.set(part as Situation["typing"]);
  };
  window.addEventListener("focusin", ({ target }) => note(target));
  // All that is heard of a tap into a frame, such as the one of a previewed page.
  window.addEventListener("blur", () => note(document.activeElement));
}
