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

/** Another workspace begins unfolded, and a file that becomes active is never hidden. */
export function followWorkspace(
  state: CollapsedDirs,
  rootName: string,
  activePath: string | null,
): CollapsedDirs {
  if (state.rootName === rootName && state.activePath === activePath) return state;
  const dirs = new Set(state.rootName === rootName ? state.dirs : []);
  if (state.activePath !== activePath) {
    for (const dir of ancestorDirs(activePath ?? "")) dirs.delete(dir);
  }
  return { rootName, activePath, dirs };
}
