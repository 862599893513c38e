import { beforeEach, expect, test } from "vitest";
import {
  currentAppDialog,
  dismissAppDialog,
  pressAppDialogButton,
} from "../../../../src/ui/dialog/queue.ts";
import { ensureTerminalStoppedFor } from "../../../../src/workspace/store/services/terminal-gate.ts";
import {
  registerTerminalSessionStopper,
  setTerminalSessionRunning,
} from "../../../../src/workspace/store/services/terminal-registry.ts";

beforeEach(() => setTerminalSessionRunning(true));

async function confirmStop() {
  const gate = ensureTerminalStoppedFor("Impor folder");
  const dialog = currentAppDialog();
  expect(dialog?.message).toContain("Impor folder mengganti workspace");
  pressAppDialogButton(dialog?.buttons[1] ?? { text: "" });
  return gate;
}

async function endSession() {
  setTerminalSessionRunning(false);
  return true;
}

test("without a session nobody is asked", async () => {
  setTerminalSessionRunning(false);
  expect(await ensureTerminalStoppedFor("Clone")).toEqual({ ok: true });
  expect(currentAppDialog()).toBeNull();
});

test("whoever keeps the terminal keeps the workspace", async () => {
  const gate = ensureTerminalStoppedFor("Reset workspace");
  dismissAppDialog();
  expect(await gate).toEqual({
    ok: false,
    cancelled: true,
    message: "Reset workspace dibatalkan; Terminal sistem tetap berjalan.",
  });
});

test.each<[string, (() => Promise<boolean>) | null, boolean]>([
  ["ends", endSession, true],
  ["goes on although its end was reported", async () => true, false],
  ["does not end", async () => false, false],
  ["cannot be ended", () => Promise.reject(new Error("putus")), false],
  ["has nobody who could end it", null, false],
])("a session that %s", async (_name, stop, ok) => {
  registerTerminalSessionStopper(stop);
  expect(await confirmStop()).toMatchObject(ok ? { ok } : { ok, cancelled: false });
});
