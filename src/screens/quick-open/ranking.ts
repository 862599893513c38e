/** The files and commands that fit what is typed, best first. */
import type { PaletteCommand } from "../../workspace/model/command-palette.ts";
import { compareTexts } from "../../workspace/model/text-order.ts";
import {
  type Candidate,
  type QueryWord,
  scoreWords,
  toCandidate,
  toQueryWords,
} from "./fuzzy-score.ts";

export interface RankOptions {
  /** Whole and at least 1; otherwise the list is whole. */
  limit?: number;
}

interface RankedFile {
  path: string;
  candidate: Candidate;
}

/** Found by its id or its keywords, a command comes behind those whose title fits as well. */
const ALIAS_PENALTY = 250_000;

/** Of two files that fit alike, the one used last comes first. */
export function rankFiles(
  files: readonly string[],
  query: string,
  recentPaths: readonly string[] = [],
  options: RankOptions = {},
): string[] {
  const words = toQueryWords(query);
  const recency = new Map(recentPaths.map((path, i) => [path, i - recentPaths.length]));
  const matches: { path: string; score: number; place: number }[] = [];
  inPathOrder(files).forEach(({ path, candidate }, order) => {
    const score = scoreWords(candidate, words);
    if (score !== null) matches.push({ path, score, place: recency.get(path) ?? order });
  });
  matches.sort((a, b) => b.score - a.score || a.place - b.place);
  return limited(matches, options).map(({ path }) => path);
}

/** Without a query the commands keep their order. */
export function rankCommands(
  commands: readonly PaletteCommand[],
  query: string,
  options: RankOptions = {},
): PaletteCommand[] {
  const ids = commands.map(({ id }) => id);
  const distinct = commands.filter(({ id }, i) => ids.indexOf(id) === i);
  const words = toQueryWords(query);
  if (words.length === 0) return limited(distinct, options);
  const matches: { command: PaletteCommand; score: number }[] = [];
  for (const command of distinct) {
    const score = scoreCommand(command, words);
    if (score !== null) matches.push({ command, score });
  }
  matches.sort(
    (a, b) =>
      b.score - a.score ||
      compareTexts(a.command.title, b.command.title) ||
      compareTexts(a.command.id, b.command.id),
  );
  return limited(matches, options).map(({ command }) => command);
}

/** All words must occur in one of the command's texts; the keywords together count as one, too. */
function scoreCommand(
  { id, title, keywords }: PaletteCommand,
  words: readonly QueryWord[],
): number | null {
  const aliases = [id, ...keywords, ...(keywords.length > 1 ? [keywords.join(" ")] : [])];
  let best = scoreWords(toCandidate(title), words);
  for (const alias of aliases) {
    const score = scoreWords(toCandidate(alias), words);
    if (score !== null) best = Math.max(best ?? Number.NEGATIVE_INFINITY, score - ALIAS_PENALTY);
  }
  return best;
}

function limited<T>(list: T[], { limit = 0 }: RankOptions): T[] {
  return Number.isSafeInteger(limit) && limit > 0 ? list.slice(0, limit) : list;
}

let prepared: { files: readonly string[]; ranked: readonly RankedFile[] } | null = null;

/** Made once for each list: while the user types, only the query changes. */
function inPathOrder(files: readonly string[]): readonly RankedFile[] {
  if (prepared?.files !== files) {
    const paths = [...new Set(files)].sort(compareTexts);
    prepared = { files, ranked: paths.map((path) => ({ path, candidate: toCandidate(path) })) };
  }
  return prepared.ranked;
}
