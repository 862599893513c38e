/**
 * One load of the app in a browser, as the host sees it: what it has started, and its channel.
 *
 * The channel is a numbered stream in both directions, so that it survives the loss of its
 * connection (a phone asleep, a frozen tab): messages wait until the page has confirmed them, and a
 * request that is sent again after a loss runs only once.
 */
import type { WebSocket } from "ws";
import type {
  ChannelMethods,
  CLOSED_BY_HOST,
  CLOSED_BY_OTHER_PAGE,
  DeviceEvents,
} from "../src/platform/device-protocol.ts";
import { findMethod, type Methods, toParameters } from "./parameters.ts";
import { toRequestError } from "./request-error.ts";
import type { Sessions } from "./sessions.ts";

export interface PageWork {
  methods: Methods<{
    [Name in keyof ChannelMethods]: (
      ...request: Parameters<ChannelMethods[Name]>
    ) => ReturnType<ChannelMethods[Name]> | Promise<ReturnType<ChannelMethods[Name]>>;
  }>;
  /** Null where the device has no terminal. They wait when the page reads too slowly. */
  sessions: Sessions | null;
  /** Ends everything that the page has started, but for the sessions: the next page goes on with them. */
  end: () => Promise<void>;
}

interface Message {
  number: number;
  text: string;
  /** Output may be dropped when the page is away for long; answers and ends never are. */
  droppable: boolean;
}

/**
 * A page has this long to open its channel before another one may take its place. It may be gone already:
 * the next page doesn't wait much longer before it says that the app is open elsewhere.
 */
const ARRIVAL_MS = 1000;
/** Messages of a host have higher numbers than all those of the hosts before it. */
const NUMBERS_OF_A_HOST = 1e9;
const PAUSE_AT = 1024 * 1024;
const RESUME_AT = 256 * 1024;
/** A page that confirms nothing for this long, although it is behind, counts as asleep. */
const STALL_MS = 5000;
/** So long after a page was closed the next one still finds the sessions. */
const SESSIONS_KEPT_MS = 30 * 60 * 1000;
/** So much output is kept for a page that is away; then the oldest goes. Counted in characters. */
const KEPT_WHILE_AWAY = 4 * 1024 * 1024;

export class Page {
  readonly id: string;
  private readonly work: PageWork;
  private readonly claimedAt = performance.now();
  private socket: WebSocket | null = null;
  private waiting: Message[] = [];
  private waitingSize = 0;
  private lastNumber: number;
  /** The page has been sent all messages up to this number, which doesn't mean that they arrived. */
  private lastSent: number;
  private lastRequest = 0;
  /** Requests up to this number went to a host that has ended. Nobody knows how far they came. */
  private lostRequests = 0;
  private isResumed = false;
  private stall: ReturnType<typeof setTimeout> | null = null;
  private absence: ReturnType<typeof setTimeout> | undefined;
  private hasArrived = false;
  /** Called when the page has handled all messages, or is away. */
  private onCaughtUp: (() => void) | null = null;
  private ended = false;

  constructor(id: string, createWork: (page: Page) => PageWork, hostsBefore = 0) {
    this.id = id;
    this.lastNumber = hostsBefore * NUMBERS_OF_A_HOST;
    this.lastSent = this.lastNumber;
    this.work = createWork(this);
    this.endSessionsLater();
  }

  /** Names of the running terminal sessions. */
  get sessions(): string[] {
    return this.work.sessions?.names ?? [];
  }

  get isPresent(): boolean {
    if (this.hasArrived) return this.socket !== null;
    return performance.now() - this.claimedAt < ARRIVAL_MS;
  }

  /** Another host has served the page until now. */
  resume(): void {
    this.isResumed = true;
    this.tell("onNewHost", {});
  }

  /** `seen` is the number of the last message that the page has handled, `asked` of its last request. */
  attach(socket: WebSocket, seen: number, asked = 0): void {
    if (this.isResumed) this.lostRequests = asked;
    this.isResumed = false;
    this.socket?.terminate();
    this.socket = socket;
    this.hasArrived = true;
    clearTimeout(this.absence);
    this.confirm(seen);
    socket.on("close", () => {
      if (this.socket === socket) this.leave();
    });
    for (const { text } of this.waiting) socket.send(text);
    this.lastSent = this.lastNumber;
    // Only now: the end of a session that is no longer listed is among the messages above.
    socket.send(JSON.stringify({ sessions: this.sessions }));
    this.work.sessions?.resumeOutput();
    this.checkPace();
  }

  tell<Name extends keyof DeviceEvents>(
    event: Name,
    data: DeviceEvents[Name],
    droppable = false,
  ): void {
    this.send({ event, data }, droppable);
  }

  /** Settles when the page has saved what its user has typed a moment ago, or is away. */
  announceEnd(): Promise<void> {
    if (this.socket === null) return Promise.resolve();
    return new Promise((resolve) => {
      this.onCaughtUp = resolve;
      this.tell("onTakeover", {});
    });
  }

  /** For signs to look again: a page that is away for hours finds one, not one for every change. */
  hint<Name extends keyof DeviceEvents>(event: Name, data: DeviceEvents[Name]): void {
    const end = JSON.stringify({ event, data }).slice(1);
    const waits = ({ number, text }: Message) => number > this.lastSent && text.endsWith(end);
    if (!this.waiting.some(waits)) this.tell(event, data);
  }

  /** One message from the page: a request or a confirmation. */
  async receive(text: string): Promise<void> {
    // A page that lost its place can go on sending until its connection is closed.
    if (this.ended) return;
    const message = toParameters(JSON.parse(text));
    if (typeof message.seen === "number") {
      this.confirm(message.seen);
      return;
    }
    const { request, method } = message;
    if (typeof request !== "number" || typeof method !== "string") return;
    if (request <= this.lastRequest) return;
    this.lastRequest = request;
    if (request <= this.lostRequests) {
      const message =
        "Kawung IDE sempat berhenti, dan pekerjaan ini terputus. Periksa hasilnya, lalu ulangi.";
      this.send({ request, error: { code: "INTERRUPTED", message } });
      return;
    }
    try {
      const run = findMethod(this.work.methods, method);
      const result = await run(toParameters(message.parameters));
      this.send({ request, result: result ?? null });
    } catch (error) {
      const { code, message: reason } = toRequestError(error);
      this.send({ request, error: { code, message: reason } });
    }
  }

  async end(reason: typeof CLOSED_BY_OTHER_PAGE | typeof CLOSED_BY_HOST): Promise<void> {
    this.ended = true;
    this.socket?.close(reason);
    this.socket = null;
    this.clearStall();
    clearTimeout(this.absence);
    await this.work.end();
    this.waiting = [];
  }

  private send(message: object, droppable = false): void {
    this.lastNumber += 1;
    const text = JSON.stringify({ number: this.lastNumber, ...message });
    this.waiting.push({ number: this.lastNumber, text, droppable });
    this.waitingSize += text.length;
    if (this.socket === null) {
      this.dropOldest();
    } else {
      this.socket.send(text);
      this.lastSent = this.lastNumber;
    }
    this.checkPace();
  }

  private confirm(seen: number): void {
    const next = this.waiting.findIndex(({ number }) => number > seen);
    const done = next < 0 ? this.waiting.splice(0) : this.waiting.splice(0, next);
    if (this.waiting.length === 0) this.onCaughtUp?.();
    if (done.length === 0) return;
    for (const { text } of done) this.waitingSize -= text.length;
    this.clearStall();
    this.checkPace();
  }

  private checkPace(): void {
    if (this.socket === null) return;
    const { sessions } = this.work;
    if (this.waitingSize < RESUME_AT) sessions?.resumeOutput();
    if (this.waitingSize > PAUSE_AT) sessions?.pauseOutput();
    // Also for a page that falls asleep when it has nearly caught up.
    else if (!sessions?.isPaused) return;
    this.stall ??= setTimeout(() => {
      const { socket } = this;
      this.leave();
      socket?.terminate();
    }, STALL_MS);
  }

  /** Programs go on while the page is away, but not for ever. */
  private leave(): void {
    this.socket = null;
    this.onCaughtUp?.();
    this.clearStall();
    this.work.sessions?.resumeOutput();
    this.dropOldest();
    this.endSessionsLater();
  }

  private endSessionsLater(): void {
    this.absence = setTimeout(() => this.work.sessions?.stopAll(), SESSIONS_KEPT_MS);
  }

  private dropOldest(): void {
    if (this.waitingSize <= KEPT_WHILE_AWAY) return;
    // Down to half, so that a chatty program doesn't cause a pass over the list at every line.
    this.waiting = this.waiting.filter(({ text, droppable }) => {
      if (!droppable || this.waitingSize <= KEPT_WHILE_AWAY / 2) return true;
      this.waitingSize -= text.length;
      return false;
    });
  }

  private clearStall(): void {
    if (this.stall !== null) clearTimeout(this.stall);
    this.stall = null;
  }
}
