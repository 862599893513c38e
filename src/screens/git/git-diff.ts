/** The lines of a unified diff, sorted by what they show. */
import { withoutTangles } from "../../workspace/model/large-file.ts";

export type DiffLineKind = "hunk" | "add" | "del" | "meta" | "context";

export interface DiffLine {
  kind: DiffLineKind;
  /** As git printed it, without its line ending; cut where a browser could not show it. */
  text: string;
}

/** The diff of one file. */
export interface GitDiff {
  lines: DiffLine[];
  /** There is more than the lines show. */
  truncated: boolean;
  /** Git found no difference in text. */
  empty: boolean;
}

export const MAX_DIFF_LINES_SHOWN = 600;

const META_STARTS = [
  "diff ",
  "index ",
  "--- ",
  "+++ ",
  "new file",
  "deleted file",
  "rename ",
  "similarity ",
  "Binary files",
  "old mode",
  "new mode",
];

export function parseDiffLines(
  text: string,
  max = MAX_DIFF_LINES_SHOWN,
): { lines: DiffLine[]; truncated: boolean } {
  // One line more than shown tells that there are more, and one is the end of the last line.
  const lines = text.split(/\r?\n/, max + 2);
  if (lines.at(-1) === "") lines.pop();
  return {
    lines: lines.slice(0, max).map((line) => ({ kind: kindOf(line), text: withoutTangles(line) })),
    truncated: lines.length > max,
  };
}

function kindOf(line: string): DiffLineKind {
  if (line.startsWith("@@")) return "hunk";
  if (line.startsWith("+") && !line.startsWith("+++")) return "add";
  if (line.startsWith("-") && !line.startsWith("---")) return "del";
  return META_STARTS.some((start) => line.startsWith(start)) ? "meta" : "context";
}
