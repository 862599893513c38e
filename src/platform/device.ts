/**
 * Requests from the page to the device host. Each one is a POST that names a method; the answer is
 * the method's result or the reason why it failed. A request without an answer throws, so that a
 * lost connection never reads as "there is no such file".
 *
 * The host serves one page at a time. The first request of a page asks for that place.
 */
import { DeviceError } from "./device-error.ts";
import {
  CHANNEL_PATH,
  CHANNEL_PROTOCOL,
  type DeviceInformation,
  type DeviceMethods,
  type FileStatus,
  type FoundFile,
  KEY_STORAGE,
  OTHER_PAGE,
  OTHER_PAGE_TEXT,
  type PageChange,
  type WriteTerms,
} from "./device-protocol.ts";
import {
  type Answer,
  noAnswer,
  noteLeaving,
  pageId,
  post,
  postSync,
  readKey,
  send,
} from "./host-requests.ts";
import { createStore, type ReadableStore } from "./store.ts";

export { DeviceError, pageId };

/** "elsewhere": another page is served, and this one may neither read nor write. */
export type DevicePlace = "here" | "elsewhere";

type Method = keyof DeviceMethods;
/** None for requests that need nothing. */
type RequestOf<Name extends Method> = Parameters<DeviceMethods[Name]>;
type ResultOf<Name extends Method> = ReturnType<DeviceMethods[Name]>;
/** Requests that are answered with bytes. */
type BytesMethod = {
  [Name in Method]: ResultOf<Name> extends Uint8Array ? Name : never;
}[Method];

/** Set in this tab while its page has the place, so that the same page loaded again keeps it. */
const PLACE_STORAGE = "kawung-ide.place";
const REFUSED =
  "Program perangkat sudah dijalankan ulang. Buka alamat baru yang dicetak «npm start».";
const FORGOTTEN =
  "Data browser untuk Kawung IDE sudah dihapus. Jalankan «npm start» di terminal, lalu buka alamat barunya di tab lain.";
/** A page that is just being left still holds the place for a moment. */
const PLACE_TRIES = 10;
const PLACE_WAIT_MS = 150;
/** Before bytes the host sends one more: a text that begins with a byte-order mark is decoded by it. */
const BYTES_AHEAD = 1;
let lastChange = 0;
let information: DeviceInformation | null = null;
let connecting: Promise<DeviceInformation> | null = null;
const place = createStore<DevicePlace>("here");
const known = createStore(true);

export async function callDevice<Name extends Method>(
  method: Name,
  ...request: RequestOf<Name>
): Promise<ResultOf<Name>> {
  await connectDevice();
  return ask(method, ...request);
}

/** Blocks the page until the host answers: for storage that its callers use synchronously. */
export function callDeviceSync<Name extends Method>(
  method: Name,
  ...request: RequestOf<Name>
): ResultOf<Name> {
  checkPlace();
  deviceInformation();
  return askSync(method, ...request);
}

export function readBytesSync(path: string, limit: number): Uint8Array<ArrayBuffer> {
  checkPlace();
  deviceInformation();
  const { status, text } = postSync("file.bytes", { path, limit }, "x-user-defined");
  const bytes = new Uint8Array(text.length);
  // This character set maps the upper half of the bytes to U+F780 and on.
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i) & 0xff;
  if (status !== 200) readResult({ status, text: new TextDecoder().decode(bytes) });
  return bytes.subarray(BYTES_AHEAD);
}

/** Resolves when the host serves this page; rejects with the code `OTHER_PAGE` when another one. */
export async function connectDevice(): Promise<DeviceInformation> {
  checkPlace();
  if (information !== null) return information;
  connecting ??= askForPlace().finally(() => {
    connecting = null;
  });
  return connecting;
}

/** The same at once, also for code that runs before the connection stands. */
export function deviceInformation(): DeviceInformation {
  return information ?? settle(askSync("lease.take", { force: false }));
}

/** Loads this page again, which then ends the other page's work and takes its place. */
export function takeDeviceOver(): void {
  sessionStorage.setItem(PLACE_STORAGE, "here");
  location.reload();
}

/** Whether this page is served, which can end at any time and can be so from the beginning. */
export const devicePlace: ReadableStore<DevicePlace> = place;

/**
 * False from when the host refuses this page until another tab has opened a new address: whoever clears the
 * browser's data takes away what the page shows to be let in.
 */
export const isPageKnown: ReadableStore<boolean> = known;

/** A page that is served no more asks for nothing: only when it is loaded anew can it get the place back. */
function checkPlace(): void {
  if (place.get() === "elsewhere") throw new DeviceError(OTHER_PAGE, OTHER_PAGE_TEXT);
}

export function leaveDevicePlace(): void {
  if (place.get() === "elsewhere") return;
  sessionStorage.removeItem(PLACE_STORAGE);
  place.set("elsewhere");
}

/** Changes can overtake each other on their way. By their numbers the host tells which ones come too late. */
export function nextChange(): PageChange {
  return { page: pageId, number: ++lastChange };
}

/** Whole files of any size; the host neither keeps them in memory nor shows half of one. */
export async function uploadFile(
  path: string,
  content: Blob | string,
  { inside, base }: WriteTerms,
  signal?: AbortSignal,
): Promise<FileStatus> {
  const { page, number } = nextChange();
  await connectDevice();
  const terms = new URLSearchParams({ path, page, number: String(number) });
  if (inside !== undefined) terms.set("inside", inside);
  for (const sign of base) terms.append("base", sign);
  return readResult(await post(`upload?${terms}`, content, signal)) as FileStatus;
}

/** New files below a folder that nobody uses yet, in one request. They are not flushed to disk. */
export async function uploadFiles(
  folder: string,
  files: ReadonlyMap<string, Blob>,
  signal?: AbortSignal,
): Promise<void> {
  await connectDevice();
  const headings = Array.from(files, ([name, { size }]) => ({ name, size }));
  const body = new Blob([`${JSON.stringify(headings)}\n`, ...files.values()]);
  readResult(await post(`uploadMany?path=${encodeURIComponent(folder)}`, body, signal));
}

export async function downloadFile(path: string): Promise<Blob> {
  return (await requestBytes("download", { path })).blob();
}

export async function fetchBytes<Name extends BytesMethod>(
  method: Name,
  ...[parameters]: RequestOf<Name>
): Promise<Uint8Array<ArrayBuffer>> {
  const response = await requestBytes(method, parameters);
  return new Uint8Array(await response.arrayBuffer()).subarray(BYTES_AHEAD);
}

/** The address and the password of the channel; `seen` and `asked` as in the host's `Page`. */
export function channelAddress(seen: number, asked: number): { address: string; protocol: string } {
  return {
    address: `ws://${location.host}${CHANNEL_PATH}?page=${pageId}&seen=${seen}&asked=${asked}`,
    protocol: CHANNEL_PROTOCOL + readKey(),
  };
}

async function askForPlace(): Promise<DeviceInformation> {
  const force = isReloaded() && sessionStorage.getItem(PLACE_STORAGE) !== null;
  for (let tries = 1; ; tries++) {
    const result = await ask("lease.take", { force });
    if (result !== null || tries === PLACE_TRIES) return settle(result);
    await new Promise((resolve) => setTimeout(resolve, PLACE_WAIT_MS));
  }
}

function isReloaded(): boolean {
  const [load] = performance.getEntriesByType("navigation");
  return load instanceof PerformanceNavigationTiming && load.type === "reload";
}

function settle(granted: DeviceInformation | null): DeviceInformation {
  if (granted === null) {
    leaveDevicePlace();
    throw new DeviceError(OTHER_PAGE, OTHER_PAGE_TEXT);
  }
  information = granted;
  noteLeaving();
  window.addEventListener("storage", ({ key }) => key === KEY_STORAGE && known.set(true));
  sessionStorage.setItem(PLACE_STORAGE, "here");
  return information;
}

async function ask<Name extends Method>(
  method: Name,
  ...[parameters]: RequestOf<Name>
): Promise<ResultOf<Name>> {
  return readResult(await post(method, parameters)) as ResultOf<Name>;
}

function askSync<Name extends Method>(
  method: Name,
  ...[parameters]: RequestOf<Name>
): ResultOf<Name> {
  return readResult(postSync(method, parameters)) as ResultOf<Name>;
}

/** An answer that is no JSON, unless the host refused. */
async function requestBytes(method: string, parameters: object): Promise<Response> {
  await connectDevice();
  const response = await send(method, parameters);
  if (response.ok) return response;
  readResult({ status: response.status, text: await response.text() });
  throw noAnswer();
}

function readResult({ status, text }: Answer): unknown {
  const isWorking = information !== null;
  if (isWorking) known.set(status !== 403);
  if (status === 403) throw new DeviceError("REFUSED", isWorking ? FORGOTTEN : REFUSED);
  let answer: unknown;
  try {
    answer = JSON.parse(text);
  } catch {
    throw noAnswer();
  }
  if (typeof answer !== "object" || answer === null) throw noAnswer();
  if (status === 200 && "result" in answer) return answer.result;
  const code = "code" in answer && typeof answer.code === "string" ? answer.code : "FAILED";
  if (code === OTHER_PAGE) leaveDevicePlace();
  const message = "message" in answer && typeof answer.message === "string" ? answer.message : code;
  const found = "found" in answer ? (answer.found as FoundFile) : undefined;
  throw new DeviceError(code, message, found);
}
