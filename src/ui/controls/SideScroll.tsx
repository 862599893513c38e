import { type ComponentProps, type ReactNode, useRef } from "react";
import { styleFactory, useIdeStyles } from "../theme/theme.ts";
import { PushOn } from "./PushOn.tsx";

interface SideScrollProps extends ComponentProps<"div"> {
  /** Stays where it is, beside the row. */
  end?: ReactNode;
}

/** A bar's row that is pushed sideways. */
export function SideScroll({ style, end, children, ...rest }: SideScrollProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const row = useRef<HTMLDivElement>(null);
  return (
    <div style={{ ...styles.bar, ...style }}>
      <div style={styles.window}>
        <div ref={row} style={styles.row}>
          <div {...rest} style={styles.content}>
            {children}
          </div>
        </div>
        <PushOn row={row} background={colors.bar} />
      </div>
      {end}
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  // Isolated, it is not painted again with every letter that is typed beside it.
  bar: {
    isolation: "isolate",
    display: "flex",
    alignItems: "center",
    flex: "none",
    overflow: "hidden",
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  window: { position: "relative", flex: 1, minWidth: 0 },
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
