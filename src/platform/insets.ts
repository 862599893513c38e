/** How far the device's bars and rounded corners reach into the page, in CSS pixels. */
import { createStore, useStore } from "./store.ts";

export interface Insets {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

const NO_INSETS: Insets = { top: 0, right: 0, bottom: 0, left: 0 };

const insets = createStore(NO_INSETS);
/** An invisible element that CSS makes as large as the insets; observing it shows every change. */
let probe: HTMLElement | null = null;

export function useInsets(): Insets {
  start();
  return useStore(insets, (edges) => edges);
}

export function getInsets(): Insets {
  start();
  return insets.get();
}

function start(): void {
  if (!probe) measure((probe = createProbe()));
}

function createProbe(): HTMLElement {
  const element = document.createElement("div");
  element.ariaHidden = "true";
  element.style.cssText =
    "position:fixed;top:0;left:0;width:0;height:0;visibility:hidden;pointer-events:none;" +
    "padding:env(safe-area-inset-top,0px) env(safe-area-inset-right,0px) " +
    "env(safe-area-inset-bottom,0px) env(safe-area-inset-left,0px)";
  document.body.append(element);
  const check = () => measure(element);
  new ResizeObserver(check).observe(element, { box: "border-box" });
  // Turning the device over swaps left and right and keeps the probe's size.
  window.addEventListener("resize", check);
  screen.orientation?.addEventListener("change", check);
  return element;
}

function measure(element: HTMLElement): void {
  const style = getComputedStyle(element);
  const next: Insets = {
    top: Number.parseFloat(style.paddingTop) || 0,
    right: Number.parseFloat(style.paddingRight) || 0,
    bottom: Number.parseFloat(style.paddingBottom) || 0,
    left: Number.parseFloat(style.paddingLeft) || 0,
  };
  insets.set(next);
}
