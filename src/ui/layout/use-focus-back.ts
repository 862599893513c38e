import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { rememberFocus } from "../../platform/focus-place.ts";
import { hasOwnKeys } from "../../platform/input-devices.ts";

/**
 * For a part that lies beside others: whoever is in it when it closes goes on with his keys where he was
 * before it opened.
 */
export function useFocusBack<Part extends HTMLElement>(): RefObject<Part | null> {
  const part = useRef<Part>(null);
  const [returnFocus] = useState(rememberFocus);
  useLayoutEffect(() => {
    const element = part.current;
    return () => {
      if (hasOwnKeys() && element?.contains(document.activeElement)) returnFocus();
    };
  }, [returnFocus]);
  return part;
}
