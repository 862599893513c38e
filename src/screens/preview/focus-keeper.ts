/** Knows what had the focus before a previewed page took it, to give it back. */
export interface FocusKeeper {
  takeBack(): void;
  end(): void;
}

export function keepFocus(): FocusKeeper {
  let owner: HTMLElement | null = null;
  /**
   * Whoever goes from one control to the next with the keyboard wants to get into the page, too. And whoever
   * was in the page before this one goes on here.
   */
  let isWanted = document.activeElement instanceof HTMLIFrameElement;
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true };
  const noteKey = ({ key }: KeyboardEvent) => {
    isWanted = key === "Tab";
  };
  const noteLeft = ({ target }: FocusEvent) => {
    owner = target instanceof HTMLElement ? target : null;
  };
  const noteTaken = ({ target }: FocusEvent) => {
    if (target instanceof HTMLIFrameElement) return;
    isWanted = false;
    owner = null;
  };
  window.addEventListener("keydown", noteKey, options);
  document.addEventListener("focusout", noteLeft, options);
  document.addEventListener("focusin", noteTaken, options);
  return {
    takeBack() {
      const { activeElement } = document;
      if (isWanted || !(activeElement instanceof HTMLIFrameElement)) return;
      if (owner) owner.focus({ preventScroll: true });
      else activeElement.blur();
    },
    end: () => ended.abort(),
  };
}
