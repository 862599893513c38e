/** What the bodies of the language panel are made of. */
import type { ReactNode } from "react";
import { Icon } from "../../ui/controls/Icon.tsx";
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
  /** Leads to a preview: drawn as something to press. */
  opens?: boolean;
  /** In steps of an outline. */
  indent?: number;
  children: ReactNode;
}

export function PanelRow({
  label,
  onPress,
  disabled = false,
  current = false,
  opens = false,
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
        ...(opens && styles.opens),
        paddingLeft: 8 + 14 * indent,
      }}
    >
      {opens ? (
        <>
          <span style={styles.words}>{children}</span>
          <Icon name="chevron-right" size={20} color={colors.muted} />
        </>
      ) : (
        children
      )}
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
  opens: {
    display: "flex",
    alignItems: "center",
    backgroundColor: colors.panelRaised,
    borderColor: colors.line,
    marginTop: 4,
  },
  words: { flex: 1, minWidth: 0, overflow: "hidden", textOverflow: "ellipsis" },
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
