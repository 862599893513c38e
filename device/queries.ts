/** Hands queries to their process, one at a time, and ends it when one takes too long. */
import { type ChildProcess, fork } from "node:child_process";
import type { Environment } from "./environment.ts";

export interface QueryRequest {
  folder: string;
  connection: string;
  action: string;
  payload: string;
}

/** Longer than a page may take to render, so that the page ends first. */
const LIMIT_MS = 5000;
const TOO_LONG = JSON.stringify({
  ok: false,
  galat: `Kueri melewati batas waktu ${LIMIT_MS / 1000} detik dan dihentikan`,
});
const ENDED = JSON.stringify({ ok: false, galat: "Proses basis data berakhir sebelum menjawab" });

export class Queries {
  private readonly program: string;
  private readonly environment: Environment;
  private child: ChildProcess | null = null;
  private turn: Promise<unknown> = Promise.resolve();
  private ended = false;

  constructor(program: string, environment: Environment) {
    this.program = program;
    this.environment = environment;
  }

  /** The answer is JSON text, also for a failure of the query. */
  run(request: QueryRequest): Promise<string> {
    const answer = this.turn.then(() => this.ask(request));
    // Whatever kept this one from being asked, such as a lack of memory, concerns no later one.
    this.turn = answer.catch(() => undefined);
    return answer;
  }

  /** Also queries that still wait for their turn. */
  end(): void {
    this.ended = true;
    this.child?.kill("SIGKILL");
    this.child = null;
  }

  private ask(request: QueryRequest): Promise<string> {
    if (this.ended) return Promise.resolve(ENDED);
    const child = this.child ?? this.start();
    return new Promise((resolve) => {
      const finish = (answer: string) => {
        clearTimeout(limit);
        child.off("message", onAnswer);
        child.off("exit", onEnd);
        child.off("error", onEnd);
        resolve(answer);
      };
      const onAnswer = (answer: unknown) => finish(String(answer));
      const onEnd = () => finish(ENDED);
      const limit = setTimeout(() => {
        child.kill("SIGKILL");
        this.child = null;
        finish(TOO_LONG);
      }, LIMIT_MS);
      child.on("message", onAnswer);
      child.on("exit", onEnd);
      child.on("error", onEnd);
      // Without a number it could not be started, which the error is about to tell.
      if (child.pid !== undefined) child.send(request);
    });
  }

  private start(): ChildProcess {
    const child = fork(this.program, [String(process.pid)], {
      env: this.environment,
      stdio: ["ignore", "ignore", "inherit", "ipc"],
    });
    const forget = () => {
      if (this.child === child) this.child = null;
    };
    child.on("exit", forget);
    child.on("error", forget);
    this.child = child;
    return child;
  }
}
