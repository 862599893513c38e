import { type ComponentProps, useRef } from "react";
import { styleFactory, useIdeStyles } from "../theme/theme.ts";
import { PushOn } from "./PushOn.tsx";

/** A bar's row that is pushed sideways. */
export function SideScroll({ style, children, ...rest }: ComponentProps<"div">) {
  const { colors, styles } = useIdeStyles(createStyles);
  const row = useRef<HTMLDivElement>(null);
  return (
    <div style={{ ...styles.bar, ...style }}>
      <div ref={row} style={styles.row}>
        <div {...rest} style={styles.content}>
          {children}
        </div>
      </div>
      <PushOn row={row} background={colors.bar} />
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
}));
