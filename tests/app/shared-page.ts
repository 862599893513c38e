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

/** Resolves when the page has heard of it. */
export async function resizePage(page: Page, width = 412, height = 915): Promise<void> {
  const size = page.viewportSize();
  if (size?.width === width && size.height === height) return;
  await page.setViewportSize({ width, height });
  await page.waitForFunction(
    (size) => `${innerWidth} ${innerHeight}` === size,
    `${width} ${height}`,
  );
}
