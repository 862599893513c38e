/**
 * Answers for `node:worker_threads` inside the app: a thread that gets its script as text and reaches
 * nothing but whoever has started it.
 */
import {
  checkFrame,
  isThreadReady,
  prepareThread,
  type Thread,
  takeThread,
} from "../program-frame.ts";

interface Listeners {
  message: (data: unknown) => void;
  error: (error: Error) => void;
}

/** A program's thread is heard of far more often. After two of these beats without a word it may be gone. */
const BEAT_MS = 1000;

export class Worker {
  private readonly script: string;
  private readonly listeners: Listeners = { message() {}, error() {} };
  private thread: Thread;
  /** What was said to a thread that has not answered yet. */
  private unanswered: unknown[] | null = [];
  private silentBeats = 0;
  private readonly watch = setInterval(() => {
    if (++this.silentBeats === 2) checkFrame();
  }, BEAT_MS);

  constructor(script: string) {
    this.script = script;
    this.thread = this.start();
  }

  /** One listener for each event. */
  on<Name extends keyof Listeners>(name: Name, listener: Listeners[Name]): void {
    this.listeners[name] = listener;
  }

  postMessage(message: unknown): void {
    this.unanswered?.push(message);
    this.thread.port.postMessage(message);
  }

  terminate(): void {
    clearInterval(this.watch);
    this.thread.end();
    // Not before: while a page is rendered, nothing else should keep the phone busy.
    setTimeout(() => {
      if (!isThreadReady()) prepareThread(this.script);
    });
  }

  private start(): Thread {
    const thread = takeThread(this.script);
    thread.port.onmessage = ({ data }) => {
      this.unanswered = null;
      this.silentBeats = 0;
      this.listeners.message(data);
    };
    thread.onGone = () => {
      if (this.unanswered) {
        // The browser had ended the frame before, and nobody knew.
        this.thread = this.start();
        for (const message of this.unanswered) this.thread.port.postMessage(message);
      } else {
        // Browsers say nothing about why, and have hardly another reason.
        const error = new Error("The browser has ended the thread");
        this.listeners.error(Object.assign(error, { code: "ERR_WORKER_OUT_OF_MEMORY" }));
      }
    };
    return thread;
  }
}

export default { Worker };
