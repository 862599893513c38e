/**
 * Every page and every program on the device can open connections to the host, and each takes one of
 * the files that the host may have open. Whoever hasn't shown that he belongs here gets few of them.
 */
import type { Server } from "node:http";
import type { Duplex } from "node:stream";

/** A browser opens far fewer at once before its first request is answered. */
const MAX_STRANGERS = 64;

/** When there are too many, the oldest has to go. Returns the function that takes one out of the count. */
export function limitStrangers(server: Server): (connection: Duplex) => void {
  const strangers = new Set<Duplex>();
  server.on("connection", (connection: Duplex) => {
    strangers.add(connection);
    connection.on("close", () => strangers.delete(connection));
    const [oldest] = strangers;
    if (strangers.size > MAX_STRANGERS) oldest?.destroy();
  });
  return (connection) => {
    strangers.delete(connection);
  };
}
