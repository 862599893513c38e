/**
 * Tells the IDE of a previewed page's script errors, which nobody would see otherwise.
 *
 * This file's function runs in the page from its text: it uses nothing but its arguments and what
 * every page has.
 */
import "./page-window.ts";

export interface ErrorForwardingConfig {
  maxErrorChars: number;
  /** Of the whole message. */
  maxMessageChars: number;
}

export function forwardErrors({ maxErrorChars, maxMessageChars }: ErrorForwardingConfig): void {
  if (window.__kwgPreviewErrors) return;
  window.__kwgPreviewErrors = true;

  const encode = (message: string) =>
    JSON.stringify({ __kwgPreview: 1, kind: "page-error", message });

  const send = (error: string) => {
    try {
      let message = error.slice(0, maxErrorChars);
      let text = encode(message);
      // Quotes and line breaks grow in JSON, up to six times.
      while (text.length > maxMessageChars) {
        message = message.slice(0, -Math.ceil((text.length - maxMessageChars) / 6));
        text = encode(message);
      }
      window.__kwgPreviewSend?.(text);
    } catch {
      // The error stays in the page's own console.
    }
  };

  const describe = (value: unknown) => {
    try {
      const isObject = typeof value === "object" && value !== null;
      const message = isObject && "message" in value && value.message;
      return String(message || value);
    } catch {
      return "";
    }
  };

  window.addEventListener("error", (event) => {
    const line = event.lineno ? ` (baris ${event.lineno})` : "";
    send(`${event.message || "Galat skrip halaman"}${line}`);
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
