/** How panels and cards share a phone's window. All sizes are CSS pixels. */

/** A window less high than this is compact: landscape on a phone. */
export const COMPACT_HEIGHT = 480;
/** From this width on, in landscape, panels stand beside the editor. */
export const WIDE_WIDTH = 760;

/** Beside it, lines of code are cut off too soon to be read. */
const LEAST_CODE_WIDTH = 480;

export function isCompactHeight(height: number): boolean {
  return height > 0 && height < COMPACT_HEIGHT;
}

export function isSidePanelLayout(width: number, height: number): boolean {
  return width >= WIDE_WIDTH && width > height;
}

export function sidePanelWidth(width: number): number {
  return Math.round(clamp(width * 0.38, 320, 440));
}

/** Whether the code keeps a usable width between two panels. */
export function hasRoomForTwoPanels(width: number): boolean {
  return width - 2 * sidePanelWidth(width) >= LEAST_CODE_WIDTH;
}

export function modalCardMaxHeight(
  windowHeight: number,
  keyboard: number,
  topInset: number,
): number {
  return Math.max(96, Math.round(windowHeight - keyboard - topInset - 24));
}

function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}
