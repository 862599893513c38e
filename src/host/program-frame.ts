/**
 * The threads in which programs run. They stand in a frame that has no origin, no network and no
 * storage, so nothing that a program does there reaches the app, the device or a website. The next
 * thread is always ready: starting one takes a phone longer than rendering a page.
 */
import { openWebFrame, type WebFrame } from "../platform/web-frame.ts";
import type { FrameOrder } from "./page/program-frame.ts";
import frameScript from "./page/program-frame.ts?script";

/** The app's end of the channel to a thread. */
export interface Thread {
  port: MessagePort;
  /** The browser has ended the frame, and with it all its threads. */
  onGone: () => void;
  end(): void;
}

const POLICY =
  "default-src 'none'; script-src 'unsafe-inline' 'unsafe-eval' blob:; worker-src blob:";
const PAGE = `<!doctype html><meta http-equiv="Content-Security-Policy" content="${POLICY}"><script>${frameScript}</script>`;

let frame: ProgramFrame | null = null;
let ready: { script: string; thread: Thread } | null = null;

/** `script` is what runs in the thread. Its first message brings its end of the channel. */
export function takeThread(script: string): Thread {
  const thread = prepareThread(script);
  checkFrame();
  ready = null;
  return thread;
}

/** Finds out whether the threads are still there. */
export function checkFrame(): void {
  frame?.check();
}

export function isThreadReady(): boolean {
  return ready !== null;
}

/** Returns the thread that the next program gets, if it is to run the same script. */
export function prepareThread(script: string): Thread {
  if (ready?.script === script) return ready.thread;
  ready?.thread.end();
  frame ??= new ProgramFrame();
  const thread = frame.open(script);
  ready = { script, thread };
  return thread;
}

class ProgramFrame {
  private readonly place = document.createElement("div");
  private readonly frame: WebFrame;
  private readonly threads = new Map<number, Thread>();
  private lastThread = 0;
  /** What the frame is to do once its page has loaded. */
  private waiting: (() => void)[] | null = [];

  constructor() {
    this.place.hidden = true;
    document.body.append(this.place);
    this.frame = openWebFrame(this.place, {
      title: "Program",
      source: { page: PAGE },
      sandbox: "allow-scripts",
      onMessage: () => {
        for (const order of this.waiting ?? []) order();
        this.waiting = null;
      },
      onGone: () => this.giveUp(),
    });
  }

  open(script: string): Thread {
    const id = ++this.lastThread;
    const { port1, port2 } = new MessageChannel();
    const thread: Thread = {
      port: port1,
      onGone: () => {},
      end: () => {
        port1.close();
        this.threads.delete(id);
        this.tell({ end: id });
      },
    };
    this.threads.set(id, thread);
    this.tell({ open: id, script }, [port2]);
    return thread;
  }

  check(): void {
    // Before its page has loaded the frame hears nothing.
    if (!this.waiting) this.frame.check();
  }

  private tell(order: FrameOrder, transfer?: Transferable[]): void {
    const send = () => this.frame.post(order, transfer);
    if (this.waiting) this.waiting.push(send);
    else send();
  }

  private giveUp(): void {
    this.frame.remove();
    this.place.remove();
    frame = null;
    ready = null;
    for (const thread of this.threads.values()) thread.onGone();
  }
}
