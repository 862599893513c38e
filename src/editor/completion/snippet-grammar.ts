/** A piece of a snippet body. */
export type SnippetNode =
  /** Literal text, escapes resolved. */
  | { readonly kind: "text"; readonly text: string }
  /** `children` is the content of a placeholder or choice; a plain stop has none. */
  | { readonly kind: "stop"; readonly n: number; readonly children?: readonly SnippetNode[] }
  /** `children` is the default for a variable without a value. */
  | { readonly kind: "variable"; readonly name: string; readonly children?: readonly SnippetNode[] }
  | SnippetTransform;

/** Rewrites the content of stop `n` or the value of the variable `name`. The sections are as written. */
export type SnippetTransform = {
  readonly kind: "transform";
  readonly n?: number;
  readonly name?: string;
  readonly regex: string;
  readonly format: string;
  readonly options: string;
};

/** What a stop or a variable is called, and where the text goes on. */
type Identifier = { readonly n?: number; readonly name?: string; readonly end: number };

type Reader = { readonly body: string; at: number };

/** Deeper than this many contents a "$" is an ordinary character. */
const MAX_SNIPPET_DEPTH = 32;

const ESCAPED = new Set(["$", "}", "\\"]);
const ESCAPED_IN_CHOICE = new Set([",", "|", "\\", "$", "}"]);
const IDENTIFIER = /(\d+)|([A-Za-z_][A-Za-z0-9_]*)/y;
/** Up to a "/" that stands neither behind a backslash nor in a group such as "${1:/upcase}". */
const SECTION = String.raw`((?:\\[^]|\$\{(?:\\[^]|[^}\\])*\}|(?!\$\{)[^/\\])*)/`;
const TRANSFORM = new RegExp(`/${SECTION}${SECTION}([^}]*)\\}`, "y");

/** Every body is a snippet: what starts no complete construct is text. */
export function parseSnippet(body: string): SnippetNode[] {
  return readContent({ body, at: 0 }, 0);
}

/** Stops before the "}" that ends the content; the one who opened it reads that. */
function readContent(reader: Reader, level: number): SnippetNode[] {
  const { body } = reader;
  const nodes: SnippetNode[] = [];
  let text = "";
  while (reader.at < body.length) {
    const character = body[reader.at];
    if (character === "}" && level > 0) break;
    if (character === "\\" && ESCAPED.has(body[reader.at + 1])) {
      text += body[reader.at + 1];
      reader.at += 2;
      continue;
    }
    const node =
      character === "$" && level <= MAX_SNIPPET_DEPTH ? readConstruct(reader, level) : null;
    if (node === null) {
      text += character;
      reader.at++;
      continue;
    }
    if (text !== "") nodes.push({ kind: "text", text });
    text = "";
    nodes.push(node);
  }
  if (text !== "") nodes.push({ kind: "text", text });
  return nodes;
}

/** Leaves the position at the "$" when no construct starts there. */
function readConstruct(reader: Reader, level: number): SnippetNode | null {
  const { body, at } = reader;
  const braced = body[at + 1] === "{";
  const identifier = readIdentifier(body, at + (braced ? 2 : 1));
  if (identifier === null) return null;
  if (!braced) {
    reader.at = identifier.end;
    return stopOrVariable(identifier);
  }
  switch (body[identifier.end]) {
    case "}":
      reader.at = identifier.end + 1;
      return stopOrVariable(identifier);
    case ":": {
      reader.at = identifier.end + 1;
      const children = readContent(reader, level + 1);
      if (body[reader.at] === "}") reader.at++;
      return stopOrVariable(identifier, children);
    }
    case "|":
      return readChoice(reader, identifier);
    case "/":
      return readTransform(reader, identifier);
    default:
      return null;
  }
}

function readIdentifier(body: string, at: number): Identifier | null {
  IDENTIFIER.lastIndex = at;
  const match = IDENTIFIER.exec(body);
  if (match === null) return null;
  const end = at + match[0].length;
  return match[1] === undefined ? { name: match[2], end } : { n: Number(match[1]), end };
}

function stopOrVariable(
  { n, name }: Identifier,
  children?: readonly SnippetNode[],
): SnippetNode | null {
  const content = children === undefined ? {} : { children };
  if (n !== undefined) return { kind: "stop", n, ...content };
  return name === undefined ? null : { kind: "variable", name, ...content };
}

/** Only the first option is kept: it is what the editor inserts. */
function readChoice(reader: Reader, identifier: Identifier): SnippetNode | null {
  const { body } = reader;
  if (identifier.n === undefined) return null;
  let option = "";
  let isFirst = true;
  for (let at = identifier.end + 1; at < body.length; at++) {
    const character = body[at];
    if (character === "|" && body[at + 1] === "}") {
      reader.at = at + 2;
      return stopOrVariable(identifier, [{ kind: "text", text: option }]);
    }
    if (character === ",") {
      isFirst = false;
      continue;
    }
    if (character === "\\" && ESCAPED_IN_CHOICE.has(body[at + 1])) at++;
    if (isFirst) option += body[at];
  }
  return null;
}

function readTransform(reader: Reader, { n, name, end }: Identifier): SnippetNode | null {
  TRANSFORM.lastIndex = end;
  const match = TRANSFORM.exec(reader.body);
  if (match === null) return null;
  reader.at = TRANSFORM.lastIndex;
  const [, regex, format, options] = match;
  return { kind: "transform", ...(n === undefined ? { name } : { n }), regex, format, options };
}
