/** Addresses as a previewed page means them. The IDE knows the page's own origin by another name. */
import { PREVIEW_ORIGIN } from "../navigation.ts";

/** The reference as it is written when it means no address. */
export function resolveAddress(reference: string): string {
  try {
    const { href, origin } = new URL(reference, document.baseURI);
    const isOwn = origin === new URL(document.baseURI).origin;
    return isOwn ? PREVIEW_ORIGIN + href.slice(origin.length) : href;
  } catch {
    return reference;
  }
}
