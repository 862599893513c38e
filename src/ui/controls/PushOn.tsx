import { type RefObject, useLayoutEffect, useState } from "react";
import { styleFactory, useIdeStyles } from "../theme/theme.ts";
import { Pressable } from "./Pressable.tsx";

interface PushOnProps {
  /** Stands in the same positioned box, and moves sideways. */
  row: RefObject<HTMLElement | null>;
  /** What the row lies on. */
  background: string;
  /** Where a finger is used the row is known to move, and its end is left free. */
  forMouse?: boolean;
}

/** So near to its end the row counts as pushed to it, in CSS pixels. */
const END_MARGIN = 4;
/** Of the row's width, so that what was cut off at its end is seen at its start. */
const STEP = 0.7;

/** While there is more of a row, its end says so. With a mouse it is the button that leads there. */
export function PushOn({ row, background, forMouse = false }: PushOnProps) {
  const { styles } = useIdeStyles(createStyles);
  const isAtEnd = useIsAtEnd(row);
  if (isAtEnd) return null;
  const push = () => {
    const { clientWidth = 0 } = row.current ?? {};
    row.current?.scrollBy({ left: clientWidth * STEP, behavior: "smooth" });
  };
  return (
    // Keys and screen readers come to what is there without it.
    <Pressable
      aria-hidden="true"
      tabIndex={-1}
      keepFocus
      onPress={push}
      className={forMouse ? "push-on for-mouse" : "push-on"}
      style={{
        ...styles.more,
        background: `linear-gradient(to right, transparent, ${background} 60%)`,
      }}
    >
      ›
    </Pressable>
  );
}

function useIsAtEnd(row: RefObject<HTMLElement | null>): boolean {
  const [isAtEnd, setAtEnd] = useState(true);
  useLayoutEffect(() => {
    const element = row.current;
    if (!element) return;
    const look = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element;
      setAtEnd(scrollLeft + clientWidth >= scrollWidth - END_MARGIN);
    };
    const sizes = new ResizeObserver(look);
    const follow = () => {
      for (const part of [element, ...element.children]) sizes.observe(part);
    };
    const parts = new MutationObserver(follow);
    follow();
    parts.observe(element, { childList: true });
    element.addEventListener("scroll", look, { passive: true });
    return () => {
      sizes.disconnect();
      parts.disconnect();
      element.removeEventListener("scroll", look);
    };
  }, [row]);
  return isAtEnd;
}

const createStyles = styleFactory((colors) => ({
  more: {
    position: "absolute",
    inset: "0 0 0 auto",
    alignItems: "center",
    padding: "0 6px 0 18px",
    color: colors.muted,
    fontSize: 18,
  },
}));
