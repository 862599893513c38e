/**
 * Every question and every notice to the user goes through this queue. Anyone may add a dialog; only
 * the dialog host answers or dismisses the one at the head.
 */
import { createStore, useStore } from "../../platform/store.ts";
import type { ButtonKind } from "../controls/Button.tsx";

export interface AppDialogButton {
  /** Tells the buttons of one dialog apart. */
  text: string;
  style?: "cancel" | "destructive" | "default";
  onPress?: () => void;
}

export interface AppDialog {
  id: number;
  title: string;
  message?: string;
  buttons: readonly AppDialogButton[];
}

export interface ConfirmOptions {
  title: string;
  message?: string;
  confirmText: string;
  cancelText?: string;
  destructive?: boolean;
}

/** More buttons than this make a menu of choices. */
const MAX_ANSWERS = 2;

const queue = createStore<readonly AppDialog[]>([]);
let nextId = 1;

/** Returns the way to take it back, unanswered, for when it is not true any more. */
export function showAppDialog(dialog: Omit<AppDialog, "id">): () => void {
  const buttons = dialog.buttons.length > 0 ? dialog.buttons : [{ text: "OK" }];
  const id = nextId++;
  queue.set([...queue.get(), { ...dialog, buttons, id }]);
  return () => queue.set(queue.get().filter((other) => other.id !== id));
}

/** True only when the confirm button is pressed; every other way out means false. */
export function confirmAppDialog(options: ConfirmOptions): Promise<boolean> {
  const { title, message, confirmText, cancelText = "Batal", destructive = false } = options;
  return new Promise((resolve) => {
    showAppDialog({
      title,
      message,
      buttons: [
        { text: cancelText, style: "cancel", onPress: () => resolve(false) },
        {
          text: confirmText,
          style: destructive ? "destructive" : "default",
          onPress: () => resolve(true),
        },
      ],
    });
  });
}

export function noticeAppDialog(title: string, message?: string): () => void {
  return showAppDialog({ title, message, buttons: [{ text: "OK" }] });
}

/** A late press on a dialog that has gone must not answer the one that took its place. */
export function pressAppDialogButton(button: AppDialogButton): void {
  if (!currentAppDialog()?.buttons.includes(button)) return;
  removeHead();
  button.onPress?.();
}

export function dismissAppDialog(): void {
  const dialog = currentAppDialog();
  if (!dialog) return;
  removeHead();
  dialog.buttons.find((button) => button.style === "cancel")?.onPress?.();
}

export const subscribeAppDialog = queue.subscribe;

export function currentAppDialog(): AppDialog | null {
  return queue.get()[0] ?? null;
}

export function useAppDialog(): AppDialog | null {
  return useStore(queue, ([head]) => head ?? null);
}

export function appDialogButtonKind(button: AppDialogButton, buttonCount: number): ButtonKind {
  const isChoice = buttonCount > MAX_ANSWERS;
  switch (button.style) {
    case "cancel":
      return "cancel";
    case "destructive":
      return isChoice ? "destructiveChoice" : "destructive";
    default:
      return isChoice ? "choice" : "primary";
  }
}

/** The queue is consistent before an action runs, whatever that action does. */
function removeHead(): void {
  queue.set(queue.get().slice(1));
}
