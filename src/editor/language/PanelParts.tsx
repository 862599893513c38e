/** What the bodies of the language panel are made of. */
import type { ReactNode } from "react";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

interface PanelRowProps {
  /** What a screen reader says. */
  label: string;
  onPress: () => void;
  disabled?: boolean;
  /** The caret is there. */
  current?: boolean;
  /** In steps of an outline. */
  indent?: number;
  children: ReactNode;
}

export function PanelRow({
  label,
  onPress,
  disabled = false,
  current = false,
  indent = 0,
  children,
}: PanelRowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      keepFocus
      pressedBackground={colors.panelRaised}
      style={{
        ...styles.row,
        ...(current && styles.current),
        paddingLeft: 8 + 14 * indent,
      }}
    >
      {children}
    </Pressable>
  );
}

/** A condition that holds for the list below it. */
export function PanelNote({ children }: { children: ReactNode }) {
  const { styles } = useIdeStyles(createStyles);
  return <p style={styles.note}>{children}</p>;
}

export function PanelHeading({ children }: { children: ReactNode }) {
  const { styles } = useIdeStyles(createStyles);
  return <h4 style={styles.heading}>{children}</h4>;
}

export function Muted({ children }: { children: ReactNode }) {
  const { colors } = useIdeStyles(createStyles);
  return <span style={{ color: colors.muted }}>{children}</span>;
}

/** A line of code by its number and text. */
export function CodeLine({ line, text }: { line: number; text: string }) {
  return (
    <>
      <Muted>{line}</Muted> <span style={{ fontFamily: `${monoFamily()}, monospace` }}>{text}</span>
    </>
  );
}

const createStyles = styleFactory((colors) => ({
  row: {
    display: "block",
    // Two steps share a line.
    flex: "1 1 0",
    boxSizing: "border-box",
    width: "100%",
    minHeight: 44,
    padding: "4px 8px",
    borderRadius: RADIUS.control,
    border: "1px solid transparent",
    color: colors.text,
    fontSize: 13,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  current: { border: `1px solid ${colors.accent}` },
  note: { margin: "6px 8px", color: colors.amber, fontSize: 12, lineHeight: 1.4 },
  heading: {
    margin: "8px 8px 2px",
    color: colors.muted,
    fontSize: 12,
    fontWeight: 700,
    overflowWrap: "anywhere",
  },
}));
