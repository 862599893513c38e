import { useRef } from "react";
import { styleFactory, useIdeStyles } from "../theme/theme.ts";
import { Icon } from "./Icon.tsx";
import { Pressable } from "./Pressable.tsx";
import { PLAIN_INPUT } from "./plain-input.ts";

interface FilterFieldProps {
  value: string;
  onChange: (text: string) => void;
  placeholder: string;
  /** What a screen reader says. */
  label: string;
  clearLabel: string;
}

/** Narrows the list below it while the user types. */
export function FilterField({ value, onChange, placeholder, label, clearLabel }: FilterFieldProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const field = useRef<HTMLInputElement>(null);
  return (
    <div style={styles.box}>
      <Icon name="search" size={18} color={colors.muted} />
      <input
        ref={field}
        {...PLAIN_INPUT}
        aria-label={label}
        placeholder={placeholder}
        enterKeyHint="search"
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          // The list is filtered already; what the key can still do is make room for it.
          if (event.key === "Enter") field.current?.blur();
        }}
        style={styles.input}
      />
      {value === "" ? null : (
        <Pressable
          aria-label={clearLabel}
          onPress={() => onChange("")}
          keepFocus
          hitSlop={{ right: 4 }}
          pressedOpacity={0.65}
          style={styles.clear}
        >
          <Icon name="close" size={18} color={colors.muted} />
        </Pressable>
      )}
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  box: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    gap: 8,
    boxSizing: "border-box",
    minHeight: 44,
    paddingLeft: 12,
    borderRadius: 9,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.canvas,
  },
  input: {
    flex: 1,
    minWidth: 0,
    height: 42,
    padding: 0,
    border: 0,
    background: "none",
    color: colors.text,
    fontSize: 14,
  },
  clear: {
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    flex: "none",
    width: 44,
    height: 42,
  },
}));
