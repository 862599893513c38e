/** The colour scheme that the device asks for. */
import { useSyncExternalStore } from "react";

export type ColorScheme = "light" | "dark";

const lightQuery = globalThis.matchMedia?.("(prefers-color-scheme: light)");
const darkQuery = globalThis.matchMedia?.("(prefers-color-scheme: dark)");

/** Null when the device reports no scheme. */
export function useColorScheme(): ColorScheme | null {
  return useSyncExternalStore(subscribe, readScheme);
}

function readScheme(): ColorScheme | null {
  if (lightQuery?.matches) return "light";
  return darkQuery?.matches ? "dark" : null;
}

function subscribe(listener: () => void): () => void {
  lightQuery?.addEventListener("change", listener);
  darkQuery?.addEventListener("change", listener);
  return () => {
    lightQuery?.removeEventListener("change", listener);
    darkQuery?.removeEventListener("change", listener);
  };
}
