/** Tells the IDE of a previewed page's script errors, which nobody would see otherwise. */
import {
  HANDLERS_ATTRIBUTE,
  LINES_ATTRIBUTE,
  MAX_PAGE_ERROR_LENGTH,
  MAX_PAGE_ERROR_MESSAGE_CHARS,
} from "../page-errors.ts";
import { buildPageMessage } from "../page-message.ts";

export function forwardErrors(tell: (error: string) => void): void {
  window.addEventListener("error", (event) => {
    const { filename: file, lineno: line } = event;
    const text = event.message || "Galat skrip halaman";
    tell(text + place([{ file, line }, ...framesOf(event.error)], line));
  });

  window.addEventListener("unhandledrejection", ({ reason }) => {
    const isEmpty = reason === undefined || reason === null || reason === "";
    const text = isEmpty ? "tanpa alasan" : describe(reason);
    tell(`Promise ditolak tanpa penanganan: ${text}${place(framesOf(reason), 0)}`);
  });

  const log = window.console?.error;
  if (typeof log !== "function") return;
  window.console.error = function (...values: unknown[]) {
    tell(values.map(describe).join(" "));
    return log.apply(this, values);
  };
}

interface Frame {
  file: string;
  line: number;
}

/** The calls that led to an error, the innermost first. */
function framesOf(error: unknown): Frame[] {
  const stack = error instanceof Error ? (error.stack ?? "") : "";
  return stack.split("\n").flatMap((text) => {
    const [, file, line] = /(?:[\s(@])([^\s(@]+):(\d+):\d+\)?$/.exec(text) ?? [];
    return file ? [{ file, line: Number(line) }] : [];
  });
}

/**
 * The user knows his own file, neither the page that was made of it nor the functions that his client
 * blocks call: the innermost call counts that he has written. `other` is the line in any other script.
 */
function place(frames: readonly Frame[], other: number): string {
  const [page] = document.URL.split("#");
  const script = document.querySelector<HTMLScriptElement>(`script[${LINES_ATTRIBUTE}]`);
  const lines = script?.getAttribute(LINES_ATTRIBUTE)?.split(",") ?? [];
  const handlers = document.querySelector(`[${HANDLERS_ATTRIBUTE}]`);
  const ofHandlers = new Map(
    handlers
      ?.getAttribute(HANDLERS_ATTRIBUTE)
      ?.split(",")
      .map((pair) => pair.split(":").map(Number) as [number, number]),
  );
  let isMade = false;
  for (const { file, line } of frames) {
    const isScript = script?.src === file;
    const isPage = handlers !== null && file.split("#")[0] === page;
    const own = isScript ? lines[line - 1] : isPage ? ofHandlers.get(line) : undefined;
    const [ownLine, library] = String(own ?? 0)
      .split(":")
      .reverse();
    if (library) return ` (${decodeURIComponent(library)} baris ${ownLine})`;
    if (Number(ownLine) > 0) return ` (baris ${ownLine})`;
    isMade ||= isScript || isPage;
  }
  return other && !isMade ? ` (baris ${other})` : "";
}

/** Gives what tells the IDE of an error. */
export function errorTeller(send: (text: string) => void): (error: string) => void {
  return (error) => {
    try {
      let message = error.slice(0, MAX_PAGE_ERROR_LENGTH);
      let text = buildPageMessage("page-error", { message });
      // Quotes and line breaks grow in JSON, up to six times.
      while (text.length > MAX_PAGE_ERROR_MESSAGE_CHARS) {
        const excess = text.length - MAX_PAGE_ERROR_MESSAGE_CHARS;
        message = message.slice(0, -Math.ceil(excess / 6));
        text = buildPageMessage("page-error", { message });
      }
      send(text);
    } catch {
      // The error stays in the page's own console.
    }
  };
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
