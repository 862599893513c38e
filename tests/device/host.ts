/** Builds the device host, runs it with a data folder of its own, and speaks with it as a page does. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { type IncomingHttpHeaders, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { WebSocket } from "ws";
import { KEY_HEADER, PAGE_HEADER } from "../../src/platform/device-protocol.ts";
import { WHATEVER } from "../../src/platform/file-base.ts";
import { buildOnce, PROJECT } from "../bantuan/build-once.ts";

export interface Reply {
  status: number;
  headers: IncomingHttpHeaders;
  text: string;
}

export interface Sent {
  method?: string;
  headers?: Record<string, string>;
  body?: string | Buffer;
}

/** Whatever a file holds, it gives way to this text. */
export function writing(path: string, text: string) {
  const bytes = Buffer.byteLength(text);
  return { path, text, bytes, base: [WHATEVER], page: "", number: 0 };
}

export function uploadTo(path: string): string {
  return `/device/upload?${new URLSearchParams({ path, base: WHATEVER })}`;
}

/**
 * Returns the folder of the host's programs; packages are found above it. The host serves the app from
 * the folder "app" beside it: nothing, or the built page of that name and what it needs.
 */
export async function buildHost(page?: string): Promise<{ programs: string; remove: () => void }> {
  const built = await buildOnce();
  const folder = mkdtempSync(join(PROJECT, "dist", ".host-"));
  const programs = join(folder, "device");
  cpSync(join(built, "device"), programs, { recursive: true });
  // The terminal's commands find the engine's tool beside the host.
  symlinkSync(join(PROJECT, "dist", "engine"), join(folder, "engine"));
  if (page) {
    const app = join(folder, "app");
    cpSync(join(built, "app"), app, { recursive: true });
    cpSync(join(built, "app", page), join(app, "index.html"));
  }
  return {
    programs,
    remove: () => {
      for (const used of [folder, ...temporaryFolders.splice(0)]) {
        rmSync(used, { recursive: true, force: true });
      }
    },
  };
}

const temporaryFolders: string[] = [];

/** Goes away with the built host. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "kawung-"));
  temporaryFolders.push(folder);
  return folder;
}

/** A process that has ended but that nobody has asked about stays listed as a zombie. */
export function isAlive(pid: number): boolean {
  try {
    return !/\) Z /.test(readFileSync(`/proc/${pid}/stat`, "utf8"));
  } catch {
    return false;
  }
}

/** What a process has computed so far, in hundredths of a second. */
export function processorTime(pid: number): number {
  const [, fields = ""] = readFileSync(`/proc/${pid}/stat`, "utf8").split(") ");
  const [own, system] = fields.split(" ").slice(11, 13);
  return Number(own) + Number(system);
}

export class Host {
  readonly process: ChildProcess;
  readonly origin: string;
  readonly secret: string;
  /** What the host said when it was ready. */
  readonly greeting: string;
  cookie = "";
  key = "";

  private constructor(process: ChildProcess, address: URL, greeting: string) {
    this.process = process;
    this.greeting = greeting;
    this.origin = address.origin;
    this.secret = address.searchParams.get("kunci") ?? "";
  }

  /**
   * `preload` is a module that Node.js runs before the host. With a keeper, `process` is that one, and leads
   * a group of its own, as from a terminal.
   */
  static async start(
    programs: string,
    data: string,
    {
      environment = {},
      preload,
      hasKeeper = false,
    }: { environment?: Record<string, string>; preload?: string; hasKeeper?: boolean } = {},
  ): Promise<Host> {
    const flags = preload ? ["--import", preload] : [];
    const program = join(programs, hasKeeper ? "keeper.js" : "main.js");
    const child = spawn(process.execPath, [...flags, program], {
      env: { ...process.env, KAWUNG_DATA: data, KAWUNG_PORT: "0", ...environment },
      stdio: ["ignore", "pipe", "pipe"],
      detached: hasKeeper,
    });
    let printed = "";
    for await (const chunk of child.stdout) {
      printed += String(chunk);
      const address = /http:\S+/.exec(printed)?.[0];
      if (address && printed.includes("Ctrl-C")) return new Host(child, new URL(address), printed);
    }
    throw new Error(`The host ended: ${printed}`);
  }

  /** Running programs that this one has started. */
  get children(): number[] {
    const { pid } = this.process;
    return readFileSync(`/proc/${pid}/task/${pid}/children`, "utf8")
      .split(" ")
      .map(Number)
      .filter(Boolean);
  }

  /** Opens the printed address. */
  async enter(): Promise<void> {
    const { headers, text } = await this.send(`/?kunci=${this.secret}`);
    this.cookie = headers["set-cookie"]?.[0]?.split(";")[0] ?? "";
    this.key = /"kawung-ide.key", "([^"]+)"/.exec(text)?.[1] ?? "";
  }

  send(path: string, { method = "GET", headers = {}, body }: Sent = {}): Promise<Reply> {
    return new Promise((resolve, reject) => {
      const sent = request(`${this.origin}${path}`, { method, headers }, (response) => {
        const chunks: Buffer[] = [];
        response.on("data", (chunk: Buffer) => chunks.push(chunk));
        response.on("error", reject);
        response.on("end", () =>
          resolve({
            status: response.statusCode ?? 0,
            headers: response.headers,
            text: Buffer.concat(chunks).toString("utf8"),
          }),
        );
      });
      sent.on("error", reject);
      sent.end(body);
    });
  }

  headers(page: string): Record<string, string> {
    return {
      Origin: this.origin,
      Cookie: this.cookie,
      [KEY_HEADER]: this.key,
      [PAGE_HEADER]: page,
    };
  }

  /** A request of a page; gives the result or throws the reason. */
  async call(page: string, method: string, parameters: object = {}): Promise<unknown> {
    const { text } = await this.send(`/device/${method}`, {
      method: "POST",
      headers: this.headers(page),
      body: JSON.stringify(parameters),
    });
    const answer = JSON.parse(text);
    if ("result" in answer) return answer.result;
    throw Object.assign(new Error(answer.message), { code: answer.code });
  }

  openChannel(page: string, seen = 0, asked = 0): Channel {
    const query = `page=${page}&seen=${seen}&asked=${asked}`;
    const address = `${this.origin.replace("http", "ws")}/device/channel?${query}`;
    const headers = { Cookie: this.cookie };
    return new Channel(
      new WebSocket(address, `kawung.${this.key}`, { headers, origin: this.origin }),
    );
  }

  async stop(signal: NodeJS.Signals = "SIGTERM"): Promise<void> {
    if (this.process.exitCode !== null || this.process.signalCode !== null) return;
    this.process.kill(signal);
    await once(this.process, "exit");
  }
}

/** A host with a project that has nothing but a route file, and its page with an open channel. */
export async function openProject(
  page: string,
  ...[programs, data, options]: Parameters<typeof Host.start>
): Promise<{ host: Host; channel: Channel; project: string }> {
  const host = await Host.start(programs, data, options);
  await host.enter();
  await host.call(page, "lease.take");
  const project = join(data, "documents", "proyek");
  mkdirSync(project);
  writeFileSync(join(project, "rute.kwg"), "");
  return { host, channel: host.openChannel(page), project };
}

interface Message {
  number?: number;
  request?: number;
  result?: unknown;
  error?: { code: string; message: string };
  event?: string;
  data?: { sessionId?: string; data?: string; exitCode?: number; watch?: number; address?: string };
  sessions?: string[];
}

/** Rising across the channels of a page, which take each other up. */
let requests = 0;

export class Channel {
  readonly socket: WebSocket;
  readonly messages: Message[] = [];
  /** Whether the host hears of each message that it has arrived. */
  confirms = true;
  private waiting: (() => void)[] = [];

  constructor(socket: WebSocket) {
    this.socket = socket;
    socket.on("message", (data) => {
      const message: Message = JSON.parse(String(data));
      this.messages.push(message);
      if (this.confirms) this.confirm();
      for (const wake of this.waiting.splice(0)) wake();
    });
    socket.on("error", () => {});
    socket.on("close", () => {
      for (const wake of this.waiting.splice(0)) wake();
    });
  }

  /** The number of the last message that has arrived. */
  get seen(): number | undefined {
    return this.messages.findLast(({ number }) => number)?.number;
  }

  confirm(): void {
    const { seen } = this;
    if (seen !== undefined) this.socket.send(JSON.stringify({ seen }));
  }

  async until<T>(find: (messages: Message[]) => T | undefined | false): Promise<T> {
    for (;;) {
      const found = find(this.messages);
      if (found !== undefined && found !== false) return found;
      if (this.socket.readyState === WebSocket.CLOSED) throw new Error("The channel is closed.");
      await new Promise<void>((resolve) => this.waiting.push(resolve));
    }
  }

  async call(method: string, parameters: object = {}, request = ++requests): Promise<unknown> {
    if (this.socket.readyState === WebSocket.CONNECTING) await once(this.socket, "open");
    this.socket.send(JSON.stringify({ request, method, parameters }));
    const answer = await this.until((all) => all.find((message) => message.request === request));
    if (answer.error) throw Object.assign(new Error(answer.error.message), answer.error);
    return answer.result;
  }

  /** All that a session has printed so far. */
  output(session: string): string {
    return this.messages
      .filter(({ event, data }) => event === "onOutput" && data?.sessionId === session)
      .map(({ data }) => Buffer.from(data?.data ?? "", "base64").toString("utf8"))
      .join("");
  }
}
