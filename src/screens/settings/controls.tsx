/** What the cards of the settings are made of. */
import type { ReactNode } from "react";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { styleFactory, TOUCH, useIdeStyles } from "../../ui/theme/theme.ts";

const PRESSED_OPACITY = 0.6;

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
          <Pressable
            key={value}
            role="radio"
            aria-checked={value === selected}
            aria-label={`${label} ${nameOf(value)}`}
            onPress={() => onSelect(value)}
            pressedOpacity={PRESSED_OPACITY}
            style={value === selected ? styles.selectedChip : styles.chip}
          >
            {nameOf(value)}
          </Pressable>
        ))}
      </div>
    </>
  );
}

interface ActionProps {
  text: string;
  onPress: () => void;
  danger?: boolean;
  disabled?: boolean;
  /** The state of a switch; absent for a plain button. */
  isOn?: boolean;
  label?: string;
}

export function Action({ text, onPress, danger = false, disabled, isOn, label }: ActionProps) {
  const { styles } = useIdeStyles(createStyles);
  const isSwitch = isOn !== undefined;
  return (
    <Pressable
      role={isSwitch ? "switch" : undefined}
      aria-checked={isOn}
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      pressedOpacity={PRESSED_OPACITY}
      style={danger ? styles.danger : styles.action}
    >
      {text}
    </Pressable>
  );
}

const createStyles = styleFactory((colors) => {
  const chip = {
    boxSizing: "border-box",
    minWidth: TOUCH,
    minHeight: TOUCH,
    padding: "0 12px",
    borderRadius: 10,
    // Apart, because another choice changes the colour alone.
    borderWidth: 1,
    borderStyle: "solid",
    borderColor: colors.line,
    color: colors.muted,
    fontSize: 14,
    fontWeight: 800,
    textAlign: "center",
  } as const;
  const action = {
    boxSizing: "border-box",
    minHeight: TOUCH,
    padding: "8px 12px",
    borderRadius: 12,
    border: `1px solid ${colors.line}`,
    color: colors.text,
    fontSize: 13,
    fontWeight: 800,
    textAlign: "center",
  } as const;
  return {
    card: {
      display: "flex",
      flexDirection: "column",
      gap: 10,
      padding: 12,
      borderRadius: 12,
      border: `1px solid ${colors.line}`,
      backgroundColor: colors.panel,
    },
    caption: { fontSize: 11, fontWeight: 800, color: colors.muted },
    value: { fontSize: 13, lineHeight: "18px", overflowWrap: "anywhere", color: colors.text },
    hint: { fontSize: 11, lineHeight: "17px", color: colors.muted },
    chips: { display: "flex", flexWrap: "wrap", gap: 8 },
    chip,
    selectedChip: {
      ...chip,
      borderColor: colors.accent,
      backgroundColor: colors.panelRaised,
      color: colors.accent,
    },
    action,
    danger: { ...action, borderColor: colors.coral, color: colors.coral },
  };
});
