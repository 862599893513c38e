/**
 * Folders and files of the device that the user chooses in the system's own chooser. Browsers open it only
 * within some seconds of a tap.
 */

/** What `pickFile` takes for archives: some file managers know no better type for them. */
export const ZIP_FILES =
  ".zip,application/zip,application/x-zip-compressed,application/octet-stream";

const FIRST_CHROME_WITH_CANCEL = 113;
/** A choice arrives at the latest so long after the page has the focus again. */
const CHOICE_MS = 2000;

interface FolderPicker {
  showDirectoryPicker(options: { mode: "read" | "readwrite" }): Promise<FileSystemDirectoryHandle>;
}

export function canPickFolder(): boolean {
  return hasFolderPicker(window);
}

/** Null when the chooser was closed without choosing. */
export async function pickFolder(
  mode: "read" | "readwrite",
): Promise<FileSystemDirectoryHandle | null> {
  const browser: object = window;
  if (!hasFolderPicker(browser)) return null;
  try {
    return await browser.showDirectoryPicker({ mode });
  } catch (error) {
    if (error instanceof DOMException && error.name === "AbortError") return null;
    throw error;
  }
}

/** One file of these types, or null when the chooser was closed without choosing. */
export async function pickFile(accept: string): Promise<File | null> {
  return (await chooseFiles({ accept }))?.[0] ?? null;
}

/** All files of one folder, for browsers that give no access to the folder itself. */
export function pickFolderFiles(): Promise<File[] | null> {
  return chooseFiles({ webkitdirectory: true });
}

export function saveAsDownload(content: Blob, fileName: string): void {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(content);
  link.download = fileName;
  link.click();
  // The browser reads the content on its own time.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

function chooseFiles(
  options: Partial<Pick<HTMLInputElement, "accept" | "webkitdirectory">>,
): Promise<File[] | null> {
  const input = Object.assign(document.createElement("input"), { type: "file", ...options });
  return new Promise((resolve) => {
    input.addEventListener("change", () => resolve([...(input.files ?? [])]));
    input.addEventListener("cancel", () => resolve(null));
    if (!tellsOfCancel()) {
      const giveUp = () => setTimeout(() => resolve(null), CHOICE_MS);
      window.addEventListener("focus", giveUp, { once: true });
    }
    input.click();
  });
}

/** Older browsers say nothing when the chooser is closed: the page only has the focus again. */
function tellsOfCancel(): boolean {
  const chrome = /Chrome\/(\d+)/.exec(navigator.userAgent);
  return chrome === null || Number(chrome[1]) >= FIRST_CHROME_WITH_CANCEL;
}

function hasFolderPicker(browser: object): browser is FolderPicker {
  return "showDirectoryPicker" in browser;
}
