import { clampOffset, lineStartAt } from "../text/text-selection.ts";
import { parseSnippet, type SnippetNode, type SnippetTransform } from "./snippet-grammar.ts";
import { transformText } from "./snippet-transform.ts";

/** One place of a tab stop. */
export type StopRange = { readonly n: number; readonly start: number; readonly end: number };

/** A snippet as plain text. All offsets count from the start of `text`. */
export type SnippetExpansion = {
  readonly text: string;
  /** What to select after inserting. */
  readonly selectStart: number;
  readonly selectEnd: number;
  /** One for every stop number from 1 on, by number. */
  readonly stops: readonly StopRange[];
  /** The further places of the same numbers. */
  readonly mirrors: readonly StopRange[];
  /** Where the caret goes in the end, when the snippet says so. */
  readonly finalStop: number | null;
};

/** Names to texts, such as the file's name and the selected text. */
export type SnippetVariables = Readonly<Record<string, string>>;

/** The text written so far, with the stops in it in the order in which they began. */
type Output = { text: string; readonly stops: StopRange[]; finalStop: number | null };

type Expander = {
  readonly variables: SnippetVariables;
  readonly now: Date;
  /** What every place of a stop shows: its first content in the body. */
  readonly contents: ReadonlyMap<number, readonly SnippetNode[]>;
  /** The stops whose content is being written; inside it they stay empty. */
  readonly open: Set<number>;
};

/** `indentation` goes in front of every further line that is not empty. */
export function expandSnippet(
  body: string,
  indentation = "",
  variables: SnippetVariables = {},
): SnippetExpansion {
  const nodes = parseSnippet(body);
  const contents = new Map<number, readonly SnippetNode[]>();
  collectContents(nodes, contents);
  const output = emptyOutput();
  const expander: Expander = { variables, now: new Date(), contents, open: new Set() };
  writeNodes(expander, nodes, output);
  return withSelection(indented(output, indentation));
}

/** The spaces and tabs at the start of the offset's line, up to the offset. */
export function indentAt(text: string, offset: number): string {
  const end = clampOffset(text, offset);
  const start = lineStartAt(text, end);
  let indent = start;
  while (indent < end && (text[indent] === " " || text[indent] === "\t")) indent++;
  return text.slice(start, indent);
}

function collectContents(
  nodes: readonly SnippetNode[],
  contents: Map<number, readonly SnippetNode[]>,
): void {
  for (const node of nodes) {
    if (node.kind === "text" || node.kind === "transform" || node.children === undefined) continue;
    if (node.kind === "stop" && node.n > 0 && !contents.has(node.n)) {
      contents.set(node.n, node.children);
    }
    collectContents(node.children, contents);
  }
}

function emptyOutput(): Output {
  return { text: "", stops: [], finalStop: null };
}

function writeNodes(expander: Expander, nodes: readonly SnippetNode[], output: Output): void {
  for (const node of nodes) {
    switch (node.kind) {
      case "text":
        output.text += node.text;
        break;
      case "variable": {
        const value = variableValue(expander, node.name);
        if (value !== null) output.text += value;
        else writeNodes(expander, node.children ?? [], output);
        break;
      }
      case "transform": {
        const source = transformSource(expander, node);
        output.text += transformText(source, node.regex, node.format, node.options);
        break;
      }
      case "stop":
        writeStop(expander, node.n, output);
        break;
    }
  }
}

function writeStop(expander: Expander, n: number, output: Output): void {
  const start = output.text.length;
  if (n === 0) {
    output.finalStop ??= start;
    return;
  }
  const place = output.stops.length;
  output.stops.push({ n, start, end: start });
  const content = expander.contents.get(n);
  if (content === undefined || expander.open.has(n)) return;
  expander.open.add(n);
  writeNodes(expander, content, output);
  expander.open.delete(n);
  output.stops[place] = { n, start, end: output.text.length };
}

function transformSource(expander: Expander, { n, name }: SnippetTransform): string {
  if (n === undefined) return variableValue(expander, name ?? "") ?? "";
  const source = emptyOutput();
  writeStop(expander, n, source);
  return source.text;
}

function variableValue({ variables, now }: Expander, name: string): string | null {
  if (Object.hasOwn(variables, name)) return variables[name];
  const twoDigits = (value: number) => String(value).padStart(2, "0");
  switch (name) {
    case "CURRENT_YEAR":
      return String(now.getFullYear());
    case "CURRENT_YEAR_SHORT":
      return twoDigits(now.getFullYear() % 100);
    case "CURRENT_MONTH":
      return twoDigits(now.getMonth() + 1);
    case "CURRENT_DATE":
      return twoDigits(now.getDate());
    case "CURRENT_HOUR":
      return twoDigits(now.getHours());
    case "CURRENT_MINUTE":
      return twoDigits(now.getMinutes());
    case "CURRENT_SECOND":
      return twoDigits(now.getSeconds());
    default:
      return null;
  }
}

function indented(output: Output, indentation: string): Output {
  if (indentation === "" || !output.text.includes("\n")) return output;
  /** Starts of the lines that get the indentation, in order. */
  const lineStarts: number[] = [];
  let at = 0;
  const lines = output.text.split("\n").map((line, i) => {
    const start = at;
    at += line.length + 1;
    if (i === 0 || line === "") return line;
    lineStarts.push(start);
    return indentation + line;
  });
  const moved = (offset: number) => offset + indentation.length * countUpTo(lineStarts, offset);
  return {
    text: lines.join("\n"),
    stops: output.stops.map(({ n, start, end }) => ({ n, start: moved(start), end: moved(end) })),
    finalStop: output.finalStop === null ? null : moved(output.finalStop),
  };
}

/** How many of the ascending values are at most `limit`. */
function countUpTo(values: readonly number[], limit: number): number {
  let low = 0;
  let high = values.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (values[middle] <= limit) low = middle + 1;
    else high = middle;
  }
  return low;
}

function withSelection({ text, stops: places, finalStop }: Output): SnippetExpansion {
  const first = new Map<number, StopRange>();
  const mirrors: StopRange[] = [];
  for (const place of places) {
    if (first.has(place.n)) mirrors.push(place);
    else first.set(place.n, place);
  }
  const stops = [...first.values()].sort((one, other) => one.n - other.n);
  const caret = finalStop ?? text.length;
  const { start, end } = stops[0] ?? { start: caret, end: caret };
  return { text, selectStart: start, selectEnd: end, stops, mirrors, finalStop };
}
