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

/** A page with sessions in which nothing runs. */
function createPage() {
  const sessions = new Sessions(() => {
    throw new Error("No session is started here.");
  }, {});
  const work = { sessions, end: async () => {} } as PageWork;
  const page = new Page(ID, () => work);
  const open = () => {
    const socket = Object.assign(new EventEmitter(), { send: () => {}, terminate: vi.fn() });
    page.attach(socket as unknown as WebSocket, 0);
    return socket;
  };
  return { page, sessions, open };
}

it("ends the sessions of a closed page when nobody comes back for them", () => {
  const { sessions, open } = createPage();
  const stopAll = vi.spyOn(sessions, "stopAll");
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

it("lets programs go on without a page that fell asleep when it had nearly caught up", async () => {
  const { page, sessions, open } = createPage();
  const socket = open();
  const data = "x".repeat(400_000);
  for (let i = 0; i < 3; i++) page.tell("onOutput", { sessionId: "", data }, true);
  expect(sessions.isPaused).toBe(true);
  await page.receive('{"seen":1}');
  expect(sessions.isPaused).toBe(true);
  vi.advanceTimersByTime(MINUTE);
  expect(sessions.isPaused).toBe(false);
  expect(socket.terminate).toHaveBeenCalledTimes(1);
  // Nobody comes back for them either.
  const stopAll = vi.spyOn(sessions, "stopAll");
  socket.emit("close");
  vi.advanceTimersByTime(60 * MINUTE);
  expect(stopAll).toHaveBeenCalledTimes(1);
});
