/**
 * Both look for a runnable browser; a set KAWUNG_CHROMIUM that can't be run gives null, not
 * another one.
 */
export function cariPeramban(
  sistem?: NodeJS.Platform,
  env?: Record<string, string | undefined>,
): string | null;
export function cariPerambanTanpaJendela(env?: Record<string, string | undefined>): string | null;
