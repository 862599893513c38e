import type { Page } from "playwright-core";

/** To run in a page before its own scripts: gives it a soft keyboard that the test moves. */
export function prepareKeyboard(): void {
  const fake = Object.assign(new EventTarget(), {
    overlaysContent: false,
    boundingRect: { height: 0 },
  });
  Object.defineProperty(navigator, "virtualKeyboard", { value: fake });
  Object.assign(window, {
    keyboard(height: number) {
      fake.boundingRect = { height };
      fake.dispatchEvent(new Event("geometrychange"));
    },
  });
}

/** 0 hides it. */
export const moveKeyboard = (page: Page, height: number) => page.evaluate(`keyboard(${height})`);
