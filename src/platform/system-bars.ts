/** What the browser draws around the page: its bars, its own controls, the ground behind the app. */

/**
 * The splash screen of the next start reads the colour back, so that the app does not flash in the
 * other theme's colour while the settings are still on their way. index.html knows this key.
 */
const LAST_BACKGROUND_KEY = "kawung-ide.background";

/** Light content stands on a dark ground; the browser draws its own controls to match. */
export function setStatusBarContent(content: "light" | "dark"): void {
  document.documentElement.style.colorScheme = content === "light" ? "dark" : "light";
}

export function setWindowBackground(color: string): void {
  document.documentElement.style.backgroundColor = color;
  document.querySelector('meta[name="theme-color"]')?.setAttribute("content", color);
  try {
    localStorage.setItem(LAST_BACKGROUND_KEY, color);
  } catch {
    // A browser that keeps nothing starts in the dark colour.
  }
}
