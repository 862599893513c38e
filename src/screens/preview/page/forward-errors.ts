/** Tells the IDE of a previewed page's script errors, which nobody would see otherwise. */
import "./page-window.ts";
import {
  LINES_ATTRIBUTE,
  MAX_PAGE_ERROR_LENGTH,
  MAX_PAGE_ERROR_MESSAGE_CHARS,
} from "../page-errors.ts";
import { buildPageMessage } from "../page-message.ts";

if (!window.__kwgPreviewErrors) {
  window.__kwgPreviewErrors = true;
  forwardErrors();
}

function forwardErrors(): void {
  window.addEventListener("error", (event) => {
    const line = sourceLine(event);
    send(`${event.message || "Galat skrip halaman"}${line ? ` (baris ${line})` : ""}`);
  });

  window.addEventListener("unhandledrejection", ({ reason }) => {
    const isEmpty = reason === undefined || reason === null || reason === "";
    send(`Promise ditolak tanpa penanganan: ${isEmpty ? "tanpa alasan" : describe(reason)}`);
  });

  const log = window.console?.error;
  if (typeof log !== "function") return;
  window.console.error = function (...values: unknown[]) {
    send(values.map(describe).join(" "));
    return log.apply(this, values);
  };
}

/** The user knows his own file, not the script that was made of its client blocks. */
function sourceLine({ filename, lineno }: ErrorEvent): number {
  const script = document.querySelector<HTMLScriptElement>(`script[${LINES_ATTRIBUTE}]`);
  if (!script || script.src !== filename) return lineno;
  return Number(script.getAttribute(LINES_ATTRIBUTE)?.split(",")[lineno - 1]);
}

function send(error: string): void {
  try {
    let message = error.slice(0, MAX_PAGE_ERROR_LENGTH);
    let text = buildPageMessage("page-error", { message });
    // Quotes and line breaks grow in JSON, up to six times.
    while (text.length > MAX_PAGE_ERROR_MESSAGE_CHARS) {
      const excess = text.length - MAX_PAGE_ERROR_MESSAGE_CHARS;
      message = message.slice(0, -Math.ceil(excess / 6));
      text = buildPageMessage("page-error", { message });
    }
    window.__kwgPreviewSend?.(text);
  } catch {
    // The error stays in the page's own console.
  }
}

function describe(value: unknown): string {
  try {
    const isObject = typeof value === "object" && value !== null;
    const message = isObject && "message" in value && value.message;
    return String(message || value);
  } catch {
    return "";
  }
}
