/**
 * Text from a soft keyboard: it changes the emulator's hidden field, announced by a key without a name.
 * The emulator looks for such a change only a moment later, so that letters which are typed while the
 * page is busy would arrive twice, and others never. Here each change is sent as it happens.
 *
 * This file's function runs in the terminal page from its text: it uses nothing but its arguments and
 * what every page has.
 */
import type { Terminal } from "@xterm/xterm";

export function followSoftKeyboard(host: HTMLElement, terminal: Terminal): void {
  const UNNAMED_KEY = 229;
  const DELETE = "\x7f";
  const field = terminal.textarea;
  if (!field) return;
  let isSoftKey = false;
  let before = "";
  /** After a word was composed, the emulator sends it with all that the field has gained until then. */
  let isSendingWord = false;

  /** An emoji counts once, as it does for a shell. */
  const lengthOf = (text: string) => [...text].length;

  terminal.attachCustomKeyEventHandler(({ type, keyCode }) => {
    if (type !== "keydown") return true;
    isSoftKey = keyCode === UNNAMED_KEY;
    return !isSoftKey;
  });
  field.addEventListener("compositionend", () => {
    isSendingWord = true;
    setTimeout(() => {
      isSendingWord = false;
    });
  });
  host.addEventListener(
    "beforeinput",
    () => {
      before = field.value;
    },
    true,
  );
  host.addEventListener(
    "input",
    (event) => {
      if (!isSoftKey || !(event instanceof InputEvent)) return;
      event.stopPropagation();
      if (event.isComposing || isSendingWord) return;
      const added = event.data ?? "";
      const removed = lengthOf(before) + lengthOf(added) - lengthOf(field.value);
      // Only a line break is longer than what the event tells.
      terminal.input(removed < 0 ? "\r" : DELETE.repeat(removed) + added);
    },
    true,
  );
}
