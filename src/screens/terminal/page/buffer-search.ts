/** Walks through the places where a text stands in the scrollback and selects the current one. */
import type { IBuffer, Terminal } from "@xterm/xterm";
import {
  findTerminalMatches,
  MAX_TERMINAL_SEARCH_MATCHES,
  MAX_TERMINAL_SEARCH_QUERY,
} from "../scrollback-search.ts";

export interface SearchResult {
  /** -1 while there is no match. */
  index: number;
  total: number;
  capped: boolean;
}

export interface BufferSearch {
  /** A new query looks through the whole buffer; the same one again only moves on. */
  find(query: string, direction: -1 | 1): SearchResult;
  /** The rows may move, so the next step looks anew, from the place that is selected. */
  forget(): void;
  /** The text is folded anew or the query is gone. */
  drop(): void;
}

interface FoundCells {
  /** 0 is the oldest row of the scrollback. */
  row: number;
  col: number;
  length: number;
}

interface Found {
  query: string;
  matches: FoundCells[];
  index: number;
  capped: boolean;
}

export function createBufferSearch(terminal: Terminal): BufferSearch {
  let found: Found | null = null;
  return {
    find(text, direction) {
      const query = text.slice(0, MAX_TERMINAL_SEARCH_QUERY);
      if (found?.query !== query) {
        found = scan(terminal.buffer.active, query);
        found.index = indexBefore(found.matches, terminal.getSelectionPosition()?.start, direction);
      }
      const { matches, capped } = found;
      const total = matches.length;
      if (total > 0) found.index = (found.index + direction + total) % total;
      const match = matches[found.index];
      if (match) {
        terminal.scrollToLine(Math.max(0, match.row - Math.floor(terminal.rows / 2)));
        terminal.select(match.col, match.row, match.length);
      } else {
        terminal.clearSelection();
      }
      return { index: found.index, total, capped };
    },
    forget() {
      found = null;
    },
    drop() {
      found = null;
      terminal.clearSelection();
    },
  };
}

/** One step from it leads to the match next to the selected place, or to the first or last one. */
function indexBefore(
  matches: readonly FoundCells[],
  selected: { x: number; y: number } | undefined,
  direction: -1 | 1,
): number {
  if (!selected) return direction < 0 ? 0 : -1;
  const passed = matches.filter(({ row, col }) => {
    if (row !== selected.y) return row < selected.y;
    return direction < 0 ? col < selected.x : col <= selected.x;
  });
  return direction < 0 ? passed.length : passed.length - 1;
}

function scan(buffer: IBuffer, query: string): Found {
  const rows = Array.from({ length: buffer.length }, (_, row) => readRow(buffer, row));
  const texts = rows.map(({ text }) => text);
  const all = findTerminalMatches(texts, query, MAX_TERMINAL_SEARCH_MATCHES + 1);
  const matches = all.slice(0, MAX_TERMINAL_SEARCH_MATCHES).map(({ row, index, length }) => {
    const columns = rows[row]?.columns ?? [];
    const col = columns[index] ?? 0;
    const end = columns[index + length] ?? col + length;
    return { row, col, length: Math.max(1, end - col) };
  });
  return { query, matches, index: -1, capped: all.length > MAX_TERMINAL_SEARCH_MATCHES };
}

/** The row's text, and for each of its UTF-16 units the column that it stands in. */
function readRow(buffer: IBuffer, row: number): { text: string; columns: number[] } {
  const line = buffer.getLine(row);
  const columns: number[] = [];
  let text = "";
  let cell = line?.getCell(0);
  for (let column = 0; line && column < line.length; column++) {
    cell = line.getCell(column, cell);
    // The second half of a wide character has no width of its own.
    if (!cell || cell.getWidth() === 0) continue;
    const characters = cell.getChars() || " ";
    text += characters;
    for (let unit = 0; unit < characters.length; unit++) columns.push(column);
  }
  return { text: text.trimEnd(), columns };
}
