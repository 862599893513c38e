/**
 * The window's size and the soft keyboard. The size is the one without the keyboard: what the
 * keyboard covers is reported beside it, and the app decides what moves out of the way.
 *
 * Where the browser has the virtual-keyboard interface, the keyboard lies over the page and tells its
 * own size. Elsewhere it shows as a loss of visible height while a text field has the focus.
 */
import { getInsets } from "./insets.ts";
import { createStore, useStore } from "./store.ts";

export interface WindowSize {
  width: number;
  height: number;
}

interface WindowState extends WindowSize {
  /** How far the soft keyboard reaches above the bottom inset; 0 while it is hidden. */
  keyboard: number;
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

const state = createStore<WindowState>({ width: 0, height: 0, keyboard: 0 });
let started = false;

export function useWindowSize(): WindowSize {
  start();
  return useStore(state, sizeOf);
}

/** Its height above the bottom inset. Changes when the keyboard stands still, not while it slides. */
export function useSoftKeyboard(): number {
  start();
  return useStore(state, ({ keyboard }) => keyboard);
}

export function isKeyboardShown(): boolean {
  start();
  return state.get().keyboard > 0;
}

export function closeKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** Separates the keyboard from the window where only heights are known. */
export function separateKeyboard(
  previous: WindowSize,
  { width, height, visibleHeight, editing }: WindowReading,
): WindowState {
  // Some browsers shrink the whole page for the keyboard: the window is then as high as before.
  const shrunk = editing && width === previous.width && previous.height > height;
  const full = shrunk ? previous.height : height;
  const lost = Math.round(full - Math.min(visibleHeight, height));
  if (editing && lost >= LEAST_KEYBOARD_HEIGHT) return { width, height: full, keyboard: lost };
  return { width, height, keyboard: 0 };
}

function sizeOf({ width, height }: WindowState): WindowSize {
  return { width, height };
}

function start(): void {
  if (started) return;
  started = true;
  update({ width: window.innerWidth, height: window.innerHeight });
  const keyboard = virtualKeyboard();
  if (keyboard) followVirtualKeyboard(keyboard);
  else followVisibleHeight();
}

function virtualKeyboard(): VirtualKeyboard | null {
  return "virtualKeyboard" in navigator ? (navigator.virtualKeyboard as VirtualKeyboard) : null;
}

function followVirtualKeyboard(keyboard: VirtualKeyboard): void {
  keyboard.overlaysContent = true;
  keyboard.addEventListener("geometrychange", () =>
    update({ keyboard: keyboard.boundingRect.height }),
  );
  window.addEventListener("resize", () =>
    update({ width: window.innerWidth, height: window.innerHeight }),
  );
}

function followVisibleHeight(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const measure = () => {
    const view = window.visualViewport;
    const next = separateKeyboard(state.get(), {
      width: window.innerWidth,
      height: window.innerHeight,
      visibleHeight: view ? view.height * view.scale : window.innerHeight,
      editing: mayBeEditing(document.activeElement),
    });
    update(next);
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

/** `keyboard` counts from the window's edge, and the bottom inset is a part of it. */
function update({ keyboard, ...size }: Partial<WindowState>): void {
  const next = { ...state.get(), ...size };
  if (keyboard !== undefined) {
    next.keyboard = keyboard > 0 ? Math.max(1, keyboard - getInsets().bottom) : 0;
  }
  document.documentElement.style.setProperty(HEIGHT_VARIABLE, `${next.height}px`);
  state.set(next);
  if (next.keyboard > 0) requestAnimationFrame(revealField);
}

/**
 * The field that was tapped may have stood where the keyboard is now, or further down in a list that
 * is lower now. Where longer texts are typed, the caret is followed instead.
 */
function revealField(): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLInputElement) activeElement.scrollIntoView({ block: "nearest" });
}

/** What has the focus inside a frame, such as the terminal's, is not to be seen from here. */
export function mayBeEditing(focused: Element | null): boolean {
  return focused instanceof HTMLIFrameElement || isTextField(focused);
}

export function isTextField(target: EventTarget | null): boolean {
  if (target instanceof HTMLTextAreaElement) return !target.readOnly;
  if (target instanceof HTMLInputElement) {
    return !/^(button|checkbox|radio|range|submit|file|color)$/.test(target.type);
  }
  return target instanceof HTMLElement && target.isContentEditable;
}
