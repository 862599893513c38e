/**
 * What stands in for the device host behind one page: a server that gives it the build and answers its
 * requests by the host's own methods, in a folder that goes away with the page.
 */
import { once } from "node:events";
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import { tmpdir } from "node:os";
import { extname, join } from "node:path";
import { text } from "node:stream/consumers";
import { fileMethods } from "../../device/files.ts";
import { keyValueMethods } from "../../device/key-value.ts";
import type { Method } from "../../device/parameters.ts";
import { PrivateFolder } from "../../device/private-folder.ts";
import { toRequestError } from "../../device/request-error.ts";
import { receiveUpload } from "../../device/transfer.ts";
import { type DeviceInformation, PAGE_HEADER } from "../../src/platform/device-protocol.ts";

export interface PageHostOptions {
  /** Key-value storage as an earlier visit has left it. */
  records?: Record<string, string>;
  /** Runs before each request to the device: may wait, or throw to make the request fail. */
  onRequest?: (method: string, parameters: { key?: string }) => unknown;
  /** Files of the build that do not arrive. */
  lost?: RegExp;
}

export interface PageHost {
  origin: string;
  close(): Promise<void>;
}

const DEVICE = "/device/";
const TYPES: Record<string, string> = {
  ".html": "text/html",
  ".js": "text/javascript",
  ".css": "text/css",
  ".png": "image/png",
  ".woff2": "font/woff2",
};

export async function startPageHost(
  app: string,
  { records = {}, onRequest, lost }: PageHostOptions,
): Promise<PageHost> {
  const data = mkdtempSync(join(tmpdir(), "kawung-page-"));
  const folder = new PrivateFolder(join(data, "documents"));
  const loads = new Set<unknown>();
  /** Pages that have gone may still have sent something. */
  const underWay = new Set<Promise<void>>();
  const server = createServer((request, response) => {
    const { pathname: path, searchParams } = new URL(request.url ?? "", origin);
    const load = request.headers[PAGE_HEADER.toLowerCase()];
    if (path === `${DEVICE}lease.take`) loads.add(load);
    // The page before had the same port, and what it sent while it was left may arrive late.
    const isOthers = path.startsWith(DEVICE) && !loads.has(load);
    if (isOthers || lost?.test(path)) response.destroy();
    else if (path.startsWith(DEVICE)) {
      const work = reply(path.slice(DEVICE.length), searchParams, request, response);
      underWay.add(work);
      void work.finally(() => underWay.delete(work));
    } else serveFile(join(app, path), response);
  });
  const origin = `http://127.0.0.1:${await listen(server)}`;
  const methods = deviceMethods(folder, data, origin);
  for (const [key, value] of Object.entries(records)) {
    methods["kv.set"]?.({ key, value, page: "", number: 1 });
  }

  async function reply(
    method: string,
    terms: URLSearchParams,
    request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> {
    try {
      if (method === "upload") {
        await onRequest?.(method, {});
        answer(response, await receiveUpload(folder, terms, request, () => {}));
        return;
      }
      const parameters = JSON.parse(await text(request));
      await onRequest?.(method, parameters);
      answer(response, methods[method]?.(parameters));
    } catch (error) {
      const { code, message, found } = toRequestError(error);
      response.writeHead(400).end(JSON.stringify({ code, message, found }));
    }
  }

  return {
    origin,
    async close() {
      server.close();
      server.closeAllConnections();
      await Promise.allSettled(underWay);
      rmSync(data, { recursive: true, force: true });
    },
  };
}

let lastPort = 0;

/** Returns the port: that of the page before, if it has gone, whose compiled programs the browser still has. */
async function listen(server: Server): Promise<number> {
  try {
    await once(server.listen(lastPort, "127.0.0.1"), "listening");
  } catch {
    await once(server.listen(0, "127.0.0.1"), "listening");
  }
  const address = server.address();
  if (typeof address === "object" && address) lastPort = address.port;
  return lastPort;
}

function deviceMethods(
  folder: PrivateFolder,
  data: string,
  origin: string,
): Record<string, Method> {
  const information: DeviceInformation = {
    documents: folder.path,
    frames: origin,
    git: false,
    database: false,
    node: "26",
    processor: "arm64",
    sessions: [],
  };
  return {
    ...fileMethods(folder),
    ...keyValueMethods(join(data, "records")),
    "lease.take": () => information,
  };
}

/** Bytes travel behind one that the page drops, as the device host sends them. */
function answer(response: ServerResponse, result: unknown): void {
  if (result instanceof Uint8Array) response.end(Buffer.concat([Buffer.from("."), result]));
  else response.end(JSON.stringify({ result: result ?? null }));
}

function serveFile(file: string, response: ServerResponse): void {
  const type = TYPES[extname(file)];
  if (type === undefined || !existsSync(file)) response.writeHead(404).end();
  else response.writeHead(200, { "content-type": type }).end(readFileSync(file));
}
