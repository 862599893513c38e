/** For fields that hold names, code or search text: a keyboard must not change what is typed there. */
export const PLAIN_INPUT = {
  autoCapitalize: "none",
  autoComplete: "off",
  autoCorrect: "off",
  spellCheck: false,
} as const;
