/** Who may work where the user's projects and settings lie: one host at a time. */
import { accessSync, constants, mkdirSync } from "node:fs";
import type { Server } from "node:net";
import { HOST_SIGN, hold } from "./holding.mjs";
import { systemReason } from "./request-error.ts";

/** Another host works in this data folder; whoever asked can go there. */
export class AlreadyRunning extends Error {
  readonly address: string;

  constructor(address: string) {
    super(`Kawung IDE sudah berjalan di ${address}`);
    this.address = address;
  }
}

/**
 * Makes the folder and holds it until the result is closed. Whoever finds it held is given an `address` to open, which
 * a host doesn't have while it comes up or ends.
 */
export async function claimDataFolder(
  folder: string,
  address: () => string | null,
): Promise<Server> {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    process.chdir(folder);
    accessSync(".", constants.R_OK | constants.W_OK);
  } catch (error) {
    throw new Error(
      `Folder data ${folder} tidak dapat dipakai: ${systemReason(error)}. Pilih folder lain dengan KAWUNG_DATA.`,
    );
  }
  const introduce = () => ({ address: address(), programs: import.meta.dirname });
  return hold(folder, HOST_SIGN, introduce, (holder) => {
    if (holder.address) throw new AlreadyRunning(holder.address);
    if (holder.address === null) return;
    throw new Error(
      `Kawung IDE lain sedang memakai folder data ${folder}, tetapi tidak memberi alamatnya. Hentikan dulu dengan Ctrl-C di terminalnya.`,
    );
  });
}
