/** What the bodies of the language panel are made of. */
import type { ReactNode } from "react";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { PLAIN_INPUT } from "../../ui/controls/plain-input.ts";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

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
        opacity: disabled ? 0.5 : 1,
      }}
    >
      {children}
    </Pressable>
  );
}

/** What the panel is there for. */
export function PanelButton({ label, onPress, disabled = false, children }: PanelRowProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      keepFocus
      pressedOpacity={0.65}
      style={{ ...styles.button, opacity: disabled ? 0.5 : 1 }}
    >
      {children}
    </Pressable>
  );
}

interface PanelFieldProps {
  label: string;
  placeholder?: string;
  value: string;
  onChange: (text: string) => void;
}

export function PanelField({ label, placeholder, value, onChange }: PanelFieldProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <input
      {...PLAIN_INPUT}
      aria-label={label}
      placeholder={placeholder}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      style={{ ...styles.field, fontFamily: `${monoFamily()}, monospace` }}
    />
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

const createStyles = styleFactory((colors) => ({
  row: {
    display: "block",
    // Two steps share a line.
    flex: "1 1 0",
    boxSizing: "border-box",
    width: "100%",
    minHeight: 40,
    padding: "4px 8px",
    borderRadius: 8,
    border: "1px solid transparent",
    color: colors.text,
    fontSize: 13,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  button: {
    display: "block",
    boxSizing: "border-box",
    width: "100%",
    minHeight: 40,
    marginTop: 6,
    borderRadius: 8,
    backgroundColor: colors.accent,
    color: colors.onAccent,
    fontSize: 13,
    fontWeight: 700,
    textAlign: "center",
  },
  current: { border: `1px solid ${colors.accent}` },
  field: {
    flex: "none",
    boxSizing: "border-box",
    width: "100%",
    minHeight: 40,
    padding: "0 10px",
    borderRadius: 8,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.canvas,
    color: colors.text,
    fontSize: 14,
  },
  note: { margin: "6px 8px", color: colors.amber, fontSize: 12, lineHeight: 1.4 },
  heading: {
    margin: "8px 8px 2px",
    color: colors.muted,
    fontSize: 12,
    fontWeight: 700,
    overflowWrap: "anywhere",
  },
}));
