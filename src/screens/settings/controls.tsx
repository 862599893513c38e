/** What the cards of the settings are made of. */
import type { ReactNode } from "react";
import { Button } from "../../ui/controls/Button.tsx";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

export function Card({ children }: { children: ReactNode }) {
  const { styles } = useIdeStyles(createStyles);
  return <div style={styles.card}>{children}</div>;
}

/** One value to read and, if wanted, to copy. */
export function Row({ label, value }: { label: string; value: string }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <div>
      <Caption text={label} />
      <p className="selectable" style={styles.value}>
        {value}
      </p>
    </div>
  );
}

export function Caption({ text }: { text: string }) {
  const { styles } = useIdeStyles(createStyles);
  return <p style={styles.caption}>{text}</p>;
}

export function Hint({ text }: { text: string }) {
  const { styles } = useIdeStyles(createStyles);
  return <p style={styles.hint}>{text}</p>;
}

interface ChoiceProps<Value> {
  /** Stands above the chips and in front of each one's name for screen readers. */
  label: string;
  values: readonly Value[];
  selected: Value;
  nameOf: (value: Value) => string;
  onSelect: (value: Value) => void;
}

/** One of a few values, each on its chip. */
export function Choice<Value extends string | number>({
  label,
  values,
  selected,
  nameOf,
  onSelect,
}: ChoiceProps<Value>) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <>
      <Caption text={label} />
      <div role="radiogroup" aria-label={label} style={styles.chips}>
        {values.map((value) => (
          <Button
            key={value}
            kind="toggle"
            role="radio"
            selected={value === selected}
            label={`${label} ${nameOf(value)}`}
            onPress={() => onSelect(value)}
            style={styles.chip}
          >
            {nameOf(value)}
          </Button>
        ))}
      </div>
    </>
  );
}

const createStyles = styleFactory((colors) => ({
  card: {
    display: "flex",
    flexDirection: "column",
    gap: 10,
    padding: 12,
    borderRadius: RADIUS.card,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
  },
  caption: { fontSize: 11, fontWeight: 800, color: colors.muted },
  value: { fontSize: 13, lineHeight: "18px", overflowWrap: "anywhere", color: colors.text },
  hint: { fontSize: 11, lineHeight: "17px", color: colors.muted },
  chips: { display: "flex", flexWrap: "wrap", gap: 6 },
  // So narrow, the six sizes of letters stand in one row on a small phone.
  chip: { minWidth: 44 },
}));
