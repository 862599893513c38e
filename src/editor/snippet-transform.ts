/** Writes one match: the captured groups, from 0, into the format's text. */
type Format = (groups: readonly (string | undefined)[]) => string;

/**
 * Letters of the options outside this set are dropped before the pattern is built, so an unknown
 * letter does not make it invalid.
 */
const FLAGS = /[gimsuy]/g;
/**
 * Group 1 is the number in $1, group 2 the number in ${1}, and group 3 what follows the colon in
 * ${1:...}, up to the first closing brace. Group 3 is undefined without a colon.
 */
const REFERENCE = /\$(?:(\d+)|\{(\d+)(?::([^}]*))?\})/g;

/** Replaces every match in the source; a pattern that is not valid changes nothing. */
export function transformText(
  source: string,
  regex: string,
  format: string,
  options: string,
): string {
  const pattern = compile(regex, options);
  if (pattern === null) return source;
  const write = readFormat(format);
  return source.replace(pattern, (...match) => {
    // After the groups come the offset, the source and perhaps the named groups.
    const groupCount = match.findIndex((part) => typeof part === "number");
    // With one captured group the arguments are match, group, offset and source: the first number
    // is at 2, so the slice keeps the match as group 0 and the capture as group 1.
    return write(match.slice(0, groupCount));
  });
}

function compile(regex: string, options: string): RegExp | null {
  const flags = (options.match(FLAGS) ?? []).join("");
  try {
    // The g flag is added when it is absent, as only then does replace go past the first match:
    // "i" becomes "ig". A flag given twice throws just as a broken pattern does, and ends as null.
    return new RegExp(regex.replaceAll("\\/", "/"), flags.includes("g") ? flags : `${flags}g`);
  } catch {
    return null;
  }
}

function readFormat(format: string): Format {
  const pieces: Format[] = [];
  let at = 0;
  // The format is read once for all matches. Each piece is the literal text before a reference
  // plus that reference; what follows the last one is the tail.
  for (const match of format.matchAll(REFERENCE)) {
    const text = unescaped(format.slice(at, match.index));
    const group = Number(match[1] ?? match[2]);
    const modifier = match[3];
    // A group that does not exist or took no part in the match counts as empty text.
    pieces.push((groups) => text + modified(groups[group] ?? "", modifier));
    at = match.index + match[0].length;
  }
  const tail = unescaped(format.slice(at));
  return (groups) => pieces.map((piece) => piece(groups)).join("") + tail;
}

function modified(value: string, modifier: string | undefined): string {
  if (modifier === undefined) return value;
  const rest = unescaped(modifier.slice(1));
  switch (modifier[0]) {
    case "/":
      return inCase(value, modifier.slice(1));
    case "+":
      return value === "" ? "" : rest;
    case "?": {
      const colon = modifier.indexOf(":");
      if (colon < 0) return value === "" ? "" : rest;
      // For "?yes:no" the colon is at 4: a filled group gives slice(1, 4), "yes", and an empty one
      // slice(5), "no".
      return unescaped(value === "" ? modifier.slice(colon + 1) : modifier.slice(1, colon));
    }
    case "-":
      return value === "" ? rest : value;
    default:
      // Without a sign in front, the whole modifier is the text for an empty group.
      return value === "" ? unescaped(modifier) : value;
  }
}

function inCase(value: string, style: string): string {
  // Runs of other characters part the words, and empty parts are dropped: "-foo_bar" gives foo and
  // bar, so pascalcase makes FooBar of it.
  const words = () => value.split(/[^A-Za-z0-9]+/).filter((word) => word !== "");
  switch (style) {
    case "upcase":
      return value.toUpperCase();
    case "downcase":
      return value.toLowerCase();
    case "capitalize":
      return value.charAt(0).toUpperCase() + value.slice(1);
    case "camelcase":
      return words()
        .map((word, i) => (i === 0 ? word.toLowerCase() : titled(word)))
        .join("");
    case "pascalcase":
      return words().map(titled).join("");
    case "kebabcase":
      return words().join("-").toLowerCase();
    case "snakecase":
      return words().join("_").toLowerCase();
    default:
      return value;
  }
}

function titled(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1).toLowerCase();
}

/** Only for the format's own text: backslashes in a matched value are the user's. */
function unescaped(text: string): string {
  return text.replace(/\\([$/}\\])/g, "$1");
}
