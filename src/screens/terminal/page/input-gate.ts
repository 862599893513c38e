/** Lets typed text through only while a session runs. */
import type { Terminal } from "@xterm/xterm";
import { textToBase64 } from "../../../platform/base64.ts";
import { sendToApp } from "./app-channel.ts";

export interface InputGate {
  isOpen(): boolean;
  /** Closing also discards what the keyboard has composed, so that it can't reach the next session. */
  setOpen(isOpen: boolean): void;
  send(text: string): void;
}

export function createInputGate(host: HTMLElement, terminal: Terminal): InputGate {
  let isOpen = false;
  return {
    isOpen: () => isOpen,
    setOpen(open) {
      isOpen = open;
      terminal.options.disableStdin = !open;
      const composition = host.querySelector<HTMLElement>(".composition-view");
      if (composition) composition.style.display = open ? "" : "none";
      if (open) return;
      if (terminal.textarea) terminal.textarea.value = "";
      composition?.replaceChildren();
      composition?.classList.remove("active");
      terminal.blur();
    },
    send(text) {
      if (!isOpen || text === "") return;
      sendToApp({ type: "input", data: textToBase64(text) });
    },
  };
}
