/**
 * Who works in a folder: one process at a time. Its sign is a socket that it listens on. Other than a file that says
 * nothing after its process was killed, and no other process can be taken for it.
 *
 * Plain JavaScript, since `npm start` asks here before anything is built.
 */
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

/** In the data folder: a host works there. */
export const HOST_SIGN = "host.sock";
/** Far longer than a process takes from finding a dead socket to replacing it. */
const SETTLE_MS = 100;
/** Whoever says nothing for so long is stopped, not busy. */
const SILENCE_MS = 5000;
const ENDING = { address: null };

export function dataFolder(environment) {
  if (environment.KAWUNG_DATA) return environment.KAWUNG_DATA;
  const data = environment.XDG_DATA_HOME || join(homedir(), ".local", "share");
  return join(data, "kawung-ide");
}

/**
 * Holds the folder until the server that it gives is closed. `introduce` tells what others hear who ask. While somebody
 * else holds it, `ifHeld` decides: it throws, or the next try begins when it resolves.
 */
export async function hold(folder, sign, introduce, ifHeld) {
  const name = randomUUID();
  for (;;) {
    const server = await listen(folder, sign, () => JSON.stringify({ ...introduce(), name }));
    if (server) {
      // Of two that begin at once, both can find a dead socket, and one then removes the new one of the other.
      await sleep(SETTLE_MS);
      if ((await findHolder(folder, sign))?.name === name) return server;
      // Closing it would remove the other one's sign, which stands at the same place.
      server.unref();
    }
    const holder = await findHolder(folder, sign);
    if (holder) {
      await ifHeld(holder);
      await sleep(SETTLE_MS);
    } else rmSync(join(folder, sign), { force: true });
  }
}

/** Null when nobody holds the folder, which only a refused connection tells. */
export async function findHolder(folder, sign) {
  const connection = inFolder(folder, () => connect(sign));
  let isSilent = false;
  connection.setTimeout(SILENCE_MS, () => {
    isSilent = true;
    connection.destroy();
  });
  let text = "";
  try {
    for await (const chunk of connection) text += chunk;
  } catch (error) {
    if (isSilent) return { isSilent };
    if (error.code === "ECONNREFUSED" || error.code === "ENOENT") return null;
    if (error.code !== "ECONNRESET") throw error;
  }
  return text === "" ? ENDING : parse(text);
}

/** Also while its process does nothing but wait for another. */
export async function isHeld(folder, sign) {
  const connection = inFolder(folder, () => connect(sign));
  try {
    await once(connection, "connect");
    return true;
  } catch {
    return false;
  } finally {
    connection.destroy();
  }
}

/** Other versions may introduce themselves in another way. */
function parse(text) {
  try {
    return { ...JSON.parse(text) };
  } catch {
    return {};
  }
}

/** Null when there is a sign already. */
export async function listen(folder, sign, introduce) {
  const server = createServer((connection) => {
    connection.on("error", () => {});
    connection.end(introduce());
  });
  try {
    inFolder(folder, () => server.listen(sign));
    await once(server, "listening");
    return server;
  } catch (error) {
    if (error.code === "EADDRINUSE") return null;
    throw error;
  }
}

/** A socket's path may be short only; relative to the working folder every folder will do. */
function inFolder(folder, work) {
  const before = process.cwd();
  process.chdir(folder);
  try {
    return work();
  } finally {
    process.chdir(before);
  }
}
