/** Addresses as a previewed page means them. */
import "./page-window.ts";
import { PREVIEW_ORIGIN } from "../navigation.ts";

export function pageAddress(): string {
  return window.__kwgPreviewPage?.address ?? `${PREVIEW_ORIGIN}/`;
}

/** The reference as it is written when it means no address. */
export function resolveAddress(reference: string): string {
  try {
    return new URL(reference, pageAddress()).href;
  } catch {
    return reference;
  }
}
