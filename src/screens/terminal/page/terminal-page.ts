/**
 * The script of the terminal page: draws what the app sends, reports size, scroll position, search and
 * selection, and lets typed text through only while a session runs.
 */
import type { ITheme } from "@xterm/xterm";
import type { TerminalColors } from "../../../ui/theme/palettes.ts";
import {
  MAX_SELECTION_CHARS,
  TERMINAL_SCROLLBACK_LINES,
  type TerminalWebMessage,
} from "../web-messages.ts";
import { createBufferSearch } from "./buffer-search.ts";
import { countCellsLikeShell } from "./cell-widths.ts";
import { followPastes, pasteInto } from "./pasting.ts";
import { followSoftKeyboard } from "./soft-keyboard.ts";
import { followTouches } from "./touch-input.ts";
import { createWriteQueue } from "./write-queue.ts";

/** What the page looks like from its first moment on; changes come as messages. */
export interface TerminalPageConfig {
  /** CSS pixels. */
  fontSize: number;
  theme: TerminalColors;
}

/** The document puts it in front of this script. */
declare const config: TerminalPageConfig;
/** The emulator's own scripts have left these. */
declare const Terminal: typeof import("@xterm/xterm").Terminal;
declare const FitAddon: typeof import("@xterm/addon-fit");

declare global {
  interface Window {
    /** Set by whoever shows the page; missing when it is opened by itself. */
    sendToApp?: (text: string) => void;
  }
}

const FONT = "JetBrainsMono, monospace";
const ENCODE_SLICE = 8192;
/** The most that a terminal shows at a time. */
const MAX_ROWS = 500;
/** Of text and its background, as the guidelines for readable pages ask for it. */
const LEAST_CONTRAST = 4.5;

function startPage(host: HTMLElement): void {
  const terminal = new Terminal({
    // The emulator counts its tables of character widths among what may still change.
    allowProposedApi: true,
    allowTransparency: false,
    convertEol: false,
    cursorBlink: true,
    cursorStyle: "block",
    disableStdin: true,
    fontFamily: FONT,
    fontSize: config.fontSize,
    // Of the font's own, which is a third more than its size: a small screen needs its rows.
    lineHeight: 1,
    scrollback: TERMINAL_SCROLLBACK_LINES,
    scrollOnEraseInDisplay: true,
    // A program's links open nothing.
    linkHandler: { activate: () => {} },
    // Programs choose their colours for other palettes.
    minimumContrastRatio: LEAST_CONTRAST,
    theme: toTheme(config.theme),
  });
  const fitAddon = new FitAddon.FitAddon();
  terminal.loadAddon(fitAddon);
  countCellsLikeShell(terminal);
  terminal.open(host);
  // Asks the soft keyboard for single letters; words that it holds back would reach no program yet.
  terminal.textarea?.setAttribute("autocomplete", "off");

  let stdinEnabled = false;
  let fitRequested = false;
  let lastLinesFromBottom = 0;
  let lastSeq = 0;

  const send = (message: TerminalWebMessage) => window.sendToApp?.(JSON.stringify(message));

  const sendInput = (text: string) => {
    if (!stdinEnabled || text === "") return;
    send({ type: "input", data: toBase64(new TextEncoder().encode(text)) });
  };

  const reportScroll = () => {
    const { baseY, viewportY } = terminal.buffer.active;
    const linesFromBottom = Math.max(0, baseY - viewportY);
    if (linesFromBottom === lastLinesFromBottom) return;
    lastLinesFromBottom = linesFromBottom;
    send({ type: "scroll-state", linesFromBottom });
  };

  const requestFit = () => {
    if (fitRequested) return;
    fitRequested = true;
    requestAnimationFrame(() => {
      fitRequested = false;
      // A hidden page has no size, and the text must not be folded to that.
      if (host.clientWidth === 0 || host.clientHeight === 0) return;
      try {
        fitAddon.fit();
      } catch {
        // The size of a character isn't known yet; the next request tries again.
      }
    });
  };

  /** Closing also discards what the keyboard has composed, so that it can't reach the next session. */
  const setStdinEnabled = (enabled: boolean) => {
    stdinEnabled = enabled;
    terminal.options.disableStdin = !enabled;
    const composition = host.querySelector<HTMLElement>(".composition-view");
    if (composition) composition.style.display = enabled ? "" : "none";
    if (enabled) return;
    if (terminal.textarea) terminal.textarea.value = "";
    composition?.replaceChildren();
    composition?.classList.remove("active");
    terminal.blur();
  };

  const search = createBufferSearch(terminal);
  const queue = createWriteQueue(terminal, TERMINAL_SCROLLBACK_LINES + MAX_ROWS, reportScroll);
  const stopGlide = followTouches(host, terminal, sendInput);
  followSoftKeyboard(terminal);

  const resetView = () => {
    search.drop();
    stopGlide();
    setStdinEnabled(false);
    queue.startView();
    reportScroll();
  };

  const configure = ({ fontSize, theme }: Record<string, unknown>) => {
    if (typeof fontSize === "number") terminal.options.fontSize = fontSize;
    if (typeof theme === "object" && theme !== null && "background" in theme) {
      const { background } = theme;
      if (typeof background === "string") {
        const colors: TerminalColors = { ...config.theme, ...theme, background };
        terminal.options.theme = toTheme(colors);
        document.body.style.backgroundColor = background;
        document.body.style.color = colors.foreground;
      }
    }
    requestFit();
  };

  const paste = (text: string) => {
    if (!stdinEnabled) return;
    pasteInto(terminal, text);
    terminal.focus();
  };
  followPastes(paste);

  const copy = () => {
    const text = terminal.getSelection();
    const truncated = text.length > MAX_SELECTION_CHARS;
    send({ type: "selection", text: text.slice(0, MAX_SELECTION_CHARS), truncated });
  };

  const scrollPages = (pages: unknown) => {
    if (pages !== -1 && pages !== 1) return;
    stopGlide();
    if (terminal.buffer.active.type === "alternate") sendInput(pages < 0 ? "\x1b[5~" : "\x1b[6~");
    else terminal.scrollPages(pages);
  };

  const handle = (message: Record<string, unknown>) => {
    const { type, data, enabled, query, direction } = message;
    switch (type) {
      case "output":
        if (typeof data !== "string") return;
        search.drop();
        queue.add(fromBase64(data), false);
        return;
      case "replay":
        if (typeof data === "string") queue.add(fromBase64(data), true);
        return;
      case "reset-view":
        resetView();
        return;
      case "config":
        configure(message);
        return;
      case "stdin":
        if (typeof enabled === "boolean") setStdinEnabled(enabled);
        return;
      case "focus":
        if (stdinEnabled) terminal.focus();
        return;
      case "paste":
        if (typeof data === "string") paste(new TextDecoder().decode(fromBase64(data)));
        return;
      case "copy":
        copy();
        return;
      case "scroll":
        scrollPages(message.pages);
        return;
      case "scroll-bottom":
        stopGlide();
        terminal.scrollToBottom();
        reportScroll();
        return;
      case "search":
        if (typeof query !== "string") return;
        send({ type: "search-result", ...search.find(query, direction === -1 ? -1 : 1) });
        return;
      case "search-invalidate":
        search.drop();
        return;
      case "search-clear":
        search.drop();
        terminal.scrollToBottom();
    }
  };

  window.addEventListener("message", (event) => {
    let message: unknown;
    try {
      message = JSON.parse(String(event.data));
    } catch {
      return;
    }
    if (typeof message !== "object" || message === null || !("seq" in message)) return;
    if (typeof message.seq !== "number" || message.seq <= lastSeq) return;
    lastSeq = message.seq;
    handle({ ...message });
  });
  terminal.onData((text) => {
    if (!queue.isReplaying()) sendInput(text);
  });
  terminal.onResize(({ rows, cols }) => {
    search.drop();
    send({ type: "resize", rows, cols });
    reportScroll();
  });
  terminal.onScroll(reportScroll);
  new ResizeObserver(requestFit).observe(host);
  window.addEventListener("resize", requestFit);
  screen.orientation?.addEventListener("change", requestFit);

  requestFit();
  requestAnimationFrame(() => {
    requestFit();
    requestAnimationFrame(() => send({ type: "ready", rows: terminal.rows, cols: terminal.cols }));
  });
}

function toTheme(colors: TerminalColors): ITheme {
  return { ...colors, cursorAccent: colors.background };
}

function toBase64(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += ENCODE_SLICE) {
    binary += String.fromCharCode(...bytes.subarray(start, start + ENCODE_SLICE));
  }
  return btoa(binary);
}

function fromBase64(base64: string): Uint8Array {
  const binary = atob(base64);
  const bytes = new Uint8Array(binary.length);
  for (let i = 0; i < bytes.length; i++) bytes[i] = binary.charCodeAt(i);
  return bytes;
}

const host = document.getElementById("terminal");
if (host) {
  const start = () => startPage(host);
  // The emulator measures its characters once, so the font comes first.
  document.fonts.load(`${config.fontSize}px JetBrainsMono`).then(start, start);
}
