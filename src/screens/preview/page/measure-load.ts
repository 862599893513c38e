/** Tells the IDE once how long a previewed page took to load and to appear. */
import { PERF_MESSAGE_TYPE } from "../performance.ts";

/** Longest wait for the first paint after loading. A page that nobody looks at has none. */
const SETTLE_MS = 500;
/** Longest wait for the end of loading. */
const PATIENCE_MS = 5000;

export function measureLoad(tell: (text: string) => void): void {
  let isSent = false;
  let isWaitingForPaint = false;
  let observer: PerformanceObserver | null = null;
  let firstPaintMs: number | undefined;
  let fcpMs: number | undefined;

  const notePaints = (entries: PerformanceEntryList) => {
    for (const { name, startTime } of entries) {
      if (!(startTime >= 0 && Number.isFinite(startTime))) continue;
      if (name === "first-paint") firstPaintMs ??= startTime;
      if (name === "first-contentful-paint") fcpMs ??= startTime;
    }
  };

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
    const message = { type: PERF_MESSAGE_TYPE, domContentLoadedMs, loadMs, firstPaintMs, fcpMs };
    attempt(() => tell(JSON.stringify(message)));
  };

  /** Browsers tell of the first paint a moment after the frame that showed it. */
  const sendIfPainted = () => {
    isWaitingForPaint = observer !== null && fcpMs === undefined;
    if (!isWaitingForPaint) send();
  };

  const sendAfterPaint = () => {
    if (typeof requestAnimationFrame !== "function") return send();
    requestAnimationFrame(() => requestAnimationFrame(sendIfPainted));
    setTimeout(send, SETTLE_MS);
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
    setTimeout(send, PATIENCE_MS);
  } catch {
    send();
  }
}

/** Browsers differ in what they offer: what one step cannot tell is left out. */
function attempt(step: () => void): void {
  try {
    step();
  } catch {}
}

function ifReached(time: number, start = 0): number | undefined {
  return Number.isFinite(time) && time > start ? time - start : undefined;
}
