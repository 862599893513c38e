/**
 * A page for the modules of `src/platform`, inside this process: what they use of a browser speaks with
 * a device host. Synchronous requests to a real one run on a second thread while this one waits.
 */
import { MessageChannel, receiveMessageOnPort, Worker } from "node:worker_threads";
import { WebSocket } from "ws";
import { DEVICE_PATH } from "../../src/platform/device-protocol.ts";
import type { Host } from "../device/host.ts";

export interface Answer {
  status: number;
  bytes: Uint8Array;
  /** In small letters. */
  headers?: Record<string, string>;
}

/** What stands in for a host where pages need no channel. */
export interface PageDevice extends Pick<Host, "origin" | "cookie" | "key"> {
  /** Null when nobody answers. */
  answer(method: string, body: string): Answer | null;
}

const THREAD = `
const { workerData, parentPort } = require("node:worker_threads");
const { request } = require("node:http");
parentPort.on("message", async ({ url, method, headers, body, port, signal }) => {
  const done = (answer) => {
    port.postMessage(answer);
    Atomics.store(signal, 0, 1);
    Atomics.notify(signal, 0);
  };
  const sent = request(url, { method, headers, agent: false }, (response) => {
    const chunks = [];
    response.on("data", (chunk) => chunks.push(chunk));
    response.on("error", () => done(null));
    response.on("end", () => {
      const { statusCode: status, headers } = response;
      done({ status, headers, bytes: Buffer.concat(chunks) });
    });
  });
  sent.on("error", () => done(null));
  sent.end(Buffer.from(await new Blob([body]).arrayBuffer()));
});
`;

let thread: Worker | null = null;

function waitFor(request: object): Answer | null {
  thread ??= new Worker(THREAD, { eval: true });
  thread.unref();
  const signal = new Int32Array(new SharedArrayBuffer(4));
  const { port1, port2 } = new MessageChannel();
  thread.postMessage({ ...request, port: port2, signal }, [port2]);
  Atomics.wait(signal, 0, 0);
  const answer = receiveMessageOnPort(port1)?.message ?? null;
  port1.close();
  return answer;
}

/** What the browser says about the page, and who wants to hear when that changes. */
const view = { visibilityState: "visible", listeners: new Set<() => void>() };

/** The user looks at another app, or comes back. */
export function setVisible(isVisible: boolean): void {
  view.visibilityState = isVisible ? "visible" : "hidden";
  for (const listener of [...view.listeners]) listener();
}

/** The browser's word for a page that takes the place of the one before it in the same tab. */
class Reload {
  readonly type = "reload";
}

/** Each page is the same tab, loaded again. */
const TAB = "7ab".padEnd(32, "0");

/** What pages have taken the place of in this process. */
const replaced = new Map<string, PropertyDescriptor | undefined>();
const sockets = new Set<WebSocket>();
let isLeft = false;

/** From now on this process is a page of the host, loaded anew in the tab that had the one before. */
export async function enterPage(host: Host | PageDevice): Promise<void> {
  const device = "answer" in host ? host : null;
  // The address works once; a page that is loaded again has the cookie.
  if (!("answer" in host) && host.cookie === "") await host.enter();
  const own = { Origin: host.origin, Cookie: host.cookie };
  // While this thread waits, the host may close a connection that nobody uses. Browsers then ask once more.
  const alone = { Connection: "close" };

  class Request {
    status = 0;
    responseText = "";
    private received: Record<string, string> = {};
    private url = "";
    private method = "";
    private readonly headers: Record<string, string> = { ...own };
    private characterSet = "utf-8";

    open(method: string, path: string, asynchronous: boolean): void {
      if (asynchronous) throw new Error("Only synchronous requests");
      this.method = method;
      this.url = host.origin + path;
    }
    getResponseHeader(name: string): string | null {
      return this.received[name.toLowerCase()] ?? null;
    }
    overrideMimeType(type: string): void {
      this.characterSet = type.split("charset=")[1] ?? "";
    }
    setRequestHeader(name: string, value: string): void {
      this.headers[name] = value;
    }
    send(body: string | Blob): void {
      const { url, method, headers } = this;
      const answer = device
        ? device.answer(url.slice((host.origin + DEVICE_PATH).length), String(body))
        : waitFor({ url, method, headers, body });
      if (answer === null) throw new Error("NetworkError");
      this.status = answer.status;
      this.received = answer.headers ?? {};
      // As browsers do it: a byte-order mark goes before the character set that was asked for.
      const marked = answer.bytes[0] === 0xef && answer.bytes[1] === 0xbb;
      this.responseText =
        this.characterSet === "utf-8" || marked
          ? new TextDecoder().decode(answer.bytes)
          : Array.from(answer.bytes, (byte) =>
              String.fromCharCode(byte < 0x80 ? byte : 0xf700 + byte),
            ).join("");
    }
  }
  class PageSocket extends WebSocket {
    constructor(address: string, protocol: string) {
      super(address, protocol, { origin: host.origin, headers: { Cookie: host.cookie } });
      sockets.add(this);
      this.on("error", () => {});
      this.on("close", () => sockets.delete(this));
    }
  }
  view.visibilityState = "visible";
  view.listeners.clear();
  const events = {
    addEventListener(name: string, listener: () => void) {
      if (name === "visibilitychange") view.listeners.add(listener);
    },
    removeEventListener: (_name: string, listener: () => void) => view.listeners.delete(listener),
  };
  const globals = {
    XMLHttpRequest: Request,
    WebSocket: device ? SilentSocket : PageSocket,
    location: new URL(host.origin),
    localStorage: { getItem: () => host.key },
    sessionStorage: { getItem: () => TAB, setItem() {}, removeItem() {} },
    PerformanceNavigationTiming: Reload,
    fetch: (path: string, options: RequestInit) =>
      device
        ? fetchFrom(device, path, options)
        : whileOpen(
            browserless.fetch(host.origin + path, {
              ...options,
              headers: { ...options.headers, ...own, ...alone },
            }),
          ),
    window: events,
    document: {
      ...events,
      get visibilityState() {
        return view.visibilityState;
      },
      hasFocus: () => true,
    },
  };
  performance.getEntriesByType = () => [Object.assign(new Reload(), NO_TIMES)];
  for (const [name, value] of Object.entries(globals)) {
    if (!replaced.has(name)) {
      replaced.set(name, Object.getOwnPropertyDescriptor(globalThis, name));
    }
    Object.defineProperty(globalThis, name, { value, configurable: true, writable: true });
  }
}

/** This process is no page any more, and none that it was hears of anything. */
export async function leavePages(): Promise<void> {
  isLeft = true;
  for (const socket of sockets) {
    socket.removeAllListeners();
    socket.on("error", () => {});
    socket.terminate();
  }
  view.listeners.clear();
  Reflect.deleteProperty(performance, "getEntriesByType");
  for (const [name, before] of replaced) {
    if (before) Object.defineProperty(globalThis, name, before);
    else Reflect.deleteProperty(globalThis, name);
  }
  await thread?.terminate();
}

/** A page that was left never hears the answer. */
function whileOpen<T>(answer: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    answer.then(
      (value) => isLeft || resolve(value),
      (error) => isLeft || reject(error),
    );
  });
}

async function fetchFrom(device: PageDevice, path: string, { body }: RequestInit) {
  const answer = device.answer(path.slice(DEVICE_PATH.length), await new Response(body).text());
  if (answer === null) throw new TypeError("Failed to fetch");
  return new Response(Buffer.from(answer.bytes), { status: answer.status });
}

/** Nobody ever opens it. */
class SilentSocket {
  static readonly OPEN = 1;
  readyState = 0;
  close(): void {}
}

const NO_TIMES = { name: "", entryType: "navigation", startTime: 0, duration: 0, toJSON() {} };
const browserless = { fetch: globalThis.fetch };
