/** The device's clipboard. Both calls need a tap just before, reading also the user's permission. */
export const clipboard = {
  writeText: (text: string): Promise<void> => navigator.clipboard.writeText(text),
  readText: (): Promise<string> => navigator.clipboard.readText(),
};
