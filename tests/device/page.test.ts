import { EventEmitter } from "node:events";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { WebSocket } from "ws";
import { Page, type PageWork } from "../../device/page.ts";
import { Sessions } from "../../device/sessions.ts";

const ID = "a".repeat(32);
const MINUTE = 60_000;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it("ends the sessions of a closed page when nobody comes back for them", () => {
  const sessions = new Sessions(() => {
    throw new Error("No session is started here.");
  }, {});
  const stopAll = vi.spyOn(sessions, "stopAll");
  const work = { sessions, end: async () => {} } as PageWork;
  const page = new Page(ID, () => work);
  const open = () => {
    const socket = Object.assign(new EventEmitter(), { send: () => {} });
    page.attach(socket as unknown as WebSocket, 0);
    return socket;
  };
  const first = open();
  vi.advanceTimersByTime(24 * 60 * MINUTE);
  first.emit("close");
  vi.advanceTimersByTime(10 * MINUTE);
  const second = open();
  vi.advanceTimersByTime(60 * MINUTE);
  expect(stopAll).not.toHaveBeenCalled();
  second.emit("close");
  vi.advanceTimersByTime(60 * MINUTE);
  expect(stopAll).toHaveBeenCalledTimes(1);
});
