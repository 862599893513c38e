/** What the browser draws around the page: its bars, its own controls, the ground behind the app. */

/**
 * The splash screen of the next start reads the colour back, so that the app does not flash in the
 * other theme's colour while the settings are still on their way. It is a cookie because each start of
 * the device host has a port of its own, and of all that a browser keeps only cookies outlive that.
 * index.html knows its name.
 */
const LAST_BACKGROUND_COOKIE = "kawung-background";
const ONE_YEAR_S = 31_536_000;

/** Light content stands on a dark ground; the browser draws its own controls to match. */
export function setStatusBarContent(content: "light" | "dark"): void {
  document.documentElement.style.colorScheme = content === "light" ? "dark" : "light";
}

export function setWindowBackground(color: string): void {
  document.documentElement.style.backgroundColor = color;
  document.querySelector('meta[name="theme-color"]')?.setAttribute("content", color);
  const value = encodeURIComponent(color);
  // biome-ignore lint/suspicious/noDocumentCookie: the other way to set one is missing in some browsers.
  document.cookie = `${LAST_BACKGROUND_COOKIE}=${value}; max-age=${ONE_YEAR_S}; path=/; samesite=strict`;
}
