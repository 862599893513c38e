/**
 * A page of its own inside the app, in a frame that may do no more than it is told. All such frames
 * have the origin "null". So a message counts only when it comes from the very window that it is
 * expected from; else one page could speak for another.
 */
import { subscribeAppState } from "./app-state.ts";

export interface WebFrame {
  post(message: unknown, transfer?: Transferable[]): void;
  /** Finds out whether the page is still there. */
  check(): void;
  remove(): void;
}

export interface WebFrameOptions {
  title: string;
  /** The whole page, or where it is. It loads as soon as the frame is there. */
  source: { page: string } | { address: string };
  /** What the page may do, as the browser names it: "allow-scripts". */
  sandbox: string;
  onMessage: (text: string) => void;
  /** Each time that a page has loaded, also one that this page itself has gone to. */
  onLoad?: () => void;
  /** The page is gone: the browser has ended its process, for instance to save memory. */
  onGone: () => void;
}

/** The page answers this message with the same one. */
export const PING = "ping";
/** A page that stays silent for so long after the app has come back to the front is gone. */
const ANSWER_MS = 3000;

export function openWebFrame(
  container: HTMLElement,
  { title, source, sandbox, onMessage, onLoad, onGone }: WebFrameOptions,
): WebFrame {
  const frame = document.createElement("iframe");
  frame.title = title;
  frame.setAttribute("sandbox", sandbox);
  frame.style.cssText = "display:block;width:100%;height:100%;border:0";
  if ("page" in source) frame.srcdoc = source.page;
  else frame.src = source.address;
  frame.addEventListener("load", () => onLoad?.());

  let silence: ReturnType<typeof setTimeout> | undefined;
  const post = (message: unknown, transfer: Transferable[] = []) =>
    frame.contentWindow?.postMessage(message, "*", transfer);
  const check = () => {
    clearTimeout(silence);
    post(PING);
    silence = setTimeout(onGone, ANSWER_MS);
  };
  const receive = ({ source, data }: MessageEvent<unknown>) => {
    if (source === null || source !== frame.contentWindow || typeof data !== "string") return;
    clearTimeout(silence);
    if (data !== PING) onMessage(data);
  };
  window.addEventListener("message", receive);
  const unsubscribe = subscribeAppState((state) => {
    clearTimeout(silence);
    if (state === "active") check();
  });
  container.append(frame);
  return {
    post,
    check,
    remove() {
      clearTimeout(silence);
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
