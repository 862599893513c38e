/** Collects the script errors of the latest page. While a page loads, those of the one before it stay in view. */
import { createStore } from "../../platform/store.ts";
import { appendPageError, EMPTY_PAGE_ERRORS } from "./page-errors.ts";

/** Of a screen that is drawn sixty times a second. */
const FRAME_MS = 16;

export class PageErrorLog {
  /** Those in view. */
  readonly store = createStore(EMPTY_PAGE_ERRORS);
  private errors = EMPTY_PAGE_ERRORS;
  private isLoading = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** A page can report thousands of errors at once. */
  add(message: string): void {
    this.errors = appendPageError(this.errors, message);
    this.timer ??= setTimeout(() => {
      this.timer = undefined;
      if (!this.isLoading) this.store.set(this.errors);
    }, FRAME_MS);
  }

  beginLoad(): void {
    this.errors = EMPTY_PAGE_ERRORS;
    this.isLoading = true;
  }

  endLoad(): void {
    this.isLoading = false;
    this.store.set(this.errors);
  }

  /** The user goes to another page. */
  clear(): void {
    this.errors = EMPTY_PAGE_ERRORS;
    this.store.set(this.errors);
  }

  /** No timer goes on. */
  close(): void {
    clearTimeout(this.timer);
  }
}
