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
import type { AddressInfo, Server } from "node:net";
import { systemCode, toRequestError } from "./request-error.ts";

/** Some systems have no other one. */
const ONLY_LOOPBACK = "127.0.0.1";

/** A number names a socket that is open already. */
export async function listen(
  server: Server,
  place: number | { port: number; host: string },
): Promise<AddressInfo> {
  server.listen(typeof place === "number" ? { fd: place } : place);
  await once(server, "listening");
  const address = server.address();
  if (address === null || typeof address === "string") throw new Error("Alamat tidak dikenal");
  return address;
}

export async function listenAnywhere(server: Server): Promise<AddressInfo> {
  const host = ["127", randomInt(256), randomInt(256), randomInt(1, 255)].join(".");
  try {
    return await listen(server, { port: 0, host });
  } catch (error) {
    if (systemCode(error) !== "EADDRNOTAVAIL") throw error;
    return listen(server, { port: 0, host: ONLY_LOOPBACK });
  }
}

/** On any free port, unless the user names one. */
export async function listenForPages(server: Server, host: string): Promise<AddressInfo> {
  const chosen = process.env.KAWUNG_PORT || "0";
  try {
    return await listen(server, { port: Number(chosen), host });
  } catch (error) {
    const reason = toRequestError(error).message;
    throw new Error(`KAWUNG_PORT=${chosen} tidak dapat dipakai: ${reason} Pilih angka lain.`);
  }
}
