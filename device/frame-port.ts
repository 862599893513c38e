/**
 * The port at which previewed pages live. The app leaves a page here under a name that nobody can guess,
 * and its frame fetches it once. Whatever else is asked for gets an empty answer, which makes the browser
 * keep the page that is shown, wherever a script of that page goes, and the app hears of the address.
 */
import { createServer, type OutgoingHttpHeaders, type Server } from "node:http";
import { FRAME_PAGE_PATH } from "../src/platform/device-protocol.ts";
import { limitStrangers } from "./strangers.ts";

export interface FramePort {
  server: Server;
  /** Answers the next request for `name` with the page. */
  show(name: string, page: string): void;
}

/** More in one second than anybody clicks is a page that runs in circles. */
const MAX_PER_SECOND = 20;
/** Frames that are gone before they have loaded leave their pages behind. */
const MAX_WAITING = 8;

const PAGE_HEADERS: OutgoingHttpHeaders = {
  "Content-Type": "text/html; charset=utf-8",
  "Cache-Control": "no-store",
  "Referrer-Policy": "no-referrer",
  "X-Content-Type-Options": "nosniff",
  // Also for whoever opens the address without the app's frame. What scripts make of texts passes
  // through the one rule that the page's first script sets.
  "Content-Security-Policy":
    "sandbox allow-scripts allow-forms; require-trusted-types-for 'script'; trusted-types default",
  // Beyond this port nothing is reached, neither by connections from browser to browser nor by those
  // that a browser opens ahead of a page that it then may not show.
  "Connection-Allowlist": "(response-origin)",
};

export function createFramePort(onNavigate: (address: string) => void): FramePort {
  const waiting = new Map<string, string>();
  let second = 0;
  let count = 0;
  const server = createServer((request, response) => {
    const { url = "/", headers } = request;
    const name = url.startsWith(FRAME_PAGE_PATH) ? url.slice(FRAME_PAGE_PATH.length) : "";
    const page = waiting.get(name);
    if (page !== undefined) {
      waiting.delete(name);
      response.writeHead(200, PAGE_HEADERS);
      response.end(page);
      return;
    }
    // Closed at once, since a body could go on for ever.
    response.writeHead(204, { "Cache-Control": "no-store", Connection: "close" });
    response.end();
    if (headers["sec-fetch-dest"] !== "iframe") return;
    const now = Math.floor(Date.now() / 1000);
    count = now === second ? count + 1 : 1;
    second = now;
    if (count <= MAX_PER_SECOND) onNavigate(url);
  });
  limitStrangers(server);
  return {
    server,
    show(name, page) {
      waiting.set(name, page);
      const [oldest] = waiting.keys();
      if (waiting.size > MAX_WAITING && oldest !== undefined) waiting.delete(oldest);
    },
  };
}
