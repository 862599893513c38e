/**
 * How well a word of the query fits a path or a title. The kind of match decides first: the whole
 * text, the beginning of the file's name, somewhere in it, scattered letters. Within a kind, an
 * earlier and tighter match in a shorter text wins.
 */

/** A path or title, made ready once for many words. Upper case and accents do not count. */
export interface Candidate {
  whole: string;
  /** Behind the last slash. */
  base: string;
  /** The letters that occur, see `letterMask`. */
  letters: number;
}

/** A word of the query, normalised like a candidate. */
export interface QueryWord {
  text: string;
  letters: number;
  /** Most texts can be searched by code units; a character beyond them needs its two together. */
  characters: readonly string[];
}

/** Weights of the kinds of match. */
const SCORE_TIERS = {
  exactPath: 7,
  exactBasename: 6,
  basenamePrefix: 5,
  pathPrefix: 4,
  basenameSubstring: 3,
  pathSubstring: 2,
  basenameSubsequence: 1,
  pathSubsequence: 0,
} as const;

const TIER_SCALE = 1_000_000;
const MAX_TIER_PENALTY = 999_999;
const WORD_BOUNDARIES = "/\\-_ .";

/** Null when the word does not occur, not even scattered; 0 for an empty word. */
export function fuzzyScore(candidate: string, word: string): number | null {
  return scoreWord(toCandidate(candidate), toQueryWord(word));
}

/** The sum over all words, each of which must occur. */
export function scoreWords(candidate: Candidate, words: readonly QueryWord[]): number | null {
  let sum = 0;
  for (const word of words) {
    const score = scoreWord(candidate, word);
    if (score === null) return null;
    sum += score;
  }
  return sum;
}

export function toCandidate(text: string): Candidate {
  const whole = normalize(text);
  const base = whole.replace(/[/\\]+$/, "").replace(/^.*[/\\]/s, "");
  return { whole, base, letters: letterMask(whole) };
}

export function toQueryWords(query: string): QueryWord[] {
  return query.split(/\s+/).filter(Boolean).map(toQueryWord);
}

function toQueryWord(word: string): QueryWord {
  const text = normalize(word.trim());
  return { text, letters: letterMask(text), characters: [...text] };
}

function normalize(text: string): string {
  // Decomposing costs many times this look, and most texts need none.
  if (/^[\0-\x7f]*$/.test(text)) return text.toLowerCase();
  return text.normalize("NFD").replace(/\p{M}/gu, "").toLowerCase();
}

/** One bit for each letter, by which most texts are ruled out without a search. */
function letterMask(text: string): number {
  let mask = 0;
  for (let i = 0; i < text.length; i++) mask |= 1 << (text.charCodeAt(i) & 31);
  return mask;
}

function scoreWord({ whole, base, letters }: Candidate, word: QueryWord): number | null {
  const { text } = word;
  if (text === "") return 0;
  if (text.length > whole.length || (word.letters & ~letters) !== 0) return null;
  const extra = whole.length - text.length;

  const inWhole = whole.indexOf(text);
  if (inWhole >= 0) {
    if (extra === 0) return tierScore("exactPath", 0);
    const inBase = base.indexOf(text);
    if (inBase === 0) {
      return tierScore(base.length === text.length ? "exactBasename" : "basenamePrefix", extra);
    }
    if (inWhole === 0) return tierScore("pathPrefix", extra);
    if (inBase > 0) return tierScore("basenameSubstring", inBase * 1024 + extra);
    return tierScore("pathSubstring", inWhole * 1024 + extra);
  }
  const inBase = scatteredPenalty(base, word);
  if (inBase !== null) return tierScore("basenameSubsequence", inBase + extra);
  const scattered = scatteredPenalty(whole, word);
  return scattered === null ? null : tierScore("pathSubsequence", scattered + extra);
}

function tierScore(tier: keyof typeof SCORE_TIERS, penalty: number): number {
  return SCORE_TIERS[tier] * TIER_SCALE - Math.min(penalty, MAX_TIER_PENALTY);
}

/**
 * The word's characters in order, each at its first possible place. Gaps and a late start cost, and
 * characters at the beginning of a part of the name pay back.
 */
function scatteredPenalty(text: string, { characters, text: word }: QueryWord): number | null {
  let start = -1;
  let end = 0;
  let boundaries = 0;
  for (const character of characters) {
    const at = text.indexOf(character, end);
    if (at < 0) return null;
    if (start < 0) start = at;
    if (at === 0 || WORD_BOUNDARIES.includes(text.charAt(at - 1))) boundaries++;
    end = at + character.length;
  }
  // The last matched character counts as one, also where it takes two units.
  const span = end - (characters.at(-1)?.length ?? 1) + 1 - start;
  return (span - word.length) * 64 + start * 16 - Math.min(4096, boundaries * 512);
}
