/**
 * A page of its own inside the app, in a frame that may do no more than it is told. All such frames
 * have the origin "null". So a message counts only when it comes from the very window that it is
 * expected from; else one page could speak for another.
 */
import { subscribeAppState } from "./app-state.ts";

export interface WebFrame {
  post(message: unknown, transfer?: Transferable[]): void;
  /** Asks the page whether it is still there. If nobody answers, `onSilence` is called, and without one `onGone`. */
  check(onSilence?: () => void): void;
  remove(): void;
}

export interface WebFrameOptions {
  title: string;
  /** The whole page, or where it is. It loads as soon as the frame is there. */
  source: { page: string } | { address: string };
  /** What the page may do, as the browser names it: "allow-scripts". */
  sandbox: string;
  onMessage: (text: string) => void;
  /** The first message of the page can bring one. Nobody else speaks through that. */
  onPort?: (port: MessagePort) => void;
  /** Each time that a page has loaded, also one that this page itself has gone to. */
  onLoad?: () => void;
  /**
   * The page says nothing any more: the browser has ended its process, or its scripts hold it up.
   * `whileAway`: the app was in the background, where browsers end pages to save memory.
   */
  onGone: (whileAway: boolean) => void;
  /** Finds out all the time, not only when the app comes back to the front. */
  isWatched?: boolean;
}

/** The page answers this message with the same one. */
export const PING = "ping";
/** Between two questions to a page that owes an answer. */
const QUESTION_MS = 1000;
/** Unanswered, they mean that it is gone. Not a time: the device may sleep, and the app itself stand still. */
const MAX_QUESTIONS = 3;
/** A page that works hard is left to it for a while. */
const MAX_QUESTIONS_WATCHED = 5;
/** So is one that has yet to load. */
const MAX_QUESTIONS_LOADING = 10;
/** From an answer to the next question. */
const WATCH_PAUSE_MS = 2000;

export function openWebFrame(
  container: HTMLElement,
  { title, source, sandbox, onMessage, onPort, onLoad, onGone, isWatched }: WebFrameOptions,
): WebFrame {
  const frame = document.createElement("iframe");
  frame.title = title;
  frame.setAttribute("sandbox", sandbox);
  frame.style.cssText = "display:block;width:100%;height:100%;border:0";
  if ("page" in source) frame.srcdoc = source.page;
  else frame.src = source.address;
  frame.addEventListener("load", () => onLoad?.());

  let timer: ReturnType<typeof setTimeout> | undefined;
  const post = (message: unknown, transfer: Transferable[] = []) =>
    frame.contentWindow?.postMessage(message, "*", transfer);
  const ask = (questions: number, onSilence: () => void) => {
    clearTimeout(timer);
    if (questions === 0) return onSilence();
    post(PING);
    timer = setTimeout(() => ask(questions - 1, onSilence), QUESTION_MS);
  };
  const noteSilence = () => onGone(false);
  const watch = () => ask(MAX_QUESTIONS_WATCHED, noteSilence);
  let isFirst = true;
  const receive = ({ source, data, ports }: MessageEvent<unknown>) => {
    if (source === null || source !== frame.contentWindow || typeof data !== "string") return;
    const [port] = isFirst ? ports : [];
    isFirst = false;
    if (port && onPort) onPort(port);
    clearTimeout(timer);
    if (isWatched) timer = setTimeout(watch, WATCH_PAUSE_MS);
    if (data !== PING) onMessage(data);
  };
  window.addEventListener("message", receive);
  const unsubscribe = subscribeAppState((state) => {
    clearTimeout(timer);
    if (state === "active") ask(MAX_QUESTIONS, () => onGone(true));
  });
  container.append(frame);
  // A page can stand still before its first word has left it.
  if (isWatched) ask(MAX_QUESTIONS_LOADING, noteSilence);
  return {
    post,
    check: (onSilence = noteSilence) => ask(MAX_QUESTIONS, onSilence),
    remove() {
      clearTimeout(timer);
      unsubscribe();
      window.removeEventListener("message", receive);
      frame.remove();
    },
  };
}

let turns = 0;

/**
 * Acts on a tap in its turn. Browsers handle taps before messages, also before those in which frames tell
 * of letters that were typed earlier.
 */
export function afterEarlierMessages(act: () => void): void {
  const turn = ++turns;
  const receive = ({ source, data }: MessageEvent<unknown>) => {
    if (source !== window || data !== turn) return;
    window.removeEventListener("message", receive);
    act();
  };
  window.addEventListener("message", receive);
  window.postMessage(turn, location.origin);
}
