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
  }
}

export interface PageSettings {
  /** Where the page seems to be, without a fragment. Its links and forms start from here. */
  address: string;
  /** Where the page stood when it was shown last. */
  scroll: ScrollPosition;
}

/** CSS pixels of the page. */
export interface ScrollPosition {
  x: number;
  y: number;
}
