import { useEffect, useState } from "react";
import { useWorkspace } from "../../workspace/store.ts";

const SHOWN_AFTER_MS = 150;

/** Whether a command runs that takes its time. Most end at once, and the screen would only flicker. */
export function useRunning(): boolean {
  const running = useWorkspace((state) => state.running);
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    if (!running) return;
    const timer = setTimeout(() => setLong(true), SHOWN_AFTER_MS);
    return () => {
      clearTimeout(timer);
      setLong(false);
    };
  }, [running]);
  return running && isLong;
}
