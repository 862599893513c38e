/**
 * The page's channel to the device host, for work that takes time and for what the host tells of its
 * own accord. Requests, answers and events share one numbered stream, so their order holds, and a
 * connection that is lost (a phone asleep, a frozen tab) is taken up again where it broke off.
 */
import {
  callDevice,
  channelAddress,
  connectDevice,
  DeviceError,
  leaveDevicePlace,
} from "./device.ts";
import {
  type ChannelMethods,
  CLOSED_BY_OTHER_PAGE,
  type DeviceEvents,
  MAX_CHANNEL_MESSAGE,
  OTHER_PAGE,
  OTHER_PAGE_TEXT,
} from "./device-protocol.ts";

type EventListeners = {
  [Name in keyof DeviceEvents]: Set<(data: DeviceEvents[Name]) => void>;
};

interface Waiting {
  text: string;
  resolve: (result: unknown) => void;
  reject: (error: DeviceError) => void;
}

const FIRST_WAIT_MS = 400;
/** On the same device a host that stays silent for some seconds has ended. */
const TRIES = 5;
/** After so many tries with a host that answers otherwise, something between refuses the channel itself. */
const REFUSALS = 3;
const LONGEST_WAIT_MS = 5000;
const NO_CHANNEL =
  "Sambungan WebSocket ke Kawung IDE ditolak. Matikan VPN, proksi, pemblokir, atau penghemat data untuk alamat ini, lalu coba lagi.";
/** Whoever could not save asks sooner. */
const PINGS = 4;
const PING_WAIT_MS = 50;
/** The host hears at the latest after so many characters how far this page has come … */
const CONFIRM_AFTER = 64 * 1024;
/** … and otherwise after this time. */
const CONFIRM_MS = 100;

const waiting = new Map<number, Waiting>();
const listeners: EventListeners = {
  onOutput: new Set(),
  onExit: new Set(),
  onFolderChange: new Set(),
  onFrameNavigation: new Set(),
  onNewHost: new Set(),
  onTakeover: new Set(),
};
const connectListeners = new Set<(sessions: string[]) => void>();
const lossListeners = new Set<(reason: DeviceError) => void>();
let socket: WebSocket | null = null;
let opening = false;
/** The host stopped answering, and whoever wants to know has heard of it. */
let lost = false;
let lastRequest = 0;
/** Number of the last request that was sent. */
let asked = 0;
/** Number of the last message that was handled. */
let seen = 0;
let unconfirmed = 0;
let confirmTimer: ReturnType<typeof setTimeout> | null = null;

export function requestDevice<Name extends keyof ChannelMethods>(
  method: Name,
  ...[parameters]: Parameters<ChannelMethods[Name]>
): Promise<ReturnType<ChannelMethods[Name]>> {
  return new Promise((resolve, reject) => {
    const request = ++lastRequest;
    const text = JSON.stringify({ request, method, parameters });
    if (text.length > MAX_CHANNEL_MESSAGE) {
      reject(new DeviceError("TOO_LARGE", "Permintaan terlalu besar untuk program perangkat."));
      return;
    }
    const settleWith = (result: unknown) => resolve(result as ReturnType<ChannelMethods[Name]>);
    waiting.set(request, { text, resolve: settleWith, reject });
    if (!isOpen(socket)) return open();
    socket.send(text);
    asked = request;
  });
}

export function subscribeDeviceEvent<Name extends keyof DeviceEvents>(
  event: Name,
  listener: (data: DeviceEvents[Name]) => void,
): () => void {
  listeners[event].add(listener);
  open();
  return () => listeners[event].delete(listener);
}

/**
 * Tells at each connection which terminal sessions the host still has. A lost one says nothing about them: they may go
 * on where nobody can reach them. Returns the function that ends it.
 */
export function subscribeDeviceSessions(listener: (sessions: string[]) => void): () => void {
  connectListeners.add(listener);
  return () => connectListeners.delete(listener);
}

/** Tells once when the host no longer answers, and again only after it has answered since. */
export function subscribeDeviceLoss(listener: (reason: DeviceError) => void): () => void {
  lossListeners.add(listener);
  open();
  return () => lossListeners.delete(listener);
}

/**
 * For whoever could not save. True when the host answers after all: the system may have ended it, and its
 * keeper has started it again. Else, when the channel is gone as well, its user should not type on until all
 * tries are over.
 */
export async function answersAgain(): Promise<boolean> {
  for (let tries = 1; ; tries++) {
    try {
      await callDevice("device.ping");
      return true;
    } catch (error) {
      if (!(error instanceof DeviceError)) throw error;
      if (isSilence(error) && tries < PINGS) {
        // Connections to the host that has ended may take a moment to break off.
        await pause(PING_WAIT_MS * 2 ** tries);
        continue;
      }
      if (socket === null) tellLoss(error);
      return false;
    }
  }
}

/** For what may be asked twice: the system may have ended the host, and its keeper has started it again. */
export async function askTwice<Result>(ask: () => Promise<Result>): Promise<Result> {
  try {
    return await ask();
  } catch (error) {
    if (isSilence(error) && (await answersAgain())) return ask();
    throw error;
  }
}

/** Nobody knows whether the host has done what it was asked for. */
export function isSilence(error: unknown): boolean {
  return error instanceof DeviceError && error.code === "NO_ANSWER";
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

function tellLoss(reason: DeviceError): void {
  if (lost || reason.code === OTHER_PAGE) return;
  lost = true;
  for (const listener of lossListeners) listener(reason);
}

function open(): void {
  if (opening || socket !== null) return;
  opening = true;
  connect()
    .catch((error: unknown) => {
      const reason =
        error instanceof DeviceError ? error : new DeviceError("FAILED", String(error));
      rejectWaiting(reason);
      tellLoss(reason);
    })
    .finally(() => {
      opening = false;
    });
}

async function connect(): Promise<void> {
  await connectDevice();
  let silences = 0;
  let refusals = 0;
  for (
    let wait = FIRST_WAIT_MS;
    !(await openSocket());
    wait = Math.min(2 * wait, LONGEST_WAIT_MS)
  ) {
    // Tells why the socket was refused, which the browser keeps to itself.
    try {
      await callDevice("device.ping");
      silences = 0;
      refusals++;
    } catch (error) {
      if (!isSilence(error) || ++silences === TRIES) throw error;
    }
    // It may be allowed at any moment, and sessions go on until then.
    if (refusals >= REFUSALS) rejectWaiting(new DeviceError("NO_CHANNEL", NO_CHANNEL));
    await pause(wait);
  }
}

/** False when it was refused. */
function openSocket(): Promise<boolean> {
  return new Promise((resolve) => {
    const { address, protocol } = channelAddress(seen, asked);
    const next = newSocket(address, protocol);
    if (next === null) return resolve(false);
    next.onopen = () => {
      socket = next;
      lost = false;
      for (const { text } of waiting.values()) next.send(text);
      asked = lastRequest;
      resolve(true);
    };
    next.onmessage = ({ data }) => handle(String(data));
    // Browsers keep a page for the way back, and it would still count as open. When it returns, it hears of
    // the end and opens the channel again.
    const hangUp = () => next.close();
    window.addEventListener("pagehide", hangUp);
    next.onclose = ({ code }) => {
      window.removeEventListener("pagehide", hangUp);
      resolve(false);
      if (socket !== next) return;
      socket = null;
      if (code === CLOSED_BY_OTHER_PAGE) leave();
      else open();
    };
  });
}

/** Null when something in the browser, such as an extension, forbids it at once. */
function newSocket(address: string, protocol: string): WebSocket | null {
  try {
    return new WebSocket(address, protocol);
  } catch {
    return null;
  }
}

/** Asks the socket itself: what stands in the place of a forbidden `WebSocket` may lack its constants. */
function isOpen(socket: WebSocket | null): socket is WebSocket {
  return socket !== null && socket.readyState === socket.OPEN;
}

function leave(): void {
  leaveDevicePlace();
  rejectWaiting(new DeviceError(OTHER_PAGE, OTHER_PAGE_TEXT));
}

function rejectWaiting(reason: DeviceError): void {
  for (const { reject } of waiting.values()) reject(reason);
  waiting.clear();
}

function handle(text: string): void {
  const message: unknown = JSON.parse(text);
  if (typeof message !== "object" || message === null) return;
  if ("sessions" in message && Array.isArray(message.sessions)) {
    const sessions = message.sessions.map(String);
    for (const listener of [...connectListeners]) listener(sessions);
    return;
  }
  if (!("number" in message) || typeof message.number !== "number" || message.number <= seen)
    return;
  seen = message.number;
  confirm(text.length);
  if ("request" in message && typeof message.request === "number") {
    settle(message.request, message);
  } else if ("event" in message && "data" in message) {
    const event = message.event as keyof DeviceEvents;
    tell(event, message.data as never);
    // Somebody waits for it.
    if (event === "onTakeover") sendConfirmation();
  }
}

function tell<Name extends keyof DeviceEvents>(event: Name, data: DeviceEvents[Name]): void {
  for (const listener of [...listeners[event]]) listener(data);
}

function settle(request: number, answer: object): void {
  const entry = waiting.get(request);
  waiting.delete(request);
  if (!entry) return;
  const error: unknown = "error" in answer ? answer.error : null;
  if (typeof error !== "object" || error === null) {
    entry.resolve("result" in answer ? answer.result : null);
    return;
  }
  const code = "code" in error ? String(error.code) : "FAILED";
  entry.reject(new DeviceError(code, "message" in error ? String(error.message) : code));
}

function confirm(size: number): void {
  unconfirmed += size;
  if (unconfirmed >= CONFIRM_AFTER) sendConfirmation();
  else confirmTimer ??= setTimeout(sendConfirmation, CONFIRM_MS);
}

function sendConfirmation(): void {
  if (confirmTimer !== null) clearTimeout(confirmTimer);
  confirmTimer = null;
  unconfirmed = 0;
  if (isOpen(socket)) socket.send(JSON.stringify({ seen }));
}
