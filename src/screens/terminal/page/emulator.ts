/** The emulator as this app uses it: how it looks, and how many rows and columns fill its place. */
import type { FitAddon as Fit } from "@xterm/addon-fit";
import { Unicode11Addon } from "@xterm/addon-unicode11";
import type { Terminal as Emulator, ITheme } from "@xterm/xterm";
import type { TerminalColors } from "../../../ui/theme/palettes.ts";
import { TERMINAL_SCROLLBACK_LINES, type TerminalLook } from "../web-messages.ts";

/** The emulator's own scripts have left these. */
declare const Terminal: typeof Emulator;
declare const FitAddon: { FitAddon: typeof Fit };

const FONT = "JetBrainsMono, monospace";
/** Of text and its background, as the guidelines for readable pages ask for it. */
const LEAST_CONTRAST = 4.5;
/** What a screen reader says of the field that is typed into, and in the place of what it would never finish. */
const SPOKEN = {
  promptLabel: "Masukan terminal, Ctrl+F6 menuju tombolnya",
  tooMuchOutput: "Keluaran terlalu panjang untuk dibacakan",
};

export function openEmulator(host: HTMLElement, { fontSize, theme }: TerminalLook): Emulator {
  Object.assign(Terminal.strings, SPOKEN);
  const terminal = new Terminal({
    // The emulator counts its tables of character widths among what may still change.
    allowProposedApi: true,
    allowTransparency: false,
    convertEol: false,
    cursorBlink: true,
    cursorStyle: "block",
    disableStdin: true,
    fontFamily: FONT,
    fontSize,
    // Of the font's own, which is a third more than its size: a small screen needs its rows.
    lineHeight: 1,
    scrollback: TERMINAL_SCROLLBACK_LINES,
    scrollOnEraseInDisplay: true,
    // A program's links open nothing.
    linkHandler: { activate: () => {} },
    // Programs choose their colours for other palettes.
    minimumContrastRatio: LEAST_CONTRAST,
    theme: toEmulatorTheme(theme),
  });
  // An emoji takes two cells, as the shell counts it: else the cursor would stand beside the text that is edited.
  terminal.loadAddon(new Unicode11Addon());
  terminal.unicode.activeVersion = "11";
  terminal.open(host);
  // Asks the soft keyboard for single letters; words that it holds back would reach no program yet.
  terminal.textarea?.setAttribute("autocomplete", "off");
  return terminal;
}

export function changeLook(
  terminal: Emulator,
  { fontSize, theme, isReadAloud }: TerminalLook,
): void {
  terminal.options.screenReaderMode = isReadAloud;
  terminal.options.fontSize = fontSize;
  terminal.options.theme = toEmulatorTheme(theme);
  document.body.style.backgroundColor = theme.background;
  document.body.style.color = theme.foreground;
}

/** Keeps the emulator as large as its host. Returns the way to ask for it when the text has another size. */
export function fillHost(host: HTMLElement, terminal: Emulator): () => void {
  const addon = new FitAddon.FitAddon();
  terminal.loadAddon(addon);
  let isRequested = false;
  const requestFit = () => {
    if (isRequested) return;
    isRequested = true;
    requestAnimationFrame(() => {
      isRequested = false;
      // A hidden page has no size, and the text must not be folded to that.
      if (host.clientWidth === 0 || host.clientHeight === 0) return;
      try {
        addon.fit();
      } catch {
        // The size of a character isn't known yet; the next request tries again.
      }
    });
  };
  new ResizeObserver(requestFit).observe(host);
  window.addEventListener("resize", requestFit);
  screen.orientation?.addEventListener("change", requestFit);
  return requestFit;
}

function toEmulatorTheme(colors: TerminalColors): ITheme {
  return { ...colors, cursorAccent: colors.background };
}
