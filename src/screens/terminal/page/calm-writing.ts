/**
 * Hands the emulator a program's output so that the page stays quick. In small pieces, since it pauses
 * only between two of them. And without its scrollbar, which appears whenever the text moves and which a
 * timer hides again: each line of output set that timer anew, which cost twice as much as the line.
 */
import type { Terminal } from "@xterm/xterm";
import type { Emulator } from "./write-queue.ts";

/** The emulator has no option for it, so this reaches for its own parts, and does without what is gone. */
interface Parts {
  _core?: {
    _viewport?: {
      _scrollableElement?: { setRevealOnScroll?: (isRevealed: boolean) => void };
    };
  };
}

/** About forty lines. */
const PIECE_BYTES = 2048;

/** The emulator has been opened. */
export function writeCalmly(terminal: Terminal): Emulator {
  const scrollbar = partsOf(terminal)._core?._viewport?._scrollableElement;
  const reveal = (isRevealed: boolean) => scrollbar?.setRevealOnScroll?.(isRevealed);
  return {
    write(bytes, parsed) {
      reveal(false);
      let start = 0;
      for (; start + PIECE_BYTES < bytes.length; start += PIECE_BYTES) {
        terminal.write(bytes.subarray(start, start + PIECE_BYTES));
      }
      terminal.write(bytes.subarray(start), () => {
        // A finger that scrolls still brings it up.
        reveal(true);
        parsed();
      });
    },
    reset: () => terminal.reset(),
  };
}

function partsOf(terminal: object): Parts {
  return { ...terminal };
}
