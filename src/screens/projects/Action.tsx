/*
 * Draws a full-width button with an icon on the left and a bold label over a smaller detail line.
 * The caller supplies the texts and the press handler; the row keeps no state.
 */
import { Icon, type IconName } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

interface ActionProps {
  icon: IconName;
  label: string;
  detail: string;
  onPress: () => void;
  disabled?: boolean;
}

/** A row that leads somewhere, with a line about where. */
export function Action({ icon, label, detail, onPress, disabled = false }: ActionProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      disabled={disabled}
      onPress={onPress}
      style={disabled ? { ...styles.row, opacity: 0.5 } : styles.row}
    >
      <Icon name={icon} size={24} color={disabled ? colors.muted : colors.accent} />
      <span style={styles.texts}>
        <span style={styles.label}>{label}</span>
        <span style={styles.detail}>{detail}</span>
      </span>
    </Pressable>
  );
}

/**
 * The zero minWidth lets the text column shrink inside the flex row, so a long unbroken path wraps
 * instead of widening the card.
 */
const createStyles = styleFactory((colors) => ({
  row: {
    display: "flex",
    alignItems: "center",
    gap: 14,
    boxSizing: "border-box",
    width: "100%",
    minHeight: 60,
    padding: "10px 14px",
    borderRadius: RADIUS.card,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
    textAlign: "start",
  },
  texts: { display: "flex", flexDirection: "column", gap: 2, minWidth: 0 },
  label: { fontSize: 14, fontWeight: 800, overflowWrap: "anywhere", color: colors.text },
  detail: { fontSize: 12, lineHeight: "16px", overflowWrap: "anywhere", color: colors.muted },
}));
