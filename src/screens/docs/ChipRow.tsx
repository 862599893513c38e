import { Button } from "../../ui/controls/Button.tsx";
import { useKeptInView } from "../../ui/layout/use-kept-in-view.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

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
  const chosen = useKeptInView<HTMLButtonElement>(selected);
  return (
    <nav aria-label={label} style={styles.row}>
      {texts.map((text, index) => {
        const isSelected = text === selected;
        return (
          <Button
            key={text}
            kind="chip"
            ref={isSelected ? chosen : undefined}
            selected={selected === undefined ? undefined : isSelected}
            onPress={() => onPress(index)}
          >
            {text}
          </Button>
        );
      })}
    </nav>
  );
}

const createStyles = styleFactory(() => ({
  row: {
    display: "flex",
    flex: "none",
    gap: 8,
    padding: "6px 20px",
    scrollPadding: "0 20px",
    overflowX: "auto",
    scrollbarWidth: "none",
  },
}));
