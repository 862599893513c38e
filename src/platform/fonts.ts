/** Loads font files that ship with the app, under family names that styles can use. */

/** One file of a family; `unicodeRange` says for which characters the browser fetches it. */
export interface FontFile {
  url: string;
  unicodeRange: string;
}

/**
 * Resolves when the first file of every family can be drawn with and rejects when one fails. The
 * further files of a family are fetched when a text needs them.
 */
export async function loadFonts(families: Record<string, readonly FontFile[]>): Promise<void> {
  const needed: Promise<FontFace>[] = [];
  for (const [family, files] of Object.entries(families)) {
    const faces = files.map(
      ({ url, unicodeRange }) =>
        new FontFace(family, `url("${url}") format("woff2")`, { unicodeRange, display: "swap" }),
    );
    for (const face of faces) document.fonts.add(face);
    if (faces[0]) needed.push(faces[0].load());
  }
  await Promise.all(needed);
}
