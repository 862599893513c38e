/**
 * What outlives the page but not the browser's tab. Phones discard the page of a tab while its user
 * looks elsewhere and load it anew when he comes back, and he should find everything where it was.
 */
const PREFIX = "kawung-ide.";

export const tabMemory = {
  /** Null when nothing is known; whoever asks checks what he gets. */
  get(name: string): unknown {
    try {
      return JSON.parse(sessionStorage.getItem(PREFIX + name) ?? "null");
    } catch {
      return null;
    }
  },

  set(name: string, value: unknown): void {
    try {
      sessionStorage.setItem(PREFIX + name, JSON.stringify(value));
    } catch {
      // Then a reload begins at the start.
    }
  },
};
