/**
 * The device's native module "SystemTerminal", built from what the device host offers: terminal
 * sessions, git, databases and link-safe file operations.
 */
import { callDeviceSync, deviceInformation } from "./device.ts";
import { requestDevice, subscribeDeviceEvent, subscribeDeviceSessions } from "./device-channel.ts";

export interface OutputEvent {
  sessionId: string;
  /** Base64. */
  data: string;
}

export interface ExitEvent {
  sessionId: string;
  /** 129 to 192: ended by the signal `exitCode` − 128; negative: unknown. */
  exitCode: number;
}

export interface TerminalEvents {
  onOutput: OutputEvent;
  onExit: ExitEvent;
}

export interface GitResult {
  kode: number;
  keluar: string;
  galat: string;
  terpotong: boolean;
}

export interface CommandResult {
  kode: number;
  keluar: string;
  galat: string;
}

export interface SystemTerminal {
  start(rows: number, cols: number, folder: string): Promise<string>;
  /** Returns the number of bytes accepted. */
  write(sessionId: string, base64: string): Promise<number>;
  resize(sessionId: string, rows: number, cols: number): Promise<void>;
  stop(sessionId: string): Promise<void>;
  addListener<Name extends keyof TerminalEvents>(
    name: Name,
    listener: (event: TerminalEvents[Name]) => void,
  ): { remove: () => void };
  /** A session's events wait until this is called, so that its first listener misses none. */
  release(sessionId: string): void;
  lstatKind(path: string): unknown;
  deleteTreeNoFollow(path: string): unknown;
  jalankanGit?(folder: string, args: string): Promise<GitResult>;
  jalankanKwgDb?(folder: string, args: string): Promise<CommandResult>;
  queryBasisData?(
    folder: string,
    connection: string,
    action: string,
    payload: string,
  ): Promise<string>;
}

type Listeners = { [Name in keyof TerminalEvents]: Set<(event: TerminalEvents[Name]) => void> };
type TerminalEvent = {
  [Name in keyof TerminalEvents]: [Name, TerminalEvents[Name]];
}[keyof TerminalEvents];

let workspaceTrusted = false;

/**
 * In a workspace that the user doesn't trust, git runs nothing that the folder brings along: no
 * hooks, no filters. Until this is called, none is trusted.
 */
export function setWorkspaceTrusted(trusted: boolean): void {
  workspaceTrusted = trusted;
}

/** Null when there is no module of that name. Throws when the host doesn't answer. */
export function findNativeModule(name: string): SystemTerminal | null {
  return name === "SystemTerminal" ? createSystemTerminal() : null;
}

function createSystemTerminal(): SystemTerminal {
  const { git, database } = deviceInformation();
  const listeners: Listeners = { onOutput: new Set(), onExit: new Set() };
  const running = new Set<string>();
  /** Events of sessions that nobody has listened to yet. */
  const held = new Map<string, TerminalEvent[]>();

  const dispatch = ([name, event]: TerminalEvent) => {
    if (name === "onOutput") for (const listener of [...listeners.onOutput]) listener(event);
    else for (const listener of [...listeners.onExit]) listener(event);
  };
  const arrive = (event: TerminalEvent) => {
    const { sessionId } = event[1];
    if (event[0] === "onExit") running.delete(sessionId);
    const queue = held.get(sessionId);
    if (queue) queue.push(event);
    else dispatch(event);
  };
  const begin = (sessionId: string) => {
    running.add(sessionId);
    held.set(sessionId, []);
    return sessionId;
  };

  subscribeDeviceEvent("onOutput", (data) => arrive(["onOutput", data as OutputEvent]));
  subscribeDeviceEvent("onExit", (data) => arrive(["onExit", data as ExitEvent]));
  subscribeDeviceSessions((known) => {
    for (const sessionId of [...running]) {
      if (!known.includes(sessionId)) arrive(["onExit", { sessionId, exitCode: -1 }]);
    }
  });

  const ask = <Result>(method: string, parameters: object) =>
    requestDevice(method, parameters) as Promise<Result>;
  return {
    start: (rows, cols, folder) =>
      ask<string>("terminal.start", { rows, cols, folder }).then(begin),
    write: (session, data) => ask("terminal.write", { session, data }),
    resize: (session, rows, cols) => ask("terminal.resize", { session, rows, cols }),
    stop: (session) => ask("terminal.stop", { session }),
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
        ask<GitResult>("git", { folder, args: JSON.parse(args), trusted: workspaceTrusted }),
    }),
    ...(database && {
      jalankanKwgDb: (folder, args) =>
        ask<CommandResult>("kwgDb", { folder, args: JSON.parse(args) }),
      queryBasisData: (folder, connection, action, payload) =>
        ask<string>("query", { folder, connection, action, payload }),
    }),
  };
}
