/**
 * Runs queries in a process of its own: a statement that never ends cannot be stopped from inside,
 * only with its process, and must not stop the host.
 */
import { Worker } from "node:worker_threads";
import { runQuery } from "./database.ts";
import { textOf, toParameters } from "./parameters.ts";
import { runTrialQuery } from "./trial.ts";

/**
 * A statement that never ends keeps this process from hearing that its host was killed, and would
 * use up the battery. This thread goes on and looks for the host, whose process id is an argument: a
 * host that has died already is nobody's parent any more.
 */
const WATCH_HOST = `
const host = Number(process.argv[2]);
setInterval(() => process.ppid === host || process.kill(process.pid, "SIGKILL"), 2000);
`;
new Worker(WATCH_HOST, { eval: true, argv: process.argv.slice(2) }).unref();

process.on("message", (message) => {
  process.send?.(answer(toParameters(message)));
});
process.on("disconnect", () => process.exit());
// Ctrl-C in the host's terminal reaches this process as well; the host decides when it ends.
process.on("SIGINT", () => {});

function answer(request: Record<string, unknown>): string {
  try {
    const { sql, param, uji } = toParameters(JSON.parse(textOf(request, "payload")));
    if (typeof sql !== "string" || !Array.isArray(param)) throw new Error("Kueri tidak sah");
    const folder = textOf(request, "folder");
    const connection = textOf(request, "connection");
    const action = textOf(request, "action");
    const query = { sql, param };
    const answer =
      typeof uji === "number"
        ? runTrialQuery(uji, folder, connection, action, query)
        : { hasil: runQuery(folder, connection, action, query) };
    return JSON.stringify({ ok: true, ...answer });
  } catch (error) {
    return JSON.stringify({
      ok: false,
      galat: error instanceof Error ? error.message : String(error),
    });
  }
}
