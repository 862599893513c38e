/** Answers for `node:util` inside the app. */

export const types = {
  isPromise: (nilai: unknown): boolean => nilai instanceof Promise,
  /** A page cannot tell a proxy from its target. */
  isProxy: (_nilai: unknown): boolean => false,
};

export function inspect(nilai: unknown): string {
  if (typeof nilai === "string") return nilai;
  try {
    return JSON.stringify(nilai) ?? String(nilai);
  } catch {
    return String(nilai);
  }
}

export default { types, inspect };
