/** What can be done with a file or folder of the list. */
import { formatCount } from "../../platform/numbers.ts";
import { type AppDialogButton, confirmAppDialog, showAppDialog } from "../../ui/dialog/queue.ts";
import type { SkippedEntry } from "../../workspace/disk/disk-scan.ts";
import {
  currentEditorEpoch,
  deletePath,
  duplicatePath,
  getState,
  textPath,
  WORKSPACE_CHANGED,
} from "../../workspace/store.ts";
import { askName, show, showNotice } from "./editor-view.ts";

/**
 * The sheet may stay open for long, so the epoch is noted now and each option compares it again
 * when pressed. If it differs, the act is left out and a notice says that the workspace has
 * changed.
 */
export function openPathOptions(path: string, isDir: boolean): void {
  const asked = currentEditorEpoch();
  // Another workspace may have taken the place of the one that was shown: its files were not meant.
  const option = (text: string, act: () => void, style?: "destructive"): AppDialogButton => ({
    text,
    style,
    onPress: () => (asked === currentEditorEpoch() ? act() : showNotice(WORKSPACE_CHANGED)),
  });
  // With the slash at its end the name field starts inside the folder: for "src" it shows "src/",
  // and "a.ts" typed after it makes "src/a.ts".
  const inside = `${path}/`;
  const own = isDir
    ? [
        option("Berkas baru di sini", () => askName({ kind: "file", initial: inside })),
        option("Folder baru di sini", () => askName({ kind: "folder", initial: inside })),
      ]
    : [option("Duplikat", () => void duplicate(path))];
  showAppDialog({
    title: path,
    message: isDir ? "Folder" : "Berkas",
    buttons: [
      ...own,
      option("Ganti nama / pindahkan", () => askName({ kind: "rename", target: path })),
      option("Hapus", () => void confirmDelete(path, isDir), "destructive"),
      { text: "Batal", style: "cancel" },
    ],
  });
}

/** How much goes with a folder; no number where the IDE does not look inside. */
export function deleteMessage(
  path: string,
  isDir: boolean,
  files: readonly string[],
  skippedFiles: readonly SkippedEntry[],
): string {
  if (!isDir) {
    return "Berkas terhapus permanen dari workspace. Tindakan ini tidak bisa diurungkan.";
  }
  // Matches ".git" and "app/.git", but neither "app.git" nor ".github", as the name must begin the
  // path or follow a slash.
  if (/(?:^|\/)\.git$/.test(path)) {
    return "Semua commit dan cabang (branch) repositori ini ikut terhapus permanen. Berkas proyek sendiri tetap ada. Tindakan ini tidak bisa diurungkan.";
  }
  // The slash keeps neighbours out: for "src", "src/a.ts" is inside and "src2/a.ts" is not.
  const isInside = (other: string) => other === path || other.startsWith(`${path}/`);
  const skipped = skippedFiles.filter((entry) => isInside(entry.path));
  // Both lists count: 3 files of the editor and 2 skipped ones give "5 berkas, termasuk berkas
  // yang tidak dibuka editor".
  const count = files.filter(isInside).length + skipped.length;
  // One skipped entry without a size is enough to leave the number out, since it may be a folder
  // with any number of files. Without skipped entries `every` is true, and the count is shown.
  const isKnown = skipped.every(({ size }) => size !== undefined);
  const unopened = skipped.length > 0 ? ", termasuk berkas yang tidak dibuka editor" : "";
  const content = count > 0 && isKnown ? ` (${formatCount(count)} berkas${unopened})` : "";
  return `Seluruh isi folder ikut terhapus permanen dari workspace${content}. Tindakan ini tidak bisa diurungkan.`;
}

/** Texts of the user that wait for his choice are in no file; empty without any. */
export function waitingMessage(path: string, waiting: Iterable<string>): string {
  // The first one is named and the rest are counted: with three waiting below the path, the text
  // names one "dan 2 berkas lain".
  const [first, ...others] = [...waiting].filter(
    (other) => other === path || other.startsWith(`${path}/`),
  );
  if (first === undefined) return "";
  const more = others.length > 0 ? ` dan ${formatCount(others.length)} berkas lain` : "";
  // Begins with a space because it is appended to the text of `deleteMessage`.
  return ` Tulisan Anda di ${first}${more} masih menunggu pilihan Anda. Tulisan itu masuk Riwayat lokal bila muat.`;
}

async function duplicate(path: string): Promise<void> {
  // Asked before the copy is made. The drawer closes only for a file in `files`; after copying one
  // that the editor skips, or after a failure, the list stays open.
  const isOpened = getState().files.includes(path);
  const result = await duplicatePath(path);
  showNotice(result.ok ? `Duplikat dibuat: ${result.message}` : result.message);
  if (result.ok && isOpened) show({ drawer: false });
}

async function confirmDelete(path: string, isDir: boolean): Promise<void> {
  // A second epoch, for the second wait: the check in `openPathOptions` ended with the press, and
  // the workspace may change again while this question is open.
  const asked = currentEditorEpoch();
  // A path that is both a file and a conflict must count once in the message, hence the set below.
  const { files, skippedFiles, externalConflicts } = getState();
  // Of a deleted file the user's own text may still be there.
  const texts = [...new Set([...files, ...externalConflicts.keys()])];
  // For a link this is the file that it leads to. The question then says that only the link goes,
  // and leaves out the count and the waiting texts.
  const file = textPath(path);
  const confirmed = await confirmAppDialog({
    title: `Hapus ${path}?`,
    message:
      file === path
        ? deleteMessage(path, isDir, texts, skippedFiles) +
          waitingMessage(path, externalConflicts.keys())
        : `Hanya tautan ini yang terhapus. ${file} tetap ada.`,
    confirmText: "Hapus permanen",
    destructive: true,
  });
  if (!confirmed) return;
  // Checked after the answer and right before deleting: in another workspace the same path would
  // be a different file.
  if (asked !== currentEditorEpoch()) {
    showNotice(WORKSPACE_CHANGED);
    return;
  }
  const result = await deletePath(path);
  showNotice(result.ok ? `${path} terhapus.` : result.message);
}
