/**
 * Keeps the focus in sight of whoever works by keyboard or listens to the screen. When the element that has it
 * goes, the browser gives it to the page as a whole, and the way through the page begins anew. Here it goes to
 * what stands where the element has stood.
 *
 * What closes knows what had opened it (`rememberFocus`), and a new screen begins at its heading
 * (`beginAtHeading`). All else is found out by watching the one element that has the focus.
 */
import { hasOwnKeys } from "./input-devices.ts";
import { isKeyboardShown, isTextField } from "./window.ts";

interface FocusPlace {
  readonly element: HTMLElement;
  /** The elements around it from the inside out, and which of their children it stood in. */
  readonly around: readonly { parent: Element; index: number }[];
}

const FOCUSABLE = "button:not(:disabled), input, textarea, a[href], iframe, [tabindex='0']";
/** A tab's screen: one that is hidden whole gives the focus to the next one. */
const SCREEN = "[role=tabpanel]";

/** By the layer that lies over the page: gives the focus back to what had opened it. */
const waysBack = new WeakMap<Element, () => void>();

/** Null also after the user, or the app, has taken the focus away on purpose. */
let last: FocusPlace | null = null;
let sizes: ResizeObserver | null = null;

/** To be called once, at the start. */
export function followFocus(): void {
  // An element that is removed or hidden has no size any more, and nothing else tells of both.
  sizes = new ResizeObserver(() => {
    if (last && isFocusLost()) focusNear(last);
  });
  window.addEventListener("focusin", ({ target }) => {
    if (target instanceof HTMLElement) watch(placeOf(target));
  });
  window.addEventListener("focusout", ({ target, relatedTarget }) => {
    if (relatedTarget !== null || target !== last?.element) return;
    // By then an element that is on its way out of the page has left it.
    queueMicrotask(() => {
      const isGivenUp = document.activeElement === document.body && isReachable(last?.element);
      if (isGivenUp && target === last?.element) watch(null);
    });
  });
  // Nothing else tells that the focus has gone into a frame.
  window.addEventListener("blur", () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLIFrameElement) watch(placeOf(activeElement));
  });
}

/** What had the focus last is gone, and nothing else has it. */
export function isFocusLost(): boolean {
  const { activeElement } = document;
  const isNowhere = activeElement === document.body || !isReachable(activeElement);
  return last !== null && isNowhere && !isReachable(last.element);
}

/**
 * Gives the focus back to where it is now, or near to it. A text field whose keyboard the user has closed
 * stays without focus, or the keyboard would jump up again.
 */
export function rememberFocus(): () => void {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || focused === document.body) return () => {};
  if (isTextField(focused) && !isKeyboardShown() && !hasOwnKeys()) return () => {};
  // After typing in the layer the browser would draw a ring around a button that was only tapped.
  const focusVisible = focused.matches(":focus-visible");
  const place = placeOf(focused);
  const layer = focused.closest(".modal");
  return () => {
    if (focused.isConnected) focused.focus({ preventScroll: true, focusVisible });
    if (document.activeElement === focused) return;
    const goBack = layer && !layer.isConnected && waysBack.get(layer);
    if (goBack) goBack();
    else focusNear(place);
  };
}

/** What was opened from a layer that is gone by the time that it closes goes this way back, too. */
export function leadBackFrom(layer: Element, returnFocus: () => void): void {
  waysBack.set(layer, returnFocus);
}

/** For a new screen or page: takes the focus unless something on the screen has it. */
export function beginAtHeading(screen: ParentNode): void {
  if (isFocusLost()) goToHeading(screen);
}

export function goToHeading(screen: ParentNode): void {
  const heading = [...screen.querySelectorAll("h1")].find(isReachable);
  if (heading) goToText(heading);
}

/** Whoever listens to the screen reads on there, and Tab leads on from there. Other keys do nothing. */
export function goToText(text: HTMLElement): void {
  text.tabIndex = -1;
  text.focus({ preventScroll: true });
}

function watch(place: FocusPlace | null): void {
  last = place;
  sizes?.disconnect();
  if (place) sizes?.observe(place.element);
}

function placeOf(element: HTMLElement): FocusPlace {
  const around = [];
  let child: Element = element;
  while (child.parentElement && child.parentElement !== document.body) {
    const parent = child.parentElement;
    around.push({ parent, index: [...parent.children].indexOf(child) });
    child = parent;
  }
  return { element, around };
}

function focusNear({ around }: FocusPlace): void {
  for (const { parent, index } of around) {
    if (!isReachable(parent)) {
      if (parent.isConnected && parent.matches(SCREEN)) return;
      continue;
    }
    const next = nearest(parent, index);
    if (!next) continue;
    next.focus({ preventScroll: true, focusVisible: hasOwnKeys() });
    return;
  }
  beginAtHeading(document);
}

/** What the user can go on with at this child or behind it, else before it. */
function nearest(parent: Element, index: number): HTMLElement | undefined {
  const child = parent.children[index];
  const all = [...parent.querySelectorAll<HTMLElement>(FOCUSABLE)];
  const isBehind = (element: Element) =>
    child !== undefined &&
    (child.contains(element) ||
      (child.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0);
  return (
    all.find((element) => isBehind(element) && canTakeFocus(element)) ??
    all.reverse().find((element) => !isBehind(element) && canTakeFocus(element))
  );
}

/** A field would bring up the soft keyboard, which nobody has asked for. */
function canTakeFocus(element: HTMLElement): boolean {
  return element.tabIndex >= 0 && isReachable(element) && (hasOwnKeys() || !isTextField(element));
}

function isReachable(element: Element | null | undefined): boolean {
  return !!element && element.getClientRects().length > 0 && element.closest("[inert]") === null;
}
