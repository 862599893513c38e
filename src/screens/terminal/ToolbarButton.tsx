import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { useLargeTargets } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

interface ToolbarButtonProps {
  label: string;
  /** What a screen reader says. */
  accessibilityLabel: string;
  onPress: () => void;
  disabled: boolean;
  /** For buttons that stay on. */
  selected?: boolean;
}

/** The monospaced font has no arrows to the sides, so the one that points up is turned. */
const TURNED_ARROWS: Record<string, string | undefined> = { "←": "-90deg", "→": "90deg" };

/** A key beside the soft keyboard, which stays open when it is pressed. */
export function ToolbarButton({
  label,
  accessibilityLabel,
  onPress,
  disabled,
  selected,
}: ToolbarButtonProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const large = useLargeTargets();
  const turn = TURNED_ARROWS[label];
  return (
    <Pressable
      aria-label={accessibilityLabel}
      aria-pressed={selected}
      disabled={disabled}
      onPress={disabled ? undefined : onPress}
      keepFocus
      hitSlop={{ top: 2, bottom: 2 }}
      pressedBackground={selected ? undefined : colors.panelRaised}
      style={{
        ...styles.button,
        ...(selected && styles.selected),
        minHeight: large ? 48 : 44,
        minWidth: large ? 56 : 48,
        opacity: disabled ? 0.4 : 1,
        fontFamily: `${monoFamily()}, monospace`,
      }}
    >
      {turn ? <span style={{ display: "inline-block", rotate: turn }}>↑</span> : label}
    </Pressable>
  );
}

const createStyles = styleFactory((colors) => ({
  button: {
    flex: "none",
    boxSizing: "border-box",
    padding: "0 10px",
    borderRadius: 8,
    borderWidth: 1,
    borderStyle: "solid",
    borderColor: colors.line,
    color: colors.text,
    fontSize: 13,
    fontWeight: 700,
    textAlign: "center",
    whiteSpace: "nowrap",
  },
  selected: {
    borderColor: colors.accent,
    backgroundColor: colors.accent,
    color: colors.onAccent,
  },
}));
