import type { Page } from "playwright-core";
import { onTestFailed, onTestFinished } from "vitest";
import type { BuiltPage, PageOptions } from "./browser.ts";

/**
 * Returns what opens a page for a test. Tests that ask for nothing special share one, since to start a page
 * takes longer than most of them: each begins by clearing away what the last one has left there. After a
 * failure the next one has a new page.
 */
export function sharePage(
  built: () => BuiltPage,
  usual: PageOptions = {},
): (special?: PageOptions) => Promise<Page> {
  let shared: Page | null = null;
  return async (special) => {
    if (special) {
      const own = await built().open({ ...usual, ...special });
      onTestFinished(() => own.close());
      return own;
    }
    shared ??= await built().open(usual);
    const page = shared;
    onTestFailed(async () => {
      shared = null;
      await page.close();
    });
    return page;
  };
}
