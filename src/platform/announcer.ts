/**
 * What a screen reader says by itself. Browsers tell it only of texts that come into an element which was
 * there before them, and of none below an open dialog. So there is one such element from the start to the end
 * of the page, beside everything that dialogs cover, and whoever has news hands it over here.
 */
import { useEffect } from "react";

/** Long enough to be read out; later nobody should come upon it on the way through the page. */
const KEPT_MS = 10_000;
/** Whoever types pauses for so long when he wants to know what it has brought. */
const TYPING_PAUSE_MS = 600;

let region: HTMLElement | null = null;

/** To be called once, at the start. */
export function startAnnouncer(): void {
  region = document.createElement("div");
  region.className = "heard-only";
  region.setAttribute("role", "status");
  // Only what is new is said, and the same news twice when it comes twice.
  region.setAttribute("aria-atomic", "false");
  document.body.append(region);
}

export function isAnnouncer(element: Element): boolean {
  return element === region;
}

export function announce(text: string): void {
  if (!region) return;
  const news = document.createElement("p");
  news.textContent = text;
  region.append(news);
  setTimeout(() => news.remove(), KEPT_MS);
}

/** For a text that comes onto the screen with the element around it. Null says nothing. */
export function useAnnouncement(text: string | null): void {
  useEffect(() => {
    if (text !== null) announce(text);
  }, [text]);
}

/** For what a text field finds: with each letter it is something else, and only the last of it is said. */
export function useFoundAnnouncement(text: string | null): void {
  useEffect(() => {
    if (text === null) return;
    const timer = setTimeout(() => announce(text), TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);
}
