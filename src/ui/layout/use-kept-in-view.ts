import { type RefObject, useEffect, useRef } from "react";

/**
 * For the chosen one of a row that scrolls: another choice comes into view. It does so in the next frame,
 * for which the page is laid out anyway, and not within the tap.
 */
export function useKeptInView<Chosen extends HTMLElement>(
  choice: unknown,
): RefObject<Chosen | null> {
  const chosen = useRef<Chosen>(null);
  // A layout effect would run again, and push the row back, when the screen returns to the front.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice is another element
  useEffect(() => {
    const frame = requestAnimationFrame(() =>
      chosen.current?.scrollIntoView({ block: "nearest", inline: "nearest" }),
    );
    return () => cancelAnimationFrame(frame);
  }, [choice]);
  return chosen;
}
