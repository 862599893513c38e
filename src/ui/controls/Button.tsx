/** The app's one button. How it shows that it is pressed or disabled stands in the style sheet. */
import type { CSSProperties } from "react";
import { RADIUS, styleFactory, TOUCH, useBarTouch, useIdeStyles } from "../theme/theme.ts";
import { Icon, type IconName } from "./Icon.tsx";
import { Pressable, type PressableProps } from "./Pressable.tsx";

export type ButtonKind =
  /** What the screen or question is there for. */
  | "primary"
  | "destructive"
  | "choice"
  | "destructiveChoice"
  | "cancel"
  /** On a coloured ground, whose text colour it takes. */
  | "outline"
  /** A word or an icon alone. */
  | "quiet"
  /** Stays on, or is one choice of several: see `selected`. */
  | "toggle"
  /** A toggle among many that stand in a row. Lower than its touch area. */
  | "chip";

interface ButtonProps extends Omit<PressableProps, "aria-label"> {
  /** "choice" for a text, "quiet" for an icon alone. */
  kind?: ButtonKind;
  /** What a screen reader says, where the text alone is too short. */
  label?: string;
  /** Without a text the button is a square around it. */
  icon?: IconName;
  selected?: boolean;
  /** Stands in a bar, which has little room. */
  inBar?: boolean;
  /** Its place among its neighbours. */
  style?: CSSProperties;
}

const CHIP_HEIGHT = 32;
const CHIP_SLOP = { top: 6, bottom: 6 };

export function Button({
  kind,
  label,
  icon,
  selected,
  inBar = false,
  style,
  children,
  ...rest
}: ButtonProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const barTouch = useBarTouch();
  const isSquare = children === undefined;
  const look = kind ?? (isSquare ? "quiet" : "choice");
  const edge = look === "chip" ? CHIP_HEIGHT : inBar || isSquare ? barTouch : TOUCH;
  const iconColor = look === "choice" && !rest.disabled ? colors.accent : "currentColor";
  return (
    <Pressable
      hitSlop={look === "chip" ? CHIP_SLOP : undefined}
      {...rest}
      {...stateOf(rest.role, selected)}
      aria-label={label}
      pressedBackground={isSquare && look === "quiet" ? colors.panelRaised : undefined}
      style={{
        ...styles.button,
        ...styles[look],
        minWidth: edge,
        minHeight: edge,
        ...(isSquare && { padding: 0 }),
        ...(look === "quiet" && selected === false && styles.off),
        ...(selected && styles.selected),
        ...style,
      }}
    >
      {icon ? <Icon name={icon} size={isSquare ? 22 : 20} color={iconColor} /> : null}
      {children}
    </Pressable>
  );
}

/** The name of the state that a screen reader tells depends on what the button is. */
function stateOf(role: string | undefined, selected: boolean | undefined) {
  if (role === "tab") return { "aria-selected": selected };
  return role === undefined ? { "aria-pressed": selected } : { "aria-checked": selected };
}

const createStyles = styleFactory((colors) => {
  // The border is written apart, because a button that stays on changes its colour alone.
  const look = (fill: string, border: string, color: string) => ({
    borderColor: border,
    backgroundColor: fill,
    color,
  });
  return {
    button: {
      display: "flex",
      alignItems: "center",
      justifyContent: "center",
      flex: "none",
      gap: 6,
      boxSizing: "border-box",
      padding: "6px 12px",
      borderRadius: RADIUS.control,
      borderWidth: 1,
      borderStyle: "solid",
      fontSize: 13,
      lineHeight: "18px",
      fontWeight: 700,
      textAlign: "center",
      overflowWrap: "anywhere",
    },
    primary: look(colors.accent, colors.accent, colors.onAccent),
    destructive: look(colors.coral, colors.coral, colors.onAccent),
    choice: look(colors.panelRaised, colors.line, colors.text),
    destructiveChoice: look(colors.coralSoft, colors.coral, colors.coral),
    cancel: look(colors.panelRaised, colors.line, colors.muted),
    outline: look("transparent", "currentColor", "inherit"),
    quiet: look("transparent", "transparent", colors.text),
    toggle: look("transparent", colors.line, colors.text),
    chip: {
      ...look("transparent", colors.line, colors.text),
      borderRadius: RADIUS.round,
      whiteSpace: "nowrap",
    },
    off: { color: colors.muted },
    selected: look(colors.accentSoft, colors.accent, colors.accent),
  };
});
