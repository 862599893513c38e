/** Files of the workspace that a page refers to, and their texts as data URIs. */

import { textToBase64 } from "../../platform/base64.ts";
import { MAX_WORKSPACE_TOTAL_BYTES } from "../../workspace/disk/workspace-limits.ts";

/** The text of a workspace file, or null when it cannot be had. */
export type AssetReader = (path: string) => string | null;

/**
 * Characters put into one document: as many as a whole workspace may hold. A page could name one big
 * file so often that its document fits no memory.
 */
const MAX_INLINED_CHARS = MAX_WORKSPACE_TOTAL_BYTES;

const REFERENCES = new Map([
  ["&amp;", "&"],
  ["&lt;", "<"],
  ["&gt;", ">"],
  ["&quot;", '"'],
  ["&apos;", "'"],
  ["&#39;", "'"],
  ["&#x27;", "'"],
]);

/** The reader for one document. What exceeds the limit reads as missing. */
export function limitReader(read: AssetReader): AssetReader {
  let left = MAX_INLINED_CHARS;
  return (path) => {
    const text = read(path);
    if (text === null || text.length > left) return null;
    left -= text.length;
    return text.replace(/^\ufeff/, "");
  };
}

/**
 * The workspace path that a reference in the file `base` means, or null when it leads elsewhere. A
 * reference that begins with "/" starts at the workspace's root.
 */
export function resolvePath(base: string, reference: string): string | null {
  const [written = ""] = reference.split(/[?#]/, 1);
  if (written === "" || /^(?:[a-z][a-z\d+.-]*:|\/\/)/i.test(written)) return null;
  const path = decodePercent(written);
  if (path === null) return null;
  const segments = path.startsWith("/") ? [] : base.split("/").slice(0, -1);
  for (const segment of path.split("/")) {
    if (segment === "" || segment === ".") continue;
    if (segment !== "..") segments.push(segment);
    else if (segments.pop() === undefined) return null;
  }
  return segments.join("/") || null;
}

/** The same for a reference as it is written in an attribute. */
export function resolveAttribute(base: string, value: string): string | null {
  return resolvePath(base, readReferences(value).trim());
}

/** An attribute's value as the browser reads it. */
export function readReferences(value: string): string {
  return value.replace(/&#?\w+;/g, (name) => REFERENCES.get(name) ?? name);
}

/** The reference's fragment with its "#", when it is a plain name; else "". */
export function fragmentOf(reference: string): string {
  const start = reference.indexOf("#");
  const fragment = start < 0 ? "" : reference.slice(start);
  return /^#[\w\-:.~%]+$/.test(fragment) ? fragment : "";
}

export function dataUri(mediaType: string, text: string): string {
  // Half of a surrogate pair has no encoding.
  const encoded = encodeURIComponent(text.replace(/\p{Surrogate}/gu, "\ufffd"));
  return `data:${mediaType};charset=utf-8,${encoded}`;
}

export function dataUriBase64(mediaType: string, text: string): string {
  return `data:${mediaType};base64,${textToBase64(text)}`;
}

function decodePercent(text: string): string | null {
  try {
    return decodeURIComponent(text);
  } catch {
    return null;
  }
}
