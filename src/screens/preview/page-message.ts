/** Messages of the IDE's own script in a previewed page. The page can forge their fields: check every one. */

type PageMessageKind = "loop" | "form-submit" | "page-error" | "link" | "leave" | "scroll";

/** Of the script element that begins a previewed page. */
export const SETTINGS_ATTRIBUTE = "data-kwg-preview";
/** Messages that are no text: only the page's first script can send them. */
export const TOUCHES = { finger: 1, key: 2 } as const;

/** The text that a script in the page sends. */
export function buildPageMessage(kind: PageMessageKind, fields: object): string {
  return JSON.stringify({ __kwgPreview: 1, kind, ...fields });
}

/** The message's fields, or null when it is none of this kind. */
export function parsePageMessage(
  message: unknown,
  kind: PageMessageKind,
  maxChars: number,
): Readonly<Record<string, unknown>> | null {
  if (typeof message !== "string" || message.length > maxChars) return null;
  const fields = parseRecord(message);
  return fields?.__kwgPreview === 1 && fields.kind === kind ? fields : null;
}

/** Null when the text is no JSON or no object. */
export function parseRecord(text: string): Readonly<Record<string, unknown>> | null {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}

export function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}
