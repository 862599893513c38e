/** What the page and the app tell each other. */
import type { TerminalAppMessage, TerminalWebMessage } from "../web-messages.ts";

declare global {
  interface Window {
    /** Set by whoever shows the page; missing when it is opened by itself. */
    sendToApp?: (text: string) => void;
  }
}

/** For each type of message, what the page does. */
export type MessageHandlers = {
  [Type in TerminalAppMessage["type"]]: (
    message: Extract<TerminalAppMessage, { type: Type }>,
  ) => void;
};

export function sendToApp(message: TerminalWebMessage): void {
  window.sendToApp?.(JSON.stringify(message));
}

/** Only the app's own messages arrive here; the frame holds back all others. */
export function followApp(handlers: MessageHandlers): void {
  let lastSeq = 0;
  window.addEventListener("message", ({ data }) => {
    const message = readMessage(data);
    if (!message || message.seq <= lastSeq) return;
    lastSeq = message.seq;
    handle(handlers, message);
  });
}

function handle<Type extends TerminalAppMessage["type"]>(
  handlers: MessageHandlers,
  message: Extract<TerminalAppMessage, { type: Type }>,
): void {
  handlers[message.type](message);
}

/** Null for the sign of life that the app asks every frame for. */
function readMessage(data: unknown): (TerminalAppMessage & { seq: number }) | null {
  return typeof data === "string" && data.startsWith("{") ? JSON.parse(data) : null;
}
