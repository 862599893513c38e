/** Where the user's projects and settings lie, and who may work there: one host at a time. */
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { accessSync, constants, mkdirSync, rmSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";
import { systemCode, systemReason } from "./request-error.ts";

const SOCKET = "host.sock";
/** Far longer than a host takes from finding a dead socket to replacing it. */
const SETTLE_MS = 100;

export function dataFolder(environment: NodeJS.ProcessEnv): string {
  if (environment.KAWUNG_DATA) return environment.KAWUNG_DATA;
  const data = environment.XDG_DATA_HOME || join(homedir(), ".local", "share");
  return join(data, "kawung-ide");
}

/** Another host works in this data folder; whoever asked can go there. */
export class AlreadyRunning extends Error {
  readonly address: string;

  constructor(address: string) {
    super(`Kawung IDE sudah berjalan di ${address}`);
    this.address = address;
  }
}

/** What the host that holds the folder says of itself; the address is missing until it can be opened. */
interface Holder {
  name: string;
  address: string | null;
}

/**
 * Makes the folder and holds it until the result is closed. The sign is a socket that is listened
 * on: other than a file it says nothing after its process was killed. Whoever finds the folder held is
 * given an `address` to open.
 */
export async function claimDataFolder(
  folder: string,
  address: () => string | null,
): Promise<Server> {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    // A socket's path may be short only; relative to the working folder every folder will do.
    process.chdir(folder);
    accessSync(".", constants.R_OK | constants.W_OK);
  } catch (error) {
    throw new Error(
      `Folder data ${folder} tidak dapat dipakai: ${systemReason(error)}. Pilih folder lain dengan KAWUNG_DATA.`,
    );
  }
  const name = randomUUID();
  const server = await takePlace(() => JSON.stringify({ name, address: address() }));
  // Of two hosts that start at once, both can find a dead socket, and one then removes the new one
  // of the other.
  await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  const holder = await findHolder();
  if (holder?.name === name) return server;
  // Closing it would remove the other one's sign, which stands at the same place.
  server.unref();
  return claimDataFolder(folder, address);
}

async function takePlace(introduce: () => string): Promise<Server> {
  for (;;) {
    try {
      const server = createServer((connection) => {
        connection.on("error", () => {});
        connection.end(introduce());
      });
      server.listen(SOCKET);
      await once(server, "listening");
      return server;
    } catch (error) {
      if (systemCode(error) !== "EADDRINUSE") throw error;
    }
    const holder = await findHolder();
    if (holder?.address) throw new AlreadyRunning(holder.address);
    if (holder === null) rmSync(SOCKET, { force: true });
    else await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  }
}

/** Null when no host listens. */
async function findHolder(): Promise<Holder | null> {
  const connection = connect(SOCKET);
  try {
    let text = "";
    for await (const chunk of connection) text += chunk;
    return JSON.parse(text);
  } catch {
    return null;
  }
}
