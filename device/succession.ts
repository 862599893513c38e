/**
 * How a host takes the place of one that the system has ended. Their keeper (`keeper.ts`) has both sockets,
 * and in its memory what the host before has noted: the secrets of the page that is still open.
 */
import { readFileSync } from "node:fs";
import { Socket } from "node:net";
import type { Secrets } from "./access.ts";

export interface Notes {
  /** How many hosts there were before. */
  before: number;
  /** Of these, those at the end of which none has worked for long. */
  shortLives: number;
  secrets: Secrets | null;
  /** The page that is served. */
  page: string | null;
}

/** The argument that tells the host of its keeper. */
export const KEPT = "--kept";
/** Descriptors with which a kept host starts, beside the notes on its standard input. */
export const PAGE_SOCKET = 3;
export const FRAME_SOCKET = 4;
const KEEPER_SOCKET = 5;
const FIRST: Notes = { before: 0, shortLives: 0, secrets: null, page: null };
/** Whoever ends sooner after he was ready will hardly live longer the next time. */
const SHORT_LIFE_MS = 10_000;

export class Keeper {
  /** Of the host before. */
  readonly notes: Notes;
  private next: Notes;
  private isReady = false;
  private readonly line = new Socket({ fd: KEEPER_SOCKET });

  constructor() {
    const text = readFileSync(0, "utf8");
    this.notes = text === "" ? FIRST : JSON.parse(text);
    this.next = { ...this.notes, before: this.notes.before + 1 };
    this.line.on("error", () => {});
  }

  note(change: Partial<Notes>): void {
    this.next = { ...this.next, ...change };
    if (this.isReady) this.line.write(`${JSON.stringify(this.next)}\n`);
  }

  /** From here on this host is replaced when it ends by itself. `onEnd` hears when nobody is there to do that. */
  ready(secrets: Secrets, onEnd: () => void): void {
    this.isReady = true;
    this.note({ secrets, shortLives: this.notes.shortLives + 1 });
    setTimeout(() => this.note({ shortLives: 0 }), SHORT_LIFE_MS).unref();
    this.line.on("close", onEnd);
    this.line.resume();
  }
}
