/**
 * Feeds the emulator one chunk at a time, live output and replayed history alike, in order.
 *
 * This file's function runs in the terminal page from its text: it uses nothing but its arguments and
 * what every page has.
 */

interface Chunk {
  view: number;
  bytes: Uint8Array;
  isReplay: boolean;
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

export function createWriteQueue(emulator: Emulator, onParsed: () => void): WriteQueue {
  let view = 0;
  let waiting: Chunk[] = [];
  let current: Chunk | null = null;

  const writeNext = () => {
    if (current) return;
    const chunk = waiting.shift();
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
      waiting.push({ view, bytes, isReplay });
      writeNext();
    },
    startView() {
      view++;
      waiting = [];
      emulator.reset();
    },
    isReplaying: () => current?.isReplay ?? false,
  };
}
