import { useState } from "react";
import { useWorkspace } from "../../workspace/store.ts";
import { EditorDrawer } from "../files/EditorDrawer.tsx";
import { FileExplorer } from "../files/FileExplorer.tsx";
import { askName, chooseFile, show, useEditorView } from "./editor-view.ts";
import { openPathOptions } from "./path-options.ts";

/** The project's files. The search text stays when the drawer closes, but not in another workspace. */
export function FileDrawer() {
  const { visible, entered } = useEditorView((view) => ({
    visible: view.drawer,
    entered: view.entersRow,
  }));
  const { workspaceName, files, dirs, skippedFiles, activePath, slowWork } = useWorkspace(
    (state) => ({
      workspaceName: state.workspaceName,
      files: state.files,
      dirs: state.dirs,
      skippedFiles: state.skippedFiles,
      activePath: state.activePath,
      slowWork: state.slowWork,
    }),
  );
  const [search, setSearch] = useState({ workspaceName, query: "" });
  if (search.workspaceName !== workspaceName) setSearch({ workspaceName, query: "" });
  const unopened = skippedFiles.length > 0 ? ` · ${skippedFiles.length} tidak dibuka editor` : "";
  const total = files.length + skippedFiles.length;
  const counts = `${workspaceName} · ${total} berkas total · ${files.length} dibuka editor${unopened}`;
  return (
    <EditorDrawer
      visible={visible}
      title="Berkas"
      subtitle={slowWork ?? counts}
      onClose={() => show({ drawer: false })}
    >
      <FileExplorer
        rootName={workspaceName}
        files={files}
        dirs={dirs}
        skippedFiles={skippedFiles}
        activePath={activePath}
        query={search.query}
        onQueryChange={(query) => setSearch({ workspaceName, query })}
        entered={entered}
        onEntered={forgetEntered}
        onSelect={openAndClose}
        onLongPress={openPathOptions}
        onNewFile={askNewFile}
        onNewFolder={askNewFolder}
      />
    </EditorDrawer>
  );
}

function openAndClose(path: string): void {
  chooseFile(path);
  show({ drawer: false });
}

function forgetEntered(): void {
  show({ entersRow: null });
}

function askNewFile(): void {
  askName({ kind: "file", initial: "" });
}

function askNewFolder(): void {
  askName({ kind: "folder", initial: "" });
}
