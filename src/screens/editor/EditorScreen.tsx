/** The Editor tab: the active file, and around it everything that is done with the project's code. */
import { useEffect, useMemo } from "react";
import { push } from "../../platform/navigation.ts";
import { OverflowMenu, type OverflowMenuItem } from "../../ui/dialog/OverflowMenu.tsx";
import { SafeArea } from "../../ui/layout/SafeArea.tsx";
import { useShowOnboarding } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { problemCounts } from "../../workspace/model/problems.ts";
import { pruneRecentFiles, touchRecent } from "../../workspace/store/records/recent-files.ts";
import { useWorkspace } from "../../workspace/store.ts";
import { ActionBar } from "./ActionBar.tsx";
import { ConflictBanners, FirstUseCard, Notice, TrustBanner } from "./Banners.tsx";
import { EditorArea } from "./EditorArea.tsx";
import { show, useEditorView } from "./editor-view.ts";
import { FileDrawer } from "./FileDrawer.tsx";
import { FileTabs } from "./FileTabs.tsx";
import { FolderSheet } from "./FolderSheet.tsx";
import { Palette } from "./Palette.tsx";
import { PanelHost } from "./PanelHost.tsx";
import { PathPrompt } from "./PathPrompt.tsx";
import { SearchHost } from "./SearchHost.tsx";
import { TopBar } from "./TopBar.tsx";
import { useEditorLayout } from "./use-editor-layout.ts";

const MENU: readonly OverflowMenuItem[] = [
  {
    icon: "account-tree",
    label: "Panel Git",
    hint: "Status, diff, stage, commit, clone HTTPS",
    onPress: () => show({ panel: "git" }),
  },
  {
    icon: "folder-open",
    label: "Folder & penyimpanan",
    hint: "Workspace aktif dan akses folder",
    onPress: () => show({ folders: true }),
  },
  {
    icon: "settings",
    label: "Setelan",
    hint: "Engine Kawung, editor, penyimpanan",
    onPress: () => push("/settings"),
  },
];

export default function EditorScreen() {
  const { styles } = useIdeStyles(createStyles);
  const { panel, menu } = useEditorView(({ panel, menu }) => ({ panel, menu }));
  const { keyboard, compact, compactEditing, compactTools, isSide, panelSize, ...least } =
    useEditorLayout(panel !== null);
  const isFirstUse = useShowOnboarding();
  const problems = useProblemCount();
  useRecentFileUpdates();
  return (
    <SafeArea style={styles.screen}>
      <SearchHost />
      <TopBar compact={compact} />
      <div style={styles.news}>
        {compactEditing ? null : <FileTabs />}
        <Notice />
        <TrustBanner />
        {isFirstUse && !compactEditing && (panel === null || isSide) ? <FirstUseCard /> : null}
        <ConflictBanners />
      </div>
      <div
        style={{
          ...styles.work,
          flexBasis: least.workHeight,
          flexDirection: isSide ? "row" : "column",
        }}
      >
        <EditorArea compact={compactTools} minHeight={least.editorHeight} />
        {panel === null ? null : (
          <PanelHost
            panel={panel}
            problems={problems}
            isSide={isSide}
            scrolls={compact && compactEditing}
            size={panelSize}
          />
        )}
      </div>
      {compactEditing || (compact && panel !== null) ? null : (
        <ActionBar compact={compact} problems={problems} />
      )}
      <div style={{ flex: "none", height: keyboard }} />
      <FileDrawer />
      <PathPrompt />
      <OverflowMenu visible={menu} items={MENU} onClose={() => show({ menu: false })} />
      <FolderSheet />
      <Palette />
    </SafeArea>
  );
}

/** Errors and warnings of all files. */
function useProblemCount(): number {
  const diagnostics = useWorkspace((state) => state.diagnostics);
  return useMemo(() => {
    const counts = problemCounts(diagnostics);
    return counts[1] + counts[2];
  }, [diagnostics]);
}

function useRecentFileUpdates(): void {
  const { ready, workspaceName, activePath, files } = useWorkspace((state) => ({
    ready: state.ready,
    workspaceName: state.workspaceName,
    activePath: state.activePath,
    files: state.files,
  }));
  useEffect(() => {
    if (ready && activePath !== null) touchRecent(activePath, workspaceName);
  }, [ready, workspaceName, activePath]);
  useEffect(() => {
    if (ready) pruneRecentFiles(files, workspaceName);
  }, [ready, workspaceName, files]);
}

const createStyles = styleFactory((colors) => ({
  screen: { backgroundColor: colors.canvas },
  // Gives way before the editor does, and can then be scrolled.
  news: { flex: "0 9999 auto", minHeight: 0, overflowY: "auto", scrollbarWidth: "none" },
  work: { display: "flex", flexGrow: 1, minHeight: 0 },
}));
