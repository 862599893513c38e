/** What the IDE adds to a previewed page's window. */

declare global {
  interface Window {
    /** Hands a text to the IDE. Without it nobody listens. */
    __kwgPreviewSend?: (text: string) => void;
    /** Set by whoever shows the page, before all scripts. */
    __kwgPreviewPage?: PageSettings;
    __kwgPreviewForm?: boolean;
    __kwgPreviewErrors?: boolean;
    __kwgPreviewPerf?: boolean;
    trustedTypes?: { createPolicy: (name: "default", rules: TrustedTypeRules) => unknown };
  }
}

export interface PageSettings {
  /** The path with its query at which the page lives. */
  address: string;
  /** Where the page stood when it was shown last. */
  scroll: ScrollPosition;
}

/** What becomes of a text that a script turns into markup or runs; `sink` names where it goes. */
interface TrustedTypeRules {
  createHTML: (html: string, type: string, sink: string) => string;
  createScript: (script: string) => string;
  createScriptURL: (address: string) => string;
}

/** CSS pixels of the page. */
export interface ScrollPosition {
  x: number;
  y: number;
}
