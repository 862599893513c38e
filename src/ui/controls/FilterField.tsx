/*
 * A controlled search box: the text lives with the caller, and typing and the clear button both
 * report through the same `onChange`, the button with an empty text.
 */
import { styleFactory, useIdeStyles } from "../theme/theme.ts";
import { Button } from "./Button.tsx";
import { Icon } from "./Icon.tsx";
import { TextField } from "./TextField.tsx";

interface FilterFieldProps {
  value: string;
  onChange: (text: string) => void;
  placeholder: string;
  /** What a screen reader says. */
  label: string;
  /**
   * Names the clear button, which is there only while `value` is not empty.
   */
  clearLabel: string;
}

/** Narrows the list below it while the user types. */
export function FilterField({ clearLabel, value, onChange, ...rest }: FilterFieldProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <div style={styles.box}>
      <Icon name="search" size={18} color={colors.muted} style={styles.icon} />
      <TextField
        {...rest}
        inBar
        enterKeyHint="search"
        value={value}
        onChange={onChange}
        style={styles.field}
      />
      {value === "" ? null : (
        <Button
          icon="close"
          label={clearLabel}
          onPress={() => onChange("")}
          keepFocus
          style={styles.clear}
        />
      )}
    </div>
  );
}

/**
 * Icon and button lie over the field, so its side padding keeps the text clear of them: the icon
 * ends at 12 + 18 = 30 px, the text begins at 38.
 */
const createStyles = styleFactory((colors) => ({
  box: { position: "relative", display: "flex", flex: "none" },
  icon: { position: "absolute", left: 12, top: "calc(50% - 9px)" },
  field: { padding: "0 44px 0 38px" },
  clear: { position: "absolute", right: 0, color: colors.muted },
}));
