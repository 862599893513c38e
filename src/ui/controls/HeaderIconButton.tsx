import { useIdeTheme } from "../theme/theme.ts";
import { Icon, type IconName } from "./Icon.tsx";
import { Pressable } from "./Pressable.tsx";

interface HeaderIconButtonProps {
  icon: IconName;
  /** What a screen reader says. */
  label: string;
  onPress: () => void;
  disabled?: boolean;
  /** Leaves the focus, and with it the soft keyboard, where it is. */
  keepFocus?: boolean;
}

/** The square icon button of screen headers. */
export function HeaderIconButton({
  icon,
  label,
  onPress,
  disabled = false,
  keepFocus = false,
}: HeaderIconButtonProps) {
  const { colors } = useIdeTheme();
  return (
    <Pressable
      aria-label={label}
      disabled={disabled}
      onPress={disabled ? undefined : onPress}
      keepFocus={keepFocus}
      hitSlop={4}
      pressedBackground={colors.panelRaised}
      style={{
        display: "flex",
        alignItems: "center",
        justifyContent: "center",
        flex: "none",
        width: 44,
        height: 44,
        borderRadius: 10,
        opacity: disabled ? 0.35 : 1,
      }}
    >
      <Icon name={icon} size={22} color={colors.text} />
    </Pressable>
  );
}
