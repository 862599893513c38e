/*
 * Checks how shells that outlived a reload are counted as running and ended, against a fake device
 * and a fake native bridge. Both tests share the device object and the registry, so their order
 * matters: the second relies on the two session ids that the first leaves behind.
 */
import { expect, test, vi } from "vitest";
import {
  endUnseenSessions,
  guardKeptSessions,
} from "../../../src/screens/terminal/kept-sessions.ts";
import * as registry from "../../../src/workspace/store/services/terminal-registry.ts";

/**
 * vi.mock is hoisted above the declarations, so the object that its factories read has to be
 * hoisted too.
 */
const device = vi.hoisted(() => ({ sessions: [] as string[], stop: vi.fn() }));
vi.mock("../../../src/platform/device.ts", () => ({
  connectDevice: async () => device,
  deviceInformation: () => device,
}));
vi.mock("../../../src/workspace/disk/native-bridge.ts", () => ({
  stopTerminal: device.stop,
  isSessionOver: (error: unknown) => error === "over",
}));

test("shells that went on over a reload keep the workspace in place until they are ended", async () => {
  await guardKeptSessions();
  expect(registry.isTerminalSessionRunning()).toBe(false);

  device.sessions = ["sesi-1", "sesi-2"];
  await guardKeptSessions();
  expect(registry.isTerminalSessionRunning()).toBe(true);
  // The mocked isSessionOver is true for "over" but not for "busy", so one busy shell is enough to
  // make the answer false.
  device.stop.mockRejectedValueOnce("busy").mockRejectedValueOnce("over");
  expect(await registry.stopTerminalSessionForWorkspaceOp()).toBe(false);
  expect(registry.isTerminalSessionRunning()).toBe(true);
  device.stop.mockResolvedValue(undefined);
  expect(await registry.stopTerminalSessionForWorkspaceOp()).toBe(true);
  expect(registry.isTerminalSessionRunning()).toBe(false);
});

test("a session that no tab shows is ended, and counts until it is", async () => {
  // This forgets the calls but keeps the resolving default of the first test, which the second
  // endUnseenSessions call needs.
  device.stop.mockClear();
  device.stop.mockRejectedValueOnce("unreachable");
  await guardKeptSessions();
  expect(await endUnseenSessions([null, "sesi-1"])).toBe(false);
  expect(device.stop.mock.calls).toEqual([["sesi-2"]]);
  expect(registry.isTerminalSessionRunning()).toBe(true);
  expect(await endUnseenSessions([null, "sesi-1"])).toBe(true);
  expect(registry.isTerminalSessionRunning()).toBe(false);
});
