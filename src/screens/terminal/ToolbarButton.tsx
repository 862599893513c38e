import { afterEarlierMessages } from "../../platform/web-frame.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { SETTINGS, useSetting } from "../../ui/settings.ts";
import { useIdeTheme } from "../../ui/theme/theme.ts";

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

const KEY = { padding: "0 10px", whiteSpace: "nowrap" } as const;

/** The least, in CSS pixels. */
export function useKeyWidth(): number {
  return useSetting(SETTINGS.largeTargets) ? 56 : 48;
}

/** A key beside the soft keyboard, which stays open when it is pressed. What was typed before comes first. */
export function ToolbarButton({
  label,
  accessibilityLabel,
  onPress,
  disabled,
  selected,
}: ToolbarButtonProps) {
  const { colors } = useIdeTheme();
  const minWidth = useKeyWidth();
  const turn = TURNED_ARROWS[label];
  // Plain to see from above the keyboard: the next key does something else.
  const on = selected && { backgroundColor: colors.accent, color: colors.onAccent };
  return (
    <Button
      kind="toggle"
      inBar
      label={accessibilityLabel}
      selected={selected}
      disabled={disabled}
      onPress={() => afterEarlierMessages(onPress)}
      keepFocus
      style={{ ...KEY, ...on, minWidth, fontFamily: `${monoFamily()}, monospace` }}
    >
      {turn ? <span style={{ display: "inline-block", rotate: turn }}>↑</span> : label}
    </Button>
  );
}
