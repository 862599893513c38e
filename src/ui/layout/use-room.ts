/** What is open beside the code, and where the user types: whoever opens something says so here. */
import { type FocusEvent, useLayoutEffect, useMemo } from "react";
import { fontScale } from "../../platform/font-scale.ts";
import { useInsets } from "../../platform/insets.ts";
import { createStore, useStore } from "../../platform/store.ts";
import { isTextField, useWindowSize } from "../../platform/window.ts";
import { useKeyboardHeight } from "./keyboard.ts";
import { divideRoom, type OpenPart, type Room, type Situation } from "./room.ts";

/** The newest last. */
const opened = createStore<readonly OpenPart[]>([]);
const typing = createStore<Situation["typing"]>("code");

/** The height that each part of the Editor tab has at this moment. */
export function useRoom(): Room {
  const { width, height } = useWindowSize();
  const { top, bottom } = useInsets();
  const keyboard = useKeyboardHeight(bottom);
  const open = useStore(opened);
  const typedInto = useStore(typing);
  return useMemo(() => {
    const free = height - top - (keyboard > 0 ? 0 : bottom);
    const textScale = fontScale();
    return divideRoom({ width, height: free, keyboard, open, typing: typedInto, textScale });
  }, [width, height, top, bottom, keyboard, open, typedInto]);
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
  return {
    onFocus: ({ target }: FocusEvent) => {
      if (isTextField(target)) typing.set(part);
    },
  };
}
