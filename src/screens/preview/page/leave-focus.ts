/**
 * Until the user has touched the page, what he types is for the editor beside it. A page that is shown
 * anew at each pause in typing would otherwise take the keyboard each time.
 */
import { buildPageMessage } from "../page-message.ts";

export function leaveFocus(send: (text: string) => void): void {
  const { userActivation } = navigator;
  const isTouched = () => userActivation?.hasBeenActive ?? true;
  const focusWindow = window.focus;
  window.focus = () => {
    if (isTouched()) focusWindow.call(window);
  };
  for (const { prototype } of [HTMLElement, SVGElement]) {
    const { focus } = prototype;
    prototype.focus = function (options) {
      if (isTouched()) focus.call(this, options);
    };
  }
  // A dialog, a label or a selected text brings it along, too; then the app takes it back. Not from a user
  // whose screen reader or dictation has put him into a field: nothing else than the focus tells of that.
  window.addEventListener("focus", () => {
    if (!userActivation?.hasBeenActive) send(buildPageMessage("focus", {}));
  });
}
