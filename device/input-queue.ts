/**
 * Text on its way to the program in a terminal. What the program doesn't read yet waits here and is
 * offered again now and then: a long paste must not keep the processor busy until somebody reads it.
 */
import { writeSync } from "node:fs";
import { systemCode } from "./request-error.ts";

const MIN_WAIT_MS = 1;
const MAX_WAIT_MS = 50;

export class InputQueue {
  private readonly handle: number;
  private readonly isOpen: () => boolean;
  private waiting: Buffer[] = [];
  private timer: ReturnType<typeof setTimeout> | null = null;
  private waitMs = MIN_WAIT_MS;

  /** `handle` is an open file that never blocks; once `isOpen` says no, it may mean another file. */
  constructor(handle: number, isOpen: () => boolean) {
    this.handle = handle;
    this.isOpen = isOpen;
  }

  add(bytes: Buffer): void {
    if (bytes.length === 0) return;
    this.waiting.push(bytes);
    if (this.timer === null) this.write();
  }

  private write(): void {
    this.timer = null;
    for (let next = this.waiting[0]; next !== undefined; next = this.waiting[0]) {
      const written = this.isOpen() ? this.tryToWrite(next) : null;
      if (written === null) {
        this.waiting = [];
      } else if (written === 0) {
        this.timer = setTimeout(() => this.write(), this.waitMs);
        this.waitMs = Math.min(MAX_WAIT_MS, this.waitMs * 2);
        return;
      } else {
        this.waitMs = MIN_WAIT_MS;
        if (written === next.length) this.waiting.shift();
        else this.waiting[0] = next.subarray(written);
      }
    }
  }

  /** The number of bytes taken; null when the terminal takes no more at all. */
  private tryToWrite(bytes: Buffer): number | null {
    try {
      return writeSync(this.handle, bytes);
    } catch (error) {
      return systemCode(error) === "EAGAIN" ? 0 : null;
    }
  }
}
