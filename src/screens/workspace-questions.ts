/** What the user is asked before something happens to the workspace as a whole, and what follows. */
import { reasonOf } from "../platform/failure.ts";
import { confirmAppDialog, noticeAppDialog } from "../ui/dialog/queue.ts";
import {
  currentEditorEpoch,
  ensureTerminalStoppedFor,
  getState,
  resetWorkspace,
  trustWorkspace,
  WORKSPACE_CHANGED,
} from "../workspace/store.ts";

/** Lets the workspace's code run, if the user says so. */
export async function confirmTrust(): Promise<void> {
  const asked = currentEditorEpoch();
  const confirmed = await confirmAppDialog({
    title: "Percayai workspace ini?",
    message: `Kode di workspace "${getState().workspaceName}" akan boleh dijalankan (Jalankan, kwg run/build/db/preview, dan Pratinjau .indo) dengan akses aplikasi ini. Percayai hanya bila kamu mengenali asal dan isi workspace ini.`,
    confirmText: "Percayai workspace",
  });
  // An import may have put another workspace in its place: that one was not meant.
  if (confirmed && asked === currentEditorEpoch()) await trustWorkspace();
}

/** Puts the example in the place of the workspace, if the user says so. */
export async function confirmReset(message: string): Promise<void> {
  const asked = currentEditorEpoch();
  const confirmed = await confirmAppDialog({
    title: "Reset workspace?",
    message,
    confirmText: "Reset permanen",
    destructive: true,
  });
  if (!confirmed) return;
  const isOther = () => asked !== currentEditorEpoch();
  try {
    const gate = isOther() ? null : await ensureTerminalStoppedFor("Reset workspace");
    // While terminals end, an import may come to its end as well.
    if (isOther()) noticeAppDialog("Reset ditolak", WORKSPACE_CHANGED);
    else if (gate?.ok === false) {
      if (!gate.cancelled) noticeAppDialog("Reset ditolak", gate.message);
    } else if (!(await resetWorkspace())) {
      noticeAppDialog(
        "Reset ditolak",
        "Terminal sistem masih berjalan. Akhiri sesinya dulu, lalu coba reset lagi.",
      );
    }
  } catch (error) {
    noticeAppDialog("Reset gagal", reasonOf(error));
  }
}
