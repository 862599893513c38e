import { useEffect, useState } from "react";
import { onKeyboard } from "../../platform/window.ts";

/**
 * The height to leave free at the bottom for the soft keyboard: its own height and `extra` while it is
 * shown, else 0. It changes when the keyboard stands still, not while it slides.
 */
export function useKeyboardHeight(extra = 0): number {
  const [height, setHeight] = useState(0);
  useEffect(() => {
    const unsubscribeShown = onKeyboard("keyboardDidShow", setHeight);
    const unsubscribeHidden = onKeyboard("keyboardDidHide", () => setHeight(0));
    return () => {
      unsubscribeShown();
      unsubscribeHidden();
    };
  }, []);
  return height > 0 ? height + extra : 0;
}
