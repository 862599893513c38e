import { useRef } from "react";
import { Button } from "../../ui/controls/Button.tsx";
import { PushOn } from "../../ui/controls/PushOn.tsx";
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

/** Short texts side by side; what has no room is pushed into view. */
export function ChipRow({ label, texts, selected, onPress }: ChipRowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const row = useRef<HTMLElement>(null);
  const chosen = useKeptInView<HTMLButtonElement>(selected);
  return (
    <div style={styles.place}>
      <nav ref={row} aria-label={label} style={styles.row}>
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
      <PushOn forMouse row={row} background={colors.canvas} />
    </div>
  );
}

const createStyles = styleFactory(() => ({
  place: { position: "relative", flex: "none" },
  row: {
    display: "flex",
    gap: 8,
    padding: "6px 20px",
    scrollPadding: "0 20px",
    overflowX: "auto",
    scrollbarWidth: "none",
  },
}));
