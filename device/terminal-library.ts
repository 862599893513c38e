/** The library behind terminal sessions: one that comes ready-made, else the same one compiled here. */
import { createRequire } from "node:module";
import type { spawn } from "node-pty";

const PACKAGES = ["@lydell/node-pty", "node-pty"];

/** Null when neither works on this device. */
export function findTerminalLibrary(): typeof spawn | null {
  const load = createRequire(import.meta.url);
  for (const name of PACKAGES) {
    try {
      return load(name).spawn;
    } catch {
      // Not made for this system, or not compiled.
    }
  }
  return null;
}
