/** The monospaced font of editor, console, terminal and prompts. */

import latin from "@fontsource/jetbrains-mono/files/jetbrains-mono-latin-400-normal.woff2";
import latinExt from "@fontsource/jetbrains-mono/files/jetbrains-mono-latin-ext-400-normal.woff2";
import { type FontFile, loadFonts } from "../../platform/fonts.ts";
import { createStore, useStore } from "../../platform/store.ts";

type LoadState = "loading" | "loaded" | "failed";

export const MONO_FONT = "JetBrainsMono";
const FALLBACK_FONT = "monospace";

const FONTS: Record<string, readonly FontFile[]> = {
  [MONO_FONT]: [
    {
      url: latin,
      unicodeRange:
        "U+0000-00FF,U+0131,U+0152-0153,U+02BB-02BC,U+02C6,U+02DA,U+02DC,U+2000-206F,U+20AC,U+2122,U+2191,U+2193,U+2212,U+2215,U+FEFF,U+FFFD",
    },
    {
      url: latinExt,
      unicodeRange:
        "U+0100-0130,U+0132-0151,U+0154-02BA,U+02BD-02C5,U+02C7-02CC,U+02CE-02D7,U+02DD-02FF,U+1E00-1E9F,U+1EF2-1EFF,U+2020,U+20A0-20AB,U+20AD-20C0,U+2113",
    },
  ],
};

let family = MONO_FONT;
/** Null until a component asks for the fonts. */
const state = createStore<LoadState | null>(null);

/** Read while rendering and put into the text's style; a cached style would miss the fallback. */
export function monoFamily(): string {
  return family;
}

/** True once the fonts are there or have failed: the app never waits for them in vain. */
export function useAppFonts(): boolean {
  if (state.get() === null) load();
  return useStore(state) !== "loading";
}

function load(): void {
  state.set("loading");
  loadFonts(FONTS).then(
    () => state.set("loaded"),
    () => {
      family = FALLBACK_FONT;
      state.set("failed");
    },
  );
}
