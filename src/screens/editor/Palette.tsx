import { useMemo } from "react";
import { availableCommands } from "../../workspace/model/command-palette.ts";
import { useRecentFiles, useWorkspace } from "../../workspace/store.ts";
import { QuickOpen } from "../quick-open/QuickOpen.tsx";
import { runPaletteCommand } from "./commands.ts";
import { chooseFile, jumpTo, show, useEditorView } from "./editor-view.ts";

export function Palette() {
  const { palette, panel } = useEditorView(({ palette, panel }) => ({ palette, panel }));
  const { workspaceName, files, activePath, canUndo, canRedo } = useWorkspace((state) => ({
    workspaceName: state.workspaceName,
    files: state.files,
    activePath: state.activePath,
    canUndo: state.canUndo,
    canRedo: state.canRedo,
  }));
  const hasActiveFile = activePath !== null;
  const commands = useMemo(
    () => availableCommands({ hasActiveFile, canUndo, canRedo, panel }),
    [hasActiveFile, canUndo, canRedo, panel],
  );
  const close = () => show({ palette: null });
  return (
    <QuickOpen
      key={palette?.number}
      visible={palette !== null}
      initialQuery={palette?.query}
      files={files}
      recentPaths={useRecentFiles(workspaceName)}
      activePath={activePath}
      commands={commands}
      onClose={close}
      onOpenFile={(path) => {
        close();
        chooseFile(path);
      }}
      onOpenFileAtLine={(path, line, column) => {
        close();
        jumpTo(path, { line, column });
      }}
      onGoToLine={(line, column) => {
        close();
        if (activePath !== null) jumpTo(activePath, { line, column });
      }}
      onCommand={runPaletteCommand}
    />
  );
}
