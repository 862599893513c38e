/**
 * A long list or text that comes into view draws what is seen first, and the rest piece by piece, whenever
 * there is time: all at once it would keep a phone from answering the next tap.
 */
import { startTransition, useEffect, useState } from "react";
import { flushSync } from "react-dom";

/** `end` is the index after the last one. */
export interface DrawnRange {
  start: number;
  end: number;
}

interface Drawn extends DrawnRange {
  /** At once, for somebody who wants to see what is not drawn yet. */
  drawAll: () => void;
}

/**
 * Which of `count` things to draw. `first` are those that are seen first; each further picture has up to
 * `step` more at both ends, until there are `most` more or all. Once all are drawn, new ones are drawn
 * with them.
 */
export function useDrawnRange(
  count: number,
  first: DrawnRange,
  step: number,
  most = Number.POSITIVE_INFINITY,
): Drawn {
  const [added, setAdded] = useState(0);
  const missing = Math.max(first.start, count - first.end) - added;
  useEffect(() => {
    if (added >= most) return;
    const next = missing > step ? Math.min(added + step, most) : most;
    return afterPicture(() => startTransition(() => setAdded(next)));
  }, [added, missing, step, most]);
  return {
    start: Math.max(0, first.start - added),
    end: Math.min(count, first.end + added),
    drawAll: () => flushSync(() => setAdded(Number.POSITIVE_INFINITY)),
  };
}

/** Returns the way to call it off. A page that nobody sees waits until it is seen. */
function afterPicture(work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(work);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
