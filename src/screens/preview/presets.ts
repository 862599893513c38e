/** The devices whose width a preview can take, and how a page fits into the panel. */

export const PREVIEW_PRESETS = {
  Ponsel: { width: 360, height: 640 },
  Tablet: { width: 768, height: 1024 },
  Desktop: { width: 1200, height: 760 },
} as const;

export type PreviewPreset = keyof typeof PREVIEW_PRESETS;

const MIN_SCALE = 0.1;

/** Never enlarges. 1 while a width is unknown. */
export function fitScale(contentWidth: number, availableWidth: number): number {
  if (contentWidth <= 0 || availableWidth <= 0) return 1;
  return Math.max(MIN_SCALE, Math.min(1, availableWidth / contentWidth));
}

/** The page's height in CSS pixels that fills the available height once it is scaled. */
export function fitPreviewHeight(
  presetHeight: number,
  availableHeight: number,
  scale: number,
): number {
  if (availableHeight <= 0 || scale <= 0) return presetHeight;
  return Math.min(presetHeight, availableHeight / scale);
}
