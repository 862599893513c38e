/** A card for long lists: as wide as a phone, and clear of the device's bars and the keyboard. */
import type { ReactNode } from "react";
import { useInsets } from "../../platform/insets.ts";
import { useWindowSize } from "../../platform/window.ts";
import { useKeyboardHeight } from "../layout/keyboard.ts";
import { modalCardMaxHeight } from "../layout/metrics.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../theme/theme.ts";

interface WideCardProps {
  /** What a screen reader says. */
  label: string;
  /** Stands at the top, so that its head stays in place while the list under it grows and shrinks. */
  atTop?: boolean;
  children: ReactNode;
}

export function WideCard({ label, atTop = false, children }: WideCardProps) {
  const { styles } = useIdeStyles(createStyles);
  const insets = useInsets();
  const { height } = useWindowSize();
  const covered = useKeyboardHeight(insets.bottom) || insets.bottom;
  const clearance = {
    paddingTop: insets.top + 12,
    paddingRight: Math.max(12, insets.right + 8),
    paddingBottom: 12 + covered,
    paddingLeft: Math.max(12, insets.left + 8),
  };
  return (
    <div style={{ ...styles.backdrop, ...clearance, alignItems: atTop ? "flex-start" : "center" }}>
      <div
        role="dialog"
        aria-modal="true"
        aria-label={label}
        style={{ ...styles.card, maxHeight: modalCardMaxHeight(height, covered, insets.top) }}
      >
        {children}
      </div>
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  backdrop: {
    position: "absolute",
    inset: 0,
    boxSizing: "border-box",
    display: "flex",
    justifyContent: "center",
    backgroundColor: colors.backdrop,
    // A tap beside the card reaches the layer below, which closes it.
    pointerEvents: "none",
  },
  card: {
    display: "flex",
    flexDirection: "column",
    boxSizing: "border-box",
    width: "100%",
    maxWidth: 640,
    borderRadius: RADIUS.card,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
    overflow: "hidden",
    pointerEvents: "auto",
  },
}));
