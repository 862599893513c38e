/** The colour scheme that the device asks for. */
import { createStore, useStore } from "./store.ts";

export type ColorScheme = "light" | "dark";

const lightQuery = globalThis.matchMedia?.("(prefers-color-scheme: light)");
const darkQuery = globalThis.matchMedia?.("(prefers-color-scheme: dark)");
const scheme = createStore(readScheme());
for (const query of [lightQuery, darkQuery]) {
  query?.addEventListener("change", () => scheme.set(readScheme()));
}

/** Null when the device reports no scheme. */
export function useColorScheme(): ColorScheme | null {
  return useStore(scheme);
}

function readScheme(): ColorScheme | null {
  if (lightQuery?.matches) return "light";
  return darkQuery?.matches ? "dark" : null;
}
