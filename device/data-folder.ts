/** Where the user's projects and settings lie, and who may work there: one host at a time. */
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { mkdirSync, rmSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";
import { systemCode } from "./request-error.ts";

const SOCKET = "host.sock";
/** Far longer than a host takes from finding a dead socket to replacing it. */
const SETTLE_MS = 100;

export function dataFolder(environment: NodeJS.ProcessEnv): string {
  if (environment.KAWUNG_DATA) return environment.KAWUNG_DATA;
  const data = environment.XDG_DATA_HOME || join(homedir(), ".local", "share");
  return join(data, "kawung-ide");
}

/**
 * Makes the folder and holds it until the result is closed. The sign is a socket that is listened
 * on: other than a file it says nothing after its process was killed.
 */
export async function claimDataFolder(folder: string): Promise<Server> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  // A socket's path may be short only; relative to the working folder every folder will do.
  process.chdir(folder);
  const name = randomUUID();
  const server = await takePlace(name, folder);
  // Of two hosts that start at once, both can find a dead socket, and one then removes the new one
  // of the other.
  await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  if ((await findHolder()) !== name) throw new AlreadyRunning(folder);
  return server;
}

class AlreadyRunning extends Error {
  constructor(folder: string) {
    super(
      `Kawung IDE sudah berjalan dengan data di ${folder}. Buka alamat yang dicetaknya, atau hentikan dulu dengan Ctrl-C.`,
    );
  }
}

async function takePlace(name: string, folder: string): Promise<Server> {
  for (;;) {
    try {
      const server = createServer((connection) => {
        connection.on("error", () => {});
        connection.end(name);
      });
      server.listen(SOCKET);
      await once(server, "listening");
      return server;
    } catch (error) {
      if (systemCode(error) !== "EADDRINUSE") throw error;
    }
    if ((await findHolder()) !== null) throw new AlreadyRunning(folder);
    rmSync(SOCKET, { force: true });
  }
}

/** The name of the host that listens; null when none does. */
async function findHolder(): Promise<string | null> {
  const connection = connect(SOCKET);
  try {
    let name = "";
    for await (const chunk of connection) name += chunk;
    return name;
  } catch {
    return null;
  }
}
