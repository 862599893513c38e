/** How far the device's bars and rounded corners reach into the page, in CSS pixels. */
import { useSyncExternalStore } from "react";

export interface Insets {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

const NO_INSETS: Insets = { top: 0, right: 0, bottom: 0, left: 0 };

let current = NO_INSETS;
/** An invisible element that CSS makes as large as the insets; observing it shows every change. */
let probe: HTMLElement | null = null;
const listeners = new Set<() => void>();

export function useInsets(): Insets {
  return useSyncExternalStore(subscribe, getInsets);
}

export function getInsets(): Insets {
  if (!probe) measure((probe = createProbe()));
  return current;
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function createProbe(): HTMLElement {
  const element = document.createElement("div");
  element.ariaHidden = "true";
  element.style.cssText =
    "position:fixed;top:0;left:0;width:0;height:0;visibility:hidden;pointer-events:none;" +
    "padding:env(safe-area-inset-top,0px) env(safe-area-inset-right,0px) " +
    "env(safe-area-inset-bottom,0px) env(safe-area-inset-left,0px)";
  document.body.append(element);
  const check = () => {
    if (measure(element)) for (const listener of [...listeners]) listener();
  };
  new ResizeObserver(check).observe(element, { box: "border-box" });
  // Turning the device over swaps left and right and keeps the probe's size.
  window.addEventListener("resize", check);
  screen.orientation?.addEventListener("change", check);
  return element;
}

/** True when a value has changed. */
function measure(element: HTMLElement): boolean {
  const style = getComputedStyle(element);
  const next: Insets = {
    top: Number.parseFloat(style.paddingTop) || 0,
    right: Number.parseFloat(style.paddingRight) || 0,
    bottom: Number.parseFloat(style.paddingBottom) || 0,
    left: Number.parseFloat(style.paddingLeft) || 0,
  };
  const same =
    next.top === current.top &&
    next.right === current.right &&
    next.bottom === current.bottom &&
    next.left === current.left;
  if (!same) current = next;
  return !same;
}
