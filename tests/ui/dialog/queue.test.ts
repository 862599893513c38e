/*
 * Checks a queue that shows one dialog at a time and keeps the others waiting. Pressing a button
 * or dismissing takes the current dialog away, answers its caller and brings up the next. The
 * queue lives in the module and is shared by all tests, so it is emptied before each of them.
 */
import { beforeEach, expect, test, vi } from "vitest";
import * as dialogs from "../../../src/ui/dialog/queue.ts";

const { currentAppDialog, dismissAppDialog, pressAppDialogButton } = dialogs;

/** Presses a button of the dialog that is shown. */
function press(text: string) {
  // Searches the shown dialog alone, so a test that expects the wrong dialog fails with an error.
  const button = currentAppDialog()?.buttons.find((candidate) => candidate.text === text);
  if (!button) throw new Error(`No button "${text}".`);
  pressAppDialogButton(button);
}

beforeEach(() => {
  while (currentAppDialog()) dismissAppDialog();
});

test("dialogs are answered one after another, each with its own answer", async () => {
  const first = dialogs.confirmAppDialog({ title: "A", confirmText: "Ya" });
  const second = dialogs.confirmAppDialog({ title: "B", confirmText: "Ya", destructive: true });
  const id = currentAppDialog()?.id ?? 0;
  press("Ya");
  // The id tells dialogs apart and rises by one from the first to the second.
  expect(currentAppDialog()).toMatchObject({ title: "B", id: id + 1 });
  dismissAppDialog();
  // Dismissing answers a confirmation with false; each promise keeps its own answer though both
  // dialogs were queued together.
  expect(await Promise.all([first, second])).toEqual([true, false]);
  expect(currentAppDialog()).toBeNull();
});

test("a second press on a dialog that has gone does not answer the next one", async () => {
  const onPress = vi.fn();
  dialogs.showAppDialog({ title: "A", buttons: [{ text: "Hapus", onPress }] });
  const next = dialogs.confirmAppDialog({ title: "B", confirmText: "Ya" });
  // The button is kept because after the first press the current dialog is B. The second press
  // then brings a button that B does not have, and it is ignored.
  const button = currentAppDialog()?.buttons[0] ?? { text: "" };
  pressAppDialogButton(button);
  pressAppDialogButton(button);
  expect(onPress).toHaveBeenCalledOnce();
  expect(currentAppDialog()?.title).toBe("B");
  // No cancel text was given, so the button has its default, "Batal".
  press("Batal");
  expect(await next).toBe(false);
});

test("dismissing runs the cancel button only, after the dialog has left the queue", () => {
  const seen: unknown[] = [];
  // Records which dialog is current while the callback runs; null shows that the queue was already
  // empty.
  const note = (text: string) => () => seen.push([text, currentAppDialog()]);
  dialogs.showAppDialog({ title: "A", buttons: [{ text: "Ya", onPress: note("Ya") }] });
  // This dialog has no button of style cancel, so dismissing it runs no callback.
  dismissAppDialog();
  dialogs.showAppDialog({
    title: "B",
    buttons: [
      { text: "Ya", onPress: note("Ya") },
      { text: "Batal", style: "cancel", onPress: note("Batal") },
    ],
  });
  dismissAppDialog();
  expect(seen).toEqual([["Batal", null]]);

  const listener = vi.fn();
  const unsubscribe = dialogs.subscribeAppDialog(listener);
  // The queue is empty here: nothing changes, so listeners hear nothing.
  dismissAppDialog();
  expect(listener).not.toHaveBeenCalled();
  unsubscribe();
});

test("a dialog without buttons gets one, and styles decide the kind of a button", () => {
  dialogs.showAppDialog({ title: "A", buttons: [] });
  expect(currentAppDialog()?.buttons).toEqual([{ text: "OK" }]);
  // The count is the number of buttons in the dialog. From two to three, the plain and the
  // destructive button become choices, while cancel stays the same.
  const kinds = (count: number) =>
    ([undefined, "destructive", "cancel"] as const).map((style) =>
      dialogs.appDialogButtonKind({ text: "x", style }, count),
    );
  expect(kinds(2)).toEqual(["primary", "destructive", "cancel"]);
  expect(kinds(3)).toEqual(["choice", "destructiveChoice", "cancel"]);
});
