import { useWorkspace } from "../../workspace/store.ts";
import { WorkspaceFolderSheet } from "../transfer/WorkspaceFolderSheet.tsx";
import { show, useEditorView } from "./editor-view.ts";
import {
  cancelTransfer,
  exportFolder,
  exportZip,
  importFolder,
  isTransferring,
  useFolderTransfers,
} from "./folder-transfers.ts";

/** Stays open while a transfer runs: it is where the transfer can be followed and cancelled. */
export function FolderSheet() {
  const visible = useEditorView((view) => view.folders);
  const { workspaceName, fileCount } = useWorkspace(({ workspaceName, files, skippedFiles }) => ({
    workspaceName,
    fileCount: files.length + skippedFiles.length,
  }));
  return (
    <WorkspaceFolderSheet
      {...useFolderTransfers()}
      visible={visible}
      workspaceName={workspaceName}
      fileCount={fileCount}
      onImport={importFolder}
      onExport={exportFolder}
      onExportZip={exportZip}
      onCancel={cancelTransfer}
      onClose={closeUnlessBusy}
    />
  );
}

function closeUnlessBusy(): void {
  if (!isTransferring()) show({ folders: false });
}
