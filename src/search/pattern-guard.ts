/**
 * Refuses regular expressions that could keep the device busy for minutes: repetitions inside or right
 * behind repetitions, which can divide the same text in countless ways. The pattern is read once, from
 * left to right; that it is valid has been checked before.
 *
 * Some slow patterns pass. Whoever runs a pattern of the user must also be able to end it.
 */

/** A group that is still open, or the whole pattern. */
interface Group {
  /** Something in it can match more or fewer times. */
  isVariable: boolean;
  /** One of its alternatives is empty or begins with another one. */
  isAmbiguous: boolean;
  /** Finished alternatives, without their quantifiers; a group in them stands as "()". */
  branches: string[];
  branch: string;
}

interface Quantifier {
  min: number;
  max: number;
  /** The index after it. */
  end: number;
}

const MAX_QUANTIFIER_BOUND = 10_000;
const TOO_MANY_TIMES = `Batas pengulangan regex terlalu besar (maksimal ${MAX_QUANTIFIER_BOUND}). Kecilkan angka pada kuantifier {…}.`;

const GROUP_START = /\((?:\?(?:[:=!]|<[=!]|<[^>]*>)?)?/y;
const ATOM = /\\.|\[(?:\\.|[^\]\\])*\]|./suy;
const QUANTIFIER = /(?:([*+?])|\{(\d+)(?:(,)(\d*))?\})\??/y;

/** The message that refuses the pattern, or null. */
export function dangerousPatternError(pattern: string): string | null {
  const outer: Group[] = [];
  let group = newGroup();
  /** The atom right before, when it is repeated without limit. */
  let repeated: string | null = null;

  for (let at = 0; at < pattern.length; ) {
    const start = matchAt(GROUP_START, pattern, at);
    if (start) {
      outer.push(group);
      group = newGroup();
      repeated = null;
      at += start[0].length;
      continue;
    }
    if (pattern[at] === "|") {
      group.branches.push(group.branch);
      group.branch = "";
      repeated = null;
      at++;
      continue;
    }
    const closed = pattern[at] === ")" ? group : null;
    const atom = closed ? "()" : (matchAt(ATOM, pattern, at)?.[0] ?? "");
    at += closed ? 1 : atom.length;
    if (closed) group = leaveGroup(closed, outer.pop() ?? newGroup());
    group.branch += atom;

    const quantifier = readQuantifier(pattern, at);
    const isUnbounded = quantifier?.max === Number.POSITIVE_INFINITY;
    if (quantifier) {
      if (!isUnbounded && quantifier.max > MAX_QUANTIFIER_BOUND) return TOO_MANY_TIMES;
      if (closed && quantifier.max > 1) {
        if (closed.isVariable) return tooSlow("(a+)+");
        if (closed.isAmbiguous) return tooSlow("(a|aa)+");
      }
      if (isUnbounded && repeated === atom) return tooSlow(".*.*");
      group.isVariable ||= quantifier.min !== quantifier.max;
      at = quantifier.end;
    }
    repeated = isUnbounded && !closed ? atom : null;
  }
  return null;
}

function newGroup(): Group {
  return { isVariable: false, isAmbiguous: false, branches: [], branch: "" };
}

/** What is risky in a group is risky in the one around it. */
function leaveGroup(closed: Group, around: Group): Group {
  const branches = [...closed.branches, closed.branch];
  closed.isAmbiguous ||=
    branches.length > 1 &&
    branches.some((branch, i) =>
      branches.some((other, j) => i !== j && (branch === "" || branch.startsWith(other))),
    );
  around.isVariable ||= closed.isVariable;
  around.isAmbiguous ||= closed.isAmbiguous;
  return around;
}

function readQuantifier(pattern: string, at: number): Quantifier | null {
  const found = matchAt(QUANTIFIER, pattern, at);
  if (!found) return null;
  const [whole, sign, digits, comma, upper] = found;
  const end = at + whole.length;
  if (sign !== undefined) {
    return { min: sign === "+" ? 1 : 0, max: sign === "?" ? 1 : Number.POSITIVE_INFINITY, end };
  }
  const min = Number(digits);
  const max = comma === undefined ? min : upper ? Number(upper) : Number.POSITIVE_INFINITY;
  return { min, max, end };
}

function matchAt(sticky: RegExp, text: string, at: number): RegExpExecArray | null {
  sticky.lastIndex = at;
  return sticky.exec(text);
}

function tooSlow(example: string): string {
  return `Pola regex berpotensi sangat lambat (catastrophic backtracking, mis. ${example}). Sederhanakan pola: hindari kuantifier bersarang seperti (a+)+, gunakan a+ saja.`;
}
