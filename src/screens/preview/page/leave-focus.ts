/**
 * Until the user has touched the page, what he types is for the editor beside it. A page that is shown
 * anew at each pause in typing would otherwise take the keyboard each time. Of the other ways to it the app takes
 * it back (`focus-keeper.ts`).
 */
export function leaveFocus(): void {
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
}
