/** Runs a program with a list of arguments, never through a shell, and collects what it prints. */
import { spawn } from "node:child_process";
import { constants } from "node:os";
import { StringDecoder } from "node:string_decoder";
import type { ProgramResult } from "../src/platform/device-protocol.ts";
import type { Environment } from "./environment.ts";
import { endSession } from "./processes.ts";

export interface ProgramOptions {
  folder: string;
  environment: Environment;
  /** Ends it. */
  signal?: AbortSignal;
}

const MAX_OUTPUT_BYTES = 4 * 1024 * 1024;
const MAX_ERROR_BYTES = 256 * 1024;

/** The programs that one page has started; they end with it. */
export class Programs {
  /** Their folders, by the process's number. */
  private readonly running = new Map<number, string>();
  private ended = false;

  run(program: string, args: string[], options: ProgramOptions): Promise<ProgramResult> {
    return new Promise((resolve, reject) => {
      if (this.ended) throw new Error("Halaman ini sudah berakhir.");
      const child = spawn(program, args, {
        cwd: options.folder,
        env: options.environment,
        stdio: ["ignore", "pipe", "pipe"],
        detached: true,
      });
      child.on("error", reject);
      const { pid } = child;
      // Could not be started. When files cannot be opened, it has no output to listen to, either.
      if (pid === undefined) return;
      this.running.set(pid, options.folder);
      const stop = () => void endSession(pid, "SIGTERM");
      options.signal?.addEventListener("abort", stop);
      const output = new Collected(MAX_OUTPUT_BYTES);
      let errors = Buffer.alloc(0);
      child.stdout.on("data", (bytes: Buffer) => output.add(bytes));
      child.stderr.on("data", (bytes: Buffer) => {
        // Why a program has failed it says at the end.
        errors = Buffer.concat([errors, bytes]).subarray(-MAX_ERROR_BYTES);
      });
      child.on("close", (code, signal) => {
        this.running.delete(pid);
        options.signal?.removeEventListener("abort", stop);
        resolve({
          kode: code ?? 128 + (signal === null ? 0 : constants.signals[signal]),
          keluar: output.text,
          galat: errors.toString(),
          terpotong: output.cut,
        });
      });
    });
  }

  /** Whoever waits for one of them gets its result as after any other end. */
  async endIn(folder: string): Promise<void> {
    const there = [...this.running].filter(([, other]) => other === folder);
    await Promise.all(there.map(([pid]) => endSession(pid, "SIGTERM")));
  }

  async endAll(): Promise<void> {
    this.ended = true;
    await Promise.all([...this.running.keys()].map((pid) => endSession(pid, "SIGTERM")));
  }
}

/** Keeps the beginning; the rest is read and dropped, so that the program can finish. */
class Collected {
  text = "";
  cut = false;
  private room: number;
  private readonly decoder = new StringDecoder("utf8");

  constructor(limit: number) {
    this.room = limit;
  }

  add(bytes: Buffer): void {
    if (bytes.length > this.room) this.cut = true;
    this.text += this.decoder.write(bytes.subarray(0, this.room));
    this.room = Math.max(0, this.room - bytes.length);
  }
}
