/**
 * Paths that stand side by side in the project and that other systems take for one, such as "README.md"
 * and "readme.md".
 */
import { kunciJalur } from "../../host/zip-directory.ts";
import { baseName, parentPath } from "../../workspace/model/path-name.ts";
import type { CopyPlan } from "./copy-plan.ts";

export interface SameName {
  path: string;
  /** What stands before it in the plan, in the same folder. */
  first: string;
}

export function sameNames({ dirs, entries }: CopyPlan): SameName[] {
  const firsts = new Map<string, string>();
  const found: SameName[] = [];
  for (const path of [...dirs, ...entries.map((entry) => entry.path)]) {
    // Folders of one name are two here, so what they hold does not meet.
    const key = `${parentPath(path)}/${kunciJalur(baseName(path))}`;
    const first = firsts.get(key);
    if (first === undefined) firsts.set(key, path);
    else found.push({ path, first });
  }
  return found;
}
