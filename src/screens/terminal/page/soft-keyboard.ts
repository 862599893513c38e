/**
 * Text from a soft keyboard: it changes the emulator's hidden field, announced by a key without a name.
 * The emulator looks for such a change only a moment later, so that letters which are typed while the
 * page is busy would arrive twice, and others never. Here each change is sent as it happens.
 */
import type { Terminal } from "@xterm/xterm";
import { pasteInto } from "./pasting.ts";

const UNNAMED_KEY = 229;
const DELETE = "\x7f";
const CONTROL_CHARACTER = /[\x00-\x1f\x7f]/;

export function followSoftKeyboard(terminal: Terminal): void {
  const field = terminal.textarea;
  if (!field) return;
  /**
   * Many phones' keyboards hold each word back until it ends, but a program waits for the single key,
   * and the keys beside the keyboard would overtake the word. So there it is sent as it grows. Other
   * devices compose letters of other scripts, which only make sense once they are done.
   */
  const sendsUnfinished = matchMedia("(pointer: coarse)").matches;
  let isSoftKey = false;
  /** What the field held when all that it had gained was sent. */
  let sent = "";
  /** After a word was composed, the emulator sends it with all that the field has gained until then. */
  let isSendingWord = false;

  terminal.attachCustomKeyEventHandler(({ type, keyCode, isComposing }) => {
    if (type !== "keydown") return true;
    isSoftKey = keyCode === UNNAMED_KEY;
    // The text that is selected in the terminal may be selected here too, for the browser's menu.
    if (isSoftKey && !isComposing) field.setSelectionRange(field.value.length, field.value.length);
    sent = field.value;
    return !isSoftKey;
  });
  field.addEventListener("blur", () => {
    isSoftKey = false;
  });
  field.addEventListener("compositionend", () => {
    isSendingWord = true;
    setTimeout(() => {
      isSendingWord = false;
    });
  });
  // On their way to the field, where the emulator listens.
  for (const type of ["compositionstart", "compositionupdate", "compositionend"]) {
    document.addEventListener(
      type,
      (event) => {
        if (isSoftKey && sendsUnfinished) event.stopPropagation();
      },
      true,
    );
  }
  document.addEventListener(
    "input",
    (event) => {
      if (!isSoftKey || !(event instanceof InputEvent)) return;
      event.stopPropagation();
      const { removed, added } = difference(sent, field.value);
      sent = field.value;
      const isUnfinished = event.isComposing && !sendsUnfinished;
      if (isUnfinished || isSendingWord) return;
      if (removed > 0) terminal.input(DELETE.repeat(removed));
      if (added.length > 1 && CONTROL_CHARACTER.test(added)) {
        // Keyboards offer what was copied last; typed, a line break comes alone.
        pasteInto(terminal, added);
        // The emulator has emptied it.
        sent = field.value;
      } else if (added !== "") {
        terminal.input(added.replace("\n", "\r"));
      }
    },
    true,
  );
}

/** What turns one text into the other. A shell deletes an emoji at once. */
function difference(from: string, to: string): { removed: number; added: string } {
  const before = [...from];
  const after = [...to];
  let same = 0;
  while (same < before.length && before[same] === after[same]) same++;
  return { removed: before.length - same, added: after.slice(same).join("") };
}
