import type { ReactNode, Ref } from "react";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { SETTINGS, useSetting } from "../../ui/settings.ts";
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
  ref?: Ref<HTMLButtonElement>;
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
  ref,
}: EditorKeyProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const large = useSetting(SETTINGS.largeTargets);
  return (
    <Pressable
      ref={ref}
      aria-label={label}
      aria-description={hint}
      aria-pressed={selected}
      disabled={disabled}
      onPress={onPress}
      keepFocus
      className={`editor-key ${isTool ? "tool" : ""} ${large ? "large" : ""}`}
      pressedBackground={colors.panelRaised}
      style={{
        ...(selected && styles.selected),
        ...(disabled && styles.disabled),
        ...(!isTool && { fontFamily: `${monoFamily()}, monospace` }),
      }}
    >
      {children}
    </Pressable>
  );
}

/** There are some forty keys: what all have in common is in the style sheet, or files would open late. */
const createStyles = styleFactory((colors) => ({
  selected: { borderColor: colors.accent, backgroundColor: colors.accentSoft },
  disabled: { opacity: 0.4 },
}));
