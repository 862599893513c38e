/*
 * Tests what the queue hands to an emulator, using a fake that holds back its done callback until
 * parse() is called. The log shows the order of writes and resets, and by its gaps what was
 * dropped.
 */
import { expect, test } from "vitest";
import { createWriteQueue } from "../../../../src/screens/terminal/page/write-queue.ts";

/** An emulator that reads a chunk when the test says so, and notes what it was given. */
function stage(visibleLines = 10) {
  const log: string[] = [];
  let parsed = () => {};
  const emulator = {
    write(bytes: Uint8Array, done: () => void) {
      log.push(String.fromCharCode(...bytes));
      parsed = done;
    },
    reset: () => log.push("reset"),
  };
  const queue = createWriteQueue(emulator, visibleLines, () => {});
  const add = (text: string, isReplay = false) =>
    queue.add(
      Uint8Array.from(text, (unit) => unit.charCodeAt(0)),
      isReplay,
    );
  return { log, queue, add, parse: () => parsed() };
}

test("nothing of the last view shows in the next one", () => {
  const { log, queue, add, parse } = stage();
  add("lama 1", true);
  add("lama 2", true);
  expect(queue.isReplaying()).toBe(true);
  queue.startView();
  add("baru");
  parse();
  expect(queue.isReplaying()).toBe(false);
  // "lama 1" had already gone to the emulator when the view changed, so only "lama 2" could still
  // be dropped.
  expect(log).toEqual(["lama 1", "reset", "reset", "baru"]);
});

test("of a flood only text that nobody could see is skipped", () => {
  const { log, add, parse } = stage(10);
  const line = (number: number) => `\x1b[32m${number}\x1b[K\r\n`;
  add("awal");
  add("mode\x1b[?1049h\r\n");
  for (let i = 0; i < 100; i++) add(line(i));
  for (let i = 0; i < 20; i++) parse();
  expect(log).toEqual([
    "awal",
    "mode\x1b[?1049h\r\n",
    "\x18\x1b[0m",
    ...Array.from({ length: 11 }, (_, i) => line(89 + i)),
  ]);
});
