/**
 * The port that previewed pages are based on. Its empty answers make the browser keep the page that
 * is shown, whatever address a script of that page goes to, and the app hears of the address.
 */
import { createServer, type Server } from "node:http";
import { limitStrangers } from "./strangers.ts";

/** More in one second than anybody clicks is a page that runs in circles. */
const MAX_PER_SECOND = 20;

export function createBlankServer(onNavigate: (address: string) => void): Server {
  let second = 0;
  let count = 0;
  const server = createServer((request, response) => {
    // Closed at once, since a body could go on for ever.
    response.writeHead(204, { "Cache-Control": "no-store", Connection: "close" });
    response.end();
    if (request.headers["sec-fetch-dest"] !== "iframe") return;
    const now = Math.floor(Date.now() / 1000);
    count = now === second ? count + 1 : 1;
    second = now;
    if (count <= MAX_PER_SECOND) onNavigate(request.url ?? "/");
  });
  limitStrangers(server);
  return server;
}
