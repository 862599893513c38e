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

/** So often a change is done once more. Whoever is still faster then writes without a pause. */
const TRIES = 20;

/** Does a change again as long as it is refused for what others have written. It must look anew each time. */
export async function whileOthersAreFaster(change: () => Promise<void>): Promise<void> {
  for (let tries = 1; ; tries++) {
    try {
      return await change();
    } catch (error) {
      if (!isChanged(error) || tries === TRIES) throw error;
    }
  }
}
