/**
 * Walks through the places where a text stands in the scrollback and selects the current one.
 *
 * This file's function runs in the terminal page from its text: it uses nothing but its arguments and
 * what every page has.
 */
import type { IBuffer, Terminal } from "@xterm/xterm";
import type { findTerminalMatches } from "../scrollback-search.ts";

export interface SearchLimits {
  /** UTF-16 units. */
  maxSearchQuery: number;
  maxSearchMatches: number;
}

export interface SearchResult {
  /** -1 while there is no match. */
  index: number;
  total: number;
  capped: boolean;
}

export interface BufferSearch {
  /** A new query looks through the whole buffer; the same one again only moves on. */
  find(query: string, direction: -1 | 1): SearchResult;
  /** The rows have moved or the query is gone. */
  drop(): void;
}

interface FoundCells {
  /** 0 is the oldest row of the scrollback. */
  row: number;
  col: number;
  length: number;
}

export function createBufferSearch(
  terminal: Terminal,
  findMatches: typeof findTerminalMatches,
  { maxSearchQuery, maxSearchMatches }: SearchLimits,
): BufferSearch {
  let found: { query: string; matches: FoundCells[]; index: number; capped: boolean } | null = null;

  /** The row's text, and for each of its UTF-16 units the column that it stands in. */
  const readRow = (buffer: IBuffer, row: number) => {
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
  };

  const scan = (query: string) => {
    const buffer = terminal.buffer.active;
    const rows = Array.from({ length: buffer.length }, (_, row) => readRow(buffer, row));
    const texts = rows.map(({ text }) => text);
    const all = findMatches(texts, query, maxSearchMatches + 1);
    const matches = all.slice(0, maxSearchMatches).map(({ row, index, length }) => {
      const columns = rows[row]?.columns ?? [];
      const col = columns[index] ?? 0;
      const end = columns[index + length] ?? col + length;
      return { row, col, length: Math.max(1, end - col) };
    });
    return { query, matches, index: -1, capped: all.length > maxSearchMatches };
  };

  return {
    find(text, direction) {
      const query = text.slice(0, maxSearchQuery);
      if (found?.query !== query) found = scan(query);
      const { matches, capped } = found;
      const total = matches.length;
      if (found.index < 0) found.index = direction < 0 ? total - 1 : Math.min(0, total - 1);
      else found.index = (found.index + direction + total) % total;
      const match = matches[found.index];
      if (match) {
        terminal.scrollToLine(Math.max(0, match.row - Math.floor(terminal.rows / 2)));
        terminal.select(match.col, match.row, match.length);
      } else {
        terminal.clearSelection();
      }
      return { index: found.index, total, capped };
    },
    drop() {
      found = null;
      terminal.clearSelection();
    },
  };
}
