import { useEffect, useRef } from "react";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { styleFactory, TOUCH, useIdeStyles } from "../../ui/theme/theme.ts";

interface ChipRowProps {
  /** What a screen reader says about the whole row. */
  label: string;
  texts: readonly string[];
  /** Absent where a chip leads somewhere and none stays chosen. */
  selected?: string;
  onPress: (index: number) => void;
}

/** Short texts side by side; what has no room is reached with a swipe. */
export function ChipRow({ label, texts, selected, onPress }: ChipRowProps) {
  const { styles } = useIdeStyles(createStyles);
  const chosen = useRef<HTMLButtonElement>(null);
  // A layout effect would run again, and push the row back, when the tab returns to the front.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice is another chip
  useEffect(() => {
    chosen.current?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [selected]);
  return (
    <nav aria-label={label} style={styles.row}>
      {texts.map((text, index) => {
        const isSelected = text === selected;
        return (
          <Pressable
            key={text}
            ref={isSelected ? chosen : undefined}
            aria-pressed={selected === undefined ? undefined : isSelected}
            onPress={() => onPress(index)}
            hitSlop={{ top: 6, bottom: 6 }}
            pressedOpacity={0.65}
            style={isSelected ? { ...styles.chip, ...styles.selected } : styles.chip}
          >
            {text}
          </Pressable>
        );
      })}
    </nav>
  );
}

const createStyles = styleFactory((colors) => ({
  row: {
    display: "flex",
    flex: "none",
    gap: 8,
    padding: "6px 20px",
    scrollPadding: "0 20px",
    overflowX: "auto",
    scrollbarWidth: "none",
  },
  chip: {
    flex: "none",
    boxSizing: "border-box",
    minHeight: TOUCH - 12,
    padding: "6px 14px",
    borderRadius: TOUCH,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
    color: colors.text,
    fontSize: 14,
    fontWeight: 600,
    whiteSpace: "nowrap",
  },
  selected: {
    border: `1px solid ${colors.accent}`,
    backgroundColor: colors.accent,
    color: colors.onAccent,
  },
}));
