/**
 * The script of the terminal page: draws what the app sends, and reports size, scroll position, search
 * and selection.
 */
import type { Terminal } from "@xterm/xterm";
import { base64ToBytes } from "../../../platform/base64.ts";
import { MAX_TERMINAL_ROWS } from "../../../platform/device-protocol.ts";
import { refuseDroppedFiles } from "../../../platform/dropped-files.ts";
import {
  MAX_SELECTION_CHARS,
  TERMINAL_SCROLLBACK_LINES,
  type TerminalLook,
} from "../web-messages.ts";
import { followApp, sendToApp } from "./app-channel.ts";
import { createBufferSearch } from "./buffer-search.ts";
import { writeCalmly } from "./calm-writing.ts";
import { blinkCalmly } from "./cursor-blink.ts";
import { followDesk } from "./desk-input.ts";
import { changeLook, fillHost, openEmulator } from "./emulator.ts";
import { createInputGate } from "./input-gate.ts";
import { followPastes, pasteInto } from "./pasting.ts";
import { followSoftKeyboard } from "./soft-keyboard.ts";
import { followTouches } from "./touch-input.ts";
import { createWriteQueue } from "./write-queue.ts";

/** What the page looks like from its first moment on; the document puts it in front of this script. */
declare const config: TerminalLook;

const PAGE_UP = "\x1b[5~";
const PAGE_DOWN = "\x1b[6~";

/**
 * Wires the parts once. The emulator is opened first, because the soft keyboard and the cursor's
 * blinking attach to its hidden field. The message handlers are in place before "ready" goes out
 * two frames later.
 */
function startPage(host: HTMLElement): void {
  const terminal = openEmulator(host, config);
  const requestFit = fillHost(host, terminal);
  const reportScroll = createScrollReport(terminal);
  const gate = createInputGate(host, terminal);
  const search = createBufferSearch(terminal);
  const queue = createWriteQueue(
    writeCalmly(terminal),
    TERMINAL_SCROLLBACK_LINES + MAX_TERMINAL_ROWS,
    reportScroll,
  );
  const stopGlide = followTouches(host, terminal, gate.send);
  followSoftKeyboard(terminal);
  refuseDroppedFiles();
  blinkCalmly(host, terminal);

  const paste = (text: string) => {
    // Asked before pasteInto, which would report a cut text even when the closed gate then drops
    // it.
    if (!gate.isOpen()) return;
    pasteInto(terminal, text);
    terminal.focus();
  };
  followPastes(paste);
  const copy = () => {
    const text = terminal.getSelection();
    const truncated = text.length > MAX_SELECTION_CHARS;
    sendToApp({ type: "selection", text: text.slice(0, MAX_SELECTION_CHARS), truncated });
  };
  followDesk(host, terminal, gate.send, copy, () => sendToApp({ type: "leave" }));

  followApp({
    output: ({ data }) => {
      // Drops the matches but leaves the selection, from which the next find goes on.
      search.forget();
      queue.add(base64ToBytes(data), false);
    },
    replay: ({ data }) => queue.add(base64ToBytes(data), true),
    "reset-view": () => {
      search.drop();
      // A glide left running would go on scrolling the new view.
      stopGlide();
      gate.setOpen(false);
      queue.startView();
      reportScroll();
    },
    config: (look) => {
      changeLook(terminal, look);
      // Another font size changes the cells but not the host, so the resize observer wouldn't
      // notice it.
      requestFit();
    },
    stdin: ({ enabled }) => gate.setOpen(enabled),
    focus: () => {
      if (gate.isOpen()) terminal.focus();
    },
    paste: ({ data }) => paste(new TextDecoder().decode(base64ToBytes(data))),
    copy,
    scroll: ({ pages }) => {
      stopGlide();
      // The alternate buffer has no history to scroll. There only the sign counts: -2 sends a
      // single Page Up, while the normal buffer moves two pages back.
      if (terminal.buffer.active.type === "alternate") gate.send(pages < 0 ? PAGE_UP : PAGE_DOWN);
      else terminal.scrollPages(pages);
    },
    "scroll-bottom": () => {
      stopGlide();
      terminal.scrollToBottom();
      reportScroll();
    },
    search: ({ query, direction }) =>
      sendToApp({ type: "search-result", ...search.find(query, direction) }),
    "search-invalidate": () => search.drop(),
    "search-clear": () => {
      search.drop();
      terminal.scrollToBottom();
    },
  });

  terminal.onData((text) => {
    // Data comes not only from keys: the emulator also answers queries that it finds in the
    // output. Replayed output holds old queries, and answering them again would reach the program
    // as typed text.
    if (!queue.isReplaying()) gate.send(text);
  });
  terminal.onResize(({ rows, cols }) => {
    // Matches are kept by row and column, which no longer hold once the text is folded to another
    // width.
    search.drop();
    sendToApp({ type: "resize", rows, cols });
    reportScroll();
  });
  terminal.onScroll(reportScroll);

  requestFit();
  // Callbacks of a frame run in the order of their requests. So the first fit is done when this
  // one asks for a second, and "ready" follows that one in the next frame, with the size fitted by
  // then.
  requestAnimationFrame(() => {
    requestFit();
    requestAnimationFrame(() =>
      sendToApp({ type: "ready", rows: terminal.rows, cols: terminal.cols }),
    );
  });
}

/** Tells the app how far the view is from the newest output, whenever that has changed. */
function createScrollReport(terminal: Terminal): () => void {
  let last = 0;
  return () => {
    const { baseY, viewportY } = terminal.buffer.active;
    // With baseY 500 and viewportY 480 the app hears 20; at the bottom it is 0, which is also the
    // starting value, so an untouched view reports nothing.
    const linesFromBottom = Math.max(0, baseY - viewportY);
    if (linesFromBottom === last) return;
    last = linesFromBottom;
    sendToApp({ type: "scroll-state", linesFromBottom });
  };
}

const host = document.getElementById("terminal");
if (host) {
  // Passed for success and failure alike, so a font that can't be loaded doesn't keep the page
  // from starting.
  const start = () => startPage(host);
  // The emulator measures its characters once, so the font comes first.
  document.fonts.load(`${config.fontSize}px JetBrainsMono`).then(start, start);
}
