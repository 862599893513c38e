/** Pages and their list stand in the middle of a wide window, in a column of this width. CSS pixels. */
export const COLUMN_WIDTH = 720;

/** The padding of something as wide as the window, so that its content keeps to the column. */
export function besideColumn(least: number): string {
  return `max(${least}px, calc(50% - ${COLUMN_WIDTH / 2 - least}px))`;
}
