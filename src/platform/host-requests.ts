/** How a request travels to the device host and its answer back. */
import { DeviceError } from "./device-error.ts";
import { DEVICE_PATH, KEY_HEADER, KEY_STORAGE, PAGE_HEADER } from "./device-protocol.ts";
import { subscribePageLeaving } from "./page-leaving.ts";
import { utf8ByteLength } from "./utf8.ts";

export interface Answer {
  status: number;
  text: string;
}

const NO_ANSWER =
  "Program perangkat tidak menjawab. Jalankan lagi «npm start», lalu buka alamat barunya.";
const LONG_TEXT = 500_000;
/** Browsers see so much through to its end when its page is gone. */
const MAX_KEPT_BYTES = 64 * 1024;
/** Of that, only for short requests: a long text must not keep the small records from arriving. */
const KEPT_FOR_SHORT = 8 * 1024;
const SHORT_BYTES = 1024;

/** Names this load of the page. */
export const pageId = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) =>
  byte.toString(16).padStart(2, "0"),
).join("");

/** Under way, for which this was asked. */
let keptBytes = 0;
/** It stays so when the user changes his mind, which costs long texts a moment. */
let isBeingLeft = false;

export function noAnswer(): DeviceError {
  return new DeviceError("NO_ANSWER", NO_ANSWER);
}

/** To be called once the page is served. */
export function noteLeaving(): void {
  subscribePageLeaving(() => {
    isBeingLeft = true;
  });
}

export function readKey(): string {
  return localStorage.getItem(KEY_STORAGE) ?? "";
}

/** An answer of any kind, for which the page waits. */
export function send(method: string, content: object): Promise<Response> {
  return request(method, bodyOf(content));
}

/** Outlives the page if it is being left, as far as browsers see to that. `signal` breaks it off, unanswered. */
export async function post(
  method: string,
  content?: Blob | object | string,
  signal?: AbortSignal,
): Promise<Answer> {
  const body = bodyOf(content);
  const size = typeof body === "string" && isLeaving() ? utf8ByteLength(body) : Infinity;
  const limit = size <= SHORT_BYTES ? MAX_KEPT_BYTES : MAX_KEPT_BYTES - KEPT_FOR_SHORT;
  const keepalive = keptBytes + size <= limit;
  if (keepalive) keptBytes += size;
  try {
    const response = await request(method, body, keepalive, signal);
    return { status: response.status, text: await response.text() };
  } catch {
    throw noAnswer();
  } finally {
    // Browsers count until the answer has been read, and refuse whatever goes beyond the limit.
    if (keepalive) keptBytes -= size;
  }
}

/** Blocks the page until the host answers. */
export function postSync(method: string, parameters?: object, characterSet = "utf-8"): Answer {
  const request = new XMLHttpRequest();
  try {
    request.open("POST", DEVICE_PATH + method, false);
    request.overrideMimeType(`text/plain; charset=${characterSet}`);
    request.setRequestHeader(PAGE_HEADER, pageId);
    request.setRequestHeader(KEY_HEADER, readKey());
    request.send(bodyOf(parameters));
  } catch {
    throw noAnswer();
  }
  return { status: request.status, text: request.responseText };
}

async function request(
  method: string,
  body: string | Blob,
  keepalive = false,
  signal?: AbortSignal,
): Promise<Response> {
  const response = await fetch(DEVICE_PATH + method, {
    method: "POST",
    headers: { [PAGE_HEADER]: pageId, [KEY_HEADER]: readKey() },
    body,
    keepalive,
    signal,
  }).catch(() => null);
  if (response) return response;
  throw noAnswer();
}

/**
 * Browsers send a long string four times as slowly as a blob of it, but fetch a blob's content from the
 * page later, which a page that is being left no longer gives.
 */
function bodyOf(content: Blob | object | string = {}): string | Blob {
  if (content instanceof Blob) return content;
  const text = typeof content === "string" ? content : JSON.stringify(content);
  return isLeaving() || text.length < LONG_TEXT ? text : new Blob([text]);
}

/** The page may end at any moment, or is ending. */
function isLeaving(): boolean {
  return isBeingLeft || document.visibilityState === "hidden";
}
