/** Buttons, fields and notes of the git panel. */
import { type ComponentProps, type CSSProperties, type ReactNode, useRef } from "react";
import type { IconName } from "../../ui/controls/Icon.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

interface ButtonProps {
  text: string;
  /** What a screen reader says. */
  label?: string;
  kind?: "primary" | "secondary" | "small";
  disabled: boolean;
  onPress: () => void;
}

export function GitButton({ text, label, kind = "secondary", disabled, onPress }: ButtonProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      hitSlop={kind === "small" ? 6 : 0}
      pressedOpacity={PRESSED_OPACITY}
      style={{ ...styles[kind], ...(disabled && DISABLED) }}
    >
      {text}
    </Pressable>
  );
}

interface IconButtonProps {
  icon: IconName;
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

export function GitIconButton({ icon, label, disabled = false, onPress }: IconButtonProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      // Rows stand close to each other.
      hitSlop={{ top: 2, bottom: 2, left: 0, right: 6 }}
      pressedOpacity={PRESSED_OPACITY}
      style={{ ...styles.icon, ...(disabled && DISABLED) }}
    >
      <Icon name={icon} size={22} color={colors.muted} />
    </Pressable>
  );
}

interface FieldProps
  extends Pick<ComponentProps<"input">, "placeholder" | "autoCapitalize" | "inputMode"> {
  label: string;
  value: string;
  onChange: (text: string) => void;
}

/** The keyboard's "done" key closes the keyboard, which may cover the button that comes next. */
export function GitField({ label, value, onChange, ...rest }: FieldProps) {
  const { styles } = useIdeStyles(createStyles);
  const field = useRef<HTMLInputElement>(null);
  return (
    <form
      style={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        field.current?.blur();
      }}
    >
      <input
        {...rest}
        ref={field}
        aria-label={label}
        enterKeyHint="done"
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        style={styles.field}
      />
    </form>
  );
}

export function Note({ children }: { children: ReactNode }) {
  const { styles } = useIdeStyles(createStyles);
  return <p style={styles.note}>{children}</p>;
}

const PRESSED_OPACITY = 0.65;
/** Most jobs are over before anybody sees a button fade. */
const DISABLED: CSSProperties = { opacity: 0.45, transition: "opacity 0.15s 0.25s" };

const BUTTON: CSSProperties = {
  flex: "none",
  boxSizing: "border-box",
  minHeight: 44,
  padding: "8px 14px",
  borderRadius: 9,
  textAlign: "center",
  fontSize: 14,
  fontWeight: 700,
};

const createStyles = styleFactory((colors) => ({
  primary: { ...BUTTON, backgroundColor: colors.accent, color: colors.onAccent },
  secondary: {
    ...BUTTON,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panelRaised,
    color: colors.text,
  },
  small: {
    ...BUTTON,
    minHeight: 36,
    padding: "6px 12px",
    border: `1px solid ${colors.line}`,
    color: colors.text,
    fontSize: 12,
  },
  icon: {
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    flex: "none",
    width: 44,
    height: 44,
  },
  form: { display: "flex", flex: "none" },
  field: {
    boxSizing: "border-box",
    width: "100%",
    minHeight: 44,
    padding: "0 12px",
    borderRadius: 9,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.canvas,
    color: colors.text,
  },
  note: { fontSize: 12, lineHeight: 1.45, color: colors.muted, overflowWrap: "anywhere" },
}));
