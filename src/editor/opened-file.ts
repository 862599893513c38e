/** The file in the editor, for keys that are pressed anywhere in the app. */
import type { EditorCore } from "./editor-core.ts";
import type { LanguageTools } from "./language/language-tools.ts";

export interface OpenedFile {
  readonly editor: EditorCore;
  readonly tools: LanguageTools;
}

let opened: OpenedFile | null = null;

export function openedFile(): OpenedFile | null {
  return opened;
}

/** Returns the function that ends it. */
export function tellOpened(file: OpenedFile): () => void {
  opened = file;
  return () => {
    if (opened === file) opened = null;
  };
}
