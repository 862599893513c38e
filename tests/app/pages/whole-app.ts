/** The app as users get it, with its navigation, its workspace and its transfers in reach of the tests. */
import "../../../src/app/main.tsx";
import { renderPage } from "../../../src/host/engine-facade.ts";
import * as navigation from "../../../src/platform/navigation.ts";
import { getEditorView, show } from "../../../src/screens/editor/editor-view.ts";
import { exportDeviceFolder } from "../../../src/screens/transfer/export-folder.ts";
import { exportWorkspaceZip } from "../../../src/screens/transfer/export-zip.ts";
import { importFolderWithConfirm } from "../../../src/screens/transfer/import-folder.ts";
import { clearAllHistory } from "../../../src/workspace/store/records/local-history.ts";
import { clearRecentFiles } from "../../../src/workspace/store/records/recent-files.ts";
import { commandEnded } from "../../../src/workspace/store/services/commands.ts";
import { clearCommandHistory } from "../../../src/workspace/store/services/services.ts";
import * as workspace from "../../../src/workspace/store.ts";
import { leaveScreens } from "../begin-anew.ts";

const untouched = getEditorView();

const app = {
  ...navigation,
  workspace,
  renderPage,
  exportDeviceFolder,
  exportWorkspaceZip,
  importFolderWithConfirm,
  /** Puts in another workspace, and leaves nothing of what was done with the one before. */
  async beginAnew(files: Readonly<Record<string, string>>) {
    await leaveScreens();
    show(untouched);
    workspace.stopRun();
    await commandEnded();
    clearRecentFiles();
    clearCommandHistory();
    await clearAllHistory();
    const result = await workspace.replaceWorkspace(files, "toko");
    if (!result.ok) throw new Error(result.message);
  },
};
declare global {
  interface Window {
    app: typeof app;
  }
}
window.app = app;
