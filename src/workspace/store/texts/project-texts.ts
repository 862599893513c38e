/** Reads many files for whoever goes through the whole project. */
import { getDiskWorkspace } from "../project/project.ts";
import { handOverEdits } from "./editor-flushers.ts";
import { getText, isUnwritten } from "./texts.ts";

/**
 * What `getText` gives, but without keeping the texts in memory and without making the page wait. Files
 * that are gone or hold no text are left out, and so may be those without the ASCII text `holding`.
 */
export async function readTexts(
  paths: readonly string[],
  holding?: string,
): Promise<{ path: string; content: string }[]> {
  handOverEdits();
  const texts = (await getDiskWorkspace()?.root.searchTexts(paths, holding)) ?? [];
  return paths.flatMap((path, i) => {
    // What the disk does not have yet is with the store.
    if (isUnwritten(path)) return [{ path, content: getText(path) }];
    const content = texts[i] ?? null;
    return content === null ? [] : [{ path, content }];
  });
}
