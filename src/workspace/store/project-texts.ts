/** Reads many files for whoever goes through the whole project. */
import { flushPendingEditorEdits } from "./editor-flushers.ts";
import { getDiskWorkspace } from "./project.ts";
import { getText, isUnwritten } from "./texts.ts";

/**
 * What `getText` gives, but without keeping the texts in memory and without making the page wait. Files
 * that are gone or hold no text are left out.
 */
export async function readTexts(
  paths: readonly string[],
): Promise<{ path: string; content: string }[]> {
  flushPendingEditorEdits();
  const answers = (await getDiskWorkspace()?.root.fetchTexts(paths)) ?? [];
  return paths.flatMap((path, i) => {
    // What the disk does not have yet is with the store.
    if (isUnwritten(path)) return [{ path, content: getText(path) }];
    const answer = answers[i];
    return answer && "text" in answer ? [{ path, content: answer.text }] : [];
  });
}
