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
  // By the time of the answer they may be on disk, which did not have them when it was asked.
  const unwritten = new Set(paths.filter(isUnwritten));
  const texts = (await getDiskWorkspace()?.root.searchTexts(paths, holding)) ?? [];
  return paths.flatMap((path, i) => {
    if (unwritten.has(path) || isUnwritten(path)) return [{ path, content: getText(path) }];
    const content = texts[i] ?? null;
    return content === null ? [] : [{ path, content }];
  });
}
