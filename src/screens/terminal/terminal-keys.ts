/** What the keys beside the soft keyboard send, and how sticky Ctrl and Alt change typed text. */
import type { TerminalTabStatus } from "./tab-rules.ts";

export interface TerminalModifiers {
  ctrl: boolean;
  alt: boolean;
}

export type TerminalKey =
  | "escape"
  | "tab"
  | "up"
  | "down"
  | "right"
  | "left"
  | "home"
  | "end"
  | "pageup"
  | "pagedown"
  | "delete";

export const NO_MODIFIERS: Readonly<TerminalModifiers> = { ctrl: false, alt: false };

const ESC = "\x1b";
/** The last byte of the key's sequence, and the number in front of it when it ends in "~". */
const CURSOR_KEYS = { up: "A", down: "B", right: "C", left: "D", home: "H", end: "F" } as const;
const NUMBERED_KEYS = { pageup: 5, pagedown: 6, delete: 3 } as const;

export function terminalControlSequence(
  key: TerminalKey,
  { ctrl, alt }: TerminalModifiers = NO_MODIFIERS,
): string {
  const modifier = ctrl || alt ? 1 + (alt ? 2 : 0) + (ctrl ? 4 : 0) : null;
  switch (key) {
    case "escape":
      return alt ? ESC + ESC : ESC;
    case "tab":
      return alt && !ctrl ? `${ESC}\t` : "\t";
    case "pageup":
    case "pagedown":
    case "delete":
      return `${ESC}[${NUMBERED_KEYS[key]}${modifier === null ? "" : `;${modifier}`}~`;
    default:
      return `${ESC}[${modifier === null ? "" : `1;${modifier}`}${CURSOR_KEYS[key]}`;
  }
}

/** The page keys move the view, unless a modifier makes them keys for the program. */
export function isViewportScrollKey(
  key: TerminalKey,
  { ctrl, alt }: TerminalModifiers,
): key is "pageup" | "pagedown" {
  return (key === "pageup" || key === "pagedown") && !ctrl && !alt;
}

/** The control character that Ctrl makes of a character, or null. */
export function ctrlByte(character: string): string | null {
  if (character.length !== 1) return null;
  if (character === " ") return "\x00";
  if (character === "?") return "\x7f";
  const code = character.toUpperCase().charCodeAt(0);
  return code >= 0x40 && code <= 0x5f ? String.fromCharCode(code & 0x1f) : null;
}

export function applyStickyModifiers(text: string, { ctrl, alt }: TerminalModifiers): string {
  const typed = ctrl ? (ctrlByte(text) ?? text) : text;
  return alt ? ESC + typed : typed;
}

export function shouldAcceptTerminalInput(status: TerminalTabStatus): boolean {
  return status === "running";
}

/** `code` is 128 plus the signal's number when one ended the shell, and negative when unknown. */
export function describeTerminalExit(code: number): string {
  if (code >= 129 && code <= 192) return `Sesi berakhir oleh sinyal ${code - 128}.`;
  if (code < 0) return "Sesi berakhir (kode keluar tidak diketahui).";
  return `Sesi berakhir (kode keluar ${code}).`;
}
