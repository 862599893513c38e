import { baseName } from "./path-name.ts";

/**
 * Folders of version control, packages and builds. They stay on disk for the terminal, but the IDE
 * neither lists nor watches what is in them.
 */
export const HEAVY_DIR_NAMES: ReadonlySet<string> = new Set([
  ".git",
  "node_modules",
  "dist",
  "build",
  ".next",
  ".expo",
  "coverage",
  ".venv",
  "__pycache__",
  "target",
]);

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
