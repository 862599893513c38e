/** What the IDE and a previewed page's first script agree on, and what of the page's window has no type yet. */

declare global {
  interface Window {
    trustedTypes?: { createPolicy: (name: "default", rules: TrustedTypeRules) => unknown };
  }
}

export interface PageSettings {
  /** The path with its query at which the page lives. */
  address: string;
  /** Where the page stood when it was shown last. */
  scroll: ScrollPosition;
  /** The page tells how long it took to load. */
  isMeasured: boolean;
}

/** What becomes of a text that a script turns into markup or runs. */
interface TrustedTypeRules {
  createHTML: (html: string) => string;
  createScript: (script: string) => string;
  createScriptURL: (address: string) => string;
}

/** CSS pixels of the page. */
export interface ScrollPosition {
  x: number;
  y: number;
}
