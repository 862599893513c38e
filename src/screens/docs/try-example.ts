/** Puts an example into a file of the workspace, where the user runs and changes it. */
import { navigate } from "../../platform/navigation.ts";
import { noticeAppDialog, showAppDialog } from "../../ui/dialog/queue.ts";
import {
  createFile,
  currentEditorEpoch,
  getState,
  getText,
  openFile,
  setContent,
  WORKSPACE_CHANGED,
  watchUser,
} from "../../workspace/store.ts";

/** `number` counts the document's code blocks from 1, so that each has a file of its own. */
export async function tryExample(docId: string, number: number, code: string): Promise<void> {
  const isWaiting = watchUser();
  const path = `coba/${docId}-${number}.indo`;
  const text = code.endsWith("\n") ? code : `${code}\n`;
  if (!getState().files.includes(path)) {
    const created = await createFile(path);
    if (created.ok) {
      await write(path, text, isWaiting);
      return;
    }
    // He has tapped a second time before the file was there.
    if (!getState().files.includes(path)) {
      noticeAppDialog("Berkas coba belum dibuat", created.message);
      return;
    }
  }
  if (getText(path) === text) {
    open(path);
  } else {
    askToReplace(path, text);
  }
}

function askToReplace(path: string, text: string): void {
  const asked = currentEditorEpoch();
  /** An import may have put another workspace in the place of the one that was asked about. */
  const inSameWorkspace = (action: () => void) => () => {
    if (asked === currentEditorEpoch()) action();
    else noticeAppDialog("Contoh belum diterapkan", WORKSPACE_CHANGED);
  };
  showAppDialog({
    title: "Timpa berkas coba?",
    message: `${path} sudah ada, isinya berbeda. Menimpa mengganti isi berkas itu.`,
    buttons: [
      { text: "Batal", style: "cancel" },
      { text: "Buka tanpa menimpa", onPress: inSameWorkspace(() => open(path)) },
      {
        text: "Timpa dengan contoh",
        style: "destructive",
        onPress: inSameWorkspace(() => void write(path, text, watchUser())),
      },
    ],
  });
}

async function write(path: string, text: string, isWaiting: () => boolean): Promise<void> {
  if (await setContent(path, text)) {
    if (isWaiting()) open(path);
    return;
  }
  noticeAppDialog(
    "Contoh belum diterapkan",
    `${path} tidak dapat ditulis. Berkas yang ada tidak ditimpa.`,
  );
}

function open(path: string): void {
  void openFile(path);
  navigate("/");
}
