/**
 * The window's size and the soft keyboard. The size is the one without the keyboard: what the
 * keyboard covers is reported beside it, and the app decides what moves out of the way.
 *
 * Where the browser has the virtual-keyboard interface, the keyboard lies over the page and tells its
 * own size. Elsewhere it shows as a loss of visible height while a text field has the focus.
 */
import { useSyncExternalStore } from "react";
import { getInsets } from "./insets.ts";

export interface WindowSize {
  width: number;
  height: number;
}

export interface KeyboardEvents {
  /** The height above the bottom inset that the keyboard takes once it stands still. */
  keyboardDidShow: (height: number) => void;
  keyboardDidHide: () => void;
}

/** What the browser says at one moment, in CSS pixels. */
export interface WindowReading {
  width: number;
  height: number;
  /** Height that is not covered, at the page's own scale. */
  visibleHeight: number;
  /** A text field has the focus, so a loss of height can be the keyboard's. */
  editing: boolean;
}

interface VirtualKeyboard extends EventTarget {
  overlaysContent: boolean;
  readonly boundingRect: DOMRectReadOnly;
}

/** Browsers move their own bars in and out; a keyboard takes more than those. */
const LEAST_KEYBOARD_HEIGHT = 120;
/** The visible height changes in steps while the keyboard slides. */
const SETTLE_MS = 120;
const HEIGHT_VARIABLE = "--window-height";

let size: WindowSize = { width: 0, height: 0 };
let keyboardHeight = 0;
let started = false;
const sizeListeners = new Set<() => void>();
const shownListeners = new Set<KeyboardEvents["keyboardDidShow"]>();
const hiddenListeners = new Set<KeyboardEvents["keyboardDidHide"]>();

export function useWindowSize(): WindowSize {
  return useSyncExternalStore(subscribeSize, getWindowSize);
}

export function getWindowSize(): WindowSize {
  start();
  return size;
}

export function isKeyboardShown(): boolean {
  start();
  return keyboardHeight > 0;
}

/** Returns the function that ends the subscription. */
export function onKeyboard<Name extends keyof KeyboardEvents>(
  event: Name,
  listener: KeyboardEvents[Name],
): () => void;
export function onKeyboard(event: keyof KeyboardEvents, listener: (height: number) => void) {
  start();
  const listeners = event === "keyboardDidShow" ? shownListeners : hiddenListeners;
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** Separates the keyboard from the window where only heights are known. */
export function separateKeyboard(
  previous: WindowSize,
  { width, height, visibleHeight, editing }: WindowReading,
): WindowSize & { keyboard: number } {
  // Some browsers shrink the whole page for the keyboard: the window is then as high as before.
  const shrunk = editing && width === previous.width && previous.height > height;
  const full = shrunk ? previous.height : height;
  const lost = Math.round(full - Math.min(visibleHeight, height));
  if (editing && lost >= LEAST_KEYBOARD_HEIGHT) return { width, height: full, keyboard: lost };
  return { width, height, keyboard: 0 };
}

function subscribeSize(listener: () => void): () => void {
  sizeListeners.add(listener);
  return () => sizeListeners.delete(listener);
}

function start(): void {
  if (started) return;
  started = true;
  setSize(window.innerWidth, window.innerHeight);
  const keyboard = virtualKeyboard();
  if (keyboard) followVirtualKeyboard(keyboard);
  else followVisibleHeight();
  document.addEventListener("focusin", repeatForNewField);
}

function virtualKeyboard(): VirtualKeyboard | null {
  return "virtualKeyboard" in navigator ? (navigator.virtualKeyboard as VirtualKeyboard) : null;
}

function followVirtualKeyboard(keyboard: VirtualKeyboard): void {
  keyboard.overlaysContent = true;
  keyboard.addEventListener("geometrychange", () => setKeyboard(keyboard.boundingRect.height));
  window.addEventListener("resize", () => setSize(window.innerWidth, window.innerHeight));
}

function followVisibleHeight(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const measure = () => {
    const view = window.visualViewport;
    const next = separateKeyboard(size, {
      width: window.innerWidth,
      height: window.innerHeight,
      visibleHeight: view ? view.height * view.scale : window.innerHeight,
      editing: mayBeEditing(document.activeElement),
    });
    setSize(next.width, next.height);
    setKeyboard(next.keyboard);
    // The browser scrolls the page to show the field; the app makes room for it by itself.
    if (next.keyboard > 0) window.scrollTo(0, 0);
  };
  const settle = () => {
    clearTimeout(timer);
    timer = setTimeout(measure, SETTLE_MS);
  };
  window.addEventListener("resize", settle);
  window.visualViewport?.addEventListener("resize", settle);
  document.addEventListener("focusout", settle);
}

function setSize(width: number, height: number): void {
  if (width === size.width && height === size.height) return;
  size = { width, height };
  document.documentElement.style.setProperty(HEIGHT_VARIABLE, `${height}px`);
  for (const listener of [...sizeListeners]) listener();
}

function setKeyboard(covered: number): void {
  const height = covered > 0 ? Math.max(1, covered - getInsets().bottom) : 0;
  if (height === keyboardHeight) return;
  keyboardHeight = height;
  if (height > 0) for (const listener of [...shownListeners]) listener(height);
  else for (const listener of [...hiddenListeners]) listener();
}

/**
 * When a field in a newly opened card takes the focus over from another one, the keyboard stays and
 * the browser reports nothing. The card still has to learn that it is there.
 */
function repeatForNewField(event: FocusEvent): void {
  if (keyboardHeight === 0 || !isTextField(event.target)) return;
  setTimeout(() => {
    if (keyboardHeight > 0) for (const listener of [...shownListeners]) listener(keyboardHeight);
  });
}

/** What has the focus inside a frame, such as the terminal's, is not to be seen from here. */
function mayBeEditing(focused: Element | null): boolean {
  return focused instanceof HTMLIFrameElement || isTextField(focused);
}

export function isTextField(target: EventTarget | null): boolean {
  if (target instanceof HTMLTextAreaElement) return !target.readOnly;
  if (target instanceof HTMLInputElement) {
    return !/^(button|checkbox|radio|range|submit|file|color)$/.test(target.type);
  }
  return target instanceof HTMLElement && target.isContentEditable;
}
