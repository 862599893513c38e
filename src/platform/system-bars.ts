/** What the browser draws around the page: its bars, its own controls, the ground behind the app. */
import { BACKGROUND_RECORD } from "./device-protocol.ts";
import { keyValue } from "./key-value.ts";

/** index.html sets it before the first paint. */
const SPLASH_VARIABLE = "--splash";

/** Light content stands on a dark ground; the browser draws its own controls to match. */
export function setStatusBarContent(content: "light" | "dark"): void {
  document.documentElement.style.colorScheme = content === "light" ? "dark" : "light";
}

/**
 * The device keeps the colour for the next start, so that the splash screen does not flash in the
 * other theme's colour while the settings are still on their way.
 */
export function setWindowBackground(color: string): void {
  const { style } = document.documentElement;
  style.backgroundColor = color;
  document.querySelector('meta[name="theme-color"]')?.setAttribute("content", color);
  if (style.getPropertyValue(SPLASH_VARIABLE) === color) return;
  style.setProperty(SPLASH_VARIABLE, color);
  keyValue.set(BACKGROUND_RECORD, color).catch(() => {});
}
