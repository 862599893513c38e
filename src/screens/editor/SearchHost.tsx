import { useEffect, useMemo, useState } from "react";
import type { TextChange } from "../../search/replace-plan.ts";
import type { SearchMatch } from "../../search/search-text.ts";
import {
  applyTextChanges,
  type OperationResult,
  readTexts,
  subscribeEditorEdits,
  textPath,
  undoChanges,
  useWorkspace,
  watchUser,
  workspaceFileSize,
} from "../../workspace/store.ts";
import type { PanelText } from "../search/read-in-steps.ts";
import { SearchReplacePanel } from "../search/SearchReplacePanel.tsx";
import { PANEL_MAX_FILE_BYTES, type PanelFile } from "../search/search-panel-model.ts";
import { getEditorView, jumpTo, show, showNotice, useEditorView } from "./editor-view.ts";

const NO_FILES: readonly PanelFile[] = [];
const NOTHING: readonly (readonly TextChange[])[] = [];

export function SearchHost({ dock }: { dock: HTMLElement | null }) {
  const { visible, asked } = useEditorView((view) => ({
    visible: view.search,
    asked: view.searches,
  }));
  const { workspaceName, activePath, paths, textVersion } = useWorkspace((state) => ({
    workspaceName: state.workspaceName,
    activePath: state.activePath,
    paths: state.files,
    // Whoever types without the panel should not pay for it.
    textVersion: visible ? state.textVersion : null,
  }));
  // Sizes change with the texts, and new texts may hold other results.
  const files = useMemo(
    () =>
      textVersion === null
        ? NO_FILES
        : paths
            // A link has the text of another file, which is searched there.
            .filter((path) => textPath(path) === path)
            .map((path) => ({ path, size: workspaceFileSize(path) })),
    [paths, textVersion],
  );
  // Until the user types or opens another project, the panel's undo takes back all that was replaced together, in
  // whichever files, and then what was replaced before. What was typed is left to the editor's undo.
  const [replaced, setReplaced] = useState(NOTHING);
  useEffect(() => subscribeEditorEdits(() => setReplaced(NOTHING)), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another project has other files
  useEffect(() => setReplaced(NOTHING), [workspaceName]);
  const latest = replaced.at(-1);
  const undo = latest
    ? () => {
        setReplaced(replaced.slice(0, -1));
        return undoChanges(latest);
      }
    : null;
  return (
    <SearchReplacePanel
      visible={visible}
      dock={dock}
      asked={asked}
      workspaceName={workspaceName}
      activePath={activePath}
      files={files}
      getFiles={readSearchable}
      onClose={() => show({ search: false })}
      onUndo={undo}
      onJump={showMatch}
      watchUser={watchUser}
      onApplyChanges={async (changes, description) => {
        const result = await applyChanges(changes, description);
        if (result.ok) setReplaced((before) => [...before, changes]);
        return result;
      }}
    />
  );
}

function readSearchable(paths: readonly string[], holding?: string): Promise<readonly PanelText[]> {
  const isSearched = (path: string) =>
    (workspaceFileSize(path) ?? Number.POSITIVE_INFINITY) <= PANEL_MAX_FILE_BYTES;
  return readTexts(paths.filter(isSearched), holding);
}

/** The focus stays in the search field: a second Enter must not write into the code. */
function showMatch(path: string, { line, column, text }: SearchMatch): void {
  const endColumn = column + text.replace(/\r?\n.*/s, "").length;
  jumpTo(path, { line, column, endColumn, focus: false });
}

async function applyChanges(
  changes: readonly TextChange[],
  description: string,
): Promise<OperationResult> {
  const result = await applyTextChanges(changes);
  // The panel says so itself, and a notice would lie over the text that was changed.
  if (!getEditorView().search) showNotice(result.ok ? description : result.message);
  return result;
}
