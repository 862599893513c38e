/** Which folders of the file list are folded, as long as the list is shown. */
import { ancestorDirs } from "./explorer-rows.ts";

export interface CollapsedDirs {
  /** For which workspace and which active file the set holds. */
  rootName: string;
  activePath: string | null;
  dirs: ReadonlySet<string>;
}

export function toggleDir(state: CollapsedDirs, dir: string): CollapsedDirs {
  const dirs = new Set(state.dirs);
  if (!dirs.delete(dir)) dirs.add(dir);
  return { ...state, dirs };
}

/** Another workspace begins unfolded. What becomes active is never hidden, nor what is `entered`: a new folder. */
export function followWorkspace(
  state: CollapsedDirs,
  rootName: string,
  activePath: string | null,
  entered: string | null,
): CollapsedDirs {
  const isSame = state.rootName === rootName && state.activePath === activePath;
  const shown = [isSame ? null : activePath, entered];
  const hiding = shown
    .flatMap((path) => ancestorDirs(path ?? ""))
    .filter((dir) => state.dirs.has(dir));
  if (isSame && hiding.length === 0) return state;
  const dirs = new Set(state.rootName === rootName ? state.dirs : []);
  for (const dir of hiding) dirs.delete(dir);
  return { rootName, activePath, dirs };
}
