import { type LineState, tokenizeLineState } from "./highlighter.ts";

/**
 * By language, the texts without which a line cannot leave anything open. The other languages
 * have nothing that goes on in the next line.
 */
const STATE_TRIGGERS = new Map<string, readonly string[]>([
  ["Kawung", ["/*", "`", "<"]],
  ["JavaScript", ["/*", "`"]],
  ["HTML", ["<!--", "<"]],
  ["CSS", ["/*"]],
  ["Markdown", ["```", "~~~"]],
]);

let stateCache: {
  readonly lines: readonly string[];
  readonly language: string;
  readonly states: readonly LineState[];
} | null = null;

/** The state at the start of every line. The same list in the same language gives the same states. */
export function statesForLines(lines: readonly string[], language: string): readonly LineState[] {
  if (stateCache?.lines === lines && stateCache.language === language) return stateCache.states;
  const old = stateCache?.language === language ? stateCache : null;
  const states = lineStatesIncremental(old?.lines, old?.states, lines, language);
  stateCache = { lines, language, states: Object.freeze(states) };
  return states;
}

export function lineStates(lines: readonly string[], language: string): LineState[] {
  let state: LineState = "code";
  return lines.map((line) => {
    const start = state;
    state = endState(line, language, start);
    return start;
  });
}

/** The same, but reads only from the first changed line on and until the old states fit again. */
export function lineStatesIncremental(
  oldLines: readonly string[] | null | undefined,
  oldStates: readonly LineState[] | null | undefined,
  lines: readonly string[],
  language: string,
): LineState[] {
  if (!oldLines || !oldStates || oldLines.length !== oldStates.length) {
    return lineStates(lines, language);
  }
  const shorter = Math.min(oldLines.length, lines.length);
  let head = 0;
  while (head < shorter && oldLines[head] === lines[head]) head++;
  // Cutting a copy is many times faster than cutting the frozen list.
  const kept = [...oldStates];
  const states = kept.slice(0, head);
  if (head === lines.length) return states;
  const shift = lines.length - oldLines.length;
  let tail = lines.length;
  while (tail - shift > head && tail > head && oldLines[tail - 1 - shift] === lines[tail - 1]) {
    tail--;
  }
  let state = startStateAt(head, oldLines, oldStates, language);
  for (let i = head; i < lines.length; i++) {
    // From here on the lines are the old ones, and they start as they did.
    if (i >= tail && oldStates[i - shift] === state) return states.concat(kept.slice(i - shift));
    states.push(state);
    state = endState(lines[i], language, state);
  }
  return states;
}

function startStateAt(
  index: number,
  oldLines: readonly string[],
  oldStates: readonly LineState[],
  language: string,
): LineState {
  if (index < oldStates.length) return oldStates[index];
  const last = oldLines.length - 1;
  return last < 0 ? "code" : endState(oldLines[last], language, oldStates[last]);
}

/** Most lines open nothing, and a look for the triggers is enough to know it. */
function endState(line: string, language: string, state: LineState): LineState {
  const triggers = STATE_TRIGGERS.get(language);
  if (triggers === undefined) return state;
  const isPlain = state === "code" && !triggers.some((trigger) => line.includes(trigger));
  return isPlain ? state : tokenizeLineState(line, language, state).state;
}
