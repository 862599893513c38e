/**
 * Text that comes as a whole. Programs that ask for it get marks around such a text, and then an Enter
 * in it runs nothing.
 */
import type { Terminal } from "@xterm/xterm";
import { limitPasteText } from "../web-messages.ts";
import { sendToApp } from "./app-channel.ts";

/**
 * The mark that ends a paste, and all control characters but tabs and line breaks: the system takes
 * Ctrl+Z or Ctrl+\ in a text for the key, the shell leaves the paste, and what follows would run.
 */
const NO_TEXT = /\x1b\[201~|[\x00-\x08\x0b\x0c\x0e-\x1f\x7f-\x9f]/g;

/** Every paste takes this way: what is too long is cut here, and its user hears of that. */
export function pasteInto(terminal: Terminal, copied: string): void {
  const { text, truncated } = limitPasteText(copied);
  terminal.paste(text.replace(NO_TEXT, ""));
  if (truncated) sendToApp({ type: "paste-cut" });
}

/** What the browser's own menu or a keyboard pastes takes the same way. */
export function followPastes(paste: (text: string) => void): void {
  document.addEventListener(
    "paste",
    (event) => {
      // Else the emulator sends it as it is, and the browser writes it into the emulator's field.
      event.stopPropagation();
      event.preventDefault();
      paste(event.clipboardData?.getData("text/plain") ?? "");
    },
    true,
  );
}
