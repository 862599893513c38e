/** What a mouse asks of controls that were made for fingers. A finger never notices any of it. */

/** A row whose touch areas reach a little beyond it still only moves sideways. In CSS pixels. */
const SLOP = 12;

/** To be called once, at the start. */
export function followMouse(): void {
  window.addEventListener("wheel", pushRow, { passive: true });
  window.addEventListener("pointerover", tellName, { passive: true });
}

/** The wheel pushes a row to the side where it has nothing to move up or down. */
function pushRow({ target, deltaX, deltaY, ctrlKey, shiftKey }: WheelEvent): void {
  if (deltaX !== 0 || ctrlKey || shiftKey) return;
  let row: Element | null = null;
  for (let part = target; part instanceof Element; part = part.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(part);
    if (scrolls(overflowY) && part.scrollHeight > part.clientHeight + SLOP) return;
    if (scrolls(overflowX) && part.scrollWidth > part.clientWidth) row ??= part;
  }
  row?.scrollBy({ left: deltaY, behavior: "instant" });
}

function scrolls(overflow: string): boolean {
  return overflow === "auto" || overflow === "scroll";
}

/**
 * The browser shows a title to whom the mouse rests on a sign. It is there only then: a screen reader has
 * read the same words as the button's name.
 */
function tellName({ target, pointerType }: PointerEvent): void {
  if (pointerType !== "mouse" || !(target instanceof Element)) return;
  const button = target.closest("button[aria-label]");
  if (!button || button.hasAttribute("title")) return;
  const name = button.getAttribute("aria-label") ?? "";
  if (name === button.textContent) return;
  const description = button.getAttribute("aria-description");
  button.setAttribute("title", description === null ? name : `${name}\n${description}`);
  button.addEventListener("pointerleave", () => button.removeAttribute("title"), { once: true });
}
