/** Whatever can be pressed: a button without a look of its own. */
import {
  type ComponentProps,
  type CSSProperties,
  type MouseEvent,
  type PointerEvent,
  useRef,
  useState,
} from "react";
import { comeUp, tapOrder } from "../../platform/presses.ts";

/** How far the touch area reaches beyond the edge, in CSS pixels. */
export type HitSlop = number | { top?: number; right?: number; bottom?: number; left?: number };

export interface PressableProps
  extends Omit<ComponentProps<"button">, "type" | "onClick" | "onPointerDown" | "onMouseDown"> {
  onPress?: () => void;
  hitSlop?: HitSlop;
  /** While a finger is on it. Without this it fades. */
  pressedBackground?: string;
  /**
   * The second tap of a double tap does nothing: for buttons that give their place to others, or that
   * would undo what the first tap did.
   */
  once?: boolean;
  /** Leaves the focus, and with it the soft keyboard, where it is. */
  keepFocus?: boolean;
}

/** The style sheet reads these while the button is pressed, so that a press renders nothing. */
interface PressedStyle extends CSSProperties {
  "--pressed-background"?: string;
  "--hit-slop"?: string;
}

/** Deaf to presses that began before it was there, and to the second tap of one that has brought it. */
export function Pressable({
  onPress,
  hitSlop,
  pressedBackground,
  once = false,
  keepFocus = false,
  disabled = false,
  className = "",
  style,
  ...rest
}: PressableProps) {
  const [since] = useState(comeUp);
  const hasFocus = useRef(false);
  // The browser would take the focus away: whoever undoes the last change, or waits for a job, stays here.
  const keepsFocus = disabled && hasFocus.current;
  const pressed: PressedStyle = { ...style };
  if (pressedBackground !== undefined) pressed["--pressed-background"] = pressedBackground;
  if (hitSlop !== undefined) pressed["--hit-slop"] = insetOf(hitSlop);
  return (
    <button
      {...rest}
      type="button"
      disabled={disabled && !keepsFocus}
      aria-disabled={keepsFocus || undefined}
      className={`pressable ${className}`}
      data-pressed-background={pressedBackground}
      style={pressed}
      onFocus={() => {
        hasFocus.current = true;
      }}
      onBlur={({ currentTarget, relatedTarget }) => {
        // A question that comes up over it gives the focus back.
        const layer = relatedTarget?.closest(".modal");
        hasFocus.current = layer ? !layer.contains(currentTarget) : false;
      }}
      onClick={({ nativeEvent, currentTarget }) => {
        if (disabled) return;
        const order = tapOrder(nativeEvent, currentTarget, since);
        if (order === "single" || (order === "second" && !once)) onPress?.();
      }}
      onPointerDown={keepFocus ? preventFocus : undefined}
      onMouseDown={keepFocus ? preventFocus : undefined}
    />
  );
}

function preventFocus(event: PointerEvent | MouseEvent): void {
  event.preventDefault();
}

function insetOf(slop: HitSlop): string {
  if (typeof slop === "number") return `${-slop}px`;
  const { top = 0, right = 0, bottom = 0, left = 0 } = slop;
  return `${-top}px ${-right}px ${-bottom}px ${-left}px`;
}
