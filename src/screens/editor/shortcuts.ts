/**
 * The keys that everybody's fingers know from other editors. Without them the browser would answer: it
 * saves the page instead of the text, and searches only the lines that are drawn.
 */
import { requestCompletions } from "../../editor/completion/completion-requests.ts";
import { openFind } from "../../editor/controls/find-actions.ts";
import { comment, duplicate, moveDown, moveUp } from "../../editor/controls/line-actions.ts";
import { type OpenedFile, openedFile } from "../../editor/opened-file.ts";
import { isInFront } from "../../platform/navigation.ts";
import { isKawungPath } from "../../workspace/model/language-packs.ts";
import { editsSaved } from "../../workspace/store.ts";
import { openPalette, openSearch } from "./editor-view.ts";

/**
 * Where a key answers; elsewhere it stays the browser's. "text" asks for the focus there, "code" also for a
 * text that the language server knows.
 */
type Place = "app" | "tab" | "text" | "code";

interface Shortcut {
  readonly place: Place;
  readonly press: () => void;
}

const SHORTCUTS: Readonly<Record<string, Shortcut>> = {
  "Ctrl+S": { place: "app", press: () => void editsSaved({ endsWord: true }) },
  "Ctrl+F": { place: "tab", press: inFile(({ editor }) => openFind(editor)) },
  "Ctrl+H": { place: "tab", press: openSearch },
  "Ctrl+P": { place: "tab", press: () => openPalette("") },
  "Ctrl+G": { place: "text", press: () => openPalette(":") },
  "Ctrl+/": { place: "text", press: inFile(({ editor }) => comment(editor)) },
  "Ctrl+D": { place: "text", press: inFile(({ editor }) => duplicate(editor)) },
  "Alt+ArrowUp": { place: "text", press: inFile(({ editor }) => moveUp(editor)) },
  "Alt+ArrowDown": { place: "text", press: inFile(({ editor }) => moveDown(editor)) },
  "Ctrl+ ": { place: "code", press: inFile(({ editor }) => requestCompletions(editor)) },
  F2: { place: "code", press: inFile(({ tools }) => tools.rename()) },
  F12: { place: "code", press: inFile(({ tools }) => tools.definition()) },
};

/** Returns the function that ends it. */
export function followShortcuts(): () => void {
  window.addEventListener("keydown", answer);
  return () => window.removeEventListener("keydown", answer);
}

function answer(event: KeyboardEvent): void {
  const shortcut = SHORTCUTS[nameOf(event)];
  if (!shortcut || event.defaultPrevented || event.isComposing || !isThere(shortcut.place)) return;
  event.preventDefault();
  // A dialog lies over what the key would open.
  const isCovered = event.target instanceof Element && event.target.closest(".modal") !== null;
  if (!isCovered || shortcut.place === "app") shortcut.press();
}

function isThere(place: Place): boolean {
  if (place === "app") return true;
  if (place === "tab") return isInFront("/");
  const editor = openedFile()?.editor;
  if (!editor?.state.get().focused) return false;
  return place === "text" || (isKawungPath(editor.file.path) && !editor.state.get().isLarge);
}

function nameOf({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): string {
  const modifiers = [
    ctrlKey !== metaKey && "Ctrl",
    altKey && "Alt",
    // On some keyboards "/" takes it.
    shiftKey && key !== "/" && "Shift",
  ];
  return [...modifiers.filter(Boolean), key.length === 1 ? key.toUpperCase() : key].join("+");
}

function inFile(press: (file: OpenedFile) => unknown): () => void {
  return () => {
    const file = openedFile();
    if (file) press(file);
  };
}
