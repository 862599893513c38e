/**
 * Terminal sessions: a shell on a pseudo-terminal each. They hear from the page that the host serves,
 * tell it their output and their end, and go on with the next page when the browser loads it anew.
 *
 * Invariant: a session's end is told once, after its last output.
 */

import { randomUUID } from "node:crypto";
import { closeSync, constants, openSync, statSync } from "node:fs";
import { homedir } from "node:os";
import type { IPty, spawn } from "node-pty";
import { MAX_TERMINAL_SESSIONS, type SessionHistory } from "../src/platform/device-protocol.ts";
import { reasonOf } from "../src/platform/failure.ts";
import { TerminalReplayBuffer } from "../src/platform/terminal-history/replay-buffer.ts";
import type { Environment } from "./environment.ts";
import { InputQueue } from "./input-queue.ts";
import { OutputGatherer } from "./output-gatherer.ts";
import { endSession, isAlive } from "./processes.ts";
import { RequestError } from "./request-error.ts";

export interface SessionEvents {
  onOutput: (session: string, bytes: Buffer) => void;
  onExit: (session: string, exitCode: number) => void;
}

interface Session {
  terminal: IPty;
  input: InputQueue;
  ended: Promise<void>;
  /** The shell was told to end; no more input. */
  closing: boolean;
}

interface Past {
  output: TerminalReplayBuffer;
  exitCode: number | null;
}

const MAX_INPUT_BYTES = 65536;
const MAX_OUTPUT_BYTES = 16384;
const BASE64 = /^(?:[A-Za-z0-9+/]{4})*(?:[A-Za-z0-9+/]{2}==|[A-Za-z0-9+/]{3}=)?$/;
/** Shorter than the time that the pseudo-terminal leaves for reading after the shell's end. */
const PAUSE_CHECK_MS = 50;
/**
 * Keeps the program's side of the pseudo-terminal open beside the program. When the last one closes
 * it, reading ends at once, and what the program has printed just before would be lost. With this,
 * reading goes on until node-pty ends it, a moment after the program's end.
 */
function holdOpen(terminal: IPty): () => void {
  const device: unknown = Reflect.get(terminal, "ptsName");
  if (typeof device !== "string") return () => {};
  try {
    const handle = openSync(device, constants.O_RDWR | constants.O_NOCTTY);
    return () => closeSync(handle);
  } catch {
    return () => {};
  }
}

export class Sessions {
  private readonly sessions = new Map<string, Session>();
  private readonly spawn: typeof spawn;
  private readonly environment: Environment;
  private events: SessionEvents = { onOutput: () => {}, onExit: () => {} };
  /** What running sessions and as many ended ones have printed, oldest first. */
  private readonly past = new Map<string, Past>();
  /** Ends that are under way, also of sessions that are no longer listed. */
  private readonly endings = new Set<Promise<void>>();
  /** Runs while the page is behind with reading, and the programs wait. */
  private pause: ReturnType<typeof setInterval> | null = null;

  constructor(spawnTerminal: typeof spawn, environment: Environment) {
    this.spawn = spawnTerminal;
    this.environment = environment;
  }

  get names(): string[] {
    return [...this.sessions.keys()];
  }

  get isPaused(): boolean {
    return this.pause !== null;
  }

  /** From now on another page is told, which is yet to come. */
  tell(events: SessionEvents): void {
    this.events = events;
    this.resumeOutput();
  }

  start(rows: number, cols: number, folder: string): string {
    if (this.sessions.size >= MAX_TERMINAL_SESSIONS) {
      throw new RequestError(
        "ERR_TERMINAL_LIMIT",
        `Paling banyak ${MAX_TERMINAL_SESSIONS} sesi terminal.`,
      );
    }
    const cwd = folder === "" ? homedir() : folder;
    if (!statSync(cwd, { throwIfNoEntry: false })?.isDirectory()) {
      throw new RequestError("ERR_TERMINAL_CWD", `Folder tidak ditemukan: ${cwd}`);
    }
    const terminal = this.open(rows, cols, cwd);
    // No page may take it for one of an earlier host.
    const name = `sesi-${randomUUID()}`;
    const release = holdOpen(terminal);
    const past: Past = { output: new TerminalReplayBuffer(), exitCode: null };
    this.past.set(name, past);
    const output = new OutputGatherer(MAX_OUTPUT_BYTES, (bytes) => {
      past.output.append(bytes);
      this.events.onOutput(name, bytes);
    });
    const ended = new Promise<void>((resolve) => {
      terminal.onExit(({ exitCode, signal }) => {
        release();
        this.sessions.delete(name);
        output.flush();
        past.exitCode = signal ? 128 + signal : exitCode;
        this.forgetOldest();
        this.events.onExit(name, past.exitCode);
        // What the shell left running in the background could write into a folder that the app
        // believes to be quiet.
        resolve(endSession(terminal.pid, "SIGHUP"));
      });
    });
    this.endings.add(ended);
    ended.finally(() => this.endings.delete(ended));
    // Without an encoding the terminal hands out bytes, whatever its type says.
    terminal.onData((data: string | Buffer) => output.add(Buffer.from(data)));
    const session: Session = {
      terminal,
      input: new InputQueue(
        Number(Reflect.get(terminal, "fd")),
        () => !session.closing && isAlive(terminal.pid),
      ),
      ended,
      closing: false,
    };
    this.sessions.set(name, session);
    return name;
  }

  /** Returns the number of bytes taken. */
  write(name: string, base64: string): number {
    const bytes = BASE64.test(base64) ? Buffer.from(base64, "base64") : null;
    if (bytes === null || bytes.length > MAX_INPUT_BYTES) {
      throw new RequestError("ERR_TERMINAL_INPUT", "Input terminal tidak valid.");
    }
    const session = this.find(name);
    if (session.closing) throw new RequestError("ERR_TERMINAL_CLOSED", "Sesi sedang berakhir.");
    session.input.add(bytes);
    return bytes.length;
  }

  resize(name: string, rows: number, cols: number): void {
    this.find(name).terminal.resize(cols, rows);
  }

  /** Done when nothing that the session has started still runs. */
  async stop(name: string): Promise<void> {
    const session = this.find(name);
    session.closing = true;
    this.resumeOutput();
    await endSession(session.terminal.pid, "SIGHUP");
    await session.ended;
  }

  async stopAll(): Promise<void> {
    await Promise.all([...this.names.map((name) => this.stop(name)), ...this.endings]);
  }

  history(name: string): SessionHistory {
    const past = this.past.get(name);
    if (!past) throw sessionIsOver();
    const { output, exitCode } = past;
    return { output: Buffer.from(output.snapshot()).toString("base64"), exitCode };
  }

  /** Programs wait for a page that is behind with reading, like at any slow terminal. */
  pauseOutput(): void {
    if (this.pause !== null) return;
    const hold = () => {
      for (const { terminal } of this.sessions.values()) {
        // What a shell has printed before its end is lost unless it is read right after that.
        if (isAlive(terminal.pid)) terminal.pause();
        else terminal.resume();
      }
    };
    this.pause = setInterval(hold, PAUSE_CHECK_MS);
    hold();
  }

  resumeOutput(): void {
    if (this.pause === null) return;
    clearInterval(this.pause);
    this.pause = null;
    for (const { terminal } of this.sessions.values()) terminal.resume();
  }

  private open(rows: number, cols: number, cwd: string): IPty {
    try {
      return this.spawn(this.environment.SHELL || "sh", [], {
        name: "xterm-256color",
        rows,
        cols,
        cwd,
        // Left alone, git keeps "less" out of the alternate screen, where swipes would scroll it.
        env: { LESS: "FR", ...this.environment, COLORTERM: "truecolor" },
        encoding: null,
      });
    } catch (error) {
      const reason = reasonOf(error);
      throw new RequestError("ERR_TERMINAL_START", reason);
    }
  }

  private find(name: string): Session {
    const session = this.sessions.get(name);
    if (!session) throw sessionIsOver();
    return session;
  }

  private forgetOldest(): void {
    const ended = [...this.past].filter(([, { exitCode }]) => exitCode !== null);
    const [oldest] = ended;
    if (oldest && ended.length > MAX_TERMINAL_SESSIONS) this.past.delete(oldest[0]);
  }
}

function sessionIsOver(): RequestError {
  return new RequestError("ERR_TERMINAL_SESSION", "Sesi terminal sudah berakhir.");
}
