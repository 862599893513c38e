/** Script errors that a previewed page tells of, and the short list of them to show. */
import { parsePageMessage } from "./page-message.ts";

export interface PageErrors {
  readonly items: readonly PageError[];
  /** Further errors that are not listed. */
  readonly suppressed: number;
}

export interface PageError {
  readonly message: string;
  /** How many times in a row. */
  readonly count: number;
}

export const MAX_PAGE_ERRORS = 5;
/** UTF-16 units. */
export const MAX_PAGE_ERROR_LENGTH = 500;
/** Of the whole message. */
export const MAX_PAGE_ERROR_MESSAGE_CHARS = 700;
/**
 * On the script of a page's client blocks: the line of the page's own file for each of the script's lines,
 * 0 where it has none.
 */
export const LINES_ATTRIBUTE = "data-kwg-lines";
/**
 * On an element of a page that was made from another file: the lines of the page on which handlers such as
 * `onclick` stand, each with that of the page's own file ("12:7").
 */
export const HANDLERS_ATTRIBUTE = "data-kwg-handlers";
export const EMPTY_PAGE_ERRORS: PageErrors = { items: [], suppressed: 0 };

/** The error's text, or null when the message tells of none. */
export function parsePageErrorMessage(message: unknown): string | null {
  const text = parsePageMessage(message, "page-error", MAX_PAGE_ERROR_MESSAGE_CHARS)?.message;
  return typeof text === "string" ? text.trim().slice(0, MAX_PAGE_ERROR_LENGTH) || null : null;
}

export function appendPageError({ items, suppressed }: PageErrors, message: string): PageErrors {
  const last = items.at(-1);
  if (last?.message === message) {
    return { items: [...items.slice(0, -1), { message, count: last.count + 1 }], suppressed };
  }
  if (items.length >= MAX_PAGE_ERRORS) return { items, suppressed: suppressed + 1 };
  return { items: [...items, { message, count: 1 }], suppressed };
}
