/**
 * The newest output of terminal sessions, from which a screen is drawn again: by the app when a tab is
 * shown, and by the device host for a page that was loaded anew.
 */
import { ScrollbackPurgeScanner } from "./purge-scanner.ts";
import { TerminalModes } from "./terminal-modes.ts";

export const MAX_TERMINAL_REPLAY_BYTES = 512 * 1024;
export const TERMINAL_REPLAY_CHUNK_BYTES = 32 * 1024;

const LINE_FEED = 0x0a;
/** A cut-off line at the front is looked for this far. */
const FIRST_LINE_BYTES = 16384;
/**
 * Small chunks are joined up to this part of the capacity. Else a program that prints one character at
 * a time would fill the memory with arrays of one byte.
 */
const JOINED_PART = 1 / 512;

/** `total` is the sum of the chunks' lengths and never above `maxBytes` after an append. */
export class TerminalReplayBuffer {
  readonly maxBytes: number;
  /** Oldest first. */
  chunks: Uint8Array[] = [];
  private total = 0;
  /** Bytes were dropped at the front, so it may begin in the middle of a line. */
  private truncated = false;
  private scanner = new ScrollbackPurgeScanner();
  /** As the dropped bytes have left them: an editor that is open for hours has set its own long ago. */
  private modes = new TerminalModes();

  constructor(maxBytes = MAX_TERMINAL_REPLAY_BYTES) {
    this.maxBytes = maxBytes;
  }

  get byteLength(): number {
    return this.total;
  }

  get isEmpty(): boolean {
    return this.total === 0;
  }

  /** Keeps the array itself: the caller must not change it afterwards. */
  append(chunk: Uint8Array): void {
    if (chunk.length === 0) return;
    const purge = this.scanner.feed(chunk);
    if (purge) {
      for (const dropped of this.chunks) this.modes.feed(dropped);
      this.modes.feed(chunk.subarray(0, purge.endIndex + 1));
      const rest = chunk.slice(purge.endIndex + 1);
      this.chunks = rest.length > 0 ? [purge.sequence, rest] : [purge.sequence];
      this.total = purge.sequence.length + rest.length;
      this.truncated = false;
    } else {
      this.keep(chunk);
    }
    this.dropOldest();
  }

  /**
   * A new array with the whole history. After a loss at the front it begins with a whole line, and
   * before that with the modes that the terminal was in there.
   */
  snapshot(): Uint8Array {
    const history = joinBytes(this.chunks, this.total);
    const start = this.truncated ? history.subarray(0, FIRST_LINE_BYTES).indexOf(LINE_FEED) + 1 : 0;
    const modes = new TerminalModes(this.modes);
    modes.feed(history.subarray(0, start));
    const front = Uint8Array.from(modes.toSequence(), (unit) => unit.charCodeAt(0));
    return joinBytes([front, history.subarray(start)], front.length + history.length - start);
  }

  clear(): void {
    this.chunks = [];
    this.total = 0;
    this.truncated = false;
    this.scanner = new ScrollbackPurgeScanner();
    this.modes = new TerminalModes();
  }

  private keep(chunk: Uint8Array): void {
    this.total += chunk.length;
    const last = this.chunks[this.chunks.length - 1];
    const joined = (last?.length ?? 0) + chunk.length;
    if (last && joined <= this.maxBytes * JOINED_PART) {
      this.chunks[this.chunks.length - 1] = joinBytes([last, chunk], joined);
    } else {
      this.chunks.push(chunk);
    }
  }

  private dropOldest(): void {
    while (this.total > this.maxBytes && this.chunks.length > 1) {
      const dropped = this.chunks.shift();
      if (!dropped) break;
      this.modes.feed(dropped);
      this.total -= dropped.length;
      this.truncated = true;
    }
    const [only] = this.chunks;
    if (only && this.total > this.maxBytes) {
      this.modes.feed(only.subarray(0, -this.maxBytes));
      this.chunks = [only.slice(-this.maxBytes)];
      this.total = this.maxBytes;
      this.truncated = true;
    }
  }
}

/** Views of at most `size` bytes, in order. */
export function terminalReplayChunks(
  bytes: Uint8Array,
  size = TERMINAL_REPLAY_CHUNK_BYTES,
): Uint8Array[] {
  const pieces: Uint8Array[] = [];
  for (let start = 0; start < bytes.length; start += size) {
    pieces.push(bytes.subarray(start, start + size));
  }
  return pieces;
}

function joinBytes(chunks: readonly Uint8Array[], length: number): Uint8Array {
  const bytes = new Uint8Array(length);
  let position = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, position);
    position += chunk.length;
  }
  return bytes;
}
