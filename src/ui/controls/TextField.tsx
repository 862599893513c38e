/** The app's one line to type into. */
import type { ComponentProps, CSSProperties } from "react";
import { closeKeyboard, isKeyboardShown } from "../../platform/window.ts";
import { monoFamily } from "../layout/fonts.ts";
import { RADIUS, styleFactory, TOUCH, useBarTouch, useIdeStyles } from "../theme/theme.ts";
import { PLAIN_INPUT } from "./plain-input.ts";

interface TextFieldProps
  extends Omit<ComponentProps<"input">, "aria-label" | "onChange" | "onSubmit" | "style"> {
  /** What a screen reader says. */
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** The keyboard's own last key. Without this it closes a soft keyboard, which may cover what comes next. */
  onSubmit?: () => void;
  /** Shift and that key: the same in the other direction. */
  onSubmitBack?: () => void;
  /** For code. */
  mono?: boolean;
  /** Stands in a bar, which has little room. */
  inBar?: boolean;
  /** Its place among its neighbours. */
  style?: CSSProperties;
}

export function TextField({
  label,
  onChange,
  onSubmit = closeSoftKeyboard,
  onSubmitBack,
  onKeyDown,
  mono = false,
  inBar = false,
  style,
  ...rest
}: TextFieldProps) {
  const { styles } = useIdeStyles(createStyles);
  const barTouch = useBarTouch();
  return (
    // That key arrives as the form's submission.
    <form
      style={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <input
        enterKeyHint="done"
        {...PLAIN_INPUT}
        {...rest}
        aria-label={label}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          if (onSubmitBack && event.key === "Enter" && event.shiftKey) {
            event.preventDefault();
            onSubmitBack();
          } else onKeyDown?.(event);
        }}
        style={{
          ...styles.field,
          minHeight: inBar ? barTouch : TOUCH,
          ...(mono && { fontFamily: `${monoFamily()}, monospace` }),
          ...style,
        }}
      />
    </form>
  );
}

function closeSoftKeyboard(): void {
  if (isKeyboardShown()) closeKeyboard();
}

const createStyles = styleFactory((colors) => ({
  // In a row it takes the width that its neighbours leave.
  form: { display: "flex", width: "100%", minWidth: 0 },
  field: {
    boxSizing: "border-box",
    width: "100%",
    padding: "0 12px",
    borderRadius: RADIUS.control,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.canvas,
    color: colors.text,
    fontSize: 14,
  },
}));
