/**
 * The frame that shows the terminal page: it may run scripts and nothing else. All sandboxed frames,
 * previewed pages too, have the origin "null". So both sides take a message only from the very window
 * that they belong to; else a previewed page could type into the shell.
 */
import { subscribeAppState } from "../platform/app-state.ts";

export interface TerminalFrame {
  post(text: string): void;
  remove(): void;
}

export interface TerminalFrameEvents {
  onMessage: (text: string) => void;
  /** The browser has ended the page's process, for instance to save memory. */
  onGone: () => void;
}

const PING = "ping";
/** A page that stays silent for so long after the app has come back to the front is gone. */
const ANSWER_MS = 3000;

/** Runs before the page's own scripts. */
const BRIDGE = `<script>(() => {
  const app = parent;
  addEventListener("message", (event) => {
    if (event.source !== app) event.stopImmediatePropagation();
    else if (event.data === "${PING}") app.postMessage("${PING}", "*");
  }, true);
  window.sendToApp = (text) => app.postMessage(text, "*");
})();</script>
`;
const POLICY_ELEMENT = "<meta http-equiv=";

export function openTerminalFrame(
  container: HTMLElement,
  page: string,
  { onMessage, onGone }: TerminalFrameEvents,
): TerminalFrame {
  const frame = document.createElement("iframe");
  frame.title = "Terminal sistem";
  frame.setAttribute("sandbox", "allow-scripts");
  frame.style.cssText = "display:block;width:100%;height:100%;border:0";
  frame.srcdoc = page.replace(POLICY_ELEMENT, () => BRIDGE + POLICY_ELEMENT);
  container.append(frame);

  let silence: ReturnType<typeof setTimeout> | undefined;
  const post = (text: string) => frame.contentWindow?.postMessage(text, "*");
  const receive = ({ source, data }: MessageEvent<unknown>) => {
    if (source === null || source !== frame.contentWindow || typeof data !== "string") return;
    clearTimeout(silence);
    if (data !== PING) onMessage(data);
  };
  window.addEventListener("message", receive);
  const unsubscribe = subscribeAppState((state) => {
    clearTimeout(silence);
    if (state !== "active") return;
    post(PING);
    silence = setTimeout(onGone, ANSWER_MS);
  });
  return {
    post,
    remove() {
      clearTimeout(silence);
      unsubscribe();
      window.removeEventListener("message", receive);
      frame.remove();
    },
  };
}
