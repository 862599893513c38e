/** How panels and cards share a phone's window. All sizes are CSS pixels. */

/** A window less high than this is compact: landscape on a phone. */
export const COMPACT_HEIGHT = 480;
/** From this width on, in landscape, panels stand beside the editor. */
export const WIDE_WIDTH = 760;

interface BottomPanelRoom {
  windowHeight: number;
  /** 0 while the soft keyboard is hidden. */
  keyboard: number;
  /** What the screen's fixed bars take. */
  reserved: number;
  /** The least that must stay for the editor. */
  editorMin: number;
}

export function isCompactHeight(height: number): boolean {
  return height > 0 && height < COMPACT_HEIGHT;
}

export function isSidePanelLayout(width: number, height: number): boolean {
  return width >= WIDE_WIDTH && width > height;
}

export function sidePanelWidth(width: number): number {
  return Math.round(clamp(width * 0.38, 320, 440));
}

/**
 * The panel gives up height so that the editor keeps its minimum, but keeps up to 96 for itself as far
 * as the window allows.
 */
export function bottomPanelHeight({
  windowHeight,
  keyboard,
  reserved,
  editorMin,
}: BottomPanelRoom): number {
  const visible = windowHeight - keyboard;
  const preferred =
    keyboard > 0 ? clamp(visible * 0.45, 180, 320) : clamp(windowHeight * 0.4, 240, 440);
  const floor = clamp(visible - reserved - 48, 0, 96);
  return Math.round(Math.max(floor, Math.min(preferred, visible - reserved - editorMin)));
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
