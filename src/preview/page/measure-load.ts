/**
 * Tells the IDE once how long a previewed page took to load and to appear.
 *
 * This file's function runs in the page from its text: it uses nothing but its arguments and what
 * every page has.
 */
import "./page-window.ts";

export interface LoadMeasuringConfig {
  messageType: string;
  /** Longest wait for the first paint after loading. A page that nobody looks at has none. */
  settleMs: number;
  /** Longest wait for the end of loading. */
  patienceMs: number;
}

export function measureLoad({ messageType, settleMs, patienceMs }: LoadMeasuringConfig): void {
  if (window.__kwgPreviewPerf) return;
  window.__kwgPreviewPerf = true;

  let isSent = false;
  let isWaitingForPaint = false;
  let observer: PerformanceObserver | null = null;
  let firstPaintMs: number | undefined;
  let fcpMs: number | undefined;

  /** Browsers differ in what they offer: what one step cannot tell is left out. */
  const attempt = (step: () => void) => {
    try {
      step();
    } catch {}
  };

  const notePaints = (entries: PerformanceEntryList) => {
    for (const { name, startTime } of entries) {
      if (!(startTime >= 0 && Number.isFinite(startTime))) continue;
      if (name === "first-paint") firstPaintMs ??= startTime;
      if (name === "first-contentful-paint") fcpMs ??= startTime;
    }
  };

  const ifReached = (time: number, start = 0) =>
    Number.isFinite(time) && time > start ? time - start : undefined;

  const send = () => {
    if (isSent) return;
    isSent = true;
    attempt(() => observer?.disconnect());
    let domContentLoadedMs: number | undefined;
    let loadMs: number | undefined;
    attempt(() => {
      const [navigation] = performance.getEntriesByType("navigation");
      if (navigation instanceof PerformanceNavigationTiming) {
        domContentLoadedMs = ifReached(navigation.domContentLoadedEventEnd);
        loadMs = ifReached(navigation.loadEventEnd);
      }
      notePaints(performance.getEntriesByType("paint"));
    });
    attempt(() => {
      const { navigationStart, domContentLoadedEventEnd, loadEventEnd } = performance.timing;
      if (!(navigationStart > 0)) return;
      domContentLoadedMs ??= ifReached(domContentLoadedEventEnd, navigationStart);
      loadMs ??= ifReached(loadEventEnd, navigationStart);
    });
    // What is undefined doesn't come into the text.
    const message = { type: messageType, domContentLoadedMs, loadMs, firstPaintMs, fcpMs };
    attempt(() => window.__kwgPreviewSend?.(JSON.stringify(message)));
  };

  /** Browsers tell of the first paint a moment after the frame that showed it. */
  const sendIfPainted = () => {
    isWaitingForPaint = observer !== null && fcpMs === undefined;
    if (!isWaitingForPaint) send();
  };

  const sendAfterPaint = () => {
    if (typeof requestAnimationFrame !== "function") return send();
    requestAnimationFrame(() => requestAnimationFrame(sendIfPainted));
    setTimeout(send, settleMs);
  };

  attempt(() => {
    const watcher = new PerformanceObserver((list) => {
      notePaints(list.getEntries());
      if (isWaitingForPaint) sendIfPainted();
    });
    watcher.observe({ type: "paint", buffered: true });
    observer = watcher;
  });
  try {
    if (document.readyState === "complete") sendAfterPaint();
    else window.addEventListener("load", sendAfterPaint, { once: true });
    setTimeout(send, patienceMs);
  } catch {
    send();
  }
}
