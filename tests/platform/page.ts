/**
 * A page for the modules of `src/platform`, inside the test's own process: what they use of a browser
 * speaks with a real device host. Synchronous requests run on a second thread while this one waits.
 */
import { MessageChannel, receiveMessageOnPort, Worker } from "node:worker_threads";
import { vi } from "vitest";
import { WebSocket } from "ws";
import type { Host } from "../device/host.ts";

const THREAD = `
const { workerData, parentPort } = require("node:worker_threads");
const { request } = require("node:http");
parentPort.on("message", ({ url, method, headers, body, port, signal }) => {
  const done = (answer) => {
    port.postMessage(answer);
    Atomics.store(signal, 0, 1);
    Atomics.notify(signal, 0);
  };
  const sent = request(url, { method, headers, agent: false }, (response) => {
    const chunks = [];
    response.on("data", (chunk) => chunks.push(chunk));
    response.on("error", () => done(null));
    response.on("end", () => done({ status: response.statusCode, bytes: Buffer.concat(chunks) }));
  });
  sent.on("error", () => done(null));
  sent.end(body);
});
`;

let thread: Worker | null = null;

function waitFor(request: object): { status: number; bytes: Uint8Array } | null {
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

/** Loads the platform modules anew as a page that was opened at the host's printed address. */
export async function openPage(host: Host): Promise<void> {
  vi.resetModules();
  await host.enter();
  const own = { Origin: host.origin, Cookie: host.cookie };

  class Request {
    status = 0;
    responseText = "";
    private url = "";
    private method = "";
    private readonly headers: Record<string, string> = { ...own };
    private characterSet = "utf-8";

    open(method: string, path: string, asynchronous: boolean): void {
      if (asynchronous) throw new Error("Only synchronous requests");
      this.method = method;
      this.url = host.origin + path;
    }
    overrideMimeType(type: string): void {
      this.characterSet = type.split("charset=")[1] ?? "";
    }
    setRequestHeader(name: string, value: string): void {
      this.headers[name] = value;
    }
    send(body: string): void {
      const { url, method, headers } = this;
      const answer = waitFor({ url, method, headers, body });
      if (answer === null) throw new Error("NetworkError");
      this.status = answer.status;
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
      this.on("error", () => {});
    }
  }
  vi.stubGlobal("XMLHttpRequest", Request);
  vi.stubGlobal("WebSocket", PageSocket);
  vi.stubGlobal("location", new URL(host.origin));
  vi.stubGlobal("localStorage", { getItem: () => host.key });
  vi.stubGlobal("sessionStorage", { getItem: () => null, setItem() {}, removeItem() {} });
  vi.stubGlobal("PerformanceNavigationTiming", class {});
  const { fetch } = originals;
  vi.stubGlobal("fetch", (path: string, options: RequestInit) =>
    fetch(host.origin + path, { ...options, headers: { ...options.headers, ...own } }),
  );
}

const originals = { fetch: globalThis.fetch };
