/** What the text in the palette asks for: ">" searches commands, ":" goes to a line. */

export type PaletteMode = "file" | "command" | "line";

export interface PaletteQuery {
  mode: PaletteMode;
  /** Without its prefix. */
  query: string;
  /** Of the line mode only, as is the column; both count from 1. */
  line: number | null;
  column: number | null;
}

/** "beranda:12" finds files by "beranda" and opens them at line 12. */
export interface FileLineQuery {
  fileQuery: string;
  line: number;
  column: number | null;
}

const LINE = /^(\d+)(?:\s*:\s*(\d+))?$/;
const FILE_AND_LINE = /^(.+?)\s*:\s*(\d+)(?:\s*:\s*(\d+))?$/s;

export function parseQuickOpenQuery(text: string): PaletteQuery {
  const wanted = text.trim();
  if (wanted.startsWith(">")) {
    return { mode: "command", query: wanted.slice(1).trim(), line: null, column: null };
  }
  if (!wanted.startsWith(":")) return { mode: "file", query: wanted, line: null, column: null };
  const query = wanted.slice(1).trim();
  const [, line, column] = LINE.exec(query) ?? [];
  return { mode: "line", query, ...(readPlace(line, column) ?? { line: null, column: null }) };
}

/** Null when no line is named. */
export function parseFileLineQuery(text: string): FileLineQuery | null {
  const [, name = "", line, column] = FILE_AND_LINE.exec(text.trim()) ?? [];
  const place = readPlace(line, column);
  const fileQuery = name.trim();
  return place && fileQuery !== "" ? { fileQuery, ...place } : null;
}

function readPlace(
  lineText: string | undefined,
  columnText: string | undefined,
): { line: number; column: number | null } | null {
  const line = readPositive(lineText);
  const column = readPositive(columnText);
  if (line === null || (columnText !== undefined && column === null)) return null;
  return { line, column };
}

function readPositive(digits: string | undefined): number | null {
  const value = Number(digits ?? 0);
  return Number.isSafeInteger(value) && value > 0 ? value : null;
}
