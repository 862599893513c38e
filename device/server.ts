/**
 * The host's door. Behind it are the user's files and a shell, while every app and every site on the phone can knock. So
 * only the browser in which somebody has opened the printed address is let in (`access.ts`). It finds:
 *
 *     GET /?kunci=…          for the address that was printed: the browser gets its cookie and key
 *     GET /…                 the app's own files
 *     POST /device/METHOD    what a page asks the device for, such as "file.write" (`device-protocol.ts`)
 *     /device/channel        a WebSocket, for work that takes time and for news
 *
 * The user may have opened the app in two tabs, which would overwrite each other's files. So the last two serve only one
 * page at a time, the one that holds the lease (`lease.ts`).
 */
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
import type { Access } from "./access.ts";
import { fail, readBody, readParameters, refuse, respond, welcome } from "./answers.ts";
import { serveAppFile } from "./app-files.ts";
import { writeContents } from "./files.ts";
import type { Lease } from "./lease.ts";
import { findMethod, type Methods, textOf } from "./parameters.ts";
import type { PrivateFolder } from "./private-folder.ts";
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

/** So long the cookie with the background colour lives: the page that comes with it reads it before anything else. */
const BACKGROUND_SECONDS = 60;
/**
 * A request that is sent in the moment in which its connection is closed for being idle gets no answer. Few
 * pauses in typing are as long as this.
 */
const IDLE_MS = 10 * 60 * 1000;
/** In UTF-8 a UTF-16 unit takes up to three bytes. */
const MAX_FRAME_BYTES = 3 * MAX_CHANNEL_MESSAGE;

export function serveHost(server: Server, parts: HostParts): void {
  server.keepAliveTimeout = IDLE_MS;
  // Whoever has no cookie gets few connections, and `admit` tells of one that has.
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
  const url = urlOf(request, access);
  if (url === null || !access.isAddressedHere(request)) return refuse(request, response);
  const secret = url.searchParams.get("kunci");
  if (request.method === "GET" && url.pathname === "/" && secret !== null) {
    return access.isInvited(secret) ? welcome(access, response) : refuse(request, response);
  }
  if (!access.hasCookie(request)) return refuse(request, response);
  if (url.pathname.startsWith(DEVICE_PATH)) {
    const key = request.headers[KEY_HEADER.toLowerCase()];
    const mayAct = request.method === "POST" && access.mayAct(request, key);
    return mayAct ? answerPage(parts, url, request, response) : refuse(request, response);
  }
  const isReading = request.method === "GET" || request.method === "HEAD";
  return isReading ? serveApp(parts, url, response) : refuse(request, response);
}

function serveApp(parts: HostParts, url: URL, response: ServerResponse): void {
  serveAppFile(parts.app, url.pathname, response, () => ({
    // Documents in frames inherit this policy, so it must say nothing about scripts.
    "Content-Security-Policy": `frame-src ${parts.frames}`,
    "Set-Cookie": [parts.access.cookie, ...backgroundCookie(parts)],
  }));
}

/** So that a page that is being loaded has the user's colour at once. */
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

async function answerPage(
  parts: HostParts,
  url: URL,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const { lease, folder, information } = parts;
  const method = url.pathname.slice(DEVICE_PATH.length);
  const page = String(request.headers[PAGE_HEADER.toLowerCase()]);
  if (method === "lease.take") {
    const { force } = await readParameters(request);
    const isGranted = await lease.take(page, force === true);
    const { sessions } = isGranted ? lease.pageOf(page) : { sessions: [] };
    return respond(response, isGranted ? { ...information, sessions } : null);
  }
  if (method === "download") {
    // It changes nothing, and lasts as long as the browser takes for it: the next page need not wait for its end.
    lease.pageOf(page);
    return sendFile(folder, textOf(await readParameters(request), "path"), response);
  }
  const result = await lease.carryOut(page, request, (checkPlace) =>
    callMethod(parts, method, url, request, checkPlace),
  );
  respond(response, result);
}

/** `checkPlace` throws when another page has taken the place of this one while its request was arriving. */
async function callMethod(
  { folder, methods }: HostParts,
  method: string,
  url: URL,
  request: IncomingMessage,
  checkPlace: () => void,
): Promise<unknown> {
  if (method === "upload") return receiveUpload(folder, url.searchParams, request, checkPlace);
  if (method === "uploadMany") {
    const files = await readBody(request);
    checkPlace();
    return writeContents(folder, url.searchParams.get("path") ?? "", files);
  }
  const parameters = await readParameters(request);
  checkPlace();
  return findMethod(methods, method)(parameters);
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
      // After a break the page says how far it has come, and gets what it has missed.
      page.attach(socket, numberOf("seen"), numberOf("asked"));
      socket.on("message", (data) => {
        page.receive(String(data)).catch(() => socket.terminate());
      });
    } catch {
      socket.close(CLOSED_BY_OTHER_PAGE);
    }
  });
}

/** Null for what is no path: an address of another host, or a damaged one. */
function urlOf(request: IncomingMessage, access: Access): URL | null {
  const address = request.url ?? "";
  const whole = access.origin + address;
  return address.startsWith("/") && URL.canParse(whole) ? new URL(whole) : null;
}
