/**
 * Runs the device host and starts it again when the system has ended it, as phones do with programs that are
 * out of sight. Between two hosts the sockets stay open in this process: nobody else can take the address,
 * requests wait in the system's queue, and the open page goes on as if nothing had happened.
 *
 * This process never accepts a connection itself. While a host runs it sleeps inside `spawnSync`, and between
 * two hosts it does not return to its event loop either. That also makes it as small as Node.js can be.
 *
 * What it keeps in memory lets the next host go on with the open page (`succession.ts`): unsaved texts find their
 * way by themselves, folder watches begin anew, and of whatever was cut off the page hears that it was.
 */
import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { createServer, type Server } from "node:net";
import { constants } from "node:os";
import { join } from "node:path";
import { listenAnywhere, listenForPages } from "./address.ts";
import { KEPT, type Notes } from "./succession.ts";

/** After so many hosts that did not live for long the next one waits, twice as long each time. */
const MAX_SHORT_LIVES = 3;
const FIRST_PAUSE_SECONDS = 2;
const LONGEST_PAUSE_SECONDS = 60;
const TOLD_TO_END: (NodeJS.Signals | null)[] = ["SIGINT", "SIGTERM", "SIGHUP"];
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
  for (let notes: Notes | null = null; ; ) {
    const stdio = ["pipe", "inherit", "inherit", ...sockets, "pipe"] as const;
    const end = run([KEPT], stdio, notes ? JSON.stringify(notes) : "");
    if (end.code === 0 || TOLD_TO_END.includes(end.signal)) return end.code;
    notes = notesAfter(end, notes);
    // Not even the first host was ready, or this one has said why it cannot be.
    if (notes === null) return end.code;
    const pauses = notes.shortLives - MAX_SHORT_LIVES;
    if (pauses < 0) continue;
    if (pauses === 0) {
      console.error(
        "Kawung IDE berhenti berulang kali dan akan mencoba lagi. Tutup aplikasi lain yang sedang terbuka.",
      );
    }
    const seconds = Math.min(FIRST_PAUSE_SECONDS * 2 ** pauses, LONGEST_PAUSE_SECONDS);
    // A program of its own hears Ctrl-C, while this one cannot.
    const { signal } = spawnSync("sleep", [String(seconds)], { stdio: "ignore" });
    if (TOLD_TO_END.includes(signal)) return 0;
  }
}

/** A host that is killed before it is ready leaves what the one before it has left. */
function notesAfter({ notes, signal }: End, before: Notes | null): Notes | null {
  if (notes || !signal || !before) return notes;
  return { ...before, shortLives: before.shortLives + 1 };
}

interface End {
  code: number;
  signal: NodeJS.Signals | null;
  /** Null when the host was never ready. */
  notes: Notes | null;
}

function run(
  words: string[],
  stdio: readonly ("pipe" | "inherit" | number)[],
  input?: string,
): End {
  const options = { stdio: [...stdio], input, maxBuffer: Number.POSITIVE_INFINITY };
  const program = [...process.execArgv, MAIN, ...words];
  const { status, signal, output } = spawnSync(process.execPath, program, options);
  const code = status ?? 128 + (signal ? constants.signals[signal] : 0);
  const [, lastLine = ""] = String(output?.at(-1) ?? "")
    .split("\n")
    .reverse();
  return { code, signal, notes: lastLine === "" ? null : JSON.parse(lastLine) };
}

// Ctrl-C reaches the host as well, which ends its sessions first.
process.on("SIGINT", () => {});
const sockets = await openSockets();
process.exit(sockets ? keepRunning(sockets) : run([], ["inherit", "inherit", "inherit"]).code);
