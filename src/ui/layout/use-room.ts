/** What is open beside the code, and where the user types: whoever opens something says so here. */
import { useLayoutEffect, useMemo } from "react";
import { useInsets } from "../../platform/insets.ts";
import { createStore, useStore } from "../../platform/store.ts";
import { mayBeEditing, useWindowSize } from "../../platform/window.ts";
import { useKeyboardHeight } from "./keyboard.ts";
import {
  type DrawnHeights,
  divideRoom,
  type OpenPart,
  type Room,
  type Situation,
  USUAL_HEIGHTS,
} from "./room.ts";

/** The newest last. */
const opened = createStore<readonly OpenPart[]>([]);
const typing = createStore<Situation["typing"]>("code");
const drawnHeights = createStore(USUAL_HEIGHTS);
/** Says on an element which part its text fields belong to. */
const PART = "data-typing-part";
let isListening = false;

/** The height that each part of the Editor tab has at this moment. */
export function useRoom(): Room {
  followFocus();
  const { width, height } = useWindowSize();
  const { top, bottom } = useInsets();
  const keyboard = useKeyboardHeight(bottom);
  const open = useStore(opened);
  const typedInto = useStore(typing);
  const drawn = useStore(drawnHeights);
  return useMemo(() => {
    const free = height - top - (keyboard > 0 ? 0 : bottom);
    return divideRoom({ width, height: free, keyboard, open, typing: typedInto, drawn });
  }, [width, height, top, bottom, keyboard, open, typedInto, drawn]);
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

export function noteHeight(part: keyof DrawnHeights, height: number): void {
  const known = drawnHeights.get();
  if (height > 0 && height !== known[part]) drawnHeights.set({ ...known, [part]: height });
}

/** For the element around a part, as a reference to it. While the part is hidden its last height holds. */
export function measureHeight(part: keyof DrawnHeights) {
  return (element: HTMLElement | null) => {
    if (!element) return;
    const sizes = new ResizeObserver(() => noteHeight(part, element.offsetHeight));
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
