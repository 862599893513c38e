/**
 * Feeds the emulator one chunk at a time, live output and replayed history alike, in order.
 *
 * A program can print faster than any emulator reads. So that the screen shows what happens now, text
 * that would have left the history before anyone could see it is skipped.
 */

interface Chunk {
  view: number;
  bytes: Uint8Array;
  isReplay: boolean;
  lines: number;
}

export interface Emulator {
  write(bytes: Uint8Array, parsed: () => void): void;
  reset(): void;
}

export interface WriteQueue {
  add(bytes: Uint8Array, isReplay: boolean): void;
  /** Clears the screen; nothing that was written before shows from now on. */
  startView(): void;
  /** The emulator reads old history, whose questions nobody waits for any more. */
  isReplaying(): boolean;
}

const ESC = 0x1b;
const LINE_FEED = 0x0a;
/** Ends a sequence that was cut in two, and the colours that go with the skipped text. */
const AFTER_SKIP = Uint8Array.from("\x18\x1b[0m", (unit) => unit.charCodeAt(0));

/** `visibleLines` is how many lines the emulator keeps, screen and scrollback together. */
export function createWriteQueue(
  emulator: Emulator,
  visibleLines: number,
  onParsed: () => void,
): WriteQueue {
  let view = 0;
  let waiting: Chunk[] = [];
  let waitingLines = 0;
  let current: Chunk | null = null;

  const take = (): Chunk | undefined => {
    const chunk = waiting.shift();
    waitingLines -= chunk?.lines ?? 0;
    return chunk;
  };

  /** The next chunk would have left the history by the time that the others are written. */
  const isOutOfSight = (): boolean => {
    const chunk = waiting[0];
    return chunk !== undefined && waitingLines - chunk.lines > visibleLines && isPlain(chunk.bytes);
  };

  const takeNext = (): Chunk | undefined => {
    if (!isOutOfSight()) return take();
    while (isOutOfSight()) take();
    return { view, bytes: AFTER_SKIP, isReplay: false, lines: 0 };
  };

  const writeNext = () => {
    if (current) return;
    const chunk = takeNext();
    if (!chunk) return;
    current = chunk;
    emulator.write(chunk.bytes, () => {
      current = null;
      // The view changed while this was being read, so a part of it came onto the cleared screen.
      if (chunk.view !== view) emulator.reset();
      onParsed();
      writeNext();
    });
  };

  return {
    add(bytes, isReplay) {
      if (bytes.length === 0) return;
      const lines = countLines(bytes);
      waiting.push({ view, bytes, isReplay, lines });
      waitingLines += lines;
      writeNext();
    },
    startView() {
      view++;
      waiting = [];
      waitingLines = 0;
      emulator.reset();
    },
    isReplaying: () => current?.isReplay ?? false,
  };
}

function countLines(bytes: Uint8Array): number {
  let count = 0;
  for (const byte of bytes) if (byte === LINE_FEED) count++;
  return count;
}

/** Holds no sequence but colours (m) and erased line ends (K): one that opens a full-screen program must not get lost. */
function isPlain(bytes: Uint8Array): boolean {
  for (let at = bytes.indexOf(ESC); at >= 0; at = bytes.indexOf(ESC, at + 1)) {
    let end = at + 2;
    while (end < bytes.length && (bytes[end] ?? 0) < 0x40) end++;
    if (bytes[at + 1] !== 0x5b || (bytes[end] !== 0x6d && bytes[end] !== 0x4b)) return false;
  }
  return true;
}
