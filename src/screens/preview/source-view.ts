/** How much of a page's HTML the preview shows as text. */

export interface CutSource {
  text: string;
  truncated: boolean;
  /** Length of the whole text. */
  total: number;
}

/** UTF-16 units. */
export const MAX_PREVIEW_SOURCE_CHARS = 60_000;

export function truncatePreviewSource(source: string): CutSource {
  return {
    text: source.slice(0, MAX_PREVIEW_SOURCE_CHARS),
    truncated: source.length > MAX_PREVIEW_SOURCE_CHARS,
    total: source.length,
  };
}
