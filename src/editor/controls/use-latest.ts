import { useCallback, useLayoutEffect, useRef } from "react";

/**
 * Asks for the value of the last drawing when a key is pressed: so the many keys beside the text need no
 * drawing for another file.
 */
export function useLatest<Value>(value: Value): () => Value {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return useCallback(() => latest.current, []);
}
