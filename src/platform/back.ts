/**
 * The device's back button. Whatever it can close (a dialog, a menu, a pushed screen) is a layer, and
 * the browser's history holds one entry per open layer above the page's first one. Back takes one
 * entry away, and the topmost layer hears of it.
 *
 * Only the number of entries matters, never which layer an entry was made for: a layer that closes
 * while another one opens hands its entry on.
 *
 * Escape closes the topmost layer as well, but never leads to another screen.
 */
import { useLayoutEffect, useRef } from "react";

interface Layer {
  onBack: () => void;
  place?: LayerPlace;
}

/**
 * "lowest": the way back to another screen, on which all others stand. "beside": what is looked at while
 * the text next to it is written, so that Escape in that text leaves it open.
 */
type LayerPlace = "lowest" | "beside";

/** Under this name an entry keeps its height above the page's first entry. */
const DEPTH = "kawungDepth";
/** A page inside a frame can add entries of its own; stepping back then has to be tried again. */
const TRAVEL_LIMIT_MS = 400;

/** Open layers, the topmost last. */
const layers: Layer[] = [];
let depth = 0;
/** Runs while a step back that this module asked for has not arrived. */
let travel: ReturnType<typeof setTimeout> | null = null;
let settling = false;
let isHeld = false;

/**
 * While `open`, the back button calls `onBack` instead of leaving the page. `onBack` may keep its
 * layer open (a dialog that the next one follows). Layers of one render open from the inside out, so
 * one that others stand on says so.
 */
export function useBackLayer(open: boolean, onBack: () => void, place?: LayerPlace): void {
  const latest = useRef(onBack);
  useLayoutEffect(() => {
    latest.current = onBack;
  });
  useLayoutEffect(
    () => (open ? openBackLayer(() => latest.current(), place) : undefined),
    [open, place],
  );
}

/** Returns the function that takes the layer away again. */
export function openBackLayer(onBack: () => void, place?: LayerPlace): () => void {
  const layer: Layer = { onBack, place };
  if (place === "lowest") layers.unshift(layer);
  else layers.push(layer);
  // At once: the user may step back as soon as he sees it.
  if (travel === null) addEntries();
  settle();
  return () => {
    layers.splice(layers.indexOf(layer), 1);
    settle();
  };
}

/** To be called once, at the start: takes over the entries that an earlier load of the page left. */
export function startBackButton(): void {
  depth = readDepth(history.state);
  window.addEventListener("popstate", arrive);
  window.addEventListener("keydown", closeOnEscape);
  settle();
}

/**
 * While the browser waits for the next page, an entry more or less would call that page off, or lead to another one.
 * Until the returned function is called the history stays as it is.
 */
export function holdHistory(): () => void {
  isHeld = true;
  return () => {
    isHeld = false;
    settle();
  };
}

/** Whoever hears that key before, and has a use for it, prevents its default. */
function closeOnEscape(event: KeyboardEvent): void {
  if (event.key !== "Escape" || event.isComposing || event.defaultPrevented) return;
  const isWriting = event.target instanceof HTMLTextAreaElement;
  const closed = layers
    .filter(({ place }) => place !== "lowest" && !(isWriting && place === "beside"))
    .at(-1);
  if (!closed) return;
  event.preventDefault();
  closed.onBack();
}

function arrive(event: PopStateEvent): void {
  const own = travel !== null;
  if (travel !== null) clearTimeout(travel);
  travel = null;
  depth = readDepth(event.state);
  if (!own) for (const layer of layers.slice(depth).reverse()) layer.onBack();
  settle();
}

/** Waits until all that the current event closes and opens has done so. */
function settle(): void {
  if (settling) return;
  settling = true;
  setTimeout(() => {
    settling = false;
    if (travel === null) matchHistory();
  });
}

function addEntries(): void {
  if (isHeld) return;
  while (depth < layers.length) history.pushState({ [DEPTH]: ++depth }, "");
}

function matchHistory(): void {
  addEntries();
  if (isHeld || depth === layers.length) return;
  travel = setTimeout(() => {
    travel = null;
    depth = readDepth(history.state);
    settle();
  }, TRAVEL_LIMIT_MS);
  travelBack(depth - layers.length);
}

/**
 * A step that is asked for again, while a slow browser still takes the first one, must not lead out of the
 * page. So it names the entry that it leads to, where browsers know how.
 */
function travelBack(steps: number): void {
  const { navigation } = window as Partial<Pick<Window, "navigation">>;
  const target = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - steps];
  if (!navigation || !target) {
    history.go(-steps);
    return;
  }
  const { committed, finished } = navigation.traverseTo(target.key);
  // The time limit finds out what became of it.
  for (const end of [committed, finished]) end?.catch(() => {});
}

function readDepth(state: unknown): number {
  if (typeof state !== "object" || state === null || !(DEPTH in state)) return 0;
  const value = state[DEPTH];
  return typeof value === "number" ? value : 0;
}
