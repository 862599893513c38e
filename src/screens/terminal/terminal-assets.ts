/** The emulator and its font as texts: the terminal page carries all that it needs. */

import font from "@fontsource/jetbrains-mono/files/jetbrains-mono-latin-400-normal.woff2?inline";
import fitAddon from "@xterm/addon-fit/lib/addon-fit.js?raw";
import { version as fitAddonVersion } from "@xterm/addon-fit/package.json";
import styles from "@xterm/xterm/css/xterm.css?raw";
import emulator from "@xterm/xterm/lib/xterm.js?raw";
import { version as emulatorVersion } from "@xterm/xterm/package.json";

export const TERMINAL_CSS = styles;
export const TERMINAL_EMULATOR_JS = withoutMap(emulator);
export const TERMINAL_FIT_JS = withoutMap(fitAddon);
/** WOFF2: a third of the size of the same font as TrueType. */
export const TERMINAL_FONT_BASE64 = font.slice(font.indexOf(",") + 1);
export const TERMINAL_ASSET_VERSIONS = { emulator: emulatorVersion, fitAddon: fitAddonVersion };

/** The page can't load the map, and trying would be reported as a breach of its policy. */
function withoutMap(script: string): string {
  return script.replace(/\n\/\/# sourceMappingURL=.*\s*$/, "");
}
