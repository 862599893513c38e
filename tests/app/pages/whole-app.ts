/** The app as users get it, with its navigation, its workspace and its transfers in reach of the tests. */
import "../../../src/app/main.tsx";
import { renderPage } from "../../../src/host/engine-facade.ts";
import * as navigation from "../../../src/platform/navigation.ts";
import { exportDeviceFolder } from "../../../src/screens/transfer/export-folder.ts";
import { exportWorkspaceZip } from "../../../src/screens/transfer/export-zip.ts";
import { importFolderWithConfirm } from "../../../src/screens/transfer/import-folder.ts";
import * as workspace from "../../../src/workspace/store.ts";

const app = {
  ...navigation,
  workspace,
  renderPage,
  exportDeviceFolder,
  exportWorkspaceZip,
  importFolderWithConfirm,
};
declare global {
  interface Window {
    app: typeof app;
  }
}
window.app = app;
