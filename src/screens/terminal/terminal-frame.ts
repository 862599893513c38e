/**
 * The frame that shows the terminal page. What arrives in the page must come from the app: previewed
 * pages can reach its window, too, and could otherwise type into the shell.
 */
import { openWebFrame, PING, type WebFrame } from "../../platform/web-frame.ts";

export interface TerminalFrameEvents {
  onMessage: (text: string) => void;
  onGone: () => void;
}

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
  events: TerminalFrameEvents,
): WebFrame {
  return openWebFrame(container, {
    title: "Terminal sistem, Ctrl+F6 menuju tombolnya",
    source: { page: page.replace(POLICY_ELEMENT, () => BRIDGE + POLICY_ELEMENT) },
    sandbox: "allow-scripts",
    ...events,
  });
}
