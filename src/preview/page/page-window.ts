/** What the IDE adds to a previewed page's window. */

declare global {
  interface Window {
    /** Hands a text to the IDE. Whoever shows the page sets it; without it nobody listens. */
    __kwgPreviewSend?: (text: string) => void;
    __kwgPreviewForm?: boolean;
    __kwgPreviewErrors?: boolean;
    __kwgPreviewPerf?: boolean;
  }
}

export {};
