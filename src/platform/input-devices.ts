/**
 * What the user points and types with. At a desk that is a mouse and a keyboard, on a phone fingers, and a
 * tablet with keys has both.
 */
import { createStore, useStore } from "./store.ts";
import { isKeyboardShown } from "./window.ts";

const finger = globalThis.matchMedia?.("(any-pointer: coarse)");
const mouse = globalThis.matchMedia?.("(any-pointer: fine)");
const mouseAlone = createStore(readMouseAlone());
for (const query of [finger, mouse]) {
  query?.addEventListener("change", () => mouseAlone.set(readMouseAlone()));
}
/** A key was touched last, and there was no soft keyboard that could have it. */
let isAtKeys = false;

/** There is a mouse, and no screen that feels fingers. */
export function useMouseAlone(): boolean {
  return useStore(mouseAlone);
}

/** Whatever gets the focus can be typed into at once, and no soft keyboard comes up for it. */
export function hasOwnKeys(): boolean {
  return isAtKeys || !matchMedia("(pointer: coarse)").matches;
}

/** To be called once, at the start. */
export function followInputDevices(): void {
  const onKey = () => {
    isAtKeys = !isKeyboardShown();
  };
  const onPointer = ({ pointerType }: PointerEvent) => {
    if (pointerType === "touch") isAtKeys = false;
  };
  window.addEventListener("keydown", onKey, { capture: true });
  window.addEventListener("pointerdown", onPointer, { capture: true });
}

function readMouseAlone(): boolean {
  return mouse?.matches === true && finger?.matches !== true;
}
