/** Where the user's projects and settings lie, and who may work there: one host at a time. */
import { once } from "node:events";
import { mkdirSync, rmSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";
import { systemCode } from "./request-error.ts";

const SOCKET = "host.sock";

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
  try {
    return await listen();
  } catch (error) {
    if (systemCode(error) !== "EADDRINUSE") throw error;
  }
  if (await isAnswered()) {
    throw new Error(
      `Kawung IDE sudah berjalan dengan data di ${folder}. Buka alamat yang dicetaknya, atau hentikan dulu dengan Ctrl-C.`,
    );
  }
  rmSync(SOCKET, { force: true });
  return listen();
}

async function listen(): Promise<Server> {
  const server = createServer((connection) => connection.destroy());
  server.listen(SOCKET);
  await once(server, "listening");
  return server;
}

async function isAnswered(): Promise<boolean> {
  const connection = connect(SOCKET);
  try {
    await once(connection, "connect");
    return true;
  } catch {
    return false;
  } finally {
    connection.destroy();
  }
}
