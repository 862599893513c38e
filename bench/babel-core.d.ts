/**
 * Types just the one call used here, leaving option names unchecked.
 */
declare module "@babel/core" {
  export function transformSync(
    code: string,
    options: Readonly<Record<string, unknown>>,
  ): { code: string; map: unknown };
}
