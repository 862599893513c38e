/**
 * Folders of version control, packages and builds. Tools fill them with more files than anybody wants
 * to see listed.
 */
export const FOLDER_BESAR: ReadonlySet<string> = new Set([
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
