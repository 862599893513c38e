/**
 * How many cells a character takes. While a line is edited, the shell counts them by its system's
 * tables, which know today's emoji, and the cursor is only right when the emulator counts alike.
 */
import { Unicode11Addon } from "@xterm/addon-unicode11";
import type { IUnicodeVersionProvider, Terminal } from "@xterm/xterm";

const VERSION = "shell";
/** The add-on's tables end in 2018. Emoji of later years come after this one, and browsers know them. */
const LAST_KNOWN_EMOJI = 0x1f6d5;
const EMOJI = /\p{Emoji_Presentation}/u;
/** Flags are written as two letters of one cell each; the tables take each letter for an emoji. */
const FIRST_FLAG_LETTER = 0x1f1e6;
const LAST_FLAG_LETTER = 0x1f1ff;
const [WIDE, NARROW] = [0x1f600, 0x41];

export function countCellsLikeShell(terminal: Terminal): void {
  const register = (tables: IUnicodeVersionProvider) =>
    terminal.unicode.register({
      version: VERSION,
      wcwidth: (point) => tables.wcwidth(standIn(point)),
      charProperties: (point, before) => tables.charProperties(standIn(point), before),
    });
  // The add-on hands its tables to whatever terminal it is given.
  const receiver: Terminal = Object.create(terminal, { unicode: { value: { register } } });
  new Unicode11Addon().activate(receiver);
  terminal.unicode.activeVersion = VERSION;
}

/** A character whose width the tables know. */
function standIn(point: number): number {
  if (point >= FIRST_FLAG_LETTER && point <= LAST_FLAG_LETTER) return NARROW;
  const isLater = point > LAST_KNOWN_EMOJI && EMOJI.test(String.fromCodePoint(point));
  return isLater ? WIDE : point;
}
