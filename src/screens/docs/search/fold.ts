/** Texts as the search compares them: without case and accents, and cut into words of a-z and 0-9. */

export interface FoldedText {
  folded: string;
  /** Where the characters stand in the text from which this part of `folded` came. */
  rangeOf(start: number, end: number): Range;
}

/** Offsets count UTF-16 units; the end is exclusive. */
export interface Range {
  start: number;
  end: number;
}

export interface Token {
  text: string;
  /** Offsets in the folded text; the end is exclusive. */
  start: number;
  end: number;
}

const ASCII = /^[\0-\x7f]*$/;

export function fold(text: string): string {
  if (ASCII.test(text)) return text.toLowerCase();
  let folded = "";
  for (const character of text) folded += foldCharacter(character);
  return folded;
}

export function foldWithMap(text: string): FoldedText {
  if (ASCII.test(text)) {
    return { folded: text.toLowerCase(), rangeOf: (start, end) => ({ start, end }) };
  }
  /** By unit of `folded`: where the character that it came from begins and ends. */
  const starts: number[] = [];
  const ends: number[] = [];
  let folded = "";
  let start = 0;
  for (const character of text) {
    const end = start + character.length;
    const result = foldCharacter(character);
    folded += result;
    for (let unit = 0; unit < result.length; unit++) {
      starts.push(start);
      ends.push(end);
    }
    start = end;
  }
  return { folded, rangeOf: (from, to) => ({ start: starts[from], end: ends[to - 1] }) };
}

/** Empty for a combining mark that stands alone. */
function foldCharacter(character: string): string {
  if (character <= "\x7f") return character.toLowerCase();
  return character.normalize("NFD").replace(/\p{M}/gu, "").toLowerCase();
}

export function tokensOf(folded: string): Token[] {
  return Array.from(folded.matchAll(/[a-z0-9]+/g), ({ 0: text, index }) => ({
    text,
    start: index,
    end: index + text.length,
  }));
}
