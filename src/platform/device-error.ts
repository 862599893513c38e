import type { FoundFile } from "./device-protocol.ts";

/** A request that the device host refused or never answered. `code` is a short machine code. */
export class DeviceError extends Error {
  override name = "DeviceError";
  readonly code: string;
  /** What was in the file's place when a change of it was refused for that. */
  readonly found: FoundFile | undefined;

  constructor(code: string, message: string, found?: FoundFile) {
    super(message);
    this.code = code;
    this.found = found;
  }
}

/** Somebody else was faster: the file's place holds something else than the author of the change has seen. */
export function isChanged(error: unknown): error is DeviceError & { found: FoundFile } {
  return error instanceof DeviceError && error.found !== undefined;
}
