/**
 * Runs the device host and starts it again when the system has ended it, as phones do with programs that are
 * out of sight. Between two hosts the sockets stay open in this process: nobody else can take the address,
 * requests wait in the system's queue, and the open page goes on as if nothing had happened.
 *
 * This process never accepts a connection itself. While a host runs it sleeps inside `spawnSync`, and between
 * two hosts it does not return to its event loop either. That also makes it as small as Node.js can be.
 */
import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { createServer, type Server } from "node:net";
import { constants } from "node:os";
import { join } from "node:path";
import { listenAnywhere, listenForPages } from "./address.ts";
import { KEPT, type Notes } from "./succession.ts";

const MAX_SHORT_LIVES = 3;
const TOLD_TO_END: NodeJS.Signals[] = ["SIGINT", "SIGTERM", "SIGHUP"];
const MAIN = join(import.meta.dirname, "main.js");

/** Null where sockets cannot be handed on, or when the host itself should say why it cannot have them. */
async function openSockets(): Promise<number[] | null> {
  const [pages, frames] = [createServer(), createServer()];
  try {
    const { address } = await listenAnywhere(frames);
    await listenForPages(pages, address);
    const sockets = [pages, frames].map(descriptorOf);
    if (sockets.every((socket) => socket > 2)) return sockets;
  } catch {
    // The host tries the same.
  }
  for (const server of [pages, frames]) if (server.listening) await once(server.close(), "close");
  return null;
}

function descriptorOf(server: Server): number {
  return Number(Reflect.get(Object(Reflect.get(server, "_handle")), "fd") ?? -1);
}

function keepRunning(sockets: readonly number[]): number {
  for (let notes = ""; ; ) {
    const end = run([KEPT], ["pipe", "inherit", "inherit", ...sockets, "pipe"], notes);
    // Whoever leaves no notes has never been ready, and has said why.
    if (end.code === 0 || end.notes === undefined || end.wasTold) return end.code;
    notes = end.notes;
    const { shortLives }: Notes = JSON.parse(notes);
    if (shortLives < MAX_SHORT_LIVES) continue;
    console.error(
      "Kawung IDE berhenti berulang kali. Tutup aplikasi lain yang sedang terbuka, lalu jalankan lagi «npm start».",
    );
    return 1;
  }
}

function run(words: string[], stdio: ("pipe" | "inherit" | number)[], input?: string) {
  const options = { stdio, input, maxBuffer: Number.POSITIVE_INFINITY };
  const program = [...process.execArgv, MAIN, ...words];
  const { status, signal, output } = spawnSync(process.execPath, program, options);
  return {
    code: status ?? 128 + (signal ? constants.signals[signal] : 0),
    wasTold: signal !== null && TOLD_TO_END.includes(signal),
    /** The last whole line. */
    notes: String(output?.at(-1) ?? "")
      .split("\n")
      .at(-2),
  };
}

// Ctrl-C reaches the host as well, which ends its sessions first.
process.on("SIGINT", () => {});
const sockets = await openSockets();
process.exit(sockets ? keepRunning(sockets) : run([], ["inherit", "inherit", "inherit"]).code);
