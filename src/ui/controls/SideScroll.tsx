import { type ComponentProps, useCallback, useLayoutEffect, useRef, useState } from "react";
import { styleFactory, useIdeStyles } from "../theme/theme.ts";

/** So near to its end the row counts as pushed to it, in CSS pixels. */
const END_MARGIN = 4;

/** A bar's row that is pushed sideways. While there is more of it, its end says so. */
export function SideScroll({ style, children, ...rest }: ComponentProps<"div">) {
  const { styles } = useIdeStyles(createStyles);
  const row = useRef<HTMLDivElement>(null);
  const [isAtEnd, setAtEnd] = useState(true);
  const follow = useCallback(() => {
    if (!row.current) return;
    const { scrollLeft, clientWidth, scrollWidth } = row.current;
    setAtEnd(scrollLeft + clientWidth >= scrollWidth - END_MARGIN);
  }, []);
  useLayoutEffect(() => {
    if (!row.current) return;
    const sizes = new ResizeObserver(follow);
    for (const element of [row.current, ...row.current.children]) sizes.observe(element);
    return () => sizes.disconnect();
  }, [follow]);
  return (
    <div style={{ ...styles.bar, ...style }}>
      <div ref={row} style={styles.row} onScroll={follow}>
        <div {...rest} style={styles.content}>
          {children}
        </div>
      </div>
      {isAtEnd ? null : (
        <span aria-hidden="true" style={styles.more}>
          ›
        </span>
      )}
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  // Isolated, it is not painted again with every letter that is typed beside it.
  bar: {
    isolation: "isolate",
    position: "relative",
    flex: "none",
    overflow: "hidden",
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  row: { overflowX: "auto", scrollbarWidth: "none" },
  content: {
    display: "flex",
    alignItems: "center",
    gap: 2,
    boxSizing: "border-box",
    width: "max-content",
    minWidth: "100%",
    minHeight: 44,
    padding: "0 6px",
  },
  more: {
    position: "absolute",
    inset: "0 0 0 auto",
    display: "flex",
    alignItems: "center",
    padding: "0 6px 0 18px",
    background: `linear-gradient(to right, transparent, ${colors.bar} 60%)`,
    color: colors.muted,
    fontSize: 18,
    pointerEvents: "none",
  },
}));
