import { FOLDER_BESAR } from "../../engine/util/folder-besar.ts";
import { baseName } from "./path-name.ts";

/** They stay on disk for the terminal, but the IDE neither lists nor watches what is in them. */
export const HEAVY_DIR_NAMES = FOLDER_BESAR;

/** Why they stand among what is left out. Their names decide, however little they hold. */
export const NAMED_BY_TOOLS = "namanya biasa dipakai build, paket, atau git";

/** The path itself is such a folder. */
export function isHeavyDir(path: string): boolean {
  return HEAVY_DIR_NAMES.has(baseName(path));
}

/** The path lies below such a folder. */
export function isUnderHeavyDir(path: string): boolean {
  return path
    .split("/")
    .slice(0, -1)
    .some((name) => HEAVY_DIR_NAMES.has(name));
}
