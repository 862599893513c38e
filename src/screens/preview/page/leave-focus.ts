/**
 * Until the user has touched the page, what he types is for the editor beside it. A page that is shown
 * anew at each pause in typing would otherwise take the keyboard each time.
 */
import { buildPageMessage } from "../page-message.ts";

export function leaveFocus(send: (text: string) => void): void {
  const isTouched = () => navigator.userActivation?.hasBeenActive ?? true;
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
  // A dialog, a label or a selected text brings it along, too; then the app takes it back.
  window.addEventListener("focus", () => send(buildPageMessage("focus", {})));
}
