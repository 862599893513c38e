/** Names of the files that hold new content until it is whole. Most lie beside what they replace. */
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

export function isTemporary(name: string): boolean {
  return name.startsWith(TEMPORARY_PREFIX);
}
