import { execFileSync } from "node:child_process";
import { closeSync, constants, mkdtempSync, openSync, rmSync, writeSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { InputQueue } from "../../device/input-queue.ts";

it("offers text that nobody reads only now and then", () => {
  const folder = mkdtempSync(join(tmpdir(), "kawung-"));
  const pipe = join(folder, "pipe");
  execFileSync("mkfifo", [pipe]);
  const handle = openSync(pipe, constants.O_RDWR | constants.O_NONBLOCK);
  expect(() => {
    for (;;) writeSync(handle, Buffer.alloc(4096));
  }).toThrow("EAGAIN");

  vi.useFakeTimers();
  const isOpen = vi.fn(() => true);
  new InputQueue(handle, isOpen).add(Buffer.from("tempelan"));
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  expect(isOpen.mock.calls.length).toBeGreaterThan(100);
  expect(isOpen.mock.calls.length).toBeLessThan(300);
  closeSync(handle);
  rmSync(folder, { recursive: true });
});
