/** What the host answers over HTTP, and what it reads of a request's body. */
import type { IncomingMessage, ServerResponse } from "node:http";
import { formatBytes } from "../src/platform/numbers.ts";
import type { Access } from "./access.ts";
import { type Received, toParameters } from "./parameters.ts";
import { RequestError, toRequestError } from "./request-error.ts";
import { REFUSAL_PAGE, welcomePage } from "./simple-pages.ts";

const MAX_BODY_BYTES = 32 * 1024 * 1024;

/**
 * The result of a method. Bytes go out as they are, behind one that the page drops, everything else as JSON. Pages
 * read them as text, and a text that begins with a byte-order mark is decoded by that mark.
 */
export function respond(response: ServerResponse, result: unknown): void {
  const isBytes = result instanceof Uint8Array;
  response.writeHead(200, {
    "Content-Type": isBytes ? "application/octet-stream" : "application/json",
    "Cache-Control": "no-store",
  });
  if (isBytes) response.write(".");
  response.end(isBytes ? result : JSON.stringify({ result: result ?? null }));
}

/** Why a method has failed. */
export function fail(response: ServerResponse, error: unknown): void {
  if (response.headersSent) {
    response.destroy();
    return;
  }
  const { code, message, found } = toRequestError(error);
  response.writeHead(400, {
    "Content-Type": "application/json",
    // What is left of a body that was too large is not worth reading.
    ...(!response.req.complete && { Connection: "close" }),
  });
  response.end(JSON.stringify({ code, message, found }));
}

/**
 * For whoever is not let in. Says nothing about what was wrong; a person who lands here learns what to do. A
 * connection that would still deliver a body is closed rather than read to its end.
 */
export function refuse(request: IncomingMessage, response: ServerResponse): void {
  const { "content-length": length = "0", "transfer-encoding": encoding, accept } = request.headers;
  const hasBody = length !== "0" || encoding !== undefined;
  response.writeHead(403, {
    "Content-Type": "text/html; charset=utf-8",
    "Cache-Control": "no-store",
    ...(hasBody && { Connection: "close" }),
  });
  response.end(accept?.includes("text/html") ? REFUSAL_PAGE : "");
}

/** For a browser that has opened the printed address. */
export function welcome(access: Access, response: ServerResponse): void {
  response.writeHead(200, {
    "Content-Type": "text/html; charset=utf-8",
    "Cache-Control": "no-store",
    "Referrer-Policy": "no-referrer",
    "X-Frame-Options": "DENY",
    "Set-Cookie": access.cookie,
  });
  response.end(welcomePage(access.secrets.key));
}

export async function readParameters(request: IncomingMessage): Promise<Received> {
  const body = await readBody(request);
  let value: unknown;
  try {
    value = JSON.parse(body.toString("utf8"));
  } catch {
    throw new RequestError("BAD_REQUEST", "Permintaan tidak sah: isinya bukan JSON.");
  }
  return toParameters(value);
}

export async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  // The connection must outlive a refusal, or the reason would never arrive.
  for await (const chunk of request.iterator({ destroyOnReturn: false })) {
    const bytes = Buffer.from(chunk);
    size += bytes.length;
    if (size > MAX_BODY_BYTES) {
      throw new RequestError(
        "TOO_LARGE",
        `Permintaan melewati batas ukuran ${formatBytes(MAX_BODY_BYTES)}.`,
      );
    }
    chunks.push(bytes);
  }
  return Buffer.concat(chunks);
}
