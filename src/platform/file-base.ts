/**
 * Every change of a project's file says what its author saw in the file's place: a text, no file, or only the size
 * and time of a listing. The host replaces nothing else, so nobody's text is ever overwritten unseen.
 */

/** The change fits if one of these signs does. Who has no answer yet to his last change names its text, too. */
export type Base = readonly string[];

export const NO_FILE = "-";
/** For files that are nobody's text: the app's own records, and what tools make anew. */
export const WHATEVER = "*";

const TEXT = "t";
/** The texts that were signed last: one that is under way is signed with each that follows it. */
const latest: { text: string; sign: string }[] = [];
const MAX_LATEST = 4;

/** Nothing may be in the way. */
export function isForNewFile(base: Base): boolean {
  return base.every((sign) => sign === NO_FILE);
}

/** Of a file as it was listed. */
export function signOfStatus({ size, mtime }: { size: number; mtime: number }): string {
  return `s${size}.${mtime}`;
}

export function isSignOfText(sign: string): boolean {
  return sign.startsWith(TEXT);
}

export function signOfText(text: string): string {
  const known = latest.find((one) => one.text === text);
  if (known) return known.sign;
  const sign = `${TEXT}${text.length.toString(36)}.${digest(text)}`;
  latest.unshift({ text, sign });
  latest.length = Math.min(latest.length, MAX_LATEST);
  return sign;
}

/** 64 bits, and at once: a page that is being left cannot wait for a better one. */
function digest(text: string): string {
  let one = 0x811c9dc5;
  let other = 0x9e3779b9;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    one = Math.imul(one ^ unit, 0x01000193);
    other = Math.imul(other ^ unit, 0x85ebca6b);
    // A multiplication carries only upwards.
    other ^= other >>> 15;
  }
  return `${(one >>> 0).toString(36)}.${(other >>> 0).toString(36)}`;
}
