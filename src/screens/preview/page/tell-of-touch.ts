/**
 * Tells when the user has touched the page: what it does before is not his wish. The marks that the browser puts on
 * its own events cannot be forged.
 */
import { TOUCHES } from "../page-message.ts";

export function tellOfTouch(post: (touch: number) => void): void {
  const { userActivation } = navigator;
  const { get } =
    Object.getOwnPropertyDescriptor(window.UserActivation?.prototype, "hasBeenActive") ?? {};
  const hasBeenActive = get?.bind(userActivation);
  let hasKeys = false;
  window.addEventListener(
    "pointerdown",
    (event) => {
      if (event.isTrusted) post(TOUCHES.finger);
    },
    true,
  );
  window.addEventListener(
    "keydown",
    (event) => {
      if (!event.isTrusted) return;
      hasKeys = true;
      post(TOUCHES.key);
    },
    true,
  );
  // Of a user whose screen reader or dictation has put him into a field nothing else tells. Keys may be meant for
  // the editor, from which the page has taken the focus.
  window.addEventListener("focus", () => {
    if (!hasKeys && hasBeenActive?.()) post(TOUCHES.finger);
  });
}
