/**
 * Text that comes as a whole. Programs that ask for it get marks around such a text, and then an Enter
 * in it runs nothing.
 */
import type { Terminal } from "@xterm/xterm";

const END_MARK = "\x1b[201~";

/** A copied text can bring the end mark along, and what follows it would run. */
export function pasteInto(terminal: Terminal, text: string): void {
  let pasted = text;
  // Without the one in its middle, two halves can make another.
  while (pasted.includes(END_MARK)) pasted = pasted.replaceAll(END_MARK, "");
  terminal.paste(pasted);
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
