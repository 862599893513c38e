/**
 * Keeps the keyboard where the user is. A previewed page has many ways to take the focus without being asked, and would
 * then read what he types for the editor. So the focus goes back at once, until he has touched the page or gone there by
 * keyboard.
 */
export interface FocusKeeper {
  /** The user is in the page, or was in the one before it: what is typed there is meant for it. */
  readonly isInPage: boolean;
  /** The user has touched the page, which from now on may have the keyboard. */
  welcome(): void;
  end(): void;
}

/** Also true for the next page, which takes the place of this one while he types into a field there. */
let isInside = false;

/** `place` holds the page's frame. `onTheft` is told each time that the page has taken the focus. */
export function keepFocus(place: HTMLElement, onTheft: () => void): FocusKeeper {
  let isWelcome = false;
  /** What had the focus before the page. */
  let owner: HTMLElement | null = null;
  let lastKey: KeyboardEvent | null = null;
  /**
   * The frame that had to give the focus back. Perhaps wrongly: when the user taps a field in the page, the page has
   * the focus before it can tell of the tap.
   */
  let robbed: HTMLElement | null = null;
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true };
  const frameInFocus = () => {
    const { activeElement } = document;
    return activeElement instanceof HTMLIFrameElement && place.contains(activeElement)
      ? activeElement
      : null;
  };
  const noteKey = (event: KeyboardEvent) => {
    lastKey = event;
    robbed = null;
  };
  const noteLeft = ({ target }: FocusEvent) => {
    owner = target instanceof HTMLElement ? target : null;
  };
  const noteTaken = ({ target }: FocusEvent) => {
    if (target instanceof HTMLIFrameElement) return;
    isInside = false;
    lastKey = null;
    owner = null;
    robbed = null;
  };
  const noteFrame = () => {
    if (frameInFocus() === null) return;
    // In the editor this key indents, and leads nowhere.
    const isTabbed = lastKey?.key === "Tab" && !lastKey.defaultPrevented;
    isInside ||= isWelcome || isTabbed;
    // While the focus is changing, nobody else can get it.
    if (!isInside) setTimeout(takeBack);
  };
  const takeBack = () => {
    const frame = frameInFocus();
    if (frame === null || isInside) return;
    if (owner) owner.focus({ preventScroll: true });
    else frame.blur();
    robbed = frame;
    onTheft();
  };
  window.addEventListener("keydown", noteKey, options);
  document.addEventListener("focusout", noteLeft, options);
  document.addEventListener("focusin", noteTaken, options);
  window.addEventListener("blur", noteFrame, { signal: ended.signal });
  return {
    get isInPage() {
      return isInside;
    },
    welcome() {
      isWelcome = true;
      isInside ||= frameInFocus() !== null;
      robbed?.focus({ preventScroll: true });
      robbed = null;
    },
    end: () => ended.abort(),
  };
}
