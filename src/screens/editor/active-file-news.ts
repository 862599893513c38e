/**
 * Tells what the terminal, git or a program has done to the file in the editor. Where another file has come up in
 * its place, the keys that were meant for it must not land there.
 */
import { announce } from "../../platform/announcer.ts";
import { goToHeading } from "../../platform/focus-place.ts";
import { closeKeyboard } from "../../platform/window.ts";
import { activeFileNews } from "../../workspace/store.ts";
import { showNotice } from "./editor-view.ts";

/** A program that writes the file again and again is told of once, until it has paused for so long. */
const PAUSE_MS = 3000;

/** Returns the function that ends it. */
export function followActiveFileNews(): () => void {
  let changedAt = Number.NEGATIVE_INFINITY;
  return activeFileNews.subscribe(() => {
    const news = activeFileNews.get();
    if (news === null) return;
    if (news.isGone) {
      leaveCode();
      showNotice(news.text);
      return;
    }
    const now = performance.now();
    if (now - changedAt > PAUSE_MS) announce(news.text);
    changedAt = now;
  });
}

/** At once: the editor gives the keyboard to the next file as soon as that is drawn. */
function leaveCode(): void {
  if (!document.activeElement?.closest(".code-area")) return;
  closeKeyboard();
  goToHeading(document);
}
