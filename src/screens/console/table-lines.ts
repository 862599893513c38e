import type { ConsoleLine } from "../../workspace/store.ts";

/** A row or a border of a drawn table. Drawings of folders are open to the right. */
const TABLE_LINE = /^ *[┌│├└].*[┐│┤┘]$/;
const TOP = /^ *┌/;

/** In the given order, with the lines of each table in a block of their own. */
export function inBlocks(lines: readonly ConsoleLine[]): ConsoleLine[][] {
  const blocks: ConsoleLine[][] = [];
  let isInTable = false;
  for (const line of lines) {
    const isRow = TABLE_LINE.test(line.text);
    if (isRow && isInTable && !TOP.test(line.text)) blocks.at(-1)?.push(line);
    else blocks.push([line]);
    isInTable = isRow;
  }
  return blocks;
}
