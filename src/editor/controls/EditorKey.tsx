import type { ReactNode } from "react";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { useLargeTargets } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

interface EditorKeyProps {
  children: ReactNode;
  /** What a screen reader says. */
  label: string;
  hint?: string;
  onPress: () => void;
  disabled?: boolean;
  /** For keys that stay on. */
  selected?: boolean;
  /** Has a caption in words instead of the character that it types. */
  isTool?: boolean;
}

/** A key beside the soft keyboard, which stays open when it is pressed. */
export function EditorKey({
  children,
  label,
  hint,
  onPress,
  disabled = false,
  selected,
  isTool = false,
}: EditorKeyProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const large = useLargeTargets();
  return (
    <Pressable
      aria-label={label}
      aria-description={hint}
      aria-pressed={selected}
      disabled={disabled}
      onPress={onPress}
      keepFocus
      hitSlop={{ top: 4, bottom: 4 }}
      pressedBackground={colors.panelRaised}
      style={{
        ...styles.key,
        ...(selected && styles.selected),
        minWidth: large ? 48 : 40,
        height: large ? 48 : isTool ? 40 : 36,
        opacity: disabled ? 0.4 : 1,
        ...(isTool ? styles.tool : { fontFamily: `${monoFamily()}, monospace` }),
      }}
    >
      {children}
    </Pressable>
  );
}

const createStyles = styleFactory((colors) => ({
  key: {
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    flex: "none",
    gap: 2,
    boxSizing: "border-box",
    padding: "0 8px",
    borderRadius: 8,
    border: "1px solid transparent",
    color: colors.text,
    fontSize: 15,
    whiteSpace: "nowrap",
  },
  tool: { fontSize: 13, fontWeight: 600 },
  selected: { border: `1px solid ${colors.accent}`, backgroundColor: colors.accentSoft },
}));
