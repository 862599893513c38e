/**
 * The file that the editor is just drawing. A browser may never get done with one, for a reason that nobody has
 * foreseen, and each start would show it again. What a start finds here has ended a page before; it stands until
 * another file has been drawn.
 */
import { activeEngine } from "../../../host/engine-facade.ts";
import { pageMemory } from "../../../platform/page-memory.ts";

const NOTE = "drawn-file";

/** To be called before its text is in the page. */
export function noteDrawing(path: string): void {
  // Nothing is drawn there, and the page may be ended without a word.
  if (document.visibilityState === "hidden") return;
  // A page that an engine package holds is not the file's fault: the next start leaves out the package first.
  if (activeEngine() === "impor") return;
  pageMemory.set(NOTE, path);
  // The frame is laid out between the two.
  requestAnimationFrame(() => setTimeout(() => pageMemory.set(NOTE, null)));
}

export function undrawnFile(): string | null {
  const path = pageMemory.get(NOTE);
  return typeof path === "string" ? path : null;
}
