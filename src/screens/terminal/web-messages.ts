/**
 * The messages between the terminal's tab and the page that draws it. Each is the JSON text of an
 * object with a `type`. Bytes travel as base64; typed and pasted text as the base64 of its UTF-8 bytes.
 */
import { MAX_TERMINAL_COLUMNS } from "../../platform/device-protocol.ts";
import type { TerminalColors } from "../../ui/theme/palettes.ts";
import { MAX_TERMINAL_SEARCH_MATCHES } from "./scrollback-search.ts";

/** How the page is to look, and to sound. */
export interface TerminalLook {
  /** CSS pixels. */
  fontSize: number;
  theme: TerminalColors;
  /** Screen readers find the lines and are told of new ones. Long output takes a third longer then. */
  isReadAloud: boolean;
}

/** To the page. On the way every message gets a `seq`, one higher than the last. */
export type TerminalAppMessage =
  | { type: "output" | "replay" | "paste"; data: string }
  | {
      type:
        | "reset-view"
        | "focus"
        | "copy"
        | "scroll-bottom"
        | "search-invalidate"
        | "search-clear";
    }
  | ({ type: "config" } & TerminalLook)
  | { type: "stdin"; enabled: boolean }
  | { type: "scroll"; pages: -1 | 1 }
  | { type: "search"; query: string; direction: -1 | 1 };

/** From the page. */
export type TerminalWebMessage =
  | { type: "ready" | "resize"; rows: number; cols: number }
  /** The user wants to get to the app's own buttons: each other key is for the program. */
  | { type: "leave" }
  | { type: "input"; data: string }
  /** The input before it was the beginning of a longer text. */
  | { type: "paste-cut" }
  | { type: "selection"; text: string; truncated: boolean }
  /** `index` is -1 while no match is shown. */
  | { type: "search-result"; index: number; total: number; capped: boolean }
  | { type: "scroll-state"; linesFromBottom: number };

export const TERMINAL_SCROLLBACK_LINES = 5000;
/** These three count UTF-16 units. */
export const MAX_WEB_MESSAGE_CHARS = 300_000;
export const MAX_PASTE_CHARS = 32_768;
export const MAX_SELECTION_CHARS = 65_536;

const MAX_LINES_FROM_BOTTOM = 6000;
const BASE64 = /^[A-Za-z0-9+/]*={0,2}$/;

/** Null for whatever the page doesn't send by itself. */
export function parseTerminalWebMessage(raw: unknown): TerminalWebMessage | null {
  if (typeof raw !== "string" || raw === "" || raw.length > MAX_WEB_MESSAGE_CHARS) return null;
  let value: unknown;
  try {
    value = JSON.parse(raw);
  } catch {
    return null;
  }
  if (typeof value !== "object" || value === null) return null;
  const message: Record<string, unknown> = { ...value };
  switch (message.type) {
    case "ready":
    case "resize":
      return readSize(message.type, message);
    case "leave":
    case "paste-cut":
      return { type: message.type };
    case "input": {
      const { data } = message;
      const isBase64 = typeof data === "string" && data.length % 4 === 0 && BASE64.test(data);
      return isBase64 ? { type: "input", data } : null;
    }
    case "selection":
      return readSelection(message);
    case "search-result":
      return readSearchResult(message);
    case "scroll-state": {
      const { linesFromBottom } = message;
      return isWithin(linesFromBottom, 0, MAX_LINES_FROM_BOTTOM)
        ? { type: "scroll-state", linesFromBottom }
        : null;
    }
    default:
      return null;
  }
}

function readSize(
  type: "ready" | "resize",
  { rows, cols }: Record<string, unknown>,
): TerminalWebMessage | null {
  return isDimension(rows) && isDimension(cols)
    ? { type, rows: Math.trunc(rows), cols: Math.trunc(cols) }
    : null;
}

function readSelection({ text, truncated }: Record<string, unknown>): TerminalWebMessage | null {
  if (typeof text !== "string") return null;
  return {
    type: "selection",
    text: text.slice(0, MAX_SELECTION_CHARS),
    truncated: truncated === true || text.length > MAX_SELECTION_CHARS,
  };
}

function readSearchResult({
  index,
  total,
  capped,
}: Record<string, unknown>): TerminalWebMessage | null {
  if (!isWithin(total, 0, MAX_TERMINAL_SEARCH_MATCHES) || !isWithin(index, -1, total - 1)) {
    return null;
  }
  return { type: "search-result", index, total, capped: capped === true };
}

/** Rows or columns. Fractions are cut off afterwards, so the largest size may carry one. */
function isDimension(value: unknown): value is number {
  return typeof value === "number" && value >= 1 && value < MAX_TERMINAL_COLUMNS + 1;
}

function isWithin(value: unknown, least: number, most: number): value is number {
  return Number.isInteger(value) && Number(value) >= least && Number(value) <= most;
}

/** Never fails: what is no UTF-8 becomes U+FFFD. */
export function utf8Decode(bytes: Uint8Array): string {
  return new TextDecoder("utf-8", { ignoreBOM: true }).decode(bytes);
}

/** Cuts a pasted text without splitting a character. */
export function limitPasteText(text: string): { text: string; truncated: boolean } {
  if (text.length <= MAX_PASTE_CHARS) return { text, truncated: false };
  const last = text.charCodeAt(MAX_PASTE_CHARS - 1);
  const splitsPair = last >= 0xd800 && last <= 0xdbff;
  return {
    text: text.slice(0, splitsPair ? MAX_PASTE_CHARS - 1 : MAX_PASTE_CHARS),
    truncated: true,
  };
}
