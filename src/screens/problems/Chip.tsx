import { Pressable } from "../../ui/controls/Pressable.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

interface ChipProps {
  label: string;
  selected: boolean;
  onPress: () => void;
}

/** Switches one filter. */
export function Chip({ label, selected, onPress }: ChipProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      aria-pressed={selected}
      onPress={onPress}
      hitSlop={{ top: 8, bottom: 8 }}
      pressedOpacity={0.65}
      style={selected ? { ...styles.chip, ...styles.selected } : styles.chip}
    >
      {label}
    </Pressable>
  );
}

const createStyles = styleFactory((colors) => ({
  chip: {
    flex: "none",
    boxSizing: "border-box",
    minHeight: 32,
    padding: "0 12px",
    borderRadius: 16,
    borderWidth: 1,
    borderStyle: "solid",
    borderColor: colors.line,
    color: colors.muted,
    fontSize: 12,
    fontWeight: 700,
    whiteSpace: "nowrap",
  },
  selected: {
    borderColor: colors.accent,
    backgroundColor: colors.accentSoft,
    color: colors.accent,
  },
}));
