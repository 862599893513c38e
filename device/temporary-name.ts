/** Names of the files that hold new content until it is whole. Most lie beside what they replace. */
import { readdirSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import { TEMPORARY_PREFIX } from "../src/platform/device-protocol.ts";

let counter = 0;

export function temporaryBeside(path: string): string {
  return temporaryIn(dirname(path));
}

export function temporaryIn(folder: string): string {
  counter += 1;
  const id = `${Date.now().toString(36)}-${counter.toString(36)}-${process.pid.toString(36)}`;
  return join(folder, `${TEMPORARY_PREFIX}${id}`);
}

/** What a host that was killed has left half written. */
export function removeTemporaries(folder: string): void {
  const names = readdirSync(folder).filter((name) => name.startsWith(TEMPORARY_PREFIX));
  for (const name of names) rmSync(join(folder, name), { recursive: true, force: true });
}
