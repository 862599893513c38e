import { useSoftKeyboard } from "../../platform/window.ts";

/**
 * The height to leave free at the bottom for the soft keyboard: its own height and `extra` while it is
 * shown, else 0.
 */
export function useKeyboardHeight(extra = 0): number {
  const height = useSoftKeyboard();
  return height > 0 ? height + extra : 0;
}
