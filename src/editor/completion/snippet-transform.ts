/** Writes one match: the captured groups, from 0, into the format's text. */
type Format = (groups: readonly (string | undefined)[]) => string;

const FLAGS = /[gimsuy]/g;
const REFERENCE = /\$(?:(\d+)|\{(\d+)(?::([^}]*))?\})/y;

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
    return write(match.slice(0, groupCount));
  });
}

function compile(regex: string, options: string): RegExp | null {
  const flags = (options.match(FLAGS) ?? []).join("");
  try {
    return new RegExp(regex.replaceAll("\\/", "/"), flags.includes("g") ? flags : `${flags}g`);
  } catch {
    return null;
  }
}

function readFormat(format: string): Format {
  const pieces: Format[] = [];
  let at = 0;
  for (let start = format.indexOf("$"); start >= 0; start = format.indexOf("$", start)) {
    REFERENCE.lastIndex = start;
    const match = REFERENCE.exec(format);
    if (match === null) {
      start++;
      continue;
    }
    const text = format.slice(at, start);
    const group = Number(match[1] ?? match[2]);
    pieces.push((groups) => text + modified(groups[group] ?? "", match[3]));
    at = start = REFERENCE.lastIndex;
  }
  const tail = format.slice(at);
  return (groups) => unescaped(pieces.map((piece) => piece(groups)).join("") + tail);
}

function modified(value: string, modifier = ""): string {
  const rest = modifier.slice(1);
  switch (modifier[0]) {
    case "/":
      return escaped(inCase(value, rest));
    case "+":
      return value === "" ? "" : rest;
    case "?": {
      const colon = rest.indexOf(":");
      if (value === "") return colon < 0 ? "" : rest.slice(colon + 1);
      return colon < 0 ? rest : rest.slice(0, colon);
    }
    case "-":
      return value === "" ? rest : escaped(value);
    default:
      return value === "" ? modifier : escaped(value);
  }
}

function inCase(value: string, style: string): string {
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

/** Backslashes in a value are the user's own: they must outlive `unescaped`. */
function escaped(value: string): string {
  return value.replaceAll("\\", "\\\\");
}

/** Takes the whole text at once, as a backslash and what it escapes may come from two places. */
function unescaped(text: string): string {
  return text.replace(/\\([$/}\\])/g, "$1");
}
