/**
 * Where the host listens: an address that means this device and that nobody can foresee.
 *
 * While the host is not running, any page in the user's browser can leave service workers at addresses
 * that another app's server answers, thousands of them in minutes. Such a worker would read all that
 * the host sends from there later, the secret first. There are 16 million addresses to prepare, and
 * each start takes another one.
 */
import { randomInt } from "node:crypto";
import { once } from "node:events";
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { systemCode } from "./request-error.ts";

/** Some systems have no other one. */
const ONLY_LOOPBACK = "127.0.0.1";

export async function listen(server: Server, port: number, host: string): Promise<AddressInfo> {
  server.listen(port, host);
  await once(server, "listening");
  const address = server.address();
  if (address === null || typeof address === "string") throw new Error("Alamat tidak dikenal");
  return address;
}

export async function listenAnywhere(server: Server): Promise<AddressInfo> {
  const host = ["127", randomInt(256), randomInt(256), randomInt(1, 255)].join(".");
  try {
    return await listen(server, 0, host);
  } catch (error) {
    if (systemCode(error) !== "EADDRNOTAVAIL") throw error;
    return listen(server, 0, ONLY_LOOPBACK);
  }
}
