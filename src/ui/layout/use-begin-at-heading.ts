import { type RefObject, useLayoutEffect } from "react";
import { beginAtHeading } from "../../platform/focus-place.ts";

/** Whoever comes here from a screen that is gone begins at the heading, each time anew. */
export function useBeginAtHeading(screen: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    // By then whoever has opened the screen knows where the focus was.
    queueMicrotask(() => {
      if (screen.current) beginAtHeading(screen.current);
    });
  }, [screen]);
}
