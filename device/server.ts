/** The host's door: checks every request and hands it to whoever answers it. */
import type { IncomingMessage, Server, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { type WebSocket, WebSocketServer } from "ws";
import {
  BACKGROUND_COOKIE,
  BACKGROUND_RECORD,
  CHANNEL_PATH,
  CHANNEL_PROTOCOL,
  CLOSED_BY_OTHER_PAGE,
  DEVICE_PATH,
  type DeviceInformation,
  type DeviceMethods,
  KEY_HEADER,
  MAX_CHANNEL_MESSAGE,
  PAGE_HEADER,
} from "../src/platform/device-protocol.ts";
import { formatBytes } from "../src/platform/numbers.ts";
import type { Access } from "./access.ts";
import { serveAppFile } from "./app-files.ts";
import { writeContents } from "./files.ts";
import type { Lease } from "./lease.ts";
import { findMethod, type Methods, type Received, textOf, toParameters } from "./parameters.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { RequestError, toRequestError } from "./request-error.ts";
import { REFUSAL_PAGE, welcomePage } from "./simple-pages.ts";
import { limitStrangers } from "./strangers.ts";
import { receiveUpload, sendFile } from "./transfer.ts";

export interface HostParts {
  access: Access;
  lease: Lease;
  folder: PrivateFolder;
  methods: Methods<Omit<DeviceMethods, "lease.take">>;
  /** Folder of the built app. */
  app: string;
  /** Origin of the port that frames may open. */
  frames: string;
  /** What a page learns when it may work. */
  information: Omit<DeviceInformation, "sessions">;
}

/** The page reads it before anything else. */
const BACKGROUND_SECONDS = 60;
const MAX_BODY_BYTES = 32 * 1024 * 1024;
/**
 * A request that is sent in the moment in which its connection is closed for being idle gets no answer. Few
 * pauses in typing are as long as this.
 */
const IDLE_MS = 10 * 60 * 1000;
/** In UTF-8 a UTF-16 unit takes up to three bytes. */
const MAX_FRAME_BYTES = 3 * MAX_CHANNEL_MESSAGE;

export function serveHost(server: Server, parts: HostParts): void {
  server.keepAliveTimeout = IDLE_MS;
  const admit = limitStrangers(server);
  const channels = new WebSocketServer({
    noServer: true,
    maxPayload: MAX_FRAME_BYTES,
    perMessageDeflate: false,
    handleProtocols: (offered) => [...offered][0] ?? false,
  });
  server.on("request", (request, response) => {
    if (parts.access.hasCookie(request)) admit(request.socket);
    answer(parts, request, response).catch((error: unknown) => fail(response, error));
  });
  server.on("upgrade", (request, connection, head) => {
    connection.on("error", () => connection.destroy());
    if (parts.access.hasCookie(request)) admit(connection);
    openChannel(parts, channels, request, connection, head);
  });
}

async function answer(
  parts: HostParts,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const { access } = parts;
  if (!access.isAddressedHere(request)) return refuse(request, response);
  const url = urlOf(request, access);
  if (url === null) return refuse(request, response);
  const secret = url.searchParams.get("kunci");
  if (request.method === "GET" && url.pathname === "/" && secret !== null) {
    return access.exchange(secret, request) ? welcome(access, response) : refuse(request, response);
  }
  if (!access.hasCookie(request)) return refuse(request, response);
  if (url.pathname.startsWith(DEVICE_PATH)) {
    const key = request.headers[KEY_HEADER.toLowerCase()];
    const page = request.headers[PAGE_HEADER.toLowerCase()];
    if (request.method !== "POST" || !access.mayAct(request, key)) return refuse(request, response);
    const method = url.pathname.slice(DEVICE_PATH.length);
    return perform(parts, method, String(page), url, request, response);
  }
  if (request.method !== "GET" && request.method !== "HEAD") return refuse(request, response);
  serveAppFile(parts.app, url.pathname, response, () => ({
    // Documents in frames inherit this policy, so it must say nothing about scripts.
    "Content-Security-Policy": `frame-src ${parts.frames}`,
    "Set-Cookie": [access.cookie, ...backgroundCookie(parts)],
  }));
}

function backgroundCookie({ methods }: HostParts): string[] {
  let color: string | null = null;
  try {
    color = methods["kv.get"]({ key: BACKGROUND_RECORD });
  } catch {
    // The page itself will say what is wrong with the records.
  }
  if (color === null || !/^#[\da-f]{6}$/i.test(color)) return [];
  const value = encodeURIComponent(color);
  return [`${BACKGROUND_COOKIE}=${value}; Path=/; Max-Age=${BACKGROUND_SECONDS}; SameSite=Strict`];
}

async function perform(
  parts: HostParts,
  method: string,
  page: string,
  url: URL,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const { lease, folder, information } = parts;
  if (method === "lease.take") {
    const force = parseParameters(await readBody(request)).force === true;
    const granted = await lease.take(page, force);
    const { sessions } = granted ? lease.pageOf(page) : { sessions: [] };
    return respond(response, granted ? { ...information, sessions } : null);
  }
  if (method === "download") {
    // It changes nothing, and lasts as long as the browser takes for it.
    lease.pageOf(page);
    const parameters = parseParameters(await readBody(request));
    return sendFile(folder, textOf(parameters, "path"), response);
  }
  const result = await lease.carryOut(page, request, (checkPlace) =>
    carryOut(parts, method, url, request, checkPlace),
  );
  respond(response, result);
}

async function carryOut(
  { folder, methods }: HostParts,
  method: string,
  url: URL,
  request: IncomingMessage,
  checkPlace: () => void,
): Promise<unknown> {
  if (method === "upload") {
    return receiveUpload(folder, url.searchParams, request, checkPlace);
  }
  const body = await readBody(request);
  checkPlace();
  if (method === "uploadMany") {
    return writeContents(folder, url.searchParams.get("path") ?? "", body);
  }
  return findMethod(methods, method)(parseParameters(body));
}

/**
 * Bytes go out as they are, behind one that the page drops, everything else as JSON. Pages read them
 * as text, and a text that begins with a byte-order mark is decoded by that mark.
 */
function respond(response: ServerResponse, result: unknown): void {
  const isBytes = result instanceof Uint8Array;
  response.writeHead(200, {
    "Content-Type": isBytes ? "application/octet-stream" : "application/json",
    "Cache-Control": "no-store",
  });
  if (isBytes) response.write(".");
  response.end(isBytes ? result : JSON.stringify({ result: result ?? null }));
}

function fail(response: ServerResponse, error: unknown): void {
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
 * Says nothing about what was wrong; a person who lands here learns what to do. A connection that
 * would still deliver a body is closed rather than read to its end.
 */
function refuse(request: IncomingMessage, response: ServerResponse): void {
  const { "content-length": length = "0", "transfer-encoding": encoding, accept } = request.headers;
  const hasBody = length !== "0" || encoding !== undefined;
  response.writeHead(403, {
    "Content-Type": "text/html; charset=utf-8",
    "Cache-Control": "no-store",
    ...(hasBody && { Connection: "close" }),
  });
  response.end(accept?.includes("text/html") ? REFUSAL_PAGE : "");
}

function welcome(access: Access, response: ServerResponse): void {
  response.writeHead(200, {
    "Content-Type": "text/html; charset=utf-8",
    "Cache-Control": "no-store",
    "Referrer-Policy": "no-referrer",
    "X-Frame-Options": "DENY",
    "Set-Cookie": access.cookie,
  });
  response.end(welcomePage(access.secrets.key));
}

function urlOf(request: IncomingMessage, access: Access): URL | null {
  const address = request.url ?? "";
  const whole = access.origin + address;
  return address.startsWith("/") && URL.canParse(whole) ? new URL(whole) : null;
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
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

function parseParameters(body: Buffer): Received {
  let value: unknown;
  try {
    value = JSON.parse(body.toString("utf8"));
  } catch {
    throw new RequestError("BAD_REQUEST", "Permintaan tidak sah: isinya bukan JSON.");
  }
  return toParameters(value);
}

function openChannel(
  { access, lease }: HostParts,
  channels: WebSocketServer,
  request: IncomingMessage,
  connection: Duplex,
  head: Buffer,
): void {
  const protocol = request.headers["sec-websocket-protocol"] ?? "";
  const url = urlOf(request, access);
  const key = protocol.startsWith(CHANNEL_PROTOCOL) ? protocol.slice(CHANNEL_PROTOCOL.length) : "";
  if (url?.pathname !== CHANNEL_PATH || !access.mayAct(request, key)) {
    const refusal = "HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n";
    connection.end(refusal, () => connection.destroy());
    return;
  }
  channels.handleUpgrade(request, connection, head, (socket: WebSocket) => {
    socket.on("error", () => socket.terminate());
    try {
      const page = lease.pageOf(url.searchParams.get("page") ?? "");
      const numberOf = (name: string) => Number(url.searchParams.get(name)) || 0;
      page.attach(socket, numberOf("seen"), numberOf("asked"));
      socket.on("message", (data) => {
        page.receive(String(data)).catch(() => socket.terminate());
      });
    } catch {
      socket.close(CLOSED_BY_OTHER_PAGE);
    }
  });
}
