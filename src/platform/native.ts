/**
 * The device's native module "SystemTerminal", built from what the device host offers: terminal
 * sessions, git, databases and link-safe file operations.
 */
import { callDeviceSync, deviceInformation } from "./device.ts";
import { requestDevice, subscribeDeviceEvent, subscribeDeviceSessions } from "./device-channel.ts";
import {
  type DeviceEvents,
  type ProgramResult,
  type SessionHistory,
  TRUST_RECORD,
} from "./device-protocol.ts";
import { keyValue } from "./key-value.ts";

export type TerminalEvents = Pick<DeviceEvents, "onOutput" | "onExit">;
export type GitResult = ProgramResult;

export interface SystemTerminal {
  start(rows: number, cols: number, folder: string): Promise<string>;
  /** Returns the number of bytes accepted. */
  write(sessionId: string, base64: string): Promise<number>;
  resize(sessionId: string, rows: number, cols: number): Promise<void>;
  stop(sessionId: string): Promise<void>;
  /** Of a session that the last load of the page has started; its events wait as after `start`. */
  history(sessionId: string): Promise<SessionHistory>;
  nextConnection(): Promise<void>;
  addListener<Name extends keyof TerminalEvents>(
    name: Name,
    listener: (event: TerminalEvents[Name]) => void,
  ): { remove: () => void };
  /** A session's events wait until this is called, so that its first listener misses none. */
  release(sessionId: string): void;
  lstatKind(path: string): unknown;
  deleteTreeNoFollow(path: string): unknown;
  jalankanGit?(folder: string, args: string): Promise<ProgramResult>;
  hentikanGit?(folder: string): Promise<void>;
  jalankanKwgDb?(folder: string, args: string, signal?: AbortSignal): Promise<ProgramResult>;
  queryBasisData?(
    folder: string,
    connection: string,
    action: string,
    payload: string,
    signal?: AbortSignal,
  ): Promise<string>;
}

type Listeners = { [Name in keyof TerminalEvents]: Set<(event: TerminalEvents[Name]) => void> };
type TerminalEvent = {
  [Name in keyof TerminalEvents]: [Name, TerminalEvents[Name]];
}[keyof TerminalEvents];

let systemTerminal: SystemTerminal | null = null;
let workspaceTrusted = false;

/**
 * In a workspace that the user doesn't trust, git shows status and differences and refuses the rest,
 * so that nothing runs that the folder brings along. Until this is called, none is trusted. The host
 * keeps the decision for the terminal.
 */
export function setWorkspaceTrusted(trusted: boolean): void {
  workspaceTrusted = trusted;
  keyValue.set(TRUST_RECORD, String(trusted)).catch(() => {});
}

/** Null when there is no module of that name. Throws when the host doesn't answer. */
export function findNativeModule(name: string): SystemTerminal | null {
  if (name !== "SystemTerminal") return null;
  systemTerminal ??= createSystemTerminal();
  return systemTerminal;
}

function createSystemTerminal(): SystemTerminal {
  const { git, database } = deviceInformation();
  const listeners: Listeners = { onOutput: new Set(), onExit: new Set() };
  const running = new Set<string>();
  /** Events of sessions that nobody has listened to yet. */
  const held = new Map<string, TerminalEvent[]>();
  /** Stops that are not answered yet, each with the end that it has caused. */
  const stopping = new Map<string, TerminalEvent | null>();

  const dispatch = ([name, event]: TerminalEvent) => {
    if (name === "onOutput") for (const listener of [...listeners.onOutput]) listener(event);
    else for (const listener of [...listeners.onExit]) listener(event);
  };
  const arrive = (event: TerminalEvent) => {
    const { sessionId } = event[1];
    if (event[0] === "onExit") {
      running.delete(sessionId);
      if (stopping.has(sessionId)) {
        stopping.set(sessionId, event);
        return;
      }
    }
    const queue = held.get(sessionId);
    if (queue) queue.push(event);
    else dispatch(event);
  };
  const begin = (sessionId: string) => {
    running.add(sessionId);
    held.set(sessionId, []);
    return sessionId;
  };

  /** Whoever stops a session learns from the answer that it is over, not from a signal's number. */
  const stop = async (session: string) => {
    stopping.set(session, null);
    try {
      await requestDevice("terminal.stop", { session });
    } finally {
      const end = stopping.get(session);
      stopping.delete(session);
      if (end) setTimeout(() => arrive(end));
    }
  };

  subscribeDeviceEvent("onOutput", (data) => arrive(["onOutput", data]));
  subscribeDeviceEvent("onExit", (data) => arrive(["onExit", data]));
  subscribeDeviceSessions((known) => {
    for (const sessionId of [...running]) {
      if (!known.includes(sessionId)) arrive(["onExit", { sessionId, exitCode: -1 }]);
    }
  });

  return {
    start: (rows, cols, folder) =>
      requestDevice("terminal.start", { rows, cols, folder }).then(begin),
    write: (session, data) => requestDevice("terminal.write", { session, data }),
    resize: (session, rows, cols) => requestDevice("terminal.resize", { session, rows, cols }),
    stop,
    async history(session) {
      const history = await requestDevice("terminal.history", { session });
      if (history.exitCode === null) begin(session);
      return history;
    },
    nextConnection: () =>
      new Promise((resolve) => {
        const unsubscribe = subscribeDeviceSessions(() => {
          unsubscribe();
          resolve();
        });
      }),
    addListener(name, listener) {
      listeners[name].add(listener);
      return { remove: () => listeners[name].delete(listener) };
    },
    release(sessionId) {
      // Later, so that whoever subscribes has finished before the first event arrives.
      queueMicrotask(() => {
        const queue = held.get(sessionId) ?? [];
        held.delete(sessionId);
        for (const event of queue) dispatch(event);
      });
    },
    lstatKind: (path) => callDeviceSync("file.lstatKind", { path }),
    deleteTreeNoFollow(path) {
      callDeviceSync("file.delete", { path });
      return true;
    },
    ...(git && {
      jalankanGit: (folder, args) =>
        requestDevice("git", { folder, args: JSON.parse(args), trusted: workspaceTrusted }),
      hentikanGit: (folder) => requestDevice("git.stop", { folder }),
    }),
    ...(database && {
      jalankanKwgDb: (folder, args, signal) =>
        withStop(signal, (job) => requestDevice("kwgDb", { job, folder, args: JSON.parse(args) })),
      queryBasisData: (folder, connection, action, payload, signal) =>
        withStop(signal, (job) =>
          requestDevice("query", { job, folder, connection, action, payload }),
        ),
    }),
  };
}

let lastJob = 0;

/** Settles with the host's answer also after a stop: the work may have come to its end just before. */
async function withStop<Result>(
  signal: AbortSignal | undefined,
  ask: (job: number) => Promise<Result>,
): Promise<Result> {
  const job = ++lastJob;
  const stop = () => void requestDevice("job.stop", { job }).catch(() => {});
  signal?.addEventListener("abort", stop);
  try {
    return await ask(job);
  } finally {
    signal?.removeEventListener("abort", stop);
  }
}
