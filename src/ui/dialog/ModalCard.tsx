/** The card that questions and prompts stand on: centred over a dimmed screen, clear of its edges. */
import { type ReactNode, useId, useLayoutEffect, useRef } from "react";
import { RADIUS, styleFactory, useIdeStyles } from "../theme/theme.ts";

interface ModalCardProps {
  title: string;
  /** Space to keep from the window's edges, in CSS pixels. */
  clearance: { top: number; right: number; bottom: number; left: number };
  /** The card scrolls as a whole; otherwise its parts scroll by themselves. */
  scrolls?: boolean;
  children: ReactNode;
}

export function ModalCard({ title, clearance, scrolls, children }: ModalCardProps) {
  const { styles } = useIdeStyles(createStyles);
  const card = useRef<HTMLDivElement>(null);
  const titleId = useId();

  // A screen reader starts at the card, unless a field in it already has the focus.
  useLayoutEffect(() => {
    const element = card.current;
    if (element && !element.contains(document.activeElement))
      element.focus({ preventScroll: true });
  }, []);

  const { top, right, bottom, left } = clearance;
  return (
    <div
      className="box-of-lines"
      style={{ ...styles.backdrop, padding: `${top}px ${right}px ${bottom}px ${left}px` }}
    >
      <div
        ref={card}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        className="modal-card"
        style={{ ...styles.card, overflowY: scrolls ? "auto" : "hidden" }}
      >
        <h2 id={titleId} style={styles.title}>
          {title}
        </h2>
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
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: colors.backdrop,
    // A tap beside the card reaches the layer below, which closes it.
    pointerEvents: "none",
  },
  card: {
    position: "relative",
    boxSizing: "border-box",
    display: "flex",
    flexDirection: "column",
    gap: 12,
    width: "100%",
    maxWidth: 440,
    maxHeight: "100%",
    padding: 18,
    borderRadius: RADIUS.card,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
    pointerEvents: "auto",
  },
  title: {
    flex: "none",
    fontSize: 17,
    lineHeight: "23px",
    fontWeight: 900,
    color: colors.text,
    overflowWrap: "anywhere",
  },
}));
